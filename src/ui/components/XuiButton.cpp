/*
 * Brings clicks and submits together in one event, and adds a selected state for buttons that
 * belong to a group. Both kinds of input pass `OnSubmit`, so the check for `IsInteractable` stands
 * in one place.
 */
#include "ui/components/XuiButton.h"

#include "services/texts/Texts.h"
#include "ui/components/PointerReaction.h"

namespace merivo {

void XuiButton::Describe(TypeBuilder<XuiButton>& type) {
    type.Field("bodyToken", &XuiButton::bodyToken)
        .Field("useBodyToken", &XuiButton::useBodyToken)
        .Field("onClicked", &XuiButton::onClicked)
        .Property("BindableBody", &XuiButton::bindableBody)
        .Property("BindableSprite", &XuiButton::bindableSprite)
        .Property("IsInteractable", &XuiButton::isInteractable);
}

void XuiButton::OnPointerClick(PointerData&) { OnSubmit(); }

void XuiButton::OnSubmit() {
    if (IsInteractable()) onClicked.Invoke();
}

void XuiButton::Localize() {
    // Without a token the body stays as it is, so a text set by code isn't overwritten.
    if (useBodyToken && !bodyToken.empty()) SetBindableBody(Texts::Get(bodyToken));
}

void XuiButton::OnInitialize() {
    Localize();
    // Registers for localization only when the texts have been loaded; the call above runs without
    // waiting for them.
    Texts::Loaded().Then(this, [this] { Localizer::Register(*this); });
}

void XuiButton::OnDestroyed() {
    BaseClass::OnDestroyed();
    onClicked.RemoveAllListeners();
}

void XuiSelectableButton::Describe(TypeBuilder<XuiSelectableButton>& type) {
    using Self = XuiSelectableButton;
    type.Field("onSelected", &Self::onSelected)
        .Field("onDeselected", &Self::onDeselected)
        .Property("IsSelected", &Self::isSelected)
        .Method("Select", &Self::Select)
        .Method("Deselect", &Self::Deselect)
        .Method("Flip", &Self::Flip)
        .Method("SetSelected", &Self::SetSelected, {"select"});
}

void XuiSelectableButton::SetSelected(bool select) {
    // A button that is already in the wanted state tells nobody, so a group can set its whole list
    // on a click and just the changed ones report.
    if (select == IsSelected()) return;
    PointerReaction::TellSelected(Host(), select);
    (select ? onSelected : onDeselected).Invoke();
    isSelected.Set(this, select);
}

}
