/*
 * Lets keys choose a place inside a control: arrow keys push the aim by its anchors, and
 * PressPlace gives its middle on the screen. Without an aim, keys move the selection as usual.
 * Update shows the aim only while the focus shows.
 */
#include "engine/ui/Touchable.h"

#include "engine/input/EventSystem.h"
#include "engine/ui/CanvasGroup.h"

namespace merivo {

void Touchable::Describe(TypeBuilder<Touchable>& type) { type.Field("aim", &Touchable::aim); }

void Touchable::SetAllEnabled(const SceneObject& object, bool value) {
    for (auto& each : object.FindAllBelow<Touchable>(Inactive::Include)) {
        each->SetEnabled(value);
        // One that was made in this frame would keep its mark, as nobody has hidden that yet.
        if (auto& mark = each->FocusMark(); mark && !value) mark->SetTintAlpha(0);
    }
}

void Touchable::Started() { SetNavigationMode(NavigationMode::Automatic); } // lists take it from their items

void Touchable::Update() {
    // What is done lets fingers through.
    SetInteractable(CanvasGroup::At(Host()).blocksRays);
    if (!aim || ShowsFocus() == aim->Host().IsActive()) return;
    aim->Host().SetActive(ShowsFocus());
    aim->Host().SetSiblingIndex(static_cast<int>(Host().Children().size()) - 1);
}

void Touchable::Disabled() {
    Selectable::Disabled();
    if (aim) aim->Host().SetActive(false);
}

Vector2 Touchable::PressPlace() const { return MiddleOnScreen(aim ? aim->Host() : Host()); }

// With an aim, the topmost object at its place counts only if it belongs to this control.
Ref<SceneObject> Touchable::FindTouched() const {
    if (!aim) return &Host();
    auto found = EventSystem::Current()->FindTopmost(PressPlace()).object;
    return found && found->IsBelow(Host()) ? found : nullptr;
}

void Touchable::Move(Direction direction) {
    if (!aim) return Selectable::Move(direction);
    constexpr float step = 0.025f, edge = 0.01f;
    const Vector2 size = Host().Rect()->Size(), before = aim->AnchorMin();
    // Dividing by the size makes steps equally long both ways: at 400 by 200 a step is 10 units,
    // so 0.025 across or 0.05 up.
    Vector2 place = before + WayOf(direction) * (step * std::max(size.x, size.y)) / size;
    place = {std::clamp(place.x, edge, 1 - edge), std::clamp(place.y, edge, 1 - edge)};
    // At the edge the clamp leaves the place as it was, and the key moves the selection instead.
    if (place == before) return Selectable::Move(direction);
    // Both anchors get the same place, so the aim moves without being stretched.
    aim->SetAnchorMin(place);
    aim->SetAnchorMax(place);
}

}
