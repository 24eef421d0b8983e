#pragma once

#include "engine/time/Tween.h"
#include "foundation/execution/Execute.h"

namespace merivo {

class CanvasGroup;

namespace portrait {

class QuizButton;

/// Answers that fade away after a moment, and are gone then.
class FadeButtonGroup final : public Shared {
    TYPE(FadeButtonGroup, Shared)
public:
    static Ref<FadeButtonGroup> Fade(const std::vector<Ref<QuizButton>>& buttons);
    /// At once, since others want their place.
    void ForceFade();

    /// Each with what fades it.
    const std::vector<std::pair<Ref<CanvasGroup>, Ref<TweenSequence>>>& Buttons() const { return buttons; }
    bool IsComplete() const { return isComplete; }
    Action<> onComplete;

private:
    void CompleteAfter(float seconds);

    std::vector<std::pair<Ref<CanvasGroup>, Ref<TweenSequence>>> buttons;
    Ref<IDeferredExecution> completeExecution;
    bool isComplete = false;
};

}

}
