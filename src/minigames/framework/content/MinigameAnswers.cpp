#include "minigames/framework/content/MinigameAnswers.h"

namespace merivo {

static Rect Between(double left, double bottom, double right, double top) {
    return Rect::Between({static_cast<float>(left), static_cast<float>(bottom)},
                         {static_cast<float>(right), static_cast<float>(top)});
}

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

Rect HotspotRectangle::Area() const { return Between(left, bottom, 1 - right, 1 - top); }

void HotspotCircle::Describe(TypeBuilder<HotspotCircle>& type) {
    type.Field("CenterX", &HotspotCircle::centerX)
        .Field("CenterY", &HotspotCircle::centerY)
        .Field("Radius", &HotspotCircle::radius);
}

Rect HotspotCircle::Area() const {
    const double size = std::isinf(radius) ? 0.2 : radius, middle = 1 - centerY;
    return Between(centerX - size, middle - size, centerX + size, middle + size);
}

void HotspotAnswer::Describe(TypeBuilder<HotspotAnswer>& type) { type.Field("Hotspot", &HotspotAnswer::hotspot); }

void ConnectAnswer::Describe(TypeBuilder<ConnectAnswer>& type) {
    type.Field("Left", &ConnectAnswer::left).Field("Right", &ConnectAnswer::right);
}

void ChoiceChainAnswerPair::Describe(TypeBuilder<ChoiceChainAnswerPair>& type) {
    type.Field("Correct", &ChoiceChainAnswerPair::correct).Field("Incorrect", &ChoiceChainAnswerPair::incorrect);
}

}
