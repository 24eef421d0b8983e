/*
 * Fades an image in and out with an endless tween, which each restart builds anew from the current
 * settings and which pausing rewinds.
 */
#include "minigames/portrait/effects/Blinker.h"

#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void Blinker::Describe(TypeBuilder<Blinker>& type) {
    type.Needs<Image>()
        .Field("blinkDuration", &Blinker::blinkDuration)
        .Field("inEase", &Blinker::inEase)
        .Field("outEase", &Blinker::outEase)
        .Refers(&Blinker::blinker)
        .Method("RestartBlinker", &Blinker::RestartBlinker)
        .Method("PauseBlinker", &Blinker::PauseBlinker)
        .Method("PlayBlinker", &Blinker::PlayBlinker);
}

static void Hide(const Ref<Image>& image) { image->SetColor(image->GetColor().WithAlpha(0)); }

Ref<TweenSequence> Blinker::SetUpBlinker(const Ref<Image>& target, float duration, Ease inEase, Ease outEase) {
    Hide(target);
    // Each way takes half of `duration`: 0.7 gives 0.35 s up and 0.35 s down. It begins and ends
    // at alpha 0, so the loop has no jump.
    auto blinker = Tweens::Sequence(target)
                       ->Append(TweenAlpha(target, 1, duration / 2)->SetEase(inEase))
                       ->Append(TweenAlpha(target, 0, duration / 2)->SetEase(outEase));
    blinker->SetLoops(-1)->SetAutoKill(false);
    blinker->Pause();
    return blinker;
}

void Blinker::PauseBlinker() {
    if (blinker) blinker->Rewind();
    Hide(GetImage());
}

void Blinker::RestartBlinker() {
    // The old one loops without end, so left alive it would pull at the same alpha as the new one.
    if (blinker) blinker->Kill();
    blinker = SetUpBlinker(GetImage(), blinkDuration, inEase, outEase);
    blinker->Play();
}

}
