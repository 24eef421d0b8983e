/*
 * Exposes a dialogue choice's index and action icon to bindings and gives them their starting
 * values. Both hooks run the base class first, then add their own setup.
 */
#include "dialogue/views/SelectableDialogNodeAlternative.h"

#include "engine/ui/Selectable.h"

namespace merivo {

void SelectableDialogNodeAlternative::Describe(TypeBuilder<SelectableDialogNodeAlternative>& type) {
    type.Property("SelectionIndex", &SelectableDialogNodeAlternative::SelectionIndex)
        .Property("IsActionNode", &SelectableDialogNodeAlternative::isActionNode)
        .Property("ActionIcon", &SelectableDialogNodeAlternative::actionIcon)
        .Property("ActionIconForegroundColor", &SelectableDialogNodeAlternative::actionIconForegroundColor)
        .Property("ActionIconBackgroundColor", &SelectableDialogNodeAlternative::actionIconBackgroundColor);
}

void SelectableDialogNodeAlternative::OnAwake() {
    BaseClass::OnAwake();
    if (auto control = GetComponent<Selectable>()) control->SetNavigationMode(NavigationMode::Automatic);
}

void SelectableDialogNodeAlternative::OnInitialize() {
    BaseClass::OnInitialize();
    // Matches the field's initial value: -1 is no place among the choices. The setters below
    // restore the other defaults, no action and no icon, in black on white.
    selectionIndex = -1;
    SetIsActionNode(false);
    SetActionIcon({});
    SetActionIconForegroundColor(Color::Black());
    SetActionIconBackgroundColor(Color::White());
}

}
