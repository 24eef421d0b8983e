#pragma once

#include "dialogue/DialogEvents.h"
#include "dialogue/DialogResult.h"
#include "engine/scene/Component.h"
#include "minigames/framework/Minigamer.h"
#include "minigames/framework/RequestCachingHandler.h"

namespace merivo {

class DialogueMinigameElement;

/// Plays the dialogues of quizzes where the learner stands. Whoever isn't in the scene comes for it, and leaves again.
/// Such an element is done when its dialogue ends; the best way through it makes 100 %.
class DialogueElementPlayer final : public Component, public IMinigamePlayer {
    TYPE(DialogueElementPlayer, Component)
    static void Describe(TypeBuilder<DialogueElementPlayer>& type);

public:
    MinigameStage Stage() const override { return MinigameStage::Panels; }
    bool CanPlay(const Ref<MinigameElementBase>& candidate) const override;

protected:
    void Created() override;
    void Destroyed() override;

private:
    using Handler = RequestCachingHandler<Ref<MinigameElementBase>, Ref<MinigameElementResult>>;

    void Play(const Ref<Handler::IRequest>& request);
    Promise<> BringGuests();
    Promise<> Call(const std::vector<std::string>& missing);
    void Begin();
    void Refuse(const std::string& reason);
    void Finish(float correctPercent, bool isForceQuit);

    void HandleSelected(const DialogEvent::NodeSelected& message) { result.Count(message); }
    void HandleDialogEnd(const DialogEvent::End& message);
    void HandleQuit();

    Ref<Handler> handler;
    Ref<DialogueMinigameElement> element; ///< none while nothing is played
    Ref<Dialog> dialog;
    DialogResult result;
    std::vector<Ref<SceneObject>> guests;
};

}
