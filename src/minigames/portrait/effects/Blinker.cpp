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

void Blinker::Hide() {
    auto image = GetComponent<Image>();
    image->SetColor(image->GetColor().WithAlpha(0));
}

void Blinker::PauseBlinker() {
    blinker->Rewind();
    Hide();
}

void Blinker::RestartBlinker() {
    if (blinker) blinker->Kill();
    Hide();
    auto image = GetComponent<Image>();
    blinker = Tweens::Sequence(this)
                  ->Append(TweenAlpha(image, 1, blinkDuration / 2)->SetEase(inEase))
                  ->Append(TweenAlpha(image, 0, blinkDuration / 2)->SetEase(outEase));
    blinker->SetLoops(-1)->SetAutoKill(false);
}

}
