/*
 * Gives controls their selection, their way by arrow keys and the tint of their state. Pointer and
 * focus events end in ShowState, which asks the virtual StateTint and ShowsFocus and leaves it to
 * Show to jump or fade to the tint. An arrow key goes through Move to FindNext, which scores the
 * controls in enabledOnes and asks IsWithinReach only of one that would win. Whether a control can
 * be used is worked out anew at each question, so a change of that has to be followed by
 * InputChanged.
 */
#include "engine/ui/Selectable.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Focus.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/DisplayList.h"
#include "engine/ui/ScrollView.h"

namespace merivo {

// Raw pointers that own nothing. Enabled adds and Disabled removes them, so an override that
// forgets to call the base leaves keys blind to the control, or a dangling pointer here.
static PerRun<std::vector<Selectable*>> enabledOnes;

void KeyNavigation::Describe(TypeBuilder<KeyNavigation>& type) {
    type.Field("mode", &KeyNavigation::mode).Field("up", &KeyNavigation::up).Field("down", &KeyNavigation::down);
}

void StateColors::Describe(TypeBuilder<StateColors>& type) {
    type.Field("normal", &StateColors::normal)
        .Field("hovered", &StateColors::hovered)
        .Field("pressed", &StateColors::pressed)
        .Field("selected", &StateColors::selected)
        .Field("disabled", &StateColors::disabled)
        .Field("fadeSeconds", &StateColors::fadeSeconds);
}

void Selectable::Describe(TypeBuilder<Selectable>& type) {
    // IsWithinReach and FindNext use the rectangle without a check, so it has to be there.
    type.Needs<UiRect>()
        .Field("interactable", &Selectable::isInteractable)
        .Field("navigation", &Selectable::navigation)
        .Field("target", &Selectable::target)
        .Field("focusMark", &Selectable::focusMark)
        .Field("colors", &Selectable::colors)
        .Refers(&Selectable::fade)
        .Property("interactable", &Selectable::IsInteractable, &Selectable::SetInteractable);
}

bool Selectable::TakesInput() const {
    return isInteractable && IsActiveAndEnabled() && CanvasGroup::At(Host()).isInteractable;
}

// Cuts the control's box on the screen down by the window of each enabled list around it, then
// probes five points of what is left. One free point is enough.
bool Selectable::IsWithinReach() const {
    auto canvas = Host().FindAbove<Canvas>();
    const auto shown = CanvasGroup::At(Host());
    if (!TakesInput() || !canvas || shown.alpha <= 0 || !shown.blocksRays) return false;
    auto camera = canvas->ViewCamera();
    auto boxOf = [&](const UiRect& rect) {
        auto corners = rect.WorldCorners();
        return Rect::Between(Camera::ToScreen(camera.Get(), corners[0]), Camera::ToScreen(camera.Get(), corners[2]));
    };
    // Asked only for boxes that overlap; for others the corners would be crossed.
    auto shared = [](const Rect& a, const Rect& b) {
        return Rect::Between({std::max(a.x, b.x), std::max(a.y, b.y)},
                             {std::min(a.Max().x, b.Max().x), std::min(a.Max().y, b.Max().y)});
    };

    // What a probe has to find: the control, or the list that has it scrolled away.
    const SceneObject* part = &Host();
    Rect box = boxOf(*Host().Rect());
    for (auto* above = Host().Parent(); above; above = above->Parent()) {
        auto list = above->GetComponent<ScrollView>();
        auto window = list && list->IsEnabled() ? list->Viewport() : nullptr;
        if (!window || !Host().IsBelow(window->Host())) continue;
        // What is scrolled away can be had as long as the list can.
        Rect frame = boxOf(*window);
        // Has to come before the box changes, as both lines test the old one. A row at -200 to
        // -160 under a window from 0 to 400 makes the list the part to find, and the whole window
        // the box to probe.
        if (!box.Overlaps(frame)) part = above;
        box = box.Overlaps(frame) ? shared(box, frame) : frame;
    }
    const Rect screen{0, 0, static_cast<float>(Screen::Width()), static_cast<float>(Screen::Height())};
    if (!box.Overlaps(screen)) return false;
    box = shared(box, screen);

    // Something small may lie over its middle.
    for (Vector2 share : {Vector2{0.5f, 0.5f}, {0.15f, 0.5f}, {0.85f, 0.5f}, {0.5f, 0.15f}, {0.5f, 0.85f}}) {
        auto top = DisplayList::FindTopmost(box.Min() + box.Size() * share);
        // Nothing on top counts as free, and so does something that the part itself lies in.
        if (!top || top->Host().IsBelow(*part) || part->IsBelow(top->Host())) return true;
    }
    return false;
}

void Selectable::SetInteractable(bool value) {
    if (std::exchange(isInteractable, value) != value) InputChanged();
}

// A control that can't be used any more gives up the selection first, so that the tint is chosen
// without it.
void Selectable::InputChanged() {
    if (!TakesInput() && IsSelected()) Focus::Select({});
    ShowState();
}

void Selectable::Select() { Focus::Select(&Host()); }

Vector2 Selectable::MiddleOnScreen(const SceneObject& object) {
    auto canvas = object.FindAbove<Canvas>();
    const Vector2 middle = object.Rect() ? object.Rect()->Rect().Center() : Vector2();
    return Camera::ToScreen(canvas ? canvas->ViewCamera().Get() : nullptr, object.ToWorld(middle));
}

bool Selectable::IsSelected() const { return Focus::Selected() == &Host(); }

// Navigation

Vector2 WayOf(Direction direction) {
    // The y axis points up: Up is (0, 1), Left is (-1, 0).
    const bool isVertical = direction == Direction::Up || direction == Direction::Down;
    const float sign = direction == Direction::Up || direction == Direction::Right ? 1 : -1;
    return isVertical ? Vector2{0, sign} : Vector2{sign, 0};
}

// The mode of this control decides where it may lead. Explicit neighbours are returned untested,
// and there are none to the left or right; Move checks them.
Ref<Selectable> Selectable::FindNext(Direction direction) const {
    const bool isVertical = direction == Direction::Up || direction == Direction::Down;
    switch (navigation.mode) {
        case NavigationMode::None:
            return {};
        case NavigationMode::Explicit:
            return direction == Direction::Up     ? navigation.up
                   : direction == Direction::Down ? navigation.down
                                                  : nullptr;
        case NavigationMode::Vertical:
            if (!isVertical) return {};
            break;
        case NavigationMode::Automatic:
            break;
    }

    // From the middle of the edge on that side. Near ones win, and those straight ahead.
    constexpr float steepest = 0.2f; // what lies almost straight above isn't at the left
    const Vector2 ahead = WayOf(direction);
    const Rect rect = Host().Rect()->Rect();
    const Vector3 start = Host().ToWorld(rect.Center() + ahead * rect.Size() * 0.5f);
    // The way turns with the control, so Up means its own upper side.
    const Vector3 way = Host().Rotation() * Vector3(ahead);
    Selectable* best = nullptr;
    float bestScore = 0;
    for (Selectable* other : *enabledOnes) {
        if (other == this || other->navigation.mode == NavigationMode::None || !other->TakesInput()) continue;
        // A wide one is straight ahead wherever it begins and ends.
        Rect area = other->Host().Rect()->Rect();
        Vector2 nearest = area.Center();
        const int across = isVertical ? 0 : 1;
        // Along the way its middle counts, across it the point closest to the start: with an area
        // from -300 to 300 and a start at 120, that is 120, not 0.
        nearest[across] = std::max(
            area.Min()[across],
            std::min(other->Host().ToLocal(start).value_or(Vector3(nearest)).Flat()[across], area.Max()[across]));
        Vector3 there = other->Host().ToWorld(nearest) - start;
        float distance = Dot(there, way);
        // Leaves out what lies behind, where the distance is negative, and a length of zero, which
        // the next line would divide by.
        if (distance <= there.Length() * steepest) continue;
        // The cosine of the angle divided by the length: 100 straight ahead scores 0.01, while 60
        // ahead and 80 aside, just as far, scores 0.006.
        float score = distance / there.SquaredLength();
        // The test of reach comes last because it probes the screen. Of equal scores the first one
        // stays.
        if (score > bestScore && other->IsWithinReach()) best = other, bestScore = score;
    }
    return best;
}

void Selectable::Move(Direction direction) {
    if (auto next = FindNext(direction); next && next->TakesInput()) next->Select();
}

// What shows

void Selectable::SetTarget(const Ref<Graphic>& value) {
    target = value;
    ShowState(true);
}

void Selectable::SetFocusMark(const Ref<Graphic>& value) {
    focusMark = value;
    ShowState(true);
}

void Selectable::SetColors(const StateColors& value) {
    colors = value;
    ShowState(true);
}

// The order is the priority. A press that slides off loses its tint but not its flag, so the tint
// returns with the pointer.
Color Selectable::StateTint() const {
    if (!TakesInput()) return colors.disabled;
    if (isPressed && isHovered) return colors.pressed;
    if (isHovered) return colors.hovered;
    return IsSelected() && Focus::IsShown() ? colors.selected : colors.normal;
}

bool Selectable::ShowsFocus() const { return IsSelected() && Focus::IsShown(); }

// Does nothing while inactive; Enabled catches up with an instant change.
void Selectable::ShowState(bool instantly) {
    if (!IsActiveAndEnabled()) return;
    Show(StateTint(), instantly);
    if (focusMark) focusMark->SetTintAlpha(ShowsFocus() ? 1 : 0);
}

void Selectable::Show(Color tint, bool instantly) {
    auto graphic = Target();
    // The last tint is the goal of a running fade, so repeated events don't start it again. An
    // instant call passes anyway, since the graphic may be a new one.
    if (!graphic || (shownTint == tint && !instantly)) return;
    shownTint = tint;
    // An older fade would go on writing its own tint.
    if (fade) fade->Kill();
    if (instantly) graphic->SetTint(tint);
    else fade = graphic->CrossFade(tint, colors.fadeSeconds)->SetUnscaled();
}

void Selectable::Flash() {
    Show(colors.pressed, true);
    ShowState();
}

void Selectable::Enabled() {
    enabledOnes->push_back(this);
    ShowState(true);
}

void Selectable::Disabled() {
    std::erase(*enabledOnes, this);
    // Left set, these would show it as hovered or pressed when it is enabled again.
    isHovered = isPressed = false;
    if (focusMark) focusMark->SetTintAlpha(0);
    if (IsSelected()) Focus::Select({});
}

void Selectable::OnPointerEnter(PointerData&) {
    isHovered = true;
    ShowState();
}

void Selectable::OnPointerExit(PointerData&) {
    isHovered = false;
    ShowState();
}

void Selectable::OnPointerDown(PointerData& data) {
    if (data.button != MouseButton::Left) return;
    isPressed = true;
    ShowState();
}

void Selectable::OnPointerUp(PointerData& data) {
    if (data.button != MouseButton::Left) return;
    isPressed = false;
    ShowState();
}

void Selectable::OnSelect() { ShowState(); }

void Selectable::OnDeselect() { ShowState(); }

}
