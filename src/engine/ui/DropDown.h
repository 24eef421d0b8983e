#pragma once

#include "engine/events/Event.h"
#include "engine/ui/Selectable.h"

namespace merivo {

class TextGraphic;
class Toggle;

/// Shows one of several options, and all of them in a list when it is pressed.
class DropDown final : public Selectable, public IPointerClick, public ISubmit {
    TYPE(DropDown, Selectable)
    static void Describe(TypeBuilder<DropDown>& type);

public:
    /// Goes back to the first option, once there is one again.
    void ClearOptions();
    void AddOption(std::string text);
    /// Leaves the value and the caption as they are, even when they were those of this option.
    void RemoveOption(int index);

    int Value() const { return value; }
    void SetValue(int index);
    /// Also when code has changed it.
    Event<int>& Changed() { return changed; }
    /// Shows the chosen option, or what others write there.
    const Ref<TextGraphic>& Caption() const { return caption; }

    bool IsOpen() const { return isOpen; }
    void Open();
    void Close();

    void OnPointerClick(PointerData& data) override;
    void OnSubmit() override;

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;

private:
    bool IsOption(int index) const { return index >= 0 && index < static_cast<int>(options.size()); }
    void ShowCaption();
    void AddItem(int index);
    void CoverScreen(int order);
    void Choose(int index);
    /// From below the control to above it, or back.
    void TurnList();
    int DrawingOrder() const;

    std::vector<std::string> options;
    int value = 0;
    Ref<TextGraphic> caption;
    Ref<UiRect> list; ///< inactive while it is closed
    Ref<Toggle> item; ///< in the list: each option gets a copy
    Event<int> changed;

    bool isOpen = false, isTurned = false;
    std::vector<Ref<SceneObject>> shown; ///< what the open list is made of
};

}
