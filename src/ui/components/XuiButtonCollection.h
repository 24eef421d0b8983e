#pragma once

#include "ui/components/XuiButton.h"

namespace merivo {

/// What a click on one of several buttons means for all of them.
enum class ButtonLogic {
    Radio,        ///< always one
    ToggleUnique, ///< one or none
    ToggleAll,    ///< each for itself
    AutoDeselect  ///< none stays selected
};

/// Buttons that are chosen from. Without a list of them it takes those below its object.
class XuiButtonCollection final : public ObservableComponent {
    TYPE(XuiButtonCollection, ObservableComponent)
    static void Describe(TypeBuilder<XuiButtonCollection>& type);

public:
    void AddButton(const Ref<XuiSelectableButton>& button);
    /// As if it was clicked, but for groups in which a click doesn't last.
    void ForceSelect(int index);
    void ForceDeselect(int index);
    void ForceDeselectAll();

protected:
    void Created() override;
    void Started() override;

private:
    const Ref<XuiSelectableButton>& At(int index) const;
    bool CanDeselect() const;
    void Listen(const Ref<XuiSelectableButton>& button);
    void OnSelectableButtonClicked(Ref<XuiSelectableButton> clicked);

    ButtonLogic buttonLogic = ButtonLogic::Radio;
    std::vector<Ref<XuiSelectableButton>> selectableButtons;
    int selectButtonAtStart = 0; ///< negative: none
    bool isCreated = false;
    size_t addedBefore = 0; ///< by code, before the group was active: their clicks are heard already
};

}
