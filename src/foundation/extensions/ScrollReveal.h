#pragma once

#include "engine/ui/ScrollView.h"

namespace merivo {

/// Moves the content at once, just far enough to show one of its elements. Smaller shifts than `minimumDelta` are not
/// made.
void RevealElement(ScrollView& view, const Ref<UiRect>& element, float minimumDelta = 0.01f);
/// Brings the element to the middle of the view, as far as the content reaches.
void RevealElementCentered(ScrollView& view, const Ref<UiRect>& element);

// The shifts that the two make along an axis, 0 for x and 1 for y; for those who animate them.
float GetContentRectLocalAxisDeltaToShowItem(const ScrollView& view, const Ref<UiRect>& item, int axis);
float GetContentRectLocalAxisDeltaToShowItemCentered(const ScrollView& view, const Ref<UiRect>& item, int axis);
/// What has to be added to a shift of the content, so that it still covers the view. Content that is smaller than the
/// view ends up at its left and at its top.
Vector2 CalculateOffset(const ScrollView& view, const Rect& seen, const Rect& content, Vector2 delta);

}
