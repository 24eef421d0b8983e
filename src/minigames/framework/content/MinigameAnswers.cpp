#include "minigames/framework/content/MinigameAnswers.h"

namespace merivo {

void CompetenceAnswer::Describe(TypeBuilder<CompetenceAnswer>& type) {
    type.Field("Alternative", &CompetenceAnswer::alternative);
}

void MultipleChoiceAnswer::Describe(TypeBuilder<MultipleChoiceAnswer>& type) {
    type.Field("IsCorrect", &MultipleChoiceAnswer::isCorrect);
}

void HotspotRectangle::Describe(TypeBuilder<HotspotRectangle>& type) {
    type.Field("Left", &HotspotRectangle::left)
        .Field("Right", &HotspotRectangle::right)
        .Field("Top", &HotspotRectangle::top)
        .Field("Bottom", &HotspotRectangle::bottom);
}

void HotspotCircle::Describe(TypeBuilder<HotspotCircle>& type) {
    type.Field("CenterX", &HotspotCircle::centerX)
        .Field("CenterY", &HotspotCircle::centerY)
        .Field("Radius", &HotspotCircle::radius);
}

void HotspotAnswer::Describe(TypeBuilder<HotspotAnswer>& type) { type.Field("Hotspot", &HotspotAnswer::hotspot); }

void ConnectAnswer::Describe(TypeBuilder<ConnectAnswer>& type) {
    type.Field("Left", &ConnectAnswer::left).Field("Right", &ConnectAnswer::right);
}

void ChoiceChainAnswerPair::Describe(TypeBuilder<ChoiceChainAnswerPair>& type) {
    type.Field("Correct", &ChoiceChainAnswerPair::correct).Field("Incorrect", &ChoiceChainAnswerPair::incorrect);
}

}
