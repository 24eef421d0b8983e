#pragma once

#include "engine/scene/Component.h"
#include "foundation/events/EngineEvents.h"

namespace merivo {

class DropDown;

/// Fills the drop-down beside it, which then says what it is for until something was chosen.
class DropdownHelper final : public Component {
    TYPE(DropdownHelper, Component)
    static void Describe(TypeBuilder<DropdownHelper>& type);

public:
    void Populate(std::vector<std::string> items);
    static void PopulateDropdown(DropDown& dropdown, const std::string& placeholderText,
                                 const std::vector<std::string>& items, const Action<int>& indexListener);

protected:
    void Update() override;

private:
    std::string Placeholder() const;
    void OnIndexSelected(int index);

    std::string placeholderText; ///< or the token of one
    /// Those that there are texts for. Whoever is told of the choice gets them as they came.
    bool translatesItems = false;
    EngineIntEvent selectionChanged;
    int selectedIndex = -1;
};

}
