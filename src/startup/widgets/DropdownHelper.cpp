/*
 * Fills a drop-down and keeps a hint in its caption until an option is chosen. Populate resets the
 * choice and rebuilds the options, OnIndexSelected records and passes on what the user picks, and
 * Update styles the caption by selectedIndex, where -1 means no choice yet.
 */
#include "startup/widgets/DropdownHelper.h"

#include "engine/ui/DropDown.h"
#include "engine/ui/TextGraphic.h"
#include "services/texts/Texts.h"

namespace merivo {

void DropdownHelper::Describe(TypeBuilder<DropdownHelper>& type) {
    type.Field("placeholderText", &DropdownHelper::placeholderText)
        .Field("translatesItems", &DropdownHelper::translatesItems)
        .Field("selectionChanged", &DropdownHelper::selectionChanged)
        .Method("Populate", &DropdownHelper::Populate, {"items"});
}

// Before the texts are ready the raw token is shown; Update asks again and replaces it later.
std::string DropdownHelper::Placeholder() const {
    return Texts::IsReady() ? Texts::Get(placeholderText) : placeholderText;
}

void DropdownHelper::Populate(std::vector<std::string> items) {
    selectedIndex = -1;
    // Items without a text of their own stay as they are.
    if (translatesItems)
        for (auto& item : items)
            if (Texts::Has(item)) item = Texts::Get(item);
    PopulateDropdown(*GetComponent<DropDown>(), Placeholder(), items, Bind<&DropdownHelper::OnIndexSelected>(this));
}

void DropdownHelper::PopulateDropdown(DropDown& dropdown, const std::string& placeholderText,
                                      const std::vector<std::string>& items, const Action<int>& indexListener) {
    // Without the listener, the changes below aren't reported as a choice. Removing it first also
    // keeps a second call from adding it twice.
    dropdown.Changed().RemoveListener(indexListener);
    dropdown.ClearOptions();
    for (auto& item : items) dropdown.AddOption(item);
    // An option that is chosen and then taken away leaves its text.
    int last = static_cast<int>(items.size());
    dropdown.AddOption(placeholderText);
    // With three items the hint sits at index 3, is chosen and then removed, so indices 0 to 2
    // match the items.
    dropdown.SetValue(last);
    dropdown.RemoveOption(last);
    dropdown.Changed().AddListener(indexListener);
}

void DropdownHelper::OnIndexSelected(int index) {
    Console::Log("Selected index: " + std::to_string(index));
    selectedIndex = index;
    selectionChanged.Invoke(index);
}

// The language may have changed.
void DropdownHelper::Update() {
    auto dropdown = GetComponent<DropDown>();
    if (!dropdown || !dropdown->Caption()) return;
    auto& caption = dropdown->Caption();
    caption->SetTintAlpha(selectedIndex < 0 ? 0.7f : 1); // a hint is no answer
    if (selectedIndex >= 0) return;
    std::string text = Placeholder();
    // Compared first, so that an unchanged caption isn't set anew at each update.
    if (caption->GetText() != text) caption->SetText(text);
}

}
