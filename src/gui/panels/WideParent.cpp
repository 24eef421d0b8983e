/*
 * On a wide screen, activates the other parent at the start and moves the object into its layout;
 * without one, nothing changes.
 */
#include "gui/panels/WideParent.h"

#include "engine/ui/LayoutElement.h"
#include "gui/panels/WidePlace.h"

namespace merivo {

void WideParent::Describe(TypeBuilder<WideParent>& type) { type.Field("parent", &WideParent::parent); }

void WideParent::Started() {
    if (!parent || !WidePlace::IsScreenWide()) return;
    parent->SetActive(true);
    Host().SetParent(parent.Get(), Keep::LocalPlacement);
    if (auto element = GetComponent<LayoutElement>()) element->SetIgnoresLayout(false);
}

}
