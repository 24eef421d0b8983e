/*
 * Turns the state of mouse and fingers into pointer events for scene objects. In Process, pointers
 * move, find what lies under them, update whom they hover over, and then go through press, drag
 * and release. PointerData carries a press from step to step: Press picks the objects that will
 * hear of it, Drag may turn it into a drag, and Release or Cancel ends both. Objects that vanish
 * in between are let go before the pointer's next events.
 */
#include "engine/input/InputModule.h"

#include "engine/drawing/Screen.h"
#include "engine/input/Cursor.h"
#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/KeyCarrier.h"
#include "engine/input/KeyFocus.h"
#include "engine/input/Unread.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Selectable.h"

namespace merivo {

void InputModule::Describe(TypeBuilder<InputModule>& type) {
    type.Needs<EventSystem>()
        .Needs<KeyFocus>()
        .Refers(&InputModule::mouse)
        .Refers(&InputModule::fingers)
        .Refers(&InputModule::chain);
}

float InputModule::DragThreshold() const { return GetComponent<EventSystem>()->DragThreshold(); }

void InputModule::Process() {
    GetComponent<KeyFocus>()->Process();
    ProcessFingers();
    ProcessMouse();
}

void InputModule::Disabled() {
    if (auto carrier = GetComponent<KeyCarrier>()) carrier->PutBack();
    for (auto* pointers : {&mouse, &fingers})
        for (auto& data : *pointers) {
            Cancel(*data);
            // The other buttons merely copied the hovered list of the first, so theirs is cleared
            // in silence; otherwise objects would hear of the same exit three times.
            const bool isOtherButton = pointers == &mouse && data != mouse.front(); // of the pointer that has left
            if (isOtherButton) data->hovered.clear();
            else Hover(*data, {});
        }
    // A finger that is still down is not picked up again later, since ProcessFingers takes in new
    // ones only when they begin.
    fingers.clear();
}

bool InputModule::TakesPresses(const Ref<SceneObject>& object) {
    return !object || CanvasGroup::At(*object).takesPresses;
}

// There is one PointerData for each button, all at the same place. Only the first looks under the
// pointer and tells of hovering; the others copy its results.
void InputModule::ProcessMouse() {
    static constexpr MouseButton buttons[] = {MouseButton::Left, MouseButton::Right, MouseButton::Middle};
    auto source = GetComponent<InputSource>();
    Vector2 position = source && source->IsEnabled() ? source->MousePosition() : Input::PointerPosition();
    if (mouse.empty())
        for (auto button : buttons) {
            auto& data = mouse.emplace_back(New<PointerData>());
            // Gives -1, -2 and -3, which can't clash with fingers, whose ids count from 0.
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
        // An interruption also marks held buttons as up. Cancelling and going on to the next
        // button keeps that from being taken for a release that clicks.
        if (!isThere || Input::WasInterrupted()) {
            Cancel(*data);
            continue;
        }
        if (points && Input::Down(data->button)) Press(*data);
        Drag(*data);
        if (Input::Up(data->button)) Release(*data);
    }
    // Told once and with the first button's data, not once per button.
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
        // A handler may disable this module, which empties the list, so the work goes on with a
        // reference of its own and not through the iterator.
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
        // A lifted finger hovers over nothing, so the objects below it hear of the exit before its
        // data is dropped.
        Hover(*data, {});
        std::erase(fingers, data);
    }
}

void InputModule::LookUnder(PointerData& data) { data.hit = GetComponent<EventSystem>()->FindTopmost(data.position); }

// The chain is the object with all of its parents. Going from one button to its neighbour, the two
// buttons hear of exit and enter, while the parents they share hear nothing. The new chain is
// stored before any handler is called, and exits come before enters.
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
    GetComponent<KeyCarrier>()->PutBack(); // so that this hand can take it
    Ref<SceneObject> object = TakesPresses(data.hit.object) ? data.hit.object : nullptr;
    // When the press isn't admitted, its object moves to refused and the press goes on with none,
    // so that no handler hears of it. PressRefused brings it back if the pointer moves far enough.
    data.refused = Unread::AdmitPress(data.hit.object.Get(), data.position) ? nullptr : std::exchange(object, nullptr);
    if (data.button == MouseButton::Left) {
        Focus::SetShown(false);
        // A press beside all controls, or on one that takes no input, clears the selection.
        auto control = Handlers::FindAbove<Selectable>(object);
        if (!data.refused) // else keys stay with the field that has taken them of itself
            Focus::Select(control && control->GetComponent<Selectable>()->TakesInput() ? control : nullptr);
    }
    PressOn(object, data);
}

