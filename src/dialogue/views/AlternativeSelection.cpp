/*
 * Holds the parts of the answer list that don't depend on the kind of panel: reading keys, finding
 * the worst answer and timing an only one. They keep no state and work on what the list passes in.
 */
#include "dialogue/views/AlternativeSelection.h"

#include "dialogue/DialogSettings.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"
#include "foundation/extensions/ReadSpeedGuestimator.h"
#include "model/scoring/ScoringDefinition.h"

namespace merivo {

Ref<SelectableDialogNodeAlternative> OfferedAnswers::ReadKeys(const Items& items) {
    if (items.empty()) return {};
    auto controlOf = [](auto& item) { return item->template GetComponent<Selectable>(); };
    // Key 1 stands for the first answer and key 9 for the ninth; later ones have no number.
    for (size_t i = 0; i < std::min<size_t>(items.size(), 9); i++)
        if (Input::Down(static_cast<Key>(static_cast<int>(Key::Digit1) + i)) && controlOf(items[i]) &&
            controlOf(items[i])->IsWithinReach())
            return items[i];
    // No answer has the keys before that: Enter hurries lines as well.
    const bool isDown = Input::Down(Key::Down);
    // Arrows act here only while nothing has the focus: Down enters at the first answer, Up at the
    // last.
    if (Focus::Selected() || (!isDown && !Input::Down(Key::Up))) return {};
    Focus::SetShown(true);
    if (auto control = controlOf(isDown ? items.front() : items.back())) control->Select();
    return {};
}

// Adds up the scoring values of each answer. One without any counts as 0, and the first wins a
// tie: of 2, -1 and -1 the second is taken.
Ref<SelectableDialogNodeAlternative> OfferedAnswers::FindWorst(const Items& items) {
    auto worth = [](auto& item) {
        int sum = 0;
        for (auto& definition : DialogNodeUtils::GetScoringDefinitions(*item->Data())) sum += definition->Value();
        return sum;
    };
    auto worst = std::ranges::min_element(items, {}, worth);
    return worst == items.end() ? nullptr : *worst;
}

std::optional<float> OfferedAnswers::SecondsUntilTaken(const std::vector<Ref<DialogNode>>& alternatives) {
    auto settings = Settings::TryGet<DialogSettings>();
    if (alternatives.size() != 1 || !settings || !settings->autoProgessPlayerDialog) return {};
    auto& node = *alternatives.front();
    // The longer time wins: an override of 2 doesn't shorten an estimate of 5.
    return std::max(node.meta.overrideTime, ReadSpeedGuestimator::Guestimate(node.GetPhrase()));
}

}
