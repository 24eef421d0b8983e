#pragma once

#include "binding/scene/Highlander.h"
#include "dialogue/DialogEvents.h"

namespace merivo {

class Character;
class VirtualCamera;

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
    static void StopLookAt(const std::string& who);
    void DeSpawn(const Ref<DialogContext>& context, const std::string& who);
    void SetCamera(const std::string& name);
    Ref<SceneObject> FindPlace(const std::string& name);
    /// Takes the loading screen away once everybody has found their place, and goes on with a dialogue that waited.
    void RevealScene(const Ref<DialogContext>& context);
    /// Holds the dialogue after its present line until the action is done.
    void HoldFor(const Ref<DialogContext>& context, const Promise<>& action);

    /// Who goes somewhere else in the middle of the talk comes towards a camera that waits there. Where somebody stands
    /// in the picture all the same, it goes round them, once.
    void Accompany();
    void ShowFace();
    /// The view cuts to the camera, which has a new place.
    void BeginPicture(VirtualCamera& shown);
    /// Nobody else walks through a talk.
    static void KeepOthersAway(const DialogContext& context);

    Ref<Character> framed; ///< whose face is shown, since the dialogue began
    enum class Picture {
        New,
        Turned, ///< they have turned to the camera, which comes after the first word
        Settled ///< the camera has gone round them, and stays
    } picture = Picture::New;
    float blockedSeconds = 0;
    bool sendsLearner = false; ///< the talk has, to a place that says where one looks there
};

}
