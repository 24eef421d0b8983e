/*
 * Draws the stem of a tooltip as one quad, from a side of `stemSource` to the stem's own pivot or
 * to its facing side. `LateUpdate` works out shape and colours anew and marks the vertices dirty
 * when they differ from those last seen, since the source can move or change colour without
 * telling the stem. `BuildMesh` then finds the shape again and adds it. `FindShape` chooses
 * between world corners, for a canvas in the world, and screen corners for the rest. In a shape
 * the first two points are the base at the source, the last two the point.
 */
#include "gui/graphics/TooltipStem.h"

#include "engine/ui/Canvas.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Rects.h"
#include "gui/graphics/GuiUtils.h"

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
        .Field("debugFilter", &TooltipStem::debugFilter)
        .Refers(&TooltipStem::rootCanvas);
}

Ref<Canvas> TooltipStem::RootCanvas() const {
    // Looked up once and then kept while the reference holds, even if the stem moves to another
    // canvas.
    if (!rootCanvas) rootCanvas = GetCanvas();
    return rootCanvas;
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
        // The search begins at the parent, so the stem does not find itself.
        source = Host().Parent()->FindAbove<Graphic>();
    } else if (pointColorSource == PointColorSource::Child) {
        for (auto& child : Host().Children())
            if (!source) source = child->FindBelow<Graphic>();
    } else if (pointColorSource == PointColorSource::Base && baseColorSource != BaseColorSource::Point) {
        // Base and point can each name the other as their source. The condition above stops that
        // circle, and `pointColor` is used instead.
        return BaseColor();
    }
    return source ? source->GetColor() : pointColor;
}

// Shape

/// As seen from the front.
static float AngleBetween(Vector3 a, Vector3 b) {
    // Cross and dot product give an angle from 0 to pi; z is ignored.
    return std::abs(std::atan2(a.x * b.y - a.y * b.x, a.x * b.x + a.y * b.y));
}

TooltipStem::Shape TooltipStem::SourceCorners() const {
    Shape corners;
    const auto places = stemSource->WorldCorners();
    for (size_t i = 0; i < corners.size(); i++) corners[i] = Host().ToLocal(places[i]).value_or(Vector3());
    return corners;
}

TooltipStem::Shape TooltipStem::ScreenCorners() const {
    const auto canvas = RootCanvas();
    const auto camera = canvas ? canvas->ViewCamera() : nullptr;
    const auto places = GetScreenRect(*stemSource).Corners();
    Shape corners;
    for (size_t i = 0; i < corners.size(); i++)
        corners[i] = Rect().ScreenToLocal(places[i], camera.Get()).value_or(Vector2());
    return corners;
}

TooltipStem::Side TooltipStem::FindNearest(const Shape& corners, Vector3 source) const {
    // Corners count from the lower left: 0, then upper left, upper right, lower right. A source to
    // the lower left of the stem (x and y below 0) has its upper right corner, 2, nearest.
    const int nearest = source.x < 0 ? (source.y < 0 ? 2 : 3) : (source.y < 0 ? 1 : 0);
    const int before = (nearest + 3) % 4, after = (nearest + 1) % 4;
    const bool isBeforeWider =
        AngleBetween(corners[nearest], corners[before]) > AngleBetween(corners[nearest], corners[after]);
    // Of the two sides that meet there, the one that looks wider from the stem's origin faces it
    // more. `AutoNearest` takes that one, `AutoNearestSecond` the other.
    return {nearest, isBeforeWider == (sourceSideSelection == RectSide::AutoNearest) ? before : after};
}

TooltipStem::Shape TooltipStem::FindWorldShape() const {
    const auto corners = SourceCorners();
    const auto& [lowerLeft, upperLeft, upperRight, lowerRight] = corners;
    switch (sourceSideSelection) {
        case RectSide::AutoNearest:
        case RectSide::AutoNearestSecond: {
            const Vector3 source = Host().ToLocal(stemSource->Host().Position()).value_or(Vector3());
            const Side side = FindNearest(corners, source);
            // The last two points keep their default, the stem's origin, so the quad ends in a
            // tip. Width and offset of the base play no part here.
            return {corners[side.corner], corners[side.other]};
        }
        case RectSide::Top:
            return {upperLeft, upperRight};
        case RectSide::Bottom:
            return {lowerRight, lowerLeft};
        case RectSide::Left:
            return {lowerLeft, upperLeft};
        case RectSide::Right:
            return {upperRight, lowerRight};
    }
    ThrowUnknown("sourceSideSelection", sourceSideSelection);
}

