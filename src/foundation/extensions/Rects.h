#pragma once

#include "engine/drawing/Camera.h"
#include "engine/ui/UiRect.h"

namespace merivo {

/// The point under the pivot stays in place.
void SetSize(UiRect& rect, Vector2 size);
inline void SetWidth(UiRect& rect, float width) { SetSize(rect, {width, rect.Size().y}); }
inline void SetHeight(UiRect& rect, float height) { SetSize(rect, {rect.Size().x, height}); }

// The distance of an edge from the anchor on its side, inwards.
inline void SetLeft(UiRect& rect, float left) { rect.SetOffsetMin({left, rect.OffsetMin().y}); }
inline void SetRight(UiRect& rect, float right) { rect.SetOffsetMax({-right, rect.OffsetMax().y}); }
inline void SetTop(UiRect& rect, float top) { rect.SetOffsetMax({rect.OffsetMax().x, -top}); }
inline void SetBottom(UiRect& rect, float bottom) { rect.SetOffsetMin({rect.OffsetMin().x, bottom}); }

/// Over its siblings.
inline void DrawLast(SceneObject& object) { object.SetSiblingIndex(std::numeric_limits<int>::max()); }

void SetPivotWithoutMoving(UiRect& rect, Vector2 pivot);

enum class AnchorRange { InsideParent, Anywhere };
/// Without a rectangle above it only the anchors change. The upper ones don't fall below the lower ones.
void SetAnchorsWithoutMoving(UiRect& rect, Vector2 min, Vector2 max, AnchorRange range = AnchorRange::InsideParent);

/// What it covers on the screen, as seen by this camera or else by that of its canvas.
Rect GetScreenRect(const UiRect& rect, const Ref<Camera>& projectionCamera = {});
/// Something of another canvas lies over its middle, such as a question. Clocks wait meanwhile.
bool IsCovered(const UiRect& rect);
/// The upright box around it in the space of another object.
Bounds GetBoundsRelativeTo(const Ref<UiRect>& rect, const SceneObject& reference);
inline Bounds GetRelativeBoundsOf(const SceneObject& relativeReference, const Ref<UiRect>& rectForBounds) {
    return GetBoundsRelativeTo(rectForBounds, relativeReference);
}

/// From 0 to 1 across the rectangle, and on beyond it.
Vector2 NormalizedToPositionUnclamped(const Rect& rect, Vector2 normalized);
/// 0 along a side without length.
Vector2 PositionToNormalizedUnclamped(const Rect& rect, Vector2 point);
float InverseLerpUnclamped(float from, float to, float value);

}
