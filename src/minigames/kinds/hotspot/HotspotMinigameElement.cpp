/*
 * Turns the distances and circles of hotspot content into rectangles in shares of the picture,
 * counted from its lower left corner. HotspotPage uses these areas both to place its touch regions
 * and to test what they cover. Nothing is clipped here, so an area may reach beyond 0 to 1.
 */
#include "minigames/kinds/hotspot/HotspotMinigameElement.h"

namespace merivo {

static Rect Between(double left, double bottom, double right, double top) {
    return Rect::Between({static_cast<float>(left), static_cast<float>(bottom)},
                         {static_cast<float>(right), static_cast<float>(top)});
}

void HotspotRectangle::Describe(TypeBuilder<HotspotRectangle>& type) {
    type.Field("Left", &HotspotRectangle::left)
        .Field("Right", &HotspotRectangle::right)
        .Field("Top", &HotspotRectangle::top)
        .Field("Bottom", &HotspotRectangle::bottom);
}

// Left 0.1, right 0.2, top 0.3 and bottom 0.4 give x from 0.1 to 0.8 and y from 0.4 to 0.7.
Rect HotspotRectangle::Area() { return Between(left, bottom, 1 - right, 1 - top); }

void HotspotCircle::Describe(TypeBuilder<HotspotCircle>& type) {
    type.Field("CenterX", &HotspotCircle::centerX)
        .Field("CenterY", &HotspotCircle::centerY)
        .Field("Radius", &HotspotCircle::radius);
}

Rect HotspotCircle::Area() {
    // The replacement is stored, so later readers of the radius see 0.2 too.
    if (std::isinf(radius)) radius = 0.2;
    const double middle = 1 - centerY;
    // This is the square around the circle, corners included. Centre (0.5, 0.25) with radius 0.1
    // gives x from 0.4 to 0.6 and y from 0.65 to 0.85.
    return Between(centerX - radius, middle - radius, centerX + radius, middle + radius);
}

void HotspotAnswer::Describe(TypeBuilder<HotspotAnswer>& type) { type.Field("Hotspot", &HotspotAnswer::hotspot); }

void HotspotMinigameElement::Describe(TypeBuilder<HotspotMinigameElement>& type) {
    type.Field("Question", &HotspotMinigameElement::question)
        .Field("Answers", &HotspotMinigameElement::answers)
        .Field("NumCorrectRequired", &HotspotMinigameElement::numCorrectRequired);
}

}
