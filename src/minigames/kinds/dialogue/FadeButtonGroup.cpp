#include "minigames/kinds/dialogue/FadeButtonGroup.h"

#include "engine/scene/SceneObject.h"
#include "engine/ui/CanvasGroup.h"
#include "minigames/portrait/answers/QuizButton.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

Ref<FadeButtonGroup> FadeButtonGroup::Fade(const std::vector<Ref<QuizButton>>& buttons) {
    constexpr float untilTheyWereSeen = 1, duration = 0.5f;
    auto group = New<FadeButtonGroup>();
    for (auto& button : buttons) {
        group->buttons.push_back(button->Host().GetOrAddComponent<CanvasGroup>());
        group->FadeOut(group->buttons.back(), untilTheyWereSeen, duration);
    }
    group->CompleteAfter(untilTheyWereSeen + duration);
    return group;
}

void FadeButtonGroup::ForceFade() {
    constexpr float duration = 0.3f;
    if (completeExecution) completeExecution->Cancel();
    for (auto& button : buttons) {
        if (!button) continue;
        Tweens::Kill(button);
        FadeOut(button, 0, duration);
    }
    CompleteAfter(duration);
}

void FadeButtonGroup::FadeOut(const Ref<CanvasGroup>& button, float delay, float duration) {
    TweenAlpha(button, 0.0f, duration)->SetDelay(delay)->OnComplete([button] { Destroy(&button->Host()); });
}

void FadeButtonGroup::CompleteAfter(float seconds) {
    completeExecution = Execute::Delayed(seconds, Bind(this, [this] {
                                             onComplete();
                                             isComplete = true;
                                         }));
}

}
