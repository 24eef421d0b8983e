#include "minigames/framework/landscape/AnswerSignals.h"

#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void AnswerSignals::HideSignals() const {
    for (auto& image : {backgroundSignalImage, correctSignalImage, wrongSignalImage, missedSignalImage})
        if (image) image->Host().SetActive(false);
}

void AnswerSignals::ShowSignal(bool isRight) const {
    auto& colors = Settings::Get<ScoreColors>();
    auto& image = backgroundSignalImage ? backgroundSignalImage : isRight ? correctSignalImage : wrongSignalImage;
    if (backgroundSignalImage) backgroundSignalImage->SetColor(isRight ? colors.positive : colors.negative);
    if (image) image->Host().SetActive(true);
}

void AnswerSignals::ShowMissedSignal() const {
    auto& image = backgroundSignalImage ? backgroundSignalImage : missedSignalImage;
    if (!image) return;
    image->Host().SetActive(true);
    if (!backgroundSignalImage) return;
    image->SetColor(Settings::Get<ScoreColors>().positive.WithAlpha(0));
    TweenAlpha(image, 1, 0.35f)->OnComplete(Bind(image.Get(), [light = image.Get()] { TweenAlpha(light, 0, 0.75f); }));
}

}
