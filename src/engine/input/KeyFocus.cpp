#include "engine/input/KeyFocus.h"

#include "engine/drawing/Screen.h"
#include "engine/input/Cursor.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/ICancel.h"
#include "engine/input/InputModule.h"
#include "engine/input/KeyCarrier.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/input/MainControl.h"
#include "engine/input/ReadingOrder.h"
#include "engine/input/TabOrder.h"
#include "engine/input/TakesKeys.h"
#include "engine/input/Unread.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Touchable.h"

namespace merivo {

void KeyFocus::Describe(TypeBuilder<KeyFocus>& type) {
    type.Needs<KeyCarrier>()
        .Refers(&KeyFocus::place)
        .Refers(&KeyFocus::makeshift)
        .Refers(&KeyFocus::covered)
        .Refers(&KeyFocus::beside);
}

static Ref<Selectable> SelectedControl() {
    auto selected = Focus::Selected();
    return selected ? selected->GetComponent<Selectable>() : nullptr;
}

static bool IsEnter() { return Input::Down("Submit") && !TabOrder::IsEnterTaken(); }

/// Whether it has such a component, and that is switched on.
template <class Mark>
static bool IsMarked(const Selectable& control) {
    auto mark = control.GetComponent<Mark>();
    return mark && mark->IsEnabled();
}

/// Tab isn't for the control that has the keys, unless it says so.
static bool TakesKeysItself(const Ref<Selectable>& control, const std::vector<KeyStroke>& strokes) {
    if (!control->KeepsTab() && std::ranges::count(strokes, Key::Tab, &KeyStroke::key) > 0) return false;
    bool areTaken = false;
    Console::Guard(control, [&] { areTaken = control->TakeKeys(); });
    return areTaken;
}

constexpr int FramesToRest = 10; ///< who walks or reads shouldn't pay for a search in each of them

void KeyFocus::Process() {
    FollowGame();
    const auto strokes = std::vector(Input::KeyStrokes().begin(), Input::KeyStrokes().end());
    FollowKeys(strokes);
    // Who uses others has looked.
    if (std::ranges::any_of(strokes,
                            [](auto& stroke) { return stroke.key != Key::Return && stroke.key != Key::Escape; }))
        ledAt = Clock::UnscaledTime();
}

void KeyFocus::FollowGame() {
    const bool goesOn = Focus::AreArrowsWanted();
    if (goesOn == std::exchange(isInGame, goesOn)) return;
    if (!goesOn) {
        beside = Focus::Selected();
        return;
    }
    // What was opened from there is over, and Enter is for the game again.
    std::erase(covered, beside);
    if (Focus::Selected() == beside) ReturnToGame();
}

void KeyFocus::FollowKeys(const std::vector<KeyStroke>& strokes) {
    auto carrier = GetComponent<KeyCarrier>();
    if (carrier->Held() && carrier->Carry(strokes)) return;
    LeadTextToField(strokes);
    if (Focus::IsShown() && Focus::Selected()) place = Focus::Selected();
    auto control = SelectedControl();
    // What has come over a field has the keyboard, also while somebody types.
    const bool isCovered = !strokes.empty() && As<InputField>(control) && !control->IsWithinReach();
    if (control && control->TakesInput() && !isCovered && TakesKeysItself(control, strokes)) return LeadOn(control);
    // While somebody uses keys, something is always selected.
    const bool isInUse = !strokes.empty() || Focus::IsShown();
    if (!isInUse || (control ? control->IsWithinReach() : Focus::Selected() != nullptr)) UseSelected(strokes);
    else FindPlaceFor(strokes, isCovered);
}

/// Who types means the field that waits for it, not the button that a finger or the mouse has pressed before.
void KeyFocus::LeadTextToField(const std::vector<KeyStroke>& strokes) const {
    const bool isFieldMeant = !Focus::Selected() || (!Focus::IsShown() && !As<InputField>(SelectedControl()));
    if (isFieldMeant && std::ranges::any_of(strokes, [](auto& stroke) { return !stroke.text.empty(); }))
        if (auto field = As<InputField>(FindOffered())) field->Select();
}

void KeyFocus::UseSelected(const std::vector<KeyStroke>& strokes) {
    for (auto& stroke : strokes) Follow(stroke);
    if (auto selected = Focus::Selected(); selected && IsEnter() && InputModule::TakesPresses(selected))
        Submit(selected);
    else if (makeshift && selected == makeshift && Clock::FrameCount() % FramesToRest == 0) FollowOffer();
}

bool KeyFocus::IsPlaceOff() const {
    return Focus::IsShown() && !Focus::Selected() && place && place->IsActiveInHierarchy() &&
           CanvasGroup::At(*place).alpha > 0 && // else its panel has gone
           !place->FindAbove<KeysOnDemand>();   // else what comes next is elsewhere
}

KeyFocus::Use KeyFocus::UseOf(const std::vector<KeyStroke>& strokes) {
    auto has = [&](Key key) { return std::ranges::count(strokes, key, &KeyStroke::key) > 0; };
    if (has(Key::Escape)) return Use::Escape;
    if (has(Key::Tab)) return Use::Tab;
    const bool isArrow =
        std::ranges::any_of(strokes, [](auto& stroke) { return KeyCarrier::DirectionOf(stroke.key).has_value(); });
    if (isArrow && !Focus::AreArrowsKept()) return Use::Arrow;
    return IsEnter() ? Use::Enter : Use::None;
}

// Keys have pressed "Save", which is off while it saves; or "Yes", whose dialog has closed; or nobody has used them
// yet. Where they lead from there:
//
//               "Save" is off               "Yes" has gone         only the mouse was used
//     no key    back to it, once it is on   to what comes next     nowhere
//     Enter     the same                    the same               to what comes next, and presses a main button
//     arrow     to what comes next          the same               the same
//     Tab       to the control after it     to what comes next     the same
//     Escape    presses what leads back     the same               the same

void KeyFocus::FindPlaceFor(const std::vector<KeyStroke>& strokes, bool isCovered) {
    const Use use = UseOf(strokes);
    if (use == Use::Escape) return CallOff();
    if (IsPlaceOff()) {
        if (use == Use::Tab) return Advance(std::ranges::find(strokes, Key::Tab, &KeyStroke::key)->withShift);
        if (use != Use::Arrow) return ReturnToPlace();
    }
    const bool isSearchDue = Focus::IsShown() && (!isFree || Clock::FrameCount() % FramesToRest == 0);
    if (use != Use::None || isSearchDue) Begin(use, Focus::IsShown() || isCovered);
}

void KeyFocus::Begin(Use use, bool wereInUse) {
    Focus::SetShown(true);
    const auto start = FindStart(use == Use::Tab ? Wish::Asked : Wish::OfItself);
    if (!start && isFree) {
        Focus::Select(nullptr);
        place = nullptr;
    }
    GoTo(start);
    if (!start || use == Use::Tab || use == Use::Arrow) return;
    // Who presses Enter before anything is selected sees first what it would press. But the main button of a dialog
    // stands out without that.
    if (use == Use::Enter && !wereInUse && IsMarked<MainControl>(*start)) {
        offeredAt = -1;
        return Submit(&start->Host());
    }
    if (!makeshift || wereInUse) offeredAt = Clock::UnscaledTime();
}

void KeyFocus::ReturnToPlace() {
    if (auto same = place->GetComponent<Selectable>(); same && same->IsWithinReach()) GoTo(same);
    else FollowOffer();
}

void KeyFocus::Submit(const Ref<SceneObject>& selected) {
    // Who presses twice doesn't mean what comes next.
    constexpr double toNotice = 0.3;
    const double now = Clock::UnscaledTime();
    if (now < offeredAt + toNotice) {
        offeredAt = now;
        return;
    }
    if (!Unread::AdmitEnter(*selected, ledAt)) return;
    auto control = SelectedControl();
    if (control) Focus::PressAt(control->PressPlace());
    if (auto touchable = As<Touchable>(control)) GetComponent<KeyCarrier>()->Touch(touchable);
    else Handlers::Tell(selected, &ISubmit::OnSubmit);
}

static bool Walks(Key key) {
    constexpr Key letters[] = {Key::W, Key::A, Key::S, Key::D};
    return KeyCarrier::DirectionOf(key) || std::ranges::find(letters, key) != std::end(letters);
}

void KeyFocus::Follow(const KeyStroke& stroke) {
    if (stroke.key == Key::Escape) return CallOff();
    if (Walks(stroke.key) && ReturnToGame()) return;
    if (stroke.key == Key::Tab) return Advance(stroke.withShift);
    constexpr float page = 5, line = 1; // in notches of a wheel
    if (stroke.key == Key::PageUp) return Scroll(page);
    if (stroke.key == Key::PageDown) return Scroll(-page);
    auto direction = KeyCarrier::DirectionOf(stroke.key);
    auto control = SelectedControl();
    if (!direction || !control || Focus::AreArrowsKept()) return;
    if (auto touchable = As<Touchable>(control)) {
        auto at = Handlers::FindAbove<ICarrier>(&control->Host());
        if (at && at->GetComponent<ICarrier>()->IsTakenBy(*direction)) {
            return GetComponent<KeyCarrier>()->TouchAndSend(touchable, *direction);
        }
    }
    if (As<Button>(control) && !control->FindNext(*direction)) return Scroll(WayOf(*direction).y * line);
    Focus::SetShown(true);
    makeshift = nullptr;
    Console::Guard(control, [&] { control->Move(*direction); });
    if (auto now = SelectedControl(); now != control) GoTo(now);
}

void KeyFocus::Scroll(float notches) {
    auto list = Handlers::FindAbove<IScroll>(Focus::Selected());
    if (!list)
        list = Handlers::FindAbove<IScroll>(GetComponent<EventSystem>()->FindTopmost(Screen::Size() * 0.5f).object);
    auto wheel = New<PointerData>();
    wheel->scroll.y = notches;
    if (notches != 0) Handlers::Tell(list, &IScroll::OnScroll, *wheel);
}

std::vector<Ref<Selectable>> KeyFocus::ControlsInTabOrder() {
    auto controls = Scenes::FindAllActive<Selectable>();
    auto read = [](auto& control) {
        const Vector3 position = control->Host().Position();
        return std::pair(-std::round(position.y), position.x);
    };
    for (auto begin = controls.begin(); begin != controls.end();) {
        auto group = (*begin)->Host().template FindAbove<ReadingOrder>();
        auto end = std::find_if(begin, controls.end(), [&](auto& control) {
            return control->Host().template FindAbove<ReadingOrder>() != group;
        });
        if (group) std::ranges::sort(begin, end, {}, read);
        begin = end;
    }
    return controls;
}

static void BeginAfter(const Ref<SceneObject>& object, std::vector<Ref<Selectable>>& controls) {
    auto now = std::ranges::find_if(controls, [&](auto& control) { return object == &control->Host(); });
    if (now != controls.end()) std::ranges::rotate(controls, now + 1);
}

Ref<Selectable> KeyFocus::FindOffered() const {
    auto controls = ControlsInTabOrder();
    BeginAfter(place, controls);
    for (auto& control : controls)
        if (IsMarked<TakesKeys>(*control) && InputModule::TakesPresses(&control->Host()) && control->IsWithinReach())
            return control;
    return {};
}

void KeyFocus::FollowOffer() {
    auto offered = FindOffered();
    if (!offered) return;
    offeredAt = Clock::UnscaledTime();
    makeshift = nullptr;
    GoTo(offered);
}

void KeyFocus::Advance(bool backwards) {
    Focus::SetShown(true);
    makeshift = nullptr;
    if (TabOrder::FollowAny(backwards)) return GoTo(SelectedControl());
    auto controls = ControlsInTabOrder();
    if (backwards) std::ranges::reverse(controls);
    auto findNext = [&]() -> Ref<Selectable> {
        auto next = std::ranges::find_if(controls, [](auto& control) {
            return control->GetNavigation().mode != NavigationMode::None && control->IsWithinReach();
        });
        return next == controls.end() ? nullptr : *next;
    };
    const auto first = findNext();
    BeginAfter(Focus::Selected() ? Focus::Selected() : place, controls);
    const auto next = findNext();
    // A game is one of the places where Tab leads.
    if (next != first || !ReturnToGame()) GoTo(next);
}

void KeyFocus::LeadOn(const Ref<Selectable>& control) {
    auto field = As<InputField>(control);
    if (!field || !Input::Down("Submit") || field->IsEditing() || field->WasCancelled()) return;
    if (!field->IsSelected() || field->Submitted().HasListeners() || TabOrder::IsEnterTaken()) return;
    auto controls = ControlsInTabOrder();
    auto now = std::ranges::find(controls, control);
    if (now == controls.end()) return;
    auto next = std::find_if(now + 1, controls.end(), [](auto& other) { return other->IsWithinReach(); });
    if (next == controls.end()) return;
    // The last one leads to the button that sends the form.
    const bool isEnd = IsMarked<MainControl>(**next);
    if (isEnd || As<InputField>(*next)) GoTo(*next);
    if (isEnd) Submit(&(*next)->Host());
}

void KeyFocus::GoTo(const Ref<Selectable>& control) {
    if (!control) return;
    control->Select();
    for (auto* above = control->Host().Parent(); above; above = above->Parent())
        if (auto list = above->GetComponent<ScrollView>()) list->Reveal(*control->Host().Rect());
}

Ref<Selectable> KeyFocus::FindStart(Wish wish) {
    isFree = false;
    makeshift = nullptr;
    std::erase_if(covered, [](auto& object) { return !object; });
    for (size_t i = covered.size(); i-- > 0;)
        if (auto control = covered[i]->GetComponent<Selectable>(); control && control->IsWithinReach()) {
            covered.resize(i);
            return control;
        }
    auto start = FindOffered();
    if (!start && (start = FindFirst(wish))) makeshift = &start->Host();
    if (auto selected = Focus::Selected(); selected && start) covered.push_back(selected);
    return start;
}

Ref<Selectable> KeyFocus::FindFirst(Wish wish) {
    // The next key that somebody presses shouldn't lead back: that is where one starts only if there is nothing else,
    // and then with what Escape would press.
    Ref<Selectable> start;
    for (auto& control : Scenes::FindAllActive<Selectable>()) {
        if (control->GetNavigation().mode == NavigationMode::None || !control->IsWithinReach()) continue;
        if (IsMarked<TakesKeys>(*control)) continue; // once it is ready
        if (wish == Wish::OfItself && control->Host().FindAbove<KeysOnDemand>()) {
            isFree = true;
            continue;
        }
        start = control;
        if (auto button = control->GetComponent<Button>(); !button || !button->Cancels()) break;
    }
    return start;
}

void KeyFocus::CallOff() {
    for (auto object = Handlers::FindAbove<ICancel>(Focus::Selected()); object;
         object = Handlers::FindAbove<ICancel>(object->Parent()))
        for (auto& handler : object->GetComponents<ICancel>())
            if (handler->OnCancel()) return;
    if (Cursor::IsLocked()) return; // it only wants to be free
    if (ReturnToGame()) return;
    Ref<Button> last;
    for (auto& button : Scenes::FindAllActive<Button>())
        if (button->Cancels() && button->IsWithinReach()) last = button;
    if (last) Console::Guard(last, [&] { last->OnSubmit(); });
}

bool KeyFocus::ReturnToGame() {
    auto selected = Focus::Selected();
    if (!selected || !Focus::IsShown() || !Focus::AreArrowsWanted() || !selected->FindAbove<KeysOnDemand>())
        return false;
    covered.clear();
    place = nullptr;
    Focus::Select({});
    return true;
}

}
