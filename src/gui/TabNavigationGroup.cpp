/*
 * Moves the selection through a list of controls, for Tab by way of Follow and for Enter by way of
 * Update. Both go through HandleHotkeySelect, which starts from the control that has the focus and
 * does nothing if that one isn't listed. The group remembers no position: the order is worked out
 * anew at each step, so controls that have moved are sorted by where they are now.
 */
#include "gui/TabNavigationGroup.h"

#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/Input.h"
#include "engine/ui/Selectable.h"
#include "foundation/extensions/Enums.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

void TabNavigationGroup::Describe(TypeBuilder<TabNavigationGroup>& type) {
    type.Field("navigationFlow", &TabNavigationGroup::navigationFlow)
        .Field("selectables", &TabNavigationGroup::selectables)
        .Field("overrideEnterKey", &TabNavigationGroup::overrideEnterKey);
}

bool TabNavigationGroup::Follow(bool backwards) {
    return HandleHotkeySelect(backwards ? Direction::Backward : Direction::Forward, AtEnd::WrapAround) != nullptr;
}

Ref<Selectable> TabNavigationGroup::Current() const {
    auto selected = Focus::Selected();
    auto current = selected ? selected->GetComponent<Selectable>() : nullptr;
    return current && std::ranges::find(selectables, current) != selectables.end() ? current : nullptr;
}

bool TabNavigationGroup::TakesEnter() const {
    return overrideEnterKey && (Input::Down(Key::Return) || Input::Down(Key::KeypadEnter)) && Current();
}

void TabNavigationGroup::Update() {
    if (!TakesEnter()) return;
    // With Stay, Enter on the last control leads back to that control, which is then clicked
    // itself, where Tab would wrap around to the first.
    auto next = HandleHotkeySelect(Direction::Forward, AtEnd::Stay);
    if (!next) return;
    auto click = New<PointerData>();
    Handlers::Tell<IPointerClick>(&next->Host(), &IPointerClick::OnPointerClick, *click);
}

Ref<Selectable> TabNavigationGroup::HandleHotkeySelect(Direction direction, AtEnd atEnd) {
    auto current = Current();
    if (!current) return {};
    auto next = FindNextSelectable(current, direction, atEnd);
    // A control that takes no input is still returned, though the selection stays where it was, so
    // null means just that nothing in the group was selected.
    if (next->TakesInput()) next->Select();
    return next;
}

Ref<Selectable> TabNavigationGroup::FindNextSelectable(const Ref<Selectable>& current, Direction direction,
                                                       AtEnd atEnd) const {
    std::vector<Ref<Selectable>> ordered = Living(selectables);
    const SelectableNavigationComparer comparer{navigationFlow};
    // The sort has to be stable: controls that compare as equal keep their listed order, and with
    // Explicit flow that is all of them.
    std::ranges::stable_sort(ordered, [&](auto& a, auto& b) { return comparer.Compare(*a, *b) < 0; });

    const auto count = std::ssize(ordered), now = std::ranges::find(ordered, current) - ordered.begin();
    const bool isForward = direction == Direction::Forward;
    // One that isn't listed stands before the first.
    const auto next = (now == count ? -1 : now) + (isForward ? 1 : -1);
    // With three controls and the last one current, going forward gives 3, which is out of range:
    // WrapAround then returns the first and Stay the current one. Going back from the first gives
    // -1 and wraps to the last.
    if (next >= 0 && next < count) return ordered[next];
    return atEnd == AtEnd::Stay || ordered.empty() ? current : isForward ? ordered.front() : ordered.back();
}

using NavigationComparer = TabNavigationGroup::SelectableNavigationComparer;

static int CompareInTurn(std::pair<float, float> a, std::pair<float, float> b) { return a < b ? -1 : b < a ? 1 : 0; }

// The second control is passed first because y grows upwards: heights 100 and 50 compare as 50 <
// 100, which gives -1 and puts the higher control first. Only exactly equal heights let x decide.
int NavigationComparer::CompareVertical(const Selectable& a, const Selectable& b) {
    const Vector3 first = a.Host().Position(), second = b.Host().Position();
    return CompareInTurn({second.y, second.x}, {first.y, first.x});
}

int NavigationComparer::CompareHorizontal(const Selectable& a, const Selectable& b) {
    const Vector3 first = a.Host().Position(), second = b.Host().Position();
    return CompareInTurn({first.x, first.y}, {second.x, second.y});
}

int NavigationComparer::Compare(const Selectable& x, const Selectable& y) const {
    switch (navigationFlow) {
        case NavigationFlow::Automatic:
        case NavigationFlow::Horizontal:
            return CompareHorizontal(x, y);
        case NavigationFlow::Vertical:
            return CompareVertical(x, y);
        case NavigationFlow::Explicit:
            return 0;
    }
    ThrowUnknown("navigationFlow", navigationFlow);
}

}
