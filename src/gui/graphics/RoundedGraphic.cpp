/*
 * Keeps four corner roundings and works out from them the arcs that drawn shapes follow.
 * SetRounding shrinks the neighbours of a corner so that pairs fit the image, then asks for an
 * update; ArcRadius shrinks again for the place actually drawn, without touching the stored
 * values. The index and angle arithmetic needs the corners in the order top left, top right,
 * bottom right, bottom left, counted from 0.
 */
#include "gui/graphics/RoundedGraphic.h"

#include <numeric>

#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void RoundedGraphic::Describe(TypeBuilder<RoundedGraphic>& type) {
    type.Field("topLeftRounding", &RoundedGraphic::topLeftRounding)
        .Field("topRightRounding", &RoundedGraphic::topRightRounding)
        .Field("bottomRightRounding", &RoundedGraphic::bottomRightRounding)
        .Field("bottomLeftRounding", &RoundedGraphic::bottomLeftRounding)
        .Property("topLeftRounding", &RoundedGraphic::TopLeftRounding, &RoundedGraphic::SetTopLeftRounding)
        .Property("topRightRounding", &RoundedGraphic::TopRightRounding, &RoundedGraphic::SetTopRightRounding)
        .Property("bottomRightRounding", &RoundedGraphic::BottomRightRounding, &RoundedGraphic::SetBottomRightRounding)
        .Property("bottomLeftRounding", &RoundedGraphic::BottomLeftRounding, &RoundedGraphic::SetBottomLeftRounding)
        .Method("SetUniformRounding", &RoundedGraphic::SetUniformRounding, {"rounding"});
}

float RoundedGraphic::* RoundedGraphic::Member(Corner corner) {
    switch (corner) {
        case Corner::TopLeft:
            return &RoundedGraphic::topLeftRounding;
        case Corner::TopRight:
            return &RoundedGraphic::topRightRounding;
        case Corner::BottomRight:
            return &RoundedGraphic::bottomRightRounding;
        case Corner::BottomLeft:
            return &RoundedGraphic::bottomLeftRounding;
    }
    ThrowUnknown("corner", corner);
}

float RoundedGraphic::Rounding(Corner corner) const { return this->*Member(corner); }

void RoundedGraphic::SetRounding(Corner corner, float value) {
    if (IsLocked()) return;
    // The inner max keeps the upper bound from falling below the lower one, which std::clamp
    // doesn't allow.
    const float rounding = std::clamp(value, 0.0f, std::max(0.0f, MaxRounding()));
    if (std::exchange(this->*Member(corner), rounding) == rounding) return;

    const int place = static_cast<int>(corner);
    // 0 and 1, 2 and 3 share a horizontal side; 0 and 3, 1 and 2 a vertical one.
    const auto beside = static_cast<Corner>(place ^ 1), above = static_cast<Corner>(3 - place);
    Adjustments adjustments;
    // In a width of 100, a new rounding of 70 beside one of 50 leaves the neighbour 30.
    if (ImageWidth() < rounding + Rounding(beside)) adjustments[beside] = ImageWidth() - rounding;
    if (ImageHeight() < rounding + Rounding(above)) adjustments[above] = ImageHeight() - rounding;
    DoSecondaryAdjustments(adjustments);
    ForceUpdate();
}

void RoundedGraphic::DoSecondaryAdjustments(const Adjustments& adjustments) {
    const float most = std::max(0.0f, MaxRounding());
    // Written straight to the fields, so a neighbour's change sets off no adjustments of its own.
    // A rest below 0 becomes 0.
    for (auto [corner, rounding] : adjustments) this->*Member(corner) = std::clamp(rounding, 0.0f, most);
}

int RoundedGraphic::GetCornerVertexIndex(int cornerIndex) const {
    if (cornerIndex < 1 || cornerIndex > 3) return 0;
    // With 14 vertices a corner, corner 2 starts at 28.
    return std::accumulate(cornerVerts.begin(), cornerVerts.begin() + cornerIndex, 0);
}

void RoundedGraphic::SetUniformRounding(float rounding) {
    if (!IsAlive()) return; // its rectangle is gone
    const float value = std::clamp(rounding, 0.0f, std::max(0.0f, MaxRounding() / 2));
    if (bottomLeftRounding == value) return;
    for (Corner corner : allCorners) this->*Member(corner) = value;
    ForceUpdate();
}

float RoundedGraphic::ArcRadius(const merivo::Rect& place, Corner corner) const {
    float share = 1;
    for (int i = 0; i < 4; i++) {
        // One factor for all corners keeps their proportions. In 100 by 200, two roundings of 80
        // along the top need 160, so the share is 0.625 and each gets 50.
        const float both = Rounding(allCorners[i]) + Rounding(allCorners[(i + 1) % 4]);
        const float side = std::max(i % 2 ? place.height : place.width, 0.0f);
        if (both > side) share = std::min(share, side / both);
    }
    return Rounding(corner) * share;
}

Vector2 RoundedGraphic::ArcCenter(const merivo::Rect& place, Corner corner) const {
    const float radius = ArcRadius(place, corner);
    const bool isLeft = corner == Corner::TopLeft || corner == Corner::BottomLeft;
    const bool isTop = corner == Corner::TopLeft || corner == Corner::TopRight;
    return {isLeft ? place.x + radius : place.Max().x - radius, isTop ? place.Max().y - radius : place.y + radius};
}

float RoundedGraphic::ArcAngle(Corner corner, int step, int steps) {
    // The first step lies at the start of the quarter and the last at its end: top left runs from
    // 180 to 90 degrees, top right from 90 to 0. There have to be at least 2 steps.
    const float share = static_cast<float>(step) / static_cast<float>(steps - 1);
    return Pi - (share + static_cast<float>(corner)) * Pi / 2;
}

Vector2 RoundedGraphic::TextureSize() const { return GetSprite().Get() ? NaturalSize() : GetTexture()->Size(); }

float RoundedGraphic::ScaleToFit(Vector2 size) const {
    const Vector2 scale = size / TextureSize();
    return std::min(scale.x, scale.y);
}

// For 200 by 100 into 100 by 100 the fit is 0.5 and the cover 1.
float RoundedGraphic::ScaleToCover(Vector2 size) const {
    const Vector2 scale = size / TextureSize();
    return std::max(scale.x, scale.y);
}

}
