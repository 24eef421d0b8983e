#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class AudioSource;
class Light;
class MeshRenderer;

namespace portrait {

// What tags name, or count from 0.

/// Where somebody can stand.
enum class CharacterSpawnPosition {
    posclose,
    posleft,
    posmiddle,
    posright,
    posovershoulder,
    postiltright,
    postiltleft,
    posphone,
    posground,
    poscloseright,
    poscloseleft,
    posbackgroundleft
};

/// Where the light comes from.
enum class LightRotationSetup {
    standard,
    topright,
    sideright,
    topleft,
    sideleft,
    under,
    backlit,
    backlitrightcheek,
    backlitleft,
    backlitright
};

/// What colour it has.
enum class LightColorSetup { normal, warm, cold, white, movie, nature };

/// Lets the tags of lines direct the stage that it stands on: "bg:till", "light:warm", "hide:mia",
/// "spawn:mia_posleft:walter_posright", "ambientsound:rain:loop".
class DialogTagHandler final : public Component {
    TYPE(DialogTagHandler, Component)
    static void Describe(TypeBuilder<DialogTagHandler>& type);

public:
    // Each takes the whole tag, in lower case.
    void ChangeDialogBackground(const std::string& tag, const Ref<AudioSource>& voice, const Ref<MeshRenderer>& wall);
    void ChangeCharacterLight(const std::string& tag, const Ref<Light>& primary, const Ref<Light>& secondary);
    void HideCharacter(const std::string& tag, const std::vector<Ref<Character>>& characters);
    void SpawnCharacter(const std::string& tag, const std::vector<Ref<Character>>& characters);
    void AmbientSoundPlayer(const std::string& tag, const Ref<AudioSource>& audioSource);
    void SetStandardLights();

protected:
    /// A dialogue may begin in the frame that brings the stage.
    void Created() override;

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd(const DialogEvent::End& message);
    void HandleTag(const DialogTagEvent& message);
    bool IsOnThisStage(const DialogEvent& message) const;

    /// By the name of a set-up or its number, of rotations, of colours, or of both.
    void UseLights(const std::string& name, const Ref<Light>& primary, const Ref<Light>& secondary);
    void SetAmbientColor(Color value);

    Ref<Light> primaryLight, secondaryLight;
    Ref<MeshRenderer> wallMesh;
    Ref<AudioSource> ambientSoundSource;
    std::vector<Ref<Character>> npcs; ///< of the dialogue that runs here
    // Counted, since one can still be on its way when another is wanted, or none.
    int lastBackground = 0, lastSound = 0;
};

}

}
