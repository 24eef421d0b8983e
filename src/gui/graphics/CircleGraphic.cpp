#include "gui/graphics/CircleGraphic.h"

#include "engine/log/Console.h"
#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void CircleGraphic::Describe(TypeBuilder<CircleGraphic>& type) {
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
    if (std::abs(value - fillPercent) <= 0.001f) return;
    fillPercent = std::clamp(value, 0.0f, 100.0f);
    SetDirty(Dirty::Vertices);
}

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

float CircleGraphic::GetRadius() const {
    const Vector2 size = Rect().Size();
    return std::abs(Dot(Select(radiusControlledBy, size), Rect().Pivot() * size));
}

float CircleGraphic::GetRegulatedThickness() const {
    return std::clamp(thickness, 0.0f, std::max(0.0f, ControllingSide() / 2));
}

void CircleGraphic::BuildRing(MeshBuilder& mesh, const Ring& ring) const {
    const int filled = static_cast<int>(fillPercent * static_cast<float>(segments) / 100);
    const float step = 360 / static_cast<float>(std::max(segments, 1)), end = fillPercent * 3.6f;
    const float direction = fillDirection == FillDirection::Clockwise ? -1 : 1;
    auto add = [&](float from, float to) {
        auto point = [&](float degrees, float radius) {
            return GuiUtils::OnCircle({}, radius, ToRadians(direction * (fillStartDegrees + degrees)));
        };
        // Either way round, the quads are drawn with the clock.
        const bool isBack = direction > 0;
        const float first = isBack ? to : from, last = isBack ? from : to;
        const float left = isBack ? 1 : 0, right = 1 - left;
        mesh.AddQuad(std::array{UiVertex(point(first, ring.outer), ring.outerColor, {left, 1}),
                                UiVertex(point(last, ring.outer), ring.outerColor, {right, 1}),
                                UiVertex(point(last, ring.inner), ring.innerColor, {right, 0}),
                                UiVertex(point(first, ring.inner), ring.innerColor, {left, 0})});
    };
    for (int i = 0; i < filled; i++) add(static_cast<float>(i) * step, static_cast<float>(i + 1) * step);
    const float drawn = static_cast<float>(filled) * step;
    if (fractionalSegment && end > drawn + 1e-3f) add(drawn, end);
}

std::pair<Color, Color> CircleGraphic::EdgeColors(Color blurColor) const {
    Color edge = Lerp(blurColor.WithAlpha(1), GetColor(), blurBleed);
    edge.a *= blurOpacity;
    return {edge, blurColor.WithAlpha(blurColor.a * blurOpacity)};
}

void CircleGraphic::BuildMesh(MeshBuilder& mesh) {
    const float radius = GetRadius(), depth = radius - (thickness > 0 ? GetRegulatedThickness() : thickness);
    const float outer = std::max(radius, depth), inner = std::min(radius, depth);
    if (blur < -depth) blur = -depth;
    const Color color = GetColor();
    BuildRing(mesh, {outer, border ? inner : 0, color, color});

    if (blur <= 0) return;
    if (blurColorSameAsColor) outerBlurColor = innerBlurColor = color.WithAlpha(0);
    const float innerWidth = blur * (1 - Clamp01(blurInnerOuterBias)) * (1 - blurWidthSplit);
    const float outerWidth = blur * (1 - Clamp01(-blurInnerOuterBias)) * (1 + blurWidthSplit);
    if (border) {
        auto [near, far] = EdgeColors(innerBlurColor);
        BuildRing(mesh, {inner, inner - innerWidth, near, far});
    }
    auto [near, far] = EdgeColors(outerBlurColor);
    BuildRing(mesh, {outer + outerWidth, outer, far, near});
}

bool CircleGraphic::HitTest(Vector2 point, const Camera* camera) const {
    const auto place = Rect().ScreenToLocal(point, camera);
    if (!place) return false;
    if (raycastFilter == RaycastFilterType::Rect) return true;

    const float distance = place->Length(), radius = GetRadius(), inner = radius - GetRegulatedThickness();
    if (raycastFilter == RaycastFilterType::Border && border) {
        if (distance < std::min(radius, inner) || distance > std::max(radius, inner)) return false;
    } else if (raycastFilter == RaycastFilterType::Shape || !border) {
        if (distance > std::max(radius, inner)) return false;
    } else {
        Console::Error("Unknown RaycastFilterType : " + Value(raycastFilter).ToText());
        return false;
    }
    if (fillPercent >= 100) return true;
    float angle = std::atan2(place->y, place->x) * 180 / Pi;
    if (angle < 0) angle += 360;
    if (fillDirection == FillDirection::Clockwise) angle = 360 - angle;
    // What an arc covers beyond a full turn is not hit.
    return angle >= fillStartDegrees && angle <= fillStartDegrees + fillPercent * 3.6f;
}

}
