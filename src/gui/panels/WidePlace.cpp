/*
 * Gives a panel its other place on wide screens, then keeps its width within a limit whenever its
 * rectangle changes. `Created` notes the width only after the place is applied, so the limit works
 * from the final layout.
 */
#include "gui/panels/WidePlace.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/CornerImage.h"

namespace merivo {

void WidePlace::Describe(TypeBuilder<WidePlace>& type) {
    type.Needs<UiRect>().Field("place", &WidePlace::place).Field("maximumWidth", &WidePlace::maximumWidth);
}

bool WidePlace::IsScreenWide() {
    constexpr float widestPhone = 600;
    return Screen::Width() >= widestPhone * Screen::Density();
}

void WidePlace::Created() {
    auto& rect = *Host().Rect();
    if (IsScreenWide()) {
        const float height = rect.AnchorMin().y;
        place.Over(RectTransformData::Create(rect)).Apply(rect);
        // What has left the edge of the screen is round on all sides.
        for (auto& child : Host().Children())
            if (auto ground = child->GetComponent<CornerImage>();
                ground && rect.AnchorMin().y != height && ground->GetCorners() == CornerImage::Corners::Edge)
                ground->SetUniform(ground->Radius());
    }
    authoredWidth = rect.SizeDelta().x;
    Limit();
}

void WidePlace::Limit() {
    // The rectangle can change before `Created` has noted a width.
    if (maximumWidth <= 0 || !authoredWidth) return;
    auto& rect = *Host().Rect();
    const float between = rect.Size().x - rect.SizeDelta().x; // the anchors
    // Anchors 800 apart, an authored delta of -40 and a maximum of 500 give min(-40, -300), so the
    // panel is 500 wide.
    const float width = std::min(*authoredWidth, maximumWidth - between);
    if (rect.SizeDelta().x != width) rect.SetSizeDelta({width, rect.SizeDelta().y});
}

}
