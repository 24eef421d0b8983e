#include "gui/graphics/TooltipStem.h"

#include "engine/ui/Canvas.h"
#include "foundation/extensions/Enums.h"

namespace merivo {

void TooltipStem::Describe(TypeBuilder<TooltipStem>& type) {
    type.Field("stemSource", &TooltipStem::stemSource)
        .Field("sourceSideSelection", &TooltipStem::sourceSideSelection)
        .Field("sourceWidth", &TooltipStem::sourceWidth)
        .Field("sourceCenterOffset", &TooltipStem::sourceCenterOffset)
        .Field("pointMode", &TooltipStem::pointMode)
        .Field("baseColorSource", &TooltipStem::baseColorSource)
        .Field("pointColorSource", &TooltipStem::pointColorSource)
        .Field("pointColor", &TooltipStem::pointColor)
        .Field("debugFilter", &TooltipStem::debugFilter);
}

// Colours

Color TooltipStem::BaseColor() const {
    switch (baseColorSource) {
        case BaseColorSource::StemSource: {
            auto source = stemSource ? stemSource->GetComponent<Graphic>() : nullptr;
            return source ? source->GetColor() : GetColor();
        }
        case BaseColorSource::Self:
            return GetColor();
        case BaseColorSource::Point:
            return PointColor();
    }
    ThrowUnknown("baseColorSource", baseColorSource);
}

Color TooltipStem::PointColor() const {
    Ref<Graphic> source;
    if (pointColorSource == PointColorSource::Parent && Host().Parent()) {
        source = Host().Parent()->FindAbove<Graphic>();
    } else if (pointColorSource == PointColorSource::Child) {
        for (auto& child : Host().Children())
            if (!source) source = child->FindBelow<Graphic>();
    } else if (pointColorSource == PointColorSource::Base && baseColorSource != BaseColorSource::Point) {
        return BaseColor();
    }
    return source ? source->GetColor() : pointColor;
}

// Shape

/// A side of the bubble, from one end towards the one that a positive offset goes to.
static std::array<Vector2, 2> PartOf(Vector2 from, Vector2 to, float width, float offset) {
    const Vector2 half = (to - from) / 2, middle = from + half + half * offset;
    return {middle + (from - middle) * width, middle + (to - middle) * width};
}

static float AngleBetween(Vector2 a, Vector2 b) { return std::abs(std::atan2(a.x * b.y - a.y * b.x, Dot(a, b))); }

bool TooltipStem::IsInWorld() const {
    auto canvas = GetCanvas();
    return canvas && canvas->Mode() == CanvasMode::World;
}

TooltipStem::Shape TooltipStem::FindNearest(const std::array<Vector2, 4>& corners, Vector2 source) const {
    // The bubble's corner that is nearest to here, and those beside it. Corners are numbered with the clock from the
    // lower left.
    const int nearest = source.x < 0 ? (source.y < 0 ? 2 : 3) : (source.y < 0 ? 1 : 0);
    const int before = (nearest + 3) % 4, after = (nearest + 1) % 4;
    const Vector2 corner = corners[nearest];
    const bool looksWider = AngleBetween(corner, corners[before]) > AngleBetween(corner, corners[after]);
    const int other = looksWider == (sourceSideSelection == RectSide::AutoNearest) ? before : after;

    const Vector2 side = corners[other] - corner;
    const bool isOtherFar = side.x + side.y > 0;
    const int far = isOtherFar ? other : nearest, near = isOtherFar ? nearest : other;
    if (IsInWorld()) return {corner, corners[other]};
    const auto base = PartOf(corners[near], corners[far], Clamp01(sourceWidth), sourceCenterOffset);
    if (pointMode == PointMode::Pivot) return {base[1], base[0]};

    // Across the gap lies the side of the stem that faces the bubble.
    const auto own = Rect().Rect().Corners();
    auto opposite = [&](int index) { return own[(index == nearest ? nearest + 2 : 2 * nearest - index + 4) % 4]; };
    return {base[1], base[0], opposite(far), opposite(near)};
}

std::optional<TooltipStem::Shape> TooltipStem::FindShape() const {
    if (!stemSource || !stemSource->Host().IsActiveInHierarchy()) return {};
    std::array<Vector2, 4> corners;
    const auto places = stemSource->WorldCorners();
    for (size_t i = 0; i < corners.size(); i++) corners[i] = Host().ToLocal(places[i]).value_or(Vector3()).Flat();
    const auto [lowerLeft, upperLeft, upperRight, lowerRight] = corners;

    // In the world the base always takes the whole side.
    const bool isInWorld = IsInWorld();
    const float width = isInWorld ? 1 : Clamp01(sourceWidth), offset = isInWorld ? 0 : sourceCenterOffset;
    auto pointed = [](std::array<Vector2, 2> base) { return Shape{base[0], base[1]}; };
    switch (sourceSideSelection) {
        case RectSide::AutoNearest:
        case RectSide::AutoNearestSecond:
            return FindNearest(corners, isInWorld
                                            ? Host().ToLocal(stemSource->Host().Position()).value_or(Vector3()).Flat()
                                            : (lowerLeft + upperRight) / 2);
        case RectSide::Top:
            return pointed(PartOf(upperLeft, upperRight, width, offset));
        case RectSide::Bottom:
            return pointed(PartOf(lowerLeft, lowerRight, width, offset));
        case RectSide::Left:
            return pointed(PartOf(lowerLeft, upperLeft, width, offset));
        case RectSide::Right:
            return pointed(PartOf(lowerRight, upperRight, width, offset));
    }
    ThrowUnknown("sourceSideSelection", sourceSideSelection);
}

void TooltipStem::LateUpdate() {
    if (!stemSource) return;
    if (Host().LocalRotation() != Quaternion()) {
        if (Allow(debugFilter, DebugLevel::Warning)) Console::Warning("Rotation not supported", this);
        Host().SetLocalRotation({});
    }
    // The colours are mostly those of others.
    if (FindShape() != drawn || drawnColors != std::array{BaseColor(), PointColor()}) SetDirty(Dirty::Vertices);
}

void TooltipStem::BuildMesh(MeshBuilder& mesh) {
    drawn = FindShape();
    if (!drawn) return;
    const auto [base, point] = drawnColors = {BaseColor(), PointColor()};
    auto& [a, b, c, d] = *drawn;
    mesh.AddQuad(std::array{UiVertex(a, base, {0, 1}), UiVertex(b, base, {1, 1}), UiVertex(c, point, {1, 0}),
                            UiVertex(d, point, {0, 0})});
}

}
