/*
 * Fades out a set of answer buttons and destroys them, then reports once that time is over. Fade
 * starts a sequence for each button, a second of waiting and half a second of fading, and
 * ForceFade replaces these with a quicker fade. The end is timed by CompleteAfter and not taken
 * from the tweens, so its delay has to match theirs.
 */
#include "minigames/kinds/dialogue/FadeButtonGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

static Ref<Tween> FadeOut(const Ref<CanvasGroup>& button, float duration) {
    return TweenAlpha(button, 0, duration)->OnComplete([button] { Destroy(&button->Host()); });
}

Ref<FadeButtonGroup> FadeButtonGroup::Fade(const std::vector<Ref<QuizButton>>& buttons) {
    constexpr float untilTheyWereSeen = 1, duration = 0.5f;
    auto group = New<FadeButtonGroup>();
    for (auto& button : buttons) {
        auto look = button->Host().GetOrAddComponent<CanvasGroup>();
        group->buttons.emplace_back(
            look, Tweens::Sequence(look)->AppendInterval(untilTheyWereSeen)->Append(FadeOut(look, duration)));
    }
    group->CompleteAfter(untilTheyWereSeen + duration);
    return group;
}

void FadeButtonGroup::ForceFade() {
    constexpr float duration = 0.3f;
    // The old timer has to go first, or it would report the end as well as the new one.
    if (completeExecution) completeExecution->Cancel();
    for (auto& [button, sequence] : buttons) {
        // Without this, the old sequence and the new fade would both drive the same alpha.
        sequence->Kill();
        if (button) FadeOut(button, duration);
    }
    CompleteAfter(duration);
}

void FadeButtonGroup::CompleteAfter(float seconds) {
    completeExecution = Execute::Delayed(seconds, Bind(this, [this] {
                                             // Listeners run before the flag is set, so IsComplete
                                             // still gives false inside them.
                                             onComplete();
                                             isComplete = true;
                                         }));
}

}
