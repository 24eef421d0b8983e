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

    bool IsComplete() const { return isComplete; }
    Action<> onComplete;

private:
    void FadeOut(const Ref<CanvasGroup>& button, float delay, float duration);
    void CompleteAfter(float seconds);

    std::vector<Ref<CanvasGroup>> buttons;
    Ref<IDeferredExecution> completeExecution;
    bool isComplete = false;
};

}

}
