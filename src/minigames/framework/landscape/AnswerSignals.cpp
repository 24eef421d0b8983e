#include "minigames/framework/landscape/AnswerSignals.h"

#include "model/scoring/ScoreColors.h"
#include "ui/components/GraphicTweens.h"

namespace merivo {

void AnswerSignals::Describe(TypeBuilder<AnswerSignals>& type) {
    type.Field("single", &AnswerSignals::single)
        .Field("right", &AnswerSignals::right)
        .Field("wrong", &AnswerSignals::wrong)
        .Field("missed", &AnswerSignals::missed);
}

void AnswerSignals::Hide() const {
    for (auto& image : {single, right, wrong, missed})
        if (image) image->Host().SetActive(false);
}

void AnswerSignals::Show(bool isRight) const {
    auto& colors = Settings::Get<ScoreColors>();
    auto& image = single ? single : isRight ? right : wrong;
    if (single) single->SetColor(isRight ? colors.positive : colors.negative);
    if (image) image->Host().SetActive(true);
}

void AnswerSignals::ShowMissed() const {
    auto& image = single ? single : missed;
    if (!image) return;
    image->Host().SetActive(true);
    if (!single) return;
    single->SetColor(Settings::Get<ScoreColors>().positive.WithAlpha(0));
    TweenAlpha(single, 1, 0.35f)->OnComplete(Bind(single.Get(), [light = single.Get()] {
        TweenAlpha(light, 0, 0.75f);
    }));
}

}
