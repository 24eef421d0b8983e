/*
 * Puts an element into `Registry::UI` on `Initialize` and takes it out when it is destroyed, if
 * `trackInRegister` is set.
 */
#include "ui/components/XuiBase.h"

#include "engine/ui/UiRect.h"
#include "ui/components/Registry.h"

namespace merivo {

void XuiBase::Describe(TypeBuilder<XuiBase>& type) {
    type.Implements<IInitializable>().Needs<UiRect>().Field("trackInRegister", &XuiBase::trackInRegister);
}

void XuiBase::Initialize() {
    // Comes first, so an override of `OnInitialize` runs with the registration done.
    if (trackInRegister) Registry::UI().Register(this);
    OnInitialize();
}

UiRect& XuiBase::RectTransform() const { return *Ref(Host().Rect()); } // throws when the element is gone

void XuiBase::OnDestroyed() {
    if (trackInRegister) Registry::UI().Unregister(this);
    BaseClass::OnDestroyed();
}

}
