#pragma once

#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"

namespace merivo {

class Character;

/// Lets the tags of dialogue lines direct the scene: "walkto:player,Door", "lookat:Anna,player", "setcamera:Overview".
class DialogueListener final : public Lowlander<DialogueListener> {
    TYPE(DialogueListener, Lowlander<DialogueListener>)
    static void Describe(TypeBuilder<DialogueListener>& type);

public:
    /// The command in lower case, and its arguments, all without blanks.
    static std::vector<std::string> SplitTag(std::string_view dialogueTag);

protected:
    void OnAwake() override;
    void Update() override { Accompany(); }

private:
    void HandleStart(const DialogEvent::Start& message);
    void HandleEnd();
    void HandleTag(const DialogTagEvent::CustomTag& message);

    void Walk(const Ref<DialogContext>& context, const std::string& who, const std::string& locationName);
    void Teleport(const Ref<DialogContext>& context, const std::string& who, const std::string& locationName);
    void LookAt(const std::string& who, const std::string& target);
    void SetCamera(const std::string& name);
    Ref<SceneObject> FindPlace(const std::string& name);
    /// Takes the loading screen away once everybody has found their place, and goes on with a dialogue that waited.
    void RevealScene(const Ref<DialogContext>& context);
    /// Holds the dialogue after its present line until the action is done.
    void HoldFor(const Ref<DialogContext>& context, const Promise<>& action);

    /// Who goes somewhere else in the middle of the talk is looked after, and seen from near again there. Where others
    /// step into the picture, the view changes.
    void Accompany();

    Ref<Character> framed;                      ///< whose face is shown, since the dialogue began
    bool looksAfter = false, hasTurned = false; ///< the latter: to the camera, which comes after the first word
    float blockedSeconds = 0;
};

}
