#include "engine/input/InputModule.h"

#include "engine/drawing/Camera.h"
#include "engine/drawing/Screen.h"
#include "engine/input/Cursor.h"
#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/ICancel.h"
#include "engine/input/KeysOnDemand.h"
#include "engine/input/MainControl.h"
#include "engine/input/ReadingOrder.h"
#include "engine/input/TabOrder.h"
#include "engine/input/TakesKeys.h"
#include "engine/input/Unread.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Touchable.h"

namespace merivo {

void InputModule::Describe(TypeBuilder<InputModule>& type) {
    type.Needs<EventSystem>()
        .Refers(&InputModule::place)
        .Refers(&InputModule::makeshift)
        .Refers(&InputModule::covered)
        .Refers(&InputModule::beside)
        .Refers(&InputModule::held)
        .Refers(&InputModule::holder)
        .Refers(&InputModule::mouse)
        .Refers(&InputModule::fingers)
        .Refers(&InputModule::chain);
}

float InputModule::DragThreshold() const { return GetComponent<EventSystem>()->DragThreshold(); }

void InputModule::Process() {
    ProcessKeys();
    ProcessFingers();
    ProcessMouse();
}

void InputModule::Disabled() {
    if (held) EndCarry(Ending::PutBack);
    for (auto* pointers : {&mouse, &fingers})
        for (auto& data : *pointers) {
            Cancel(*data);
            const bool isOtherButton = pointers == &mouse && data != mouse.front(); // of the pointer that has left
            if (isOtherButton) data->hovered.clear();
            else Hover(*data, {});
        }
    fingers.clear();
}

// Keys

static Ref<Selectable> SelectedControl() {
    auto selected = Focus::Selected();
    return selected ? selected->GetComponent<Selectable>() : nullptr;
}

static bool TakesPresses(const Ref<SceneObject>& object) { return !object || CanvasGroup::At(*object).takesPresses; }

constexpr int FramesToRest = 10; // in frames: who walks or reads shouldn't pay for a search in each of them

void InputModule::ProcessKeys() {
    FollowGame();
    const auto strokes = std::vector(Input::KeyStrokes().begin(), Input::KeyStrokes().end());
    FollowKeys(strokes);
    // Who uses others has looked.
    if (std::ranges::any_of(strokes,
                            [](auto& stroke) { return stroke.key != Key::Return && stroke.key != Key::Escape; }))
        ledAt = Clock::UnscaledTime();
}

void InputModule::FollowGame() {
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

void InputModule::FollowKeys(const std::vector<KeyStroke>& strokes) {
    if (held && Carry(strokes)) return;
    // Who types means the field that waits for it, not the button that a finger or the mouse has pressed before.
    const bool isFieldMeant = !Focus::Selected() || (!Focus::IsShown() && !As<InputField>(SelectedControl()));
    if (isFieldMeant && std::ranges::any_of(strokes, [](auto& stroke) { return !stroke.text.empty(); }))
        if (auto field = As<InputField>(FindOffered())) field->Select();
    if (Focus::IsShown() && Focus::Selected()) place = Focus::Selected();
    auto control = SelectedControl();
    // What has come over a field has the keyboard, also while somebody types.
    const bool isCovered = !strokes.empty() && As<InputField>(control) && !control->IsWithinReach();
    if (control && control->TakesInput() && !isCovered) {
        bool leadsOn = !control->KeepsTab() && std::ranges::count(strokes, Key::Tab, &KeyStroke::key) > 0;
        bool areTaken = false;
        if (!leadsOn) Console::Guard(control, [&] { areTaken = control->TakeKeys(); });
        if (areTaken) return LeadOn(control);
    }
    // While somebody uses keys, something is always selected.
    if ((strokes.empty() && !Focus::IsShown()) || (control ? control->IsWithinReach() : Focus::Selected() != nullptr)) {
        for (auto& stroke : strokes) Follow(stroke);
        if (auto selected = Focus::Selected();
            selected && Input::Down("Submit") && TakesPresses(selected) && !TabOrder::IsEnterTaken())
            Submit(selected);
        else if (makeshift && selected == makeshift && Clock::FrameCount() % FramesToRest == 0) FollowOffer();
        return;
    }
    const bool waits = Focus::IsShown() && !Focus::Selected() && place && place->IsActiveInHierarchy() &&
                       CanvasGroup::At(*place).alpha > 0 && // else its panel has gone
                       !place->FindAbove<KeysOnDemand>();   // else what comes next is elsewhere
    // Who presses Enter before anything is selected sees first what it would press, unless that is plain.
    bool looks = !waits && Input::Down("Submit") && !TabOrder::IsEnterTaken();
    bool isLed = false;
    auto wish = Wish::OfItself;
    for (auto& stroke : strokes) {
        if (stroke.key == Key::Escape) return CallOff();
        if (stroke.key == Key::Tab && waits) return Advance(stroke.withShift);
        bool isArrow = stroke.key >= Key::Up && stroke.key <= Key::Right;
        if (stroke.key == Key::Tab) wish = Wish::Asked;
        isLed = isLed || isArrow || stroke.key == Key::Tab;
        if (isArrow && !Focus::AreArrowsKept()) looks = true;
    }
    if (wish == Wish::Asked || looks || (!waits && Focus::IsShown())) {
        if (wish == Wish::OfItself && isFree && !looks && Clock::FrameCount() % FramesToRest) return;
        const bool wereInUse = Focus::IsShown() || isCovered;
        Focus::SetShown(true);
        auto start = FindStart(wish);
        if (!isLed && start && (!makeshift || wereInUse)) offeredAt = Clock::UnscaledTime();
        if (!start && isFree) {
            Focus::Select(nullptr);
            place = nullptr;
        }
        GoTo(start);
        // The main button of a dialog stands out without them, too.
        auto mark = start ? start->GetComponent<MainControl>() : nullptr;
        if (mark && mark->IsEnabled() && looks && !isLed && !wereInUse) {
            offeredAt = -1;
            Submit(&start->Host());
        }
        return;
    }
    if (!waits) return;
    if (auto same = place->GetComponent<Selectable>(); same && same->IsWithinReach()) GoTo(same);
    else FollowOffer();
}

void InputModule::Submit(const Ref<SceneObject>& selected) {
    // Who presses twice doesn't mean what comes next.
    constexpr double toNotice = 0.3;
    const double now = Clock::UnscaledTime();
    if (now < offeredAt + toNotice) {
        offeredAt = now;
        return;
    }
    if (Unread::RefusesEnter(*selected, ledAt)) return;
    auto control = SelectedControl();
    if (control) Focus::PressAt(control->PressPlace());
    if (auto touchable = As<Touchable>(control)) Touch(touchable);
    else Handlers::Tell(selected, &ISubmit::OnSubmit);
}

static std::optional<Direction> DirectionOf(Key key) {
    switch (key) {
        case Key::Left:
            return Direction::Left;
        case Key::Up:
            return Direction::Up;
        case Key::Right:
            return Direction::Right;
        case Key::Down:
            return Direction::Down;
        default:
            return {};
    }
}

static bool Walks(Key key) {
    constexpr Key letters[] = {Key::W, Key::A, Key::S, Key::D};
    return DirectionOf(key) || std::ranges::find(letters, key) != std::end(letters);
}

void InputModule::Follow(const KeyStroke& stroke) {
    if (stroke.key == Key::Escape) return CallOff();
    if (Walks(stroke.key) && ReturnToGame()) return;
    if (stroke.key == Key::Tab) return Advance(stroke.withShift);
    constexpr float page = 5, line = 1; // in notches of a wheel
    if (stroke.key == Key::PageUp) return Scroll(page);
    if (stroke.key == Key::PageDown) return Scroll(-page);
    auto direction = DirectionOf(stroke.key);
    auto control = SelectedControl();
    if (!direction || !control || Focus::AreArrowsKept()) return;
    if (auto touchable = As<Touchable>(control)) {
        auto at = Handlers::FindAbove<ICarrier>(&control->Host());
        if (at && at->GetComponent<ICarrier>()->IsTakenBy(*direction)) {
            Touch(touchable);
            if (held) Send(*direction);
            return;
        }
    }
    if (As<Button>(control) && !control->FindNext(*direction)) return Scroll(WayOf(*direction).y * line);
    Focus::SetShown(true);
    makeshift = nullptr;
    Console::Guard(control, [&] { control->Move(*direction); });
    if (auto now = SelectedControl(); now != control) GoTo(now);
}

void InputModule::Scroll(float notches) {
    auto list = Handlers::FindAbove<IScroll>(Focus::Selected());
    if (!list)
        list = Handlers::FindAbove<IScroll>(GetComponent<EventSystem>()->FindTopmost(Screen::Size() * 0.5f).object);
    auto wheel = New<PointerData>();
    wheel->scroll.y = notches;
    if (notches != 0) Handlers::Tell(list, &IScroll::OnScroll, *wheel);
}

std::vector<Ref<Selectable>> InputModule::ControlsInTabOrder() {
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

static bool TakesKeysOfItself(const Selectable& control) {
    auto offer = control.GetComponent<TakesKeys>();
    return offer && offer->IsEnabled();
}

Ref<Selectable> InputModule::FindOffered() const {
    auto controls = ControlsInTabOrder();
    BeginAfter(place, controls);
    for (auto& control : controls)
        if (TakesKeysOfItself(*control) && TakesPresses(&control->Host()) && control->IsWithinReach()) return control;
    return {};
}

void InputModule::FollowOffer() {
    auto offered = FindOffered();
    if (!offered) return;
    offeredAt = Clock::UnscaledTime();
    makeshift = nullptr;
    GoTo(offered);
}

void InputModule::Advance(bool backwards) {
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

void InputModule::LeadOn(const Ref<Selectable>& control) {
    auto field = As<InputField>(control);
    if (!field || !Input::Down("Submit") || field->IsEditing() || field->WasCancelled()) return;
    if (!field->IsSelected() || field->Submitted().HasListeners() || TabOrder::IsEnterTaken()) return;
    auto controls = ControlsInTabOrder();
    auto now = std::ranges::find(controls, control);
    if (now == controls.end()) return;
    auto next = std::find_if(now + 1, controls.end(), [](auto& other) { return other->IsWithinReach(); });
    if (next == controls.end()) return;
    // The last one leads to the button that sends the form.
    const auto mark = (*next)->GetComponent<MainControl>();
    const bool isEnd = mark && mark->IsEnabled();
    if (isEnd || As<InputField>(*next)) GoTo(*next);
    if (isEnd) Submit(&(*next)->Host());
}

void InputModule::GoTo(const Ref<Selectable>& control) {
    if (!control) return;
    control->Select();
    for (auto* above = control->Host().Parent(); above; above = above->Parent())
        if (auto list = above->GetComponent<ScrollView>()) list->Reveal(*control->Host().Rect());
}

Ref<Selectable> InputModule::FindStart(Wish wish) {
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

Ref<Selectable> InputModule::FindFirst(Wish wish) {
    // The next key that somebody presses shouldn't lead back: that is where one starts only if there is nothing else,
    // and then with what Escape would press.
    Ref<Selectable> start;
    for (auto& control : Scenes::FindAllActive<Selectable>()) {
        if (control->GetNavigation().mode == NavigationMode::None || !control->IsWithinReach()) continue;
        if (TakesKeysOfItself(*control)) continue; // once it is ready
        if (wish == Wish::OfItself && control->Host().FindAbove<KeysOnDemand>()) {
            isFree = true;
            continue;
        }
        start = control;
        if (auto button = control->GetComponent<Button>(); !button || !button->Cancels()) break;
    }
    return start;
}

void InputModule::CallOff() {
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

bool InputModule::ReturnToGame() {
    auto selected = Focus::Selected();
    if (!selected || !Focus::IsShown() || !Focus::AreArrowsWanted() || !selected->FindAbove<KeysOnDemand>())
        return false;
    covered.clear();
    place = nullptr;
    Focus::Select({});
    return true;
}

// What keys carry

void InputModule::Touch(const Ref<Touchable>& control) {
    if (held) return;
    auto at = Handlers::FindAbove<ICarrier>(&control->Host());
    auto carrier = at ? at->GetComponent<ICarrier>() : nullptr;
    Ref<SceneObject> object = carrier ? carrier->FindCarried(&control->Host()) : control->FindTouched();
    if (!object) return;
    auto finger = New<PointerData>();
    finger->id = PointerData::ByKeys;
    finger->Start(carrier ? Selectable::MiddleOnScreen(*object) : control->PressPlace());
    finger->hit.object = object;
    if (auto canvas = object->FindAbove<Canvas>()) finger->hit.camera = canvas->ViewCamera();
    Hover(*finger, object);
    PressOn(object, *finger);
    if (!carrier) {
        Release(*finger);
        return Hover(*finger, {});
    }
    held = finger;
    holder = &control->Host();
    heldTo = finger->position;
    isLetGoThere = false;
    finger->isEligibleForClick = finger->usesDragThreshold = false;
    if (finger->dragged == object) BeginDrag(*finger);
    else finger->dragged = nullptr; // a list around it would scroll
}

bool InputModule::Carry(const std::vector<KeyStroke>& strokes) {
    LetGoOfInactive(*held);
    if ((!held->pressed && !held->dragged) || Focus::Selected() != holder) {
        EndCarry(Ending::PutBack);
        return false;
    }
    for (auto& stroke : strokes) {
        if (stroke.key == Key::Escape || stroke.key == Key::Tab) {
            EndCarry(Ending::PutBack);
            return stroke.key == Key::Escape;
        }
        if (auto direction = DirectionOf(stroke.key)) Send(*direction);
    }
    if (Input::Down("Submit")) {
        EndCarry(Ending::LetGo);
        return true;
    }
    constexpr float speed = 15, near = 1;
    const Vector2 way = heldTo - held->position;
    const float share =
        way.Length() < near ? 1 : std::min(1.0f, speed * static_cast<float>(Clock::UnscaledDeltaTime()));
    MoveHeldTo(held->position + way * share);
    if (isLetGoThere && share == 1) EndCarry(Ending::LetGo);
    return true;
}

void InputModule::Send(Direction direction) {
    heldTo = FindPlace(direction);
    auto at = Handlers::FindAbove<ICarrier>(holder);
    isLetGoThere = at && at->GetComponent<ICarrier>()->IsTakenBy(direction);
}

Vector2 InputModule::FindPlace(Direction direction) const {
    auto at = Handlers::FindAbove<ICarrier>(holder);
    auto object = held->dragged ? held->dragged : held->pressed;
    if (!at) return heldTo;
    const Vector2 ahead = WayOf(direction);
    Vector2 best = heldTo;
    float bestScore = 0;
    for (Vector2 place : at->GetComponent<ICarrier>()->PlacesFor(object)) {
        const Vector2 way = place - heldTo;
        const float distance = Dot(way, ahead);
        if (distance < 1) continue;
        if (const float score = distance / Dot(way, way); score > bestScore) best = place, bestScore = score;
    }
    return best;
}

void InputModule::MoveHeldTo(Vector2 position) {
    held->MoveTo(position);
    LookUnder(*held);
    Hover(*held, held->hit.object);
    Drag(*held);
}

void InputModule::EndCarry(Ending ending) {
    MoveHeldTo(ending == Ending::LetGo ? heldTo : held->pressPosition);
    auto finger = std::exchange(held, nullptr);
    Focus::PressAt(finger->position);
    if (ending == Ending::LetGo) Release(*finger);
    else Cancel(*finger);
    Hover(*finger, {});
}

// Pointers

void InputModule::ProcessMouse() {
    static constexpr MouseButton buttons[] = {MouseButton::Left, MouseButton::Right, MouseButton::Middle};
    auto source = GetComponent<InputSource>();
    Vector2 position = source && source->IsEnabled() ? source->MousePosition() : Input::PointerPosition();
    if (mouse.empty())
        for (auto button : buttons) {
            auto& data = mouse.emplace_back(New<PointerData>());
            data->id = -1 - static_cast<int>(button);
            data->button = button;
            data->Start(position);
        }

    const bool isThere = Input::HasMouse(), points = isThere && (!Cursor::IsLocked() || PointsWhileLocked());
    PointerData& first = *mouse.front();
    for (auto& data : mouse) {
        data->MoveTo(position);
        data->scroll = Input::Scroll();
        if (data == &first) {
            LetGoOfInactive(first);
            if (points) LookUnder(first);
            else first.hit = {};
            Hover(first, first.hit.object);
        } else {
            data->hit = first.hit;
            data->hovered = first.hovered;
            LetGoOfInactive(*data);
        }
        if (!isThere || Input::WasInterrupted()) {
            Cancel(*data);
            continue;
        }
        if (points && Input::Down(data->button)) Press(*data);
        Drag(*data);
        if (Input::Up(data->button)) Release(*data);
    }
    if (first.scroll != Vector2())
        Handlers::Tell(Handlers::FindAbove<IScroll>(first.hit.object), &IScroll::OnScroll, first);
}

void InputModule::ProcessFingers() {
    for (auto& touch : Input::Touches()) {
        auto found = std::ranges::find(fingers, touch.id, [](auto& data) { return data->id; });
        if (found == fingers.end()) {
            if (touch.phase != Touch::Began) continue;
            found = fingers.insert(found, New<PointerData>());
            (*found)->id = touch.id;
            (*found)->Start(touch.position);
        }
        Ref<PointerData> data = *found;
        data->MoveTo(touch.position);
        LetGoOfInactive(*data);
        LookUnder(*data);
        Hover(*data, data->hit.object);
        if (touch.phase == Touch::Began) Press(*data);
        Drag(*data);
        if (touch.phase < Touch::Ended) continue;
        if (touch.phase == Touch::Ended) Release(*data);
        else Cancel(*data);
        Hover(*data, {});
        std::erase(fingers, data);
    }
}

void InputModule::LookUnder(PointerData& data) { data.hit = GetComponent<EventSystem>()->FindTopmost(data.position); }

void InputModule::Hover(PointerData& data, const Ref<SceneObject>& object) {
    chain.clear();
    for (auto* above = object ? object.Get() : nullptr; above; above = above->Parent()) chain.push_back(above);
    if (chain == data.hovered) return;
    std::swap(chain, data.hovered);
    auto before = std::exchange(chain, {}), now = data.hovered; // handlers may come back here
    auto contains = [](auto& objects, auto& one) { return std::ranges::find(objects, one) != objects.end(); };
    for (auto& left : before)
        if (!contains(now, left)) Handlers::Tell(left, &IPointerExit::OnPointerExit, data);
    for (auto& entered : now)
        if (!contains(before, entered)) Handlers::Tell(entered, &IPointerEnter::OnPointerEnter, data);
}

void InputModule::Press(PointerData& data) {
    if (held) EndCarry(Ending::PutBack); // so that this hand can take it
    Ref<SceneObject> object = TakesPresses(data.hit.object) ? data.hit.object : nullptr;
    data.refused =
        Unread::RefusesPress(data.hit.object.Get(), data.position) ? std::exchange(object, nullptr) : nullptr;
    if (data.button == MouseButton::Left) {
        Focus::SetShown(false);
        auto control = Handlers::FindAbove<Selectable>(object);
        if (!data.refused) // else keys stay with the field that has taken them of itself
            Focus::Select(control && control->GetComponent<Selectable>()->TakesInput() ? control : nullptr);
    }
    PressOn(object, data);
}

void InputModule::PressOn(const Ref<SceneObject>& object, PointerData& data) {
    data.Start(data.position);
    data.pressPosition = data.dragStart = data.position;
    data.pressCamera = data.hit.camera;
    data.isEligibleForClick = data.usesDragThreshold = true;
    data.isDragging = data.isUsed = false;
    data.pressed = Handlers::FindAbove<IPointerDown>(object);
    data.clicked = Handlers::FindAbove<IPointerClick>(object);
    data.dragged = Handlers::FindAbove<IDrag>(object);
    if (!data.pressed) data.pressed = data.clicked;
    Handlers::Tell(data.pressed, &IPointerDown::OnPointerDown, data);
    Handlers::Tell(Handlers::FindAbove<IPotentialDrag>(object), &IPotentialDrag::OnPotentialDrag, data);
}

void InputModule::PressRefused(PointerData& data) {
    if ((data.position - data.pressPosition).Length() < DragThreshold()) return;
    PressOn(std::exchange(data.refused, nullptr), data);
    data.isEligibleForClick = false;
}

void InputModule::Drag(PointerData& data) {
    if (data.refused) PressRefused(data);
    if (!data.dragged || data.delta == Vector2()) return;
    if (!data.isDragging) BeginDrag(data);
    if (data.isDragging) Handlers::Tell(data.dragged, &IDrag::OnDrag, data);
}

void InputModule::BeginDrag(PointerData& data) {
    Vector2 way = data.position - data.pressPosition;
    float threshold = data.usesDragThreshold ? DragThreshold() : 0;
    if (way.Length() < threshold) return;

    auto wants = [&data](const Ref<SceneObject>& object) {
        return std::ranges::all_of(object->GetComponents<IDrag>(),
                                   [&data](auto& handler) { return handler->WantsDrag(data); });
    };
    Ref<SceneObject> dragged = data.dragged;
    while (dragged && !wants(dragged)) dragged = Handlers::FindAbove<IDrag>(dragged->Parent());
    if (!dragged) return;

    data.dragged = dragged;
    data.dragStart = data.pressPosition + way.Normalized() * threshold;
    data.isDragging = true;
    data.isEligibleForClick = false;
    Handlers::Tell(data.dragged, &IBeginDrag::OnBeginDrag, data);
    // What moves under the finger can't be pressed at the same time.
    if (data.pressed != data.dragged) EndPress(data);
}

void InputModule::Release(PointerData& data) {
    Ref<SceneObject> clicked = data.clicked;
    EndPress(data);
    if (data.isDragging) {
        LookUnder(data); // the drag may have changed what lies there
        data.isUsed = false;
        Handlers::Tell(Handlers::FindAbove<IDrop>(data.hit.object), &IDrop::OnDrop, data);
    } else if (data.isEligibleForClick && clicked && clicked == Handlers::FindAbove<IPointerClick>(data.hit.object)) {
        Handlers::Tell(clicked, &IPointerClick::OnPointerClick, data);
    }
    EndDrag(data);
}

void InputModule::Cancel(PointerData& data) {
    data.isEligibleForClick = data.isUsed = false;
    EndPress(data);
    EndDrag(data);
}

void InputModule::EndPress(PointerData& data) {
    Handlers::TellEnd(data.pressed, &IPointerUp::OnPointerUp, data);
    data.pressed = data.clicked = data.refused = nullptr;
}

void InputModule::EndDrag(PointerData& data) {
    if (data.isDragging) Handlers::TellEnd(data.dragged, &IEndDrag::OnEndDrag, data);
    data.dragged = nullptr;
    data.isDragging = false;
}

void InputModule::LetGoOfInactive(PointerData& data) {
    auto isGone = [](const Ref<SceneObject>& object) {
        return object != nullptr && !(object && object->IsActiveInHierarchy());
    };
    if (isGone(data.pressed)) {
        data.isEligibleForClick = false;
        EndPress(data);
    }
    if (isGone(data.dragged)) {
        data.isUsed = false;
        EndDrag(data);
    }
}

}
