/*
 * Hands the sizes set on it to the layout, and while enabled keeps the flag in its rectangle by
 * which the parent's group leaves it out.
 */
#include "engine/ui/LayoutElement.h"

namespace merivo {

void LayoutElement::Describe(TypeBuilder<LayoutElement>& type) {
    type.Field("minWidth", &LayoutElement::minWidth)
        .Field("minHeight", &LayoutElement::minHeight)
        .Field("preferredWidth", &LayoutElement::preferredWidth)
        .Field("preferredHeight", &LayoutElement::preferredHeight)
        .Field("flexibleWidth", &LayoutElement::flexibleWidth)
        .Field("flexibleHeight", &LayoutElement::flexibleHeight)
        .Field("ignoresLayout", &LayoutElement::ignoresLayout);
}

void LayoutElement::SetIgnoresLayout(bool value) {
    ignoresLayout = value;
    // While disabled the value is only stored; Enabled copies it to the rectangle later. Otherwise
    // the flag would apply without an enabled component.
    if (!IsActiveAndEnabled()) return;
    Rect().layout.isIgnored = value;
    MarkForRebuild();
}

void LayoutElement::Enabled() {
    Rect().layout.isIgnored = ignoresLayout;
    LayoutComponent::Enabled();
}

void LayoutElement::Disabled() {
    Rect().layout.isIgnored = false;
    LayoutComponent::Disabled();
}

}
