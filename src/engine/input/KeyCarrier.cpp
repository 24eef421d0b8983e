/*
 * Lets keys act through a pointer of their own, which goes through the same InputModule calls for
 * hovering, pressing, dragging and releasing. Touch either presses and releases at once or, below
 * an ICarrier, keeps the pointer in held. From then on Carry has to run once a step: it reads the
 * strokes, moves the pointer towards heldTo and ends the carry through EndCarry. While held is
 * empty, Carry, Send and MoveHeldTo must not be called.
 */
#include "engine/input/KeyCarrier.h"

#include "engine/input/Focus.h"
#include "engine/input/Handlers.h"
#include "engine/input/InputModule.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Touchable.h"

namespace merivo {

void KeyCarrier::Describe(TypeBuilder<KeyCarrier>& type) { type.Refers(&KeyCarrier::held).Refers(&KeyCarrier::holder); }

InputModule& KeyCarrier::Hand() const { return *GetComponent<InputModule>(); }

std::optional<Direction> KeyCarrier::DirectionOf(Key key) {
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

void KeyCarrier::TouchAndSend(const Ref<Touchable>& control, Direction direction) {
    Touch(control);
    // Touch may have found nothing to take up, or only pressed and released.
    if (held) Send(direction);
}

void KeyCarrier::PutBack() {
    if (held) EndCarry(Ending::PutBack);
}

void KeyCarrier::Touch(const Ref<Touchable>& control) {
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
    Hand().Hover(*finger, object);
    Hand().PressOn(object, *finger);
    if (!carrier) {
        Hand().Release(*finger);
        return Hand().Hover(*finger, {});
    }
    held = finger;
    holder = &control->Host();
    heldTo = finger->position;
    isLetGoThere = false;
    finger->isEligibleForClick = finger->usesDragThreshold = false;
    if (finger->dragged == object) Hand().BeginDrag(*finger);
    else finger->dragged = nullptr; // a list around it would scroll
}

bool KeyCarrier::Carry(const std::vector<KeyStroke>& strokes) {
    Hand().LetGoOfInactive(*held);
    if ((!held->pressed && !held->dragged) || Focus::Selected() != holder) {
        EndCarry(Ending::PutBack);
        return false;
    }
    for (auto& stroke : strokes) {
        if (stroke.key == Key::Escape || stroke.key == Key::Tab) {
            EndCarry(Ending::PutBack);
            // Escape is used up by this; Tab returns false, so that KeyFocus goes on to move the
            // selection with it.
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
    // Covers a part of what remains, so it slows down on arrival: a step of 0.02 s takes 15 * 0.02
    // = 0.3 of the way. Closer than 1, or after a step of 1/15 s or longer, it lands exactly, and
    // only then may it let go by itself.
    const float share =
        way.Length() < near ? 1 : std::min(1.0f, speed * static_cast<float>(Clock::UnscaledDeltaTime()));
    MoveHeldTo(held->position + way * share);
    if (isLetGoThere && share == 1) EndCarry(Ending::LetGo);
    return true;
}

void KeyCarrier::Send(Direction direction) {
    heldTo = FindPlace(direction);
    auto at = Handlers::FindAbove<ICarrier>(holder);
    isLetGoThere = at && at->GetComponent<ICarrier>()->IsTakenBy(direction);
}

// Measures from heldTo, not from where the pointer is by now, so quick strokes add up. The score
// is distance ahead over squared length: with ahead (1, 0), a place at (60, 20) gets 60 / 4000 =
// 0.015 and beats (100, 0) with 0.01. With nothing ahead, heldTo stays.
Vector2 KeyCarrier::FindPlace(Direction direction) const {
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

void KeyCarrier::MoveHeldTo(Vector2 position) {
    held->MoveTo(position);
    Hand().LookUnder(*held);
    Hand().Hover(*held, held->hit.object);
    Hand().Drag(*held);
}

void KeyCarrier::EndCarry(Ending ending) {
    MoveHeldTo(ending == Ending::LetGo ? heldTo : held->pressPosition);
    // Emptied before handlers hear of the end, so a PutBack or Touch from one of them doesn't meet
    // this carry again.
    auto finger = std::exchange(held, nullptr);
    Focus::PressAt(finger->position);
    if (ending == Ending::LetGo) Hand().Release(*finger);
    else Hand().Cancel(*finger);
    Hand().Hover(*finger, {});
}

}
