/*
 * Turns a step count into a share from 0 to 1 and shows it as the fill of an image. Both step
 * setters lead to UpdateProgress, which either sets Progress at once or lets a tween call
 * SetProgress until the target is reached.
 */
#include "startup/widgets/ProgressIndicator.h"

namespace merivo {

void ProgressIndicator::Describe(TypeBuilder<ProgressIndicator>& type) {
    type.Property("TotalSteps", &ProgressIndicator::TotalSteps, &ProgressIndicator::SetTotalSteps)
        .Property("CurrentStep", &ProgressIndicator::CurrentStep, &ProgressIndicator::SetCurrentStep)
        .Property("Progress", &ProgressIndicator::Progress, &ProgressIndicator::SetProgress)
        .Method("SetStep", &ProgressIndicator::SetStep, {"step"})
        .Field("image", &ProgressIndicator::image)
        .Field("isAnimated", &ProgressIndicator::isAnimated)
        .Field("animationDuration", &ProgressIndicator::animationDuration)
        .Field("animationEasing", &ProgressIndicator::animationEasing)
        .Refers(&ProgressIndicator::tweener);
}

void ProgressIndicator::SetTotalSteps(float value) {
    totalSteps.Set(this, std::clamp(value, 0.0f, std::numeric_limits<float>::max()), "TotalSteps");
    UpdateProgress();
}

// The step is cut to the present total, so set the total first: with 1000 in place, step 1500 of
// an intended 2000 is stored as 1000.
void ProgressIndicator::SetCurrentStep(float value) {
    if (currentStep.Set(this, std::clamp(value, 0.0f, TotalSteps()), "CurrentStep")) UpdateProgress();
}

void ProgressIndicator::SetProgress(float value) {
    // An elastic ease overshoots, and the clamp turns a passing 1.1 into 1.
    if (progress.Set(this, std::clamp(value, 0.0f, 1.0f), "Progress") && Image()) image->SetFillAmount(progress);
}

const Ref<Image>& ProgressIndicator::Image() {
    // The search runs until something is found; the second test keeps the first match.
    if (!image)
        for (auto& candidate : Host().FindAllBelow<merivo::Image>(Inactive::Include))
            if (candidate->IsFilled() && !image) image = candidate;
    return image;
}

void ProgressIndicator::UpdateProgress() {
    // 250 of 1000 gives 0.25; a total of 0 gives 0 instead of a division by zero.
    float target = TotalSteps() > 0 ? std::clamp(CurrentStep() / TotalSteps(), 0.0f, 1.0f) : 0;
    const bool isUnderWay = tweener && tweener->IsActive();
    if (!isAnimated) {
        // Otherwise the old tween would go on and overwrite the value set here.
        if (isUnderWay) tweener->Kill();
        return SetProgress(target);
    }
    // One tween is reused, so that two never write Progress at once.
    if (isUnderWay) return As<ValueTween<float>>(tweener)->RestartTo(target, animationDuration);
    tweener = Tweens::To(this, &ProgressIndicator::Progress, &ProgressIndicator::SetProgress, target, animationDuration)
                  ->SetEase(animationEasing);
}

}
