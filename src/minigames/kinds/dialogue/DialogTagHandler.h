#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class AudioSource;
class Light;
class MeshRenderer;

namespace portrait {

/// Lets the tags of lines direct the stage that it stands on: "bg:till", "light:warm", "hide:mia",
/// "spawn:mia_posleft:walter_posright", "ambientsound:rain:loop".
class DialogTagHandler final : public Component {
    TYPE(DialogTagHandler, Component)
    static void Describe(TypeBuilder<DialogTagHandler>& type);

protected:
    /// A dialogue may begin in the frame that brings the stage.
    void Created() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd(const DialogEvent::End& message);
    void HandleTag(const DialogTagEvent& message);
    bool IsOnThisStage(const DialogEvent& message) const;

    void ChangeDialogBackground(const std::string& tag, const Ref<AudioSource>& voice);
    void ChangeCharacterLight(const std::string& tag);
    void HideCharacter(const std::string& tag);
    void SpawnCharacter(const std::string& tag);
    void AmbientSoundPlayer(const std::string& tag);
    void SetStandardLights() { UseLights("standard"), UseLights("normal"); }
    /// By the name of a set-up or its number, of rotations, of colours, or of both.
    void UseLights(const std::string& name);
    void SetAmbientColor(Color value);
    Ref<Character> FindNpc(const std::string& name) const;

    Ref<Light> primaryLight, secondaryLight;
    Ref<MeshRenderer> wallMesh;
    Ref<AudioSource> ambientSoundSource;
    std::vector<Ref<Character>> npcs; ///< of the dialogue that runs here
    // Counted, since one can still be on its way when another is wanted, or none.
    int lastBackground = 0, lastSound = 0;
};

}

}
