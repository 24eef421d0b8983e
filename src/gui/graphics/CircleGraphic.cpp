/*
 * Builds a disc or ring around the pivot from quads, one for each segment of the arc, and decides
 * which points count as hit. BuildMesh works out radii and segment counts, then sends the solid
 * shape and up to two soft edges through BuildRing, which hands each piece to BuildSegment. The
 * soft edges are rings too, differing only in radii and in having two colours. HitTest measures
 * its angles in the same sense as the mesh, so the two have to change together.
 */
#include "gui/graphics/CircleGraphic.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void CircleGraphic::Describe(TypeBuilder<CircleGraphic>& type) {
    // Not every registered setter marks the graphic dirty: those for fillStartDegrees, border and
    // thickness just store the value, and ForceUpdate makes such changes show.
    type.Field("texture", &CircleGraphic::texture)
        .Field("raycastFilter", &CircleGraphic::raycastFilter)
        .Field("radiusControlledBy", &CircleGraphic::radiusControlledBy)
        .Field("fillPercent", &CircleGraphic::fillPercent)
        .Field("fillDirection", &CircleGraphic::fillDirection)
        .Field("fillStartDegrees", &CircleGraphic::fillStartDegrees)
        .Field("blur", &CircleGraphic::blur)
        .Field("border", &CircleGraphic::border)
        .Field("thickness", &CircleGraphic::thickness)
        .Field("blurInnerOuterBias", &CircleGraphic::blurInnerOuterBias)
        .Field("blurWidthSplit", &CircleGraphic::blurWidthSplit)
        .Field("blurColorSameAsColor", &CircleGraphic::blurColorSameAsColor)
        .Field("outerBlurColor", &CircleGraphic::outerBlurColor)
        .Field("innerBlurColor", &CircleGraphic::innerBlurColor)
        .Field("blurBleed", &CircleGraphic::blurBleed)
        .Field("blurOpacity", &CircleGraphic::blurOpacity)
        .Field("segments", &CircleGraphic::segments)
        .Field("fractionalSegment", &CircleGraphic::fractionalSegment)
        .Property("texture", &CircleGraphic::GetTexture, &CircleGraphic::SetTexture)
        .Property("fillPercent", &CircleGraphic::FillPercent, &CircleGraphic::SetFillPercent)
        .Property("fillStartDegrees", &CircleGraphic::FillStartDegrees, &CircleGraphic::SetFillStartDegrees)
        .Property("border", &CircleGraphic::Border, &CircleGraphic::SetBorder)
        .Property("thickness", &CircleGraphic::Thickness, &CircleGraphic::SetThickness)
        .Method("ForceUpdate", &CircleGraphic::ForceUpdate);
}

void CircleGraphic::SetTexture(const Ref<merivo::Texture>& value) {
    if (texture == value) return;
    texture = value;
    SetDirty();
}

void CircleGraphic::SetFillPercent(float value) {
    // The unclamped value is compared, so 150 on a full circle still passes, is stored as 100 and
    // marks the vertices dirty.
    if (std::abs(value - fillPercent) <= 0.001f) return;
    fillPercent = std::clamp(value, 0.0f, 100.0f);
    SetDirty(Dirty::Vertices);
}

// Gives a unit vector that picks width or height through a dot product. For equal sides both
// LongestSide and ShortestSide choose the height, which matters to GetRadius if the pivot differs
// between the axes.
static Vector2 Select(CircleGraphic::RadiusSource source, Vector2 size) {
    const Vector2 width{1, 0}, height{0, 1};
    switch (source) {
        case CircleGraphic::RadiusSource::Width:
            return width;
        case CircleGraphic::RadiusSource::Height:
            return height;
        case CircleGraphic::RadiusSource::LongestSide:
            return size.x > size.y ? width : height;
        case CircleGraphic::RadiusSource::ShortestSide:
            return size.x < size.y ? width : height;
    }
    ThrowUnknown("source", source);
}

