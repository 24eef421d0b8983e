/*
 * Scales its object down evenly when its preferred height exceeds the height it has, and back to 1
 * when it fits again.
 */
#include "minigames/framework/landscape/ShrinksToFit.h"

#include "engine/ui/Layout.h"

namespace merivo {

void ShrinksToFit::LateUpdate() {
    const UiRect& rect = *Host().Rect();
    const float wanted = Layout::PreferredSize(rect, Axis::Vertical), room = rect.Size().y;
    // A wanted height of 400 in a room of 300 gives 0.75.
    const float scale = room > 0 && wanted > room ? room / wanted : 1;
    if (Host().LocalScale().x != scale) Host().SetLocalScale({scale, scale, scale});
}

}