TooltipStem::Shape TooltipStem::FindScreenShape() const {
    const auto corners = ScreenCorners();
    const auto& [lowerLeft, upperLeft, upperRight, lowerRight] = corners;
    // A positive offset shifts the base to the right, or up.
    auto base = [this](Vector3 first, Vector3 second, Vector3 shift) -> Shape {
        // Both ends are drawn towards the shifted middle, which keeps the base on its side for
        // offsets from -1 to 1. A side from -50 to 50 with offset 0.2 and width 0.5 has its middle
        // at 10 and a base from -20 to 30.
        const Vector3 middle = (first + second) / 2 + shift / 2 * sourceCenterOffset;
        const float width = Clamp01(sourceWidth);
        return {middle + (first - middle) * width, middle + (second - middle) * width};
    };
    switch (sourceSideSelection) {
        case RectSide::AutoNearest:
        case RectSide::AutoNearestSecond:
            break;
        case RectSide::Top:
            return base(upperLeft, upperRight, upperRight - upperLeft);
        case RectSide::Bottom:
            return base(lowerLeft, lowerRight, lowerRight - lowerLeft);
        case RectSide::Left:
            return base(upperLeft, lowerLeft, upperLeft - lowerLeft);
        case RectSide::Right:
            return base(upperRight, lowerRight, upperRight - lowerRight);
        default:
            ThrowUnknown("sourceSideSelection", sourceSideSelection);
    }

    const Side side = FindNearest(corners, (lowerLeft + upperRight) / 2);
    const Vector3 way = corners[side.other] - corners[side.corner];
    // Far is the right or upper end, so the offset has the same direction as on a side chosen by
    // name.
    const bool isOtherFar = way.x + way.y > 0;
    const int far = isOtherFar ? side.other : side.corner, near = isOtherFar ? side.corner : side.other;
    Shape shape = base(corners[far], corners[near], corners[far] - corners[near]);
    if (pointMode == PointMode::Pivot) return shape;
    // Across the gap lies the side of the stem that faces the source.
    const auto own = Rect().Rect().Corners();
    auto opposite = [&](int index) {
        // The nearest corner maps to the one diagonally across, its neighbour to the remaining end
        // of the facing side. For nearest 2 and other 1 these are 0 and (4 - 1 + 4) % 4 = 3: the
        // source's top meets the stem's bottom.
        return own[(index == side.corner ? index + 2 : 2 * side.corner - index + 4) % 4];
    };
    shape[2] = opposite(far);
    shape[3] = opposite(near);
    return shape;
}

std::optional<TooltipStem::Shape> TooltipStem::FindShape() const {
    if (!stemSource || !stemSource->Host().IsActiveInHierarchy()) return {};
    const auto canvas = RootCanvas();
    return canvas && canvas->Mode() == CanvasMode::World ? FindWorldShape() : FindScreenShape();
}

void TooltipStem::LateUpdate() {
    if (!stemSource) return;
    if (Host().LocalRotation() != Quaternion()) {
        if (Allow(debugFilter, DebugLevel::Warning)) Console::Warning("Rotation not supported", this);
        // Done before the shape is found, as the corners are converted to local space.
        Host().SetLocalRotation({});
    }
    const auto shape = FindShape();
    const std::array colors{BaseColor(), PointColor()}; // mostly those of others
    // An inactive source gives no shape, which also counts as a change, so the old quad is
    // cleared.
    if (shape == seenShape && colors == seenColors) return;
    seenShape = shape;
    seenColors = colors;
    SetDirty(Dirty::Vertices);
}

void TooltipStem::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    if (const auto shape = FindShape()) AddShape(mesh, *shape);
}

// These two add to the mesh without clearing it, and need `stemSource` to be set.
void TooltipStem::GenerateScreenspace(MeshBuilder& mesh) const { AddShape(mesh, FindScreenShape()); }
void TooltipStem::GenerateWorldSpace(MeshBuilder& mesh) const { AddShape(mesh, FindWorldShape()); }

void TooltipStem::AddShape(MeshBuilder& mesh, const Shape& shape) const {
    const Color base = BaseColor(), point = PointColor();
    mesh.AddQuad(ConstructVBO(shape, std::array{base, base, point, point}));
}

std::array<UiVertex, 4> TooltipStem::ConstructVBO(std::span<const Vector3> vertices, std::span<const Color> colors) {
    constexpr std::array<Vector2, 4> uvs{{{0, 1}, {1, 1}, {1, 0}, {0, 0}}};
    // More points than colours or texture coordinates would read past their ends; fewer leave the
    // remaining vertices at their defaults.
    if (vertices.size() > std::min(uvs.size(), colors.size())) throw IndexOutOfRangeException();
    auto quad = GuiUtils::CreateUIVertexQuad({}, Color());
    for (size_t i = 0; i < vertices.size(); i++) {
        quad[i] = UiVertex(vertices[i].Flat(), colors[i], uvs[i]);
        // `Flat` drops the depth, which a source at another depth in the world needs.
        quad[i].position.z = vertices[i].z;
    }
    return quad;
}

}
