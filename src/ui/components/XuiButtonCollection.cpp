/*
 * Gives a group of buttons its rule for what a click does to the selection. The list comes from
 * the scene, from a search below the object or from `AddButton`, and each button in it gets one
 * click listener. Clicks and the choice at the start go through `OnSelectableButtonClicked`, which
 * applies `buttonLogic` to the list, while the forced calls go around it where a click would do
 * something else.
 */
#include "ui/components/XuiButtonCollection.h"

#include "foundation/extensions/Enums.h"

namespace merivo {

void XuiButtonCollection::Describe(TypeBuilder<XuiButtonCollection>& type) {
    type.Field("buttonLogic", &XuiButtonCollection::buttonLogic)
        .Field("selectableButtons", &XuiButtonCollection::selectableButtons)
        .Field("selectButtonAtStart", &XuiButtonCollection::selectButtonAtStart)
        .Method("ForceSelect", &XuiButtonCollection::ForceSelect, {"index"})
        .Method("ForceDeselect", &XuiButtonCollection::ForceDeselect, {"index"})
        .Method("ForceDeselectAll", &XuiButtonCollection::ForceDeselectAll);
}

void XuiButtonCollection::Created() {
    if (selectableButtons.empty()) selectableButtons = Host().FindAllBelow<XuiSelectableButton>();
    // Buttons added before this point sit at the end and are listened to already. With three from
    // the scene and two added, the size is 5 and `addedBefore` is 2, so the loop covers 0 to 2. A
    // second listener would make `Flip` run twice and cancel itself.
    for (size_t i = 0; i + addedBefore < selectableButtons.size(); i++) Listen(selectableButtons[i]);
    isCreated = true;
}

void XuiButtonCollection::Started() {
    // An index beyond the list throws, so a group that starts without buttons needs a negative
    // one.
    if (selectButtonAtStart >= 0) OnSelectableButtonClicked(At(selectButtonAtStart));
}

void XuiButtonCollection::AddButton(const Ref<XuiSelectableButton>& button) {
    if (!button) return;
    selectableButtons.push_back(button);
    if (!isCreated) addedBefore++;
    Listen(button);
}

void XuiButtonCollection::Listen(const Ref<XuiSelectableButton>& button) {
    if (button) button->OnClicked().AddListener(Bind(this, [this, button] { OnSelectableButtonClicked(button); }));
}

// Takes its own copy of the `Ref`: `ForceSelect` passes an element of the list, and that reference
// would dangle if a listener added a button and the vector grew.
void XuiButtonCollection::OnSelectableButtonClicked(Ref<XuiSelectableButton> clicked) {
    for (auto& button : std::vector(selectableButtons)) { // listeners may add some
        if (!button) continue;
        const bool isClicked = button == clicked;
        switch (buttonLogic) {
            case ButtonLogic::Radio:
                // Goes in list order, so a change from the first to the third button reports the
                // deselection first, and a change back reports the selection first.
                button->SetSelected(isClicked);
                break;
            case ButtonLogic::ToggleUnique:
                isClicked ? button->Flip() : button->Deselect();
                break;
            case ButtonLogic::ToggleAll:
                if (isClicked) button->Flip();
                break;
            case ButtonLogic::AutoDeselect:
                if (!isClicked) break;
                // Both events are sent, though nothing stays selected afterwards.
                button->Select();
                button->Deselect();
                break;
            default:
                ThrowUnknown("buttonLogic", buttonLogic);
        }
    }
}

const Ref<XuiSelectableButton>& XuiButtonCollection::At(int index) const {
    if (index < 0 || index >= static_cast<int>(selectableButtons.size())) throw ArgumentOutOfRangeException("index");
    return selectableButtons[index];
}

void XuiButtonCollection::ForceSelect(int index) {
    auto& button = At(index);
    // A click would flip a selected button off in `ToggleAll` and deselect it at once in
    // `AutoDeselect`, so these two select it directly.
    if (buttonLogic == ButtonLogic::ToggleAll || buttonLogic == ButtonLogic::AutoDeselect) button->Select();
    else OnSelectableButtonClicked(button);
}

bool XuiButtonCollection::CanDeselect() const {
    if (buttonLogic != ButtonLogic::Radio) return true;
    Console::Error("Can't force deselect radioButtons, one need to be selected at all times", &SharedPart());
    return false;
}

void XuiButtonCollection::ForceDeselect(int index) {
    if (CanDeselect()) At(index)->Deselect();
}

void XuiButtonCollection::ForceDeselectAll() {
    if (!CanDeselect()) return;
    for (auto& button : std::vector(selectableButtons))
        if (button) button->Deselect();
}

}
