/*
 * Animates the marks that HotspotPage puts on a place: a ring that fills up for a found one, and a
 * mark that shrinks onto the picture for a missed one.
 */
#include "minigames/kinds/hotspot/HotspotFeedback.h"

#include "engine/ui/Image.h"
#include "ui/components/GraphicTweens.h"

namespace merivo::portrait {

void HotspotCorrectAnswerFeedback::Describe(TypeBuilder<HotspotCorrectAnswerFeedback>& type) {
    type.Field("maskImage", &HotspotCorrectAnswerFeedback::maskImage)
        .Field("backgroundImage", &HotspotCorrectAnswerFeedback::backgroundImage)
        .Method("Show", &HotspotCorrectAnswerFeedback::Show);
}

void HotspotCorrectAnswerFeedback::Show() {
    // The fill starts from whatever amount the image has, so the template has to come with an
    // empty ring. InCubic starts slowly: after half the time, an eighth is drawn.
    Tweens::To(maskImage, &Image::FillAmount, &Image::SetFillAmount, 1, 0.5f)
        ->SetEase(Ease::InCubic)
        ->OnComplete(Bind(this, [this] { backgroundImage->Host().SetActive(true); }));
}

void HotspotIncorrectAnswerFeedback::Describe(TypeBuilder<HotspotIncorrectAnswerFeedback>& type) {
    type.Method("Show", &HotspotIncorrectAnswerFeedback::Show);
}

void HotspotIncorrectAnswerFeedback::Show() { Fall(3, 1, Ease::OutQuad); }

void HotspotIncorrectAnswerFeedback::Fall(float fromScale, float seconds, Ease ease) {
    // The large size is set before the tween starts, which then ends at scale 1. With Show's
    // values the scale is 1.5 after half a second.
    Host().SetLocalScale({fromScale, fromScale, fromScale});
    TweenScale(&Host(), 1, seconds)->SetEase(ease);
}

}
