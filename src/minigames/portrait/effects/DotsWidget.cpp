/*
 * Lets three dots jump in two waves per round, on one endless sequence. Enabling starts a short
 * wait, after which the sequence is built and, with `fadeIn`, a later fade is set up. Disabling
 * cancels both the wait and the fade and puts the alpha back to the value that the next enabling
 * starts from.
 */
#include "minigames/portrait/effects/DotsWidget.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void DotsWidget::Describe(TypeBuilder<DotsWidget>& type) {
    type.Field("distance", &DotsWidget::distance)
        .Field("leftDot", &DotsWidget::leftDot)
        .Field("middleDot", &DotsWidget::middleDot)
        .Field("rightDot", &DotsWidget::rightDot)
        .Field("dotsCanvasGroup", &DotsWidget::dotsCanvasGroup)
        .Field("fadeIn", &DotsWidget::fadeIn)
        .Field("inEase", &DotsWidget::inEase)
        .Field("outEase", &DotsWidget::outEase)
        .Field("firstWaveStart", &DotsWidget::firstWaveStart)
        .Field("secondWaveStart", &DotsWidget::secondWaveStart)
        .Field("timeBetweenWaveSegments", &DotsWidget::timeBetweenWaveSegments)
        .Field("waveDuration", &DotsWidget::waveDuration)
        .Refers(&DotsWidget::sequence)
        .Refers(&DotsWidget::fade)
        .Refers(&DotsWidget::start)
        .Method("PlaySequence", &DotsWidget::PlaySequence)
        .Method("TestRebuildSequence", &DotsWidget::TestRebuildSequence);
}

float DotsWidget::GetDuration(float percentage) {
    constexpr float round = 1.5f;
    // With a round of 1.5 s, 40 becomes 0.6 s.
    return percentage / 100 * round;
}

void DotsWidget::Enabled() {
    constexpr double untilItIsLong = 0.5; // a short wait needs no dots
    constexpr float untilTheyAreSeen = 1, seconds = 0.5f;
    // Taken only once, before the first jump, so that a later rebuild doesn't take a raised dot
    // for one at rest.
    if (!originalHeight) originalHeight = leftDot->LocalPosition().y;
    dotsCanvasGroup->SetAlpha(fadeIn ? 0 : 1);
    // With `fadeIn` the dots begin to show 1.5 s after enabling and are full at 2 s: the wait of
    // 0.5, the delay of 1 and the fade of 0.5.
    start = Execute::Delayed(untilItIsLong, Bind(this, [this] {
                                 PlaySequence();
                                 if (!fadeIn) return;
                                 fade = TweenAlpha(dotsCanvasGroup, 1, seconds)->SetDelay(untilTheyAreSeen);
                             }));
}

void DotsWidget::Disabled() {
    if (start) start->Cancel();
    if (fade) fade->Kill();
    if (dotsCanvasGroup) dotsCanvasGroup->SetAlpha(fadeIn ? 0 : 1);
}

void DotsWidget::PlaySequence() {
    if (sequence) sequence->Kill();
    sequence = BuildSequence();
}

Ref<TweenSequence> DotsWidget::BuildSequence() {
    auto round = Tweens::Sequence(this);
    const Ref<SceneObject> dots[] = {leftDot, middleDot, rightDot};
    for (auto& dot : dots) {
        // All three get the height of the left dot; before there is one, each keeps its own.
        const Vector3 place = dot->LocalPosition();
        dot->SetLocalPosition({place.x, originalHeight.value_or(place.y), place.z});
    }
    for (int wave : {firstWaveStart, secondWaveStart})
        for (int i = 0; i < 3; i++) InsertJump(*round, dots[i], wave + i * timeBetweenWaveSegments);
    round->SetLoops(-1);
    return round;
}

void DotsWidget::InsertJump(TweenSequence& round, const Ref<SceneObject>& dot, int begin) {
    // The present place counts as rest, so BuildSequence has to put the dots back before it
    // inserts a jump.
    const Vector3 rest = dot->LocalPosition();
    auto move = [&](int at, Vector3 goal, Ease ease) {
        // By default 7.5 hundredths of a round, which is 0.1125 s.
        const float seconds = GetDuration(static_cast<float>(waveDuration) / 2);
        round.Insert(
            GetDuration(static_cast<float>(at)),
            Tweens::To(dot, &SceneObject::LocalPosition, &SceneObject::SetLocalPosition, goal, seconds)->SetEase(ease));
    };
    move(begin, rest + distance, inEase);
    move(begin + waveDuration, rest, outEase);
}

}
