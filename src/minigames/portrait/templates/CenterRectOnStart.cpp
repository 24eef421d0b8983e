/*
 * Sets both offsets of its rectangle to zero when Initialize, Started or a direct call first
 * reaches Center.
 */
#include "minigames/portrait/templates/CenterRectOnStart.h"

#include "engine/ui/UiRect.h"

namespace merivo::portrait {

void CenterRectOnStart::Describe(TypeBuilder<CenterRectOnStart>& type) {
    type.Needs<UiRect>().Implements<IInitializable>().Method("Center", &CenterRectOnStart::Center);
}

void CenterRectOnStart::Center() {
    // Later calls end here, so offsets that were set since then stay.
    if (std::exchange(centered, true)) return;
    Host().Rect()->SetOffsetMin({});
    Host().Rect()->SetOffsetMax({});
}

}