float CircleGraphic::ControllingSide() const {
    const Vector2 size = Rect().Size();
    return Dot(Select(radiusControlledBy, size), size);
}

float CircleGraphic::GetRadius(RadiusSource source) const {
    const Vector2 size = Rect().Size();
    // The radius is the distance from the pivot to the lower or left edge: a height of 60 gives 30
    // with the pivot at 0.5, but 15 at 0.25. A pivot outside the rectangle could make it negative,
    // hence the absolute value.
    return std::abs(Dot(Select(source, size), Rect().Pivot() * size));
}

float CircleGraphic::GetRegulatedThickness() const {
    // The inner maximum keeps the upper bound from dropping below the lower one, which std::clamp
    // doesn't allow. A side of 60 limits a thickness of 40 to 30.
    return std::clamp(thickness, 0.0f, std::max(0.0f, ControllingSide() / 2));
}

void CircleGraphic::BuildRing(MeshBuilder& mesh, int filledSegments, float degreesPerSegment, float direction,
                              float outerRadius, float innerRadius, Color outerColor, Color innerColor) const {
    auto add = [&](float from, float to) {
        BuildSegment(mesh, fillStartDegrees + from, fillStartDegrees + to, direction, outerRadius, innerRadius,
                     outerColor, innerColor);
    };
    for (int i = 0; i < filledSegments; i++)
        add(static_cast<float>(i) * degreesPerSegment, static_cast<float>(i + 1) * degreesPerSegment);
    // The remainder ends exactly at the fill angle. With 48 segments, 26 percent gives 12 whole
    // ones up to 90 degrees and a last piece from 90 to 93.6; at a whole number of segments this
    // piece has no width.
    if (fractionalSegment) add(static_cast<float>(filledSegments) * degreesPerSegment, fillPercent / 100 * 360);
}

void CircleGraphic::BuildSegment(MeshBuilder& mesh, float startDegrees, float endDegrees, float direction,
                                 float outerRadius, float innerRadius, Color outerColor, Color innerColor) {
    // Either way round, the quads are drawn with the clock.
    const bool isBack = direction >= 0;
    // Against the clock the two ends are swapped, so that the vertices still run with the clock.
    // With the clock the angles are negated instead: a start of 90 degrees becomes -90, which is
    // at the bottom.
    const float from = ToRadians(direction * (isBack ? endDegrees : startDegrees));
    const float to = ToRadians(direction * (isBack ? startDegrees : endDegrees));
    // Swapping u along with the ends keeps u = 0 at the start of the segment and u = 1 at its end
    // in both directions.
    const float left = isBack ? 1 : 0, right = 1 - left;
    mesh.AddQuad(
        SetVboEdge(std::array{GuiUtils::OnCircle({}, outerRadius, from), GuiUtils::OnCircle({}, outerRadius, to),
                              GuiUtils::OnCircle({}, innerRadius, to), GuiUtils::OnCircle({}, innerRadius, from)},
                   std::array<Vector2, 4>{{{left, 1}, {right, 1}, {right, 0}, {left, 0}}}, outerColor, innerColor));
}

std::array<UiVertex, 4> CircleGraphic::SetVboEdge(std::span<const Vector2, 4> vertices, std::span<const Vector2, 4> uvs,
                                                  Color outerColor, Color innerColor) {
    return {UiVertex(vertices[0], outerColor, uvs[0]), UiVertex(vertices[1], outerColor, uvs[1]),
            UiVertex(vertices[2], innerColor, uvs[2]), UiVertex(vertices[3], innerColor, uvs[3])};
}

std::array<UiVertex, 4> CircleGraphic::SetVbo(std::span<const Vector2> vertices, std::span<const Vector2> uvs) const {
    return GuiUtils::CreateUIVertexQuad(vertices, GetColor(), uvs);
}

std::pair<Color, Color> CircleGraphic::EdgeColors(Color blurColor) const {
    // The blur colour is made opaque before mixing, since its own alpha is often 0 and would thin
    // out the edge where it touches the shape. That alpha counts only at the far end.
    Color edge = Lerp(blurColor.WithAlpha(1), GetColor(), blurBleed);
    edge.a *= blurOpacity;
    return {edge, blurColor.WithAlpha(blurColor.a * blurOpacity)};
}

