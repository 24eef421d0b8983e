/*
 * Builds a round shadow as a hard disc, a disc with a soft edge or a soft ring without a middle.
 * BuildMesh finds the place first, because that limits the blur, then picks the mode, sizes the
 * arrays for it and lets one of three methods fill them. Those methods write with at() into
 * exactly the sizes ValidateArraySizes set, so vertex layout, index counts and sizes must change
 * together.
 */
#include "gui/graphics/CircleShadow.h"

#include "foundation/extensions/Enums.h"
#include "gui/graphics/GuiUtils.h"

namespace merivo {

void CircleShadow::Describe(TypeBuilder<CircleShadow>& type) {
    type.Field("segments", &CircleShadow::segments)
        .Property("segments", &CircleShadow::Segments, &CircleShadow::SetSegments);
}

void CircleShadow::BuildMesh(MeshBuilder& mesh) {
    mesh.Clear();
    const merivo::Rect place = FindPlace();
    // Without blur and middle there is nothing to draw, and the mesh stays empty.
    if (IsSharp() && !FillCenter()) return;
    // Fewer than three segments enclose no area, and 0 would divide by zero in the angle step.
    segments = std::max(3, segments); // scenes may say anything
    mode = DetermineMode(std::min(place.width, place.height), IsSharp());
    ValidateArraySizes();
    const float angleStep = 2 * Pi / static_cast<float>(segments);
    if (mode == Mode::FillNoBlur) PrepareSimpleCircle(place, angleStep);
    else if (mode == Mode::FillWithBlur) PrepareBlurredCircle(place, angleStep);
    else PrepareHollowCircle(place, angleStep);
    for (auto& vertex : vertices) mesh.AddVertex(vertex);
    for (size_t i = 0; i < indices.size(); i += 3) mesh.AddTriangle(indices[i], indices[i + 1], indices[i + 2]);
}

CircleShadow::Mode CircleShadow::DetermineMode(float /*actualSize*/, bool isBlurZero) const {
    // The blur isn't asked about here, since BuildMesh has already returned for a sharp shadow
    // without a middle.
    if (!FillCenter()) return Mode::NoFillWithBlur;
    return isBlurZero ? Mode::FillNoBlur : Mode::FillWithBlur;
}

void CircleShadow::ValidateArraySizes() {
    auto resize = [this](int vertexCount, int indexCount) {
        vertices.resize(vertexCount);
        indices.resize(indexCount);
    };
    // Each segment takes one triangle to the middle and two in the soft ring, so 3, 9 or 6
    // indices. With 20 segments the sizes are 21 and 60, 41 and 180, or 40 and 120.
    switch (mode) {
        case Mode::MaxBlur:
            return;
        case Mode::FillNoBlur:
            return resize(segments + 1, 3 * segments);
        case Mode::FillWithBlur:
            return resize(2 * segments + 1, 9 * segments);
        case Mode::NoFillWithBlur:
            return resize(2 * segments, 6 * segments);
    }
    ThrowUnknown("mode", mode);
}

void CircleShadow::PrepareRing(const merivo::Rect& ring, const merivo::Rect& uv, float angleStep, Color color,
                               int firstVertex, int vertexStep) {
    // In a rectangle that isn't square, the circle takes the shorter side.
    const float radius = std::min(ring.width, ring.height) / 2;
    for (int i = 0; i < segments; i++) {
        const Vector2 point = GuiUtils::OnCircle(ring.Center(), radius, Pi / 2 - static_cast<float>(i) * angleStep);
        vertices.at(firstVertex + i * vertexStep) = GuiUtils::CreateVertex(point, color, GuiUtils::UvAt(point, uv));
    }
}

void CircleShadow::PrepareSimpleCircle(const merivo::Rect& place, float angleStep) {
    vertices.at(0) = GuiUtils::CreateVertex(place.Center(), GetColor(), {});
    PrepareRing(place, place, angleStep, GetColor(), 1, 1);
    PrepareInnerIndices(3 * segments, 1);
}

void CircleShadow::PrepareBlurredCircle(const merivo::Rect& place, float angleStep) {
    const merivo::Rect outer = OuterPart(place);
    vertices.at(0) = GuiUtils::CreateVertex(place.Center(), GetColor(), {});
    // The rings take turns from vertex 1 on, inner ones at odd places and outer ones at even
    // places. Both take their texture coordinates from the outer rectangle, so the texture
    // continues across them.
    PrepareRing(InnerPart(place), outer, angleStep, GetColor(), 1, 2);
    PrepareRing(outer, outer, angleStep, GetColor().WithAlpha(0), 2, 2);
    PrepareInnerIndices(3 * segments, 2);
    // The inner triangles have used the first three indices per segment; the soft ring takes the
    // rest.
    PrepareOuterIndices(1, 3 * segments);
}

void CircleShadow::PrepareHollowCircle(const merivo::Rect& place, float angleStep) {
    const merivo::Rect outer = OuterPart(place);
    PrepareRing(InnerPart(place), outer, angleStep, GetColor(), 0, 2);
    PrepareRing(outer, outer, angleStep, GetColor().WithAlpha(0), 1, 2);
    PrepareOuterIndices(0, 0);
}

void CircleShadow::PrepareInnerIndices(int count, int indexStep) {
    for (int i = 0, vertex = 1; i < count; i += 3, vertex += indexStep) {
        indices.at(i) = 0;
        indices.at(i + 1) = vertex;
        // The last triangle closes the circle at vertex 1. Three segments with a step of 2 give 0
        // 1 3, 0 3 5 and 0 5 1.
        indices.at(i + 2) = i + 3 < count ? vertex + indexStep : 1;
    }
}

void CircleShadow::PrepareOuterIndices(int firstVertex, int firstIndex) {
    const int end = static_cast<int>(indices.size());
    for (int i = firstIndex, inner = firstVertex; i < end; inner += 2) {
        // This must be read before the loop below advances i. In a hollow circle of three
        // segments, the last pair starts at vertex 4 and returns to 0, giving 4 5 1 and 4 1 0.
        const int next = i + 6 < end ? inner + 2 : firstVertex;
        for (int vertex : {inner, inner + 1, next + 1, inner, next + 1, next}) indices.at(i++) = vertex;
    }
}

}
