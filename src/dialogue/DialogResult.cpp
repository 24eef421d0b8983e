/*
 * Adds up what chosen nodes earn in a set of categories and sets it against the dialogue's
 * maximum, which is worked out once on construction.
 */
#include "dialogue/DialogResult.h"

#include "dialogue/DialogContext.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

// Each category is listed once, as a repeated one would be counted twice in both sums.
static std::vector<std::string> AllCategories() {
    std::vector<std::string> categories;
    for (auto& definition : ScoringDefinition::GetAll())
        if (std::ranges::find(categories, definition->Category()) == categories.end())
            categories.push_back(definition->Category());
    return categories;
}

DialogResult::DialogResult(const Dialog& dialog, std::vector<std::string> categories)
    : categories(std::move(categories)), dialogId(dialog.id) {
    // Needs this->, because the parameter of the same name has already been moved from.
    for (auto& category : this->categories) best += dialog.GetMaxScoreByCategory(category);
}

DialogResult::DialogResult(const Dialog& dialog) : DialogResult(dialog, AllCategories()) {}

bool DialogResult::IsOf(const DialogEvent& message) const {
    // A default-made result has no id and so matches no dialogue.
    return message.GetDialogContext()->GetDialog()->id == dialogId;
}

void DialogResult::Count(const DialogEvent::NodeSelected& message) {
    if (!IsOf(message)) return;
    for (auto& category : categories)
        earned += DialogNodeUtils::GetScoreForCategory(*message.GetDialogNode(), category);
}

float DialogResult::Percent() const {
    if (!HasPoints()) return 100;
    // 3 of 4 points give 75; a negative sum gives 0.
    return std::clamp(100 * static_cast<float>(earned) / static_cast<float>(best), 0.f, 100.f);
}

}
