/*
 * Keeps the selected and interactable state of an item and passes each write on to listeners and
 * pointer reactions. A click goes through the same setter as code does, so both reach the same
 * events, first the authored ones and then those of the typed subclass.
 */
#include "ui/components/XuiSelectableItem.h"

#include "engine/ui/CanvasGroup.h"
#include "ui/components/PointerReaction.h"

namespace merivo {

void XuiSelectableItemBase::XuiSelectableItemEvents::Describe(TypeBuilder<XuiSelectableItemEvents>& type) {
    type.Field("onSelected", &XuiSelectableItemEvents::onSelected)
        .Field("onDeselected", &XuiSelectableItemEvents::onDeselected);
}

void XuiSelectableItemBase::Describe(TypeBuilder<XuiSelectableItemBase>& type) {
    using Self = XuiSelectableItemBase;
    type.Needs<CanvasGroup>()
        .Field("events", &Self::events)
        .Property("BindableBody", &Self::bindableBody)
        .Property("IsSelected", &Self::IsSelected, &Self::SetIsSelected)
        .Property("IsInteractable", &Self::IsInteractable, &Self::SetIsInteractable);
}

void XuiSelectableItemBase::SetIsSelected(bool value) {
    isSelected = value;
    HandleOnSelectedChanged();
    PointerReaction::TellSelected(Host(), value);
}

void XuiSelectableItemBase::SetIsInteractable(bool value) {
    isInteractable = value;
    PointerReaction::TellInteractable(Host(), value);
}

void XuiSelectableItemBase::HandleOnSelectedChanged() {
    // Copied, because a listener of the first event may change the selection, and both events
    // should tell the same state.
    const bool isNowSelected = isSelected;
    (isNowSelected ? events.onSelected : events.onDeselected).Invoke();
    TellSelected(isNowSelected);
}

void XuiSelectableItemBase::OnPointerClick(PointerData&) {
    auto group = GetComponent<CanvasGroup>();
    // A click only selects; on an item that is already selected it does nothing.
    if (isInteractable && !isSelected && (!group || group->IsInteractable())) SetIsSelected(true);
}

void XuiSelectableItemBase::Reset() {
    // Goes through the setters, so even a fresh item sends its deselected event.
    SetIsSelected(false);
    SetIsInteractable(true);
}

void XuiSelectableItemBase::OnInitialize() {
    BaseClass::OnInitialize();
    Reset();
}

}