void CircleGraphic::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const float radius = GetRadius(radiusControlledBy);
    // A positive thickness goes inwards and is limited, a negative one goes outwards as it is. For
    // a radius of 30, a thickness of 5 gives a ring from 25 to 30, and -5 one from 30 to 35.
    const float depth = radius - (thickness > 0 ? GetRegulatedThickness() : thickness);
    const float outer = std::max(radius, depth), inner = std::min(radius, depth);
    if (blur < -depth) blur = -depth;
    // Rounded down; BuildRing adds what is left over if fractionalSegment is set.
    const int filledSegments = static_cast<int>(fillPercent * static_cast<float>(segments) / 100);
    const float degreesPerSegment = 360 / static_cast<float>(std::max(segments, 1));
    const float direction = fillDirection == FillDirection::Clockwise ? -1 : 1;
    auto build = [&](float outerRadius, float innerRadius, Color outerColor, Color innerColor) {
        BuildRing(mesh, filledSegments, degreesPerSegment, direction, outerRadius, innerRadius, outerColor, innerColor);
    };
    const Color color = GetColor();
    // Without a border the inner radius is 0, so each quad collapses to a triangle at the pivot.
    build(outer, border ? inner : 0, color, color);

    if (blur <= 0) return;
    // This overwrites the members themselves, so colours set earlier don't come back when the flag
    // is turned off.
    if (blurColorSameAsColor) outerBlurColor = innerBlurColor = color.WithAlpha(0);
    // A positive bias narrows only the inner edge, a negative one only the outer. A blur of 10
    // with a bias of 0.25 and a split of 0.2 gives 10 * 0.75 * 0.8 = 6 inside and 10 * 1 * 1.2 =
    // 12 outside.
    const float innerWidth = blur * (1 - Clamp01(blurInnerOuterBias)) * (1 - blurWidthSplit);
    const float outerWidth = blur * (1 - Clamp01(-blurInnerOuterBias)) * (1 + blurWidthSplit);
    if (border) {
        auto [near, far] = EdgeColors(innerBlurColor);
        build(inner, inner - innerWidth, near, far);
    }
    auto [near, far] = EdgeColors(outerBlurColor);
    // The colours change places here because the outer soft edge touches the shape with its inner
    // radius.
    build(outer + outerWidth, outer, far, near);
}

bool CircleGraphic::HitTest(Vector2 point, const Camera* camera) const {
    const auto place = Rect().ScreenToLocal(point, camera);
    if (!place) return false;
    // This filter accepts the point without looking at the radius or the arc.
    if (raycastFilter == RaycastFilterType::Rect) return true;

    const float distance = place->Length(), radius = GetRadius(radiusControlledBy);
    const float inner = radius - GetRegulatedThickness();
    if (raycastFilter == RaycastFilterType::Border && border) {
        if (distance < std::min(radius, inner) || distance > std::max(radius, inner)) return false;
    } else if (raycastFilter == RaycastFilterType::Shape || !border) {
        if (distance > std::max(radius, inner)) return false;
    } else {
        Console::Error("Unknown RaycastFilterType : " + Value(raycastFilter).ToText());
        return false;
    }
    // A full circle has to leave here: starting at 90 degrees it would end at 450, and the
    // comparison below would refuse angles under 90.
    if (fillPercent >= 100) return true;
    float angle = std::atan2(place->y, place->x) * 180 / Pi;
    if (angle < 0) angle += 360;
    // Matches the negated angles of BuildSegment: a point straight down is at 270 degrees and
    // becomes 90.
    if (fillDirection == FillDirection::Clockwise) angle = 360 - angle;
    // What an arc covers beyond a full turn is not hit.
    return angle >= fillStartDegrees && angle <= fillStartDegrees + fillPercent * 3.6f;
}

}