// The handlers are looked up one by one and may be different objects: in a list of buttons, the
// button is pressed and clicked while the list is dragged.
void InputModule::PressOn(const Ref<SceneObject>& object, PointerData& data) {
    data.Start(data.position);
    data.pressPosition = data.dragStart = data.position;
    data.pressCamera = data.hit.camera;
    data.isEligibleForClick = data.usesDragThreshold = true;
    data.isDragging = data.isUsed = false;
    data.pressed = Handlers::FindAbove<IPointerDown>(object);
    data.clicked = Handlers::FindAbove<IPointerClick>(object);
    data.dragged = Handlers::FindAbove<IDrag>(object);
    // With no handler for the press itself, the one for clicks stands in, so that it hears of the
    // release and BeginDrag can end its press.
    if (!data.pressed) data.pressed = data.clicked;
    Handlers::Tell(data.pressed, &IPointerDown::OnPointerDown, data);
    Handlers::Tell(Handlers::FindAbove<IPotentialDrag>(object), &IPotentialDrag::OnPotentialDrag, data);
}

// Runs with each Drag until the way reaches the threshold. The press then starts anew at the
// present position, good for dragging only. PressOn allows the click, so that has to be taken back
// after it.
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

    // All drag handlers of an object must want the drag; otherwise the search goes on above it. So
    // an inner list can leave a movement to the list around it.
    auto wants = [&data](const Ref<SceneObject>& object) {
        return std::ranges::all_of(object->GetComponents<IDrag>(),
                                   [&data](auto& handler) { return handler->WantsDrag(data); });
    };
    Ref<SceneObject> dragged = data.dragged;
    while (dragged && !wants(dragged)) dragged = Handlers::FindAbove<IDrag>(dragged->Parent());
    if (!dragged) {
        // A finger that trembles still taps, one that swipes doesn't.
        constexpr float shortestSwipe = 30; // in points
        // With a density of 2 that is 60 pixels. The dragged object stays set, so later moves ask
        // the handlers again.
        if (way.Length() >= shortestSwipe * Screen::Density()) data.isEligibleForClick = false;
        return;
    }

    data.dragged = dragged;
    // The drag counts from where the threshold was crossed: with a threshold of 8 and a way of 10
    // to the right, it starts 8 from the press and has already covered 2.
    data.dragStart = data.pressPosition + way.Normalized() * threshold;
    data.isDragging = true;
    data.isEligibleForClick = false;
    Handlers::Tell(data.dragged, &IBeginDrag::OnBeginDrag, data);
    // What moves under the finger can't be pressed at the same time.
    if (data.pressed != data.dragged) EndPress(data);
}

void InputModule::Release(PointerData& data) {
    // Taken out first because EndPress clears it.
    Ref<SceneObject> clicked = data.clicked;
    EndPress(data);
    if (data.isDragging) {
        LookUnder(data); // the drag may have changed what lies there
        data.isUsed = false;
        // The drop comes before EndDrag, so that its handler can still see in the data what was
        // dragged.
        Handlers::Tell(Handlers::FindAbove<IDrop>(data.hit.object), &IDrop::OnDrop, data);
    } else if (data.isEligibleForClick && clicked && clicked == Handlers::FindAbove<IPointerClick>(data.hit.object)) {
        Handlers::Tell(clicked, &IPointerClick::OnPointerClick, data);
    }
    EndDrag(data);
}

// Ends press and drag as a release does, but without a click or a drop.
void InputModule::Cancel(PointerData& data) {
    data.isEligibleForClick = data.isUsed = false;
    EndPress(data);
    EndDrag(data);
}

// The fields are cleared after the call, so that handlers still find them set; a second call then
// tells nobody.
void InputModule::EndPress(PointerData& data) {
    Handlers::TellEnd(data.pressed, &IPointerUp::OnPointerUp, data);
    data.pressed = data.clicked = data.refused = nullptr;
}

void InputModule::EndDrag(PointerData& data) {
    if (data.isDragging) Handlers::TellEnd(data.dragged, &IEndDrag::OnEndDrag, data);
    data.dragged = nullptr;
    data.isDragging = false;
}

// Gone means set but destroyed or inactive; an empty reference is not gone. A button that is
// hidden while pressed hears of the release here, and the click is lost.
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
