/*
 * Enters itself in its rectangle while enabled; there is one slot, hence at most one per object.
 */
#include "engine/ui/Mask.h"

#include "engine/ui/DisplayList.h"

namespace merivo {

void Mask::Describe(TypeBuilder<Mask>& type) { type.AtMostOnePerObject().Needs<UiRect>(); }

void Mask::Enabled() {
    Host().Rect()->parts.mask = this;
    DisplayList::Touch();
}

void Mask::Disabled() {
    Host().Rect()->parts.mask = nullptr;
    DisplayList::Touch();
}

}
