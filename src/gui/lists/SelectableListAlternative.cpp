/*
 * Keeps the states of a list item in step and turns clicks into selection. A click comes from the
 * button or from the pointer, passes the checks in ClickHandler and reaches SetIsSelected, which
 * moves the indicator, may stop the item from hearing the pointer, and tells the listeners.
 * Initialize brings a used item back to its first state, and the order of its steps matters.
 */
#include "gui/lists/SelectableListAlternative.h"

#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

void SelectableListAlternativeBase::SelectableAlternativeEvents::Describe(
    TypeBuilder<SelectableAlternativeEvents>& type) {
    type.Field("onSelected", &SelectableAlternativeEvents::onSelected)
        .Field("onDeselected", &SelectableAlternativeEvents::onDeselected);
}

void SelectableListAlternativeBase::Describe(TypeBuilder<SelectableListAlternativeBase>& type) {
    using Item = SelectableListAlternativeBase;
    type.Implements<IInitializable>()
        .Needs<UiRect, CanvasGroup>()
        .Field("isInteractable", &Item::isInteractable)
        .Field("isResponsive", &Item::isResponsive)
        .Field("isSelected", &Item::isSelected)
        .Field("isIndicatorVisible", &Item::isIndicatorVisible)
        .Field("indicatorColor", &Item::indicatorColor)
        .Field("textContent", &Item::textContent)
        .Field("indicatorTextColor", &Item::indicatorTextColor)
        .Field("events", &Item::events)
        .Field("isToggle", &Item::isToggle)
        .Field("indicatorHover", &Item::indicatorHover)
        .Field("isUnresponsiveWhileSelected", &Item::isUnresponsiveWhileSelected)
        .Field("isIndicatorVisibleWhileUninteractable", &Item::isIndicatorVisibleWhileUninteractable)
        .Refers(&Item::button)
        .Property("IsInteractable", &Item::IsInteractable, &Item::SetIsInteractable)
        .Property("IsResponsive", &Item::IsResponsive, &Item::SetIsResponsive)
        .Property("IsSelected", &Item::IsSelected, &Item::SetIsSelected)
        .Property("IsToggle", &Item::IsToggle, &Item::SetIsToggle)
        .Property("IsIndicatorVisible", &Item::IsIndicatorVisible, &Item::SetIsIndicatorVisible)
        .Property("IndicatorColor", &Item::IndicatorColor, &Item::SetIndicatorColor)
        .Property("TextContent", &Item::TextContent, &Item::SetTextContent)
        .Property("IndicatorTextColor", &Item::IndicatorTextColor, &Item::SetIndicatorTextColor)
        .Method("ClickHandler", &Item::ClickHandler);
}

// Describe lists the group among the needs, which is why the setters use it without a check.
Ref<CanvasGroup> SelectableListAlternativeBase::GetCanvasGroup() const { return GetComponent<CanvasGroup>(); }

void SelectableListAlternativeBase::Created() {
    if (auto control = GetComponent<Selectable>()) control->SetNavigationMode(NavigationMode::None);
    // Looked up once: a button that is added later is not heard, and OnPointerClick then handles
    // the click itself.
    button = GetComponent<Button>();
    if (button) button->Clicked().Subscribe(Bind<&SelectableListAlternativeBase::ClickHandler>(this));
    OnAwake();
}

void SelectableListAlternativeBase::SetIsInteractable(bool value) {
    if (!isInteractable.Set(this, value, "IsInteractable")) return;
    if (auto control = GetComponent<Selectable>()) control->SetInteractable(value);
    GetCanvasGroup()->SetInteractable(value);
    // A selected item that is locked loses its indicator by default but stays selected; unlocking
    // shows the indicator again.
    if (!value) SetIsIndicatorVisible(isIndicatorVisibleWhileUninteractable);
    else if (IsSelected()) SetIsIndicatorVisible(true);
}

void SelectableListAlternativeBase::SetIsResponsive(bool value) {
    if (isResponsive.Set(this, value, "IsResponsive")) GetCanvasGroup()->SetBlocksRays(value);
}

void SelectableListAlternativeBase::SetIsSelected(bool value) {
    // Set before the check for a change, so that selecting again also restores an indicator that
    // was hidden meanwhile.
    SetIsIndicatorVisible(value);
    if (!isSelected.Set(this, value, "IsSelected")) return;
    // Deselecting does not undo this; OnInitialize does. A toggle therefore needs
    // isUnresponsiveWhileSelected off, or ClickHandler turns the second click away.
    if (isUnresponsiveWhileSelected && value) SetIsResponsive(false);
    HandleOnSelectedChanged();
}

void SelectableListAlternativeBase::HandleOnSelectedChanged() {
    // Read once, so that both kinds of events tell the same even when a listener of the first
    // changes the selection.
    const bool isNowSelected = IsSelected();
    (isNowSelected ? events.onSelected : events.onDeselected).Invoke();
    TellSelected(isNowSelected);
}

void SelectableListAlternativeBase::SetIsIndicatorVisible(bool value) {
    if (isIndicatorVisible.Set(this, value, "IsIndicatorVisible") && Allow(DebugFilter(), DebugLevel::Verbose))
        Console::Log("IsIndicatorVisible:" + Value(value).ToText(), this);
}

void SelectableListAlternativeBase::OnPointerEnter(PointerData&) {
    if (ShowsHover()) SetIsIndicatorVisible(true);
}

void SelectableListAlternativeBase::OnPointerExit(PointerData&) {
    // An item that was picked under the pointer keeps its indicator, as ShowsHover is false once
    // it is selected.
    if (ShowsHover()) SetIsIndicatorVisible(false);
}

void SelectableListAlternativeBase::OnPointerClick(PointerData&) {
    // The button tells of the same click.
    if (IsInteractable() && (!button || !button->IsActiveAndEnabled())) ClickHandler();
}

void SelectableListAlternativeBase::ClickHandler() {
    if (Allow(DebugFilter(), DebugLevel::Verbose)) Console::Log("ClickHandler()", this);
    if (!IsResponsive() || !IsInteractable()) return;
    if (IsToggle()) SetIsSelected(!IsSelected());
    else if (!IsSelected()) SetIsSelected(true);
}

void SelectableListAlternativeBase::Initialize() {
    // Goes first, so that these listeners do not hear the deselecting in OnInitialize.
    events.onSelected.RemoveAllListeners();
    events.onDeselected.RemoveAllListeners();
    OnInitialize();
}

void SelectableListAlternativeBase::OnInitialize() {
    // Deselecting comes before unlocking, since SetIsInteractable(true) can show the indicator of
    // an item that is selected.
    SetIsSelected(false);
    SetIsInteractable(true);
    SetIsResponsive(true);
    SetIsIndicatorVisible(false);
    // The colours at the first reset count as the original ones; later resets bring them back,
    // whatever was set in between.
    if (!originalColors) originalColors = Colors{IndicatorColor(), IndicatorTextColor()};
    SetIndicatorColor(originalColors->indicator);
    SetIndicatorTextColor(originalColors->text);
}

}
