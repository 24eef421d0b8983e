#pragma once

#include "binding/Observable.h"
#include "engine/time/Tween.h"
#include "engine/ui/Image.h"

namespace merivo {

/// Fills an image by the share of steps that are done.
class ProgressIndicator final : public ObservableComponent {
    TYPE(ProgressIndicator, ObservableComponent)
    static void Describe(TypeBuilder<ProgressIndicator>& type);

public:
    float TotalSteps() const { return totalSteps; }
    void SetTotalSteps(float value);
    float CurrentStep() const { return currentStep; }
    void SetCurrentStep(float value);
    void SetStep(float step) { SetCurrentStep(step); }
    /// From 0 to 1.
    float Progress() const { return progress; }
    void SetProgress(float value);
    /// The one that was authored, or the first below this object that can be filled in part.
    const Ref<merivo::Image>& Image();

private:
    void UpdateProgress();

    Ref<Tween> tweener;
    Ref<merivo::Image> image;
    FloatObservable totalSteps{1000}, currentStep{1000}, progress;
    bool isAnimated = true;
    float animationDuration = 0.5f;
    Ease animationEasing = Ease::OutElastic;
};

}
