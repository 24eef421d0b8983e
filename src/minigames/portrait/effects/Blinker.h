#pragma once

#include "engine/time/Tween.h"
#include "engine/ui/Image.h"

namespace merivo::portrait {

/// Lets the image beside it come and go.
class Blinker final : public Component {
    TYPE(Blinker, Component)
    static void Describe(TypeBuilder<Blinker>& type);

public:
    /// Comes and goes, and waits to be played.
    static Ref<TweenSequence> SetUpBlinker(const Ref<Image>& target, float duration, Ease inEase, Ease outEase);
    Ref<Image> GetImage() const { return GetComponent<Image>(); }
    void RestartBlinker();
    /// It is out of sight until it plays on.
    void PauseBlinker();
    void PlayBlinker() {
        if (blinker) blinker->Play();
    }

protected:
    void Created() override { RestartBlinker(); }

private:
    float blinkDuration = 0.7f;
    Ease inEase = Ease::InQuad, outEase = Ease::OutQuad;
    Ref<TweenSequence> blinker;
};

}
