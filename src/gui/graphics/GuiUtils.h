#pragma once

#include "engine/core/Ref.h"
#include "engine/ui/MeshBuilder.h"

namespace merivo {

class Canvas;

/// What the drawn shapes have in common.
class GuiUtils {
public:
    /// Whole pixels where the canvas wants them.
    static float GetPixelAdjustedFloat(const Ref<Canvas>& canvas, float value);
    /// Half of it, so that a line about an edge has whole pixels on both sides.
    static float GetPixelAdjustedHalfFloat(const Ref<Canvas>& canvas, float value);
    /// Of two as an exponent: whether it is a square, such as 9. Authored frames rely on that.
    static bool IsPowerOfTwo(int number);

    /// In degrees; about z they go against the clock.
    static Vector3 RotatePointAroundPivot(Vector3 point, Vector3 pivot, Vector3 angles);
    /// `radius` away from `center`; the angle is in radians, from the right against the clock.
    static Vector2 OnCircle(Vector2 center, float radius, float angle);
    /// Where a point lies in `area`, as a place in the texture.
    static Vector2 UvAt(Vector2 point, const Rect& area, const Rect& uv = {0, 0, 1, 1});

    static UiVertex CreateVertex(Vector2 position, Color32 color, Vector2 uv) { return {position, color, uv}; }
    /// The corners of a quad; by themselves they take the whole texture, from the lower left with the clock. Those that
    /// are missing stay empty.
    static std::array<UiVertex, 4> CreateUIVertexQuad(std::span<const Vector2> vertices, Color32 color,
                                                      std::span<const Vector2> uvs = Rect{0, 0, 1, 1}.Corners());
    static void AddQuad(MeshBuilder& mesh, const Rect& place, Color32 color, const Rect& uv = {0, 0, 1, 1});
    static void DrawQuad(float leftEdge, float topEdge, float rightEdge, float bottomEdge, MeshBuilder& mesh,
                         Color32 color) {
        AddQuad(mesh, Rect::Between({leftEdge, bottomEdge}, {rightEdge, topEdge}), color);
    }
};

}
