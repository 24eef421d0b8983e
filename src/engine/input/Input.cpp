/*
 * Queues incoming events and turns them into one steady picture of keys, buttons, pointer and
 * fingers per step. Step first wipes what belonged to the last step, then applies waiting events
 * in order until one comes too soon, and lastly derives touches and axes. The queries read that
 * state, so their answers change when Step runs and not when an event arrives. Keys and mouse
 * buttons share one range of indexes, and the finger with id 0 also drives the pointer and the
 * left button.
 */
#include "engine/input/Input.h"

#include <bitset>
#include <deque>

#include "engine/core/Exceptions.h"
#include "engine/core/PerRun.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

// The three mouse buttons follow the keys, so that one bitset covers both.
constexpr int ButtonCount = static_cast<int>(Key::Count) + 3;

struct Finger {
    int64_t number;
    Touch touch;
    bool hasChanged;
};

/// A pair of directions that keys choose from.
struct KeyAxis {
    std::string_view name;
    Key less, more, otherLess, otherMore;
    float value = 0;
};

struct State {
    std::deque<InputEvent> waiting;
    std::bitset<ButtonCount> held, down, up;
    std::vector<KeyStroke> strokes;
    std::string composition;
    Vector2 pointer, delta, scroll;
    bool hasMouse = false, wasInterrupted = false;
    std::vector<Finger> fingers;
    std::vector<Touch> touches;
    KeyAxis axes[2] = {{"Horizontal", Key::Left, Key::Right, Key::A, Key::D},
                       {"Vertical", Key::Down, Key::Up, Key::S, Key::W}};

    bool HasChanged(int button) const { return down[button] || up[button]; }

    Finger* Find(int64_t number) {
        auto found = std::ranges::find(fingers, number, &Finger::number);
        return found == fingers.end() ? nullptr : &*found;
    }

    // A value that is already set leaves no mark, so down and up stand for real changes.
    void Set(int button, bool value) {
        if (held[button] == value) return;
        held[button] = value;
        (value ? down : up)[button] = true;
    }

    // Adds up, so that several moves within a step give their whole way.
    void MovePointer(Vector2 position) {
        delta += position - pointer;
        pointer = position;
    }

    // The lowest id that is not in use: beside fingers 0 and 2, a new one gets 1.
    int FreeId() const {
        int id = 0;
        while (std::ranges::any_of(fingers, [&](auto& finger) { return finger.touch.id == id; })) id++;
        return id;
    }

    /// False when it comes too soon.
    bool Apply(const InputEvent& event);
    void Touched(const InputEvent& event, Touch::Phase phase);
    void Interrupt();
    void Step();
};
PerRun<State> state;

constexpr int IndexOf(Key key) { return static_cast<int>(key); }
constexpr int IndexOf(MouseButton button) { return static_cast<int>(Key::Count) + static_cast<int>(button); }

// Events of a finger that never began are dropped. A move doesn't count as a change, so more
// moves, or the end, may follow within the same step; after a beginning or an end the finger's
// next event has to wait.
void State::Touched(const InputEvent& event, Touch::Phase phase) {
    Finger* finger = Find(event.finger);
    if (phase == Touch::Began && !finger)
        finger = &fingers.emplace_back(Finger{event.finger, {FreeId(), phase, event.position, {}}, true});
    if (!finger) return;
    Touch& touch = finger->touch;
    finger->hasChanged = phase != Touch::Moved;
    touch.phase = phase;
    touch.delta += event.position - touch.position;
    touch.position = event.position;
    if (touch.id != 0) return;
    if (phase == Touch::Began) pointer = event.position; // it was not there before
    MovePointer(event.position);
    Set(IndexOf(MouseButton::Left), phase == Touch::Began || phase == Touch::Moved);
}

// Whatever was held is reported as released, since the real releases may never arrive. Cancelled
// fingers stay in the list until the next step removes them, so that this step can still show
// them.
void State::Interrupt() {
    wasInterrupted = true;
    up |= held;
    held.reset();
    composition.clear();
    for (auto& finger : fingers) finger.touch.phase = Touch::Cancelled;
}

bool State::Apply(const InputEvent& event) {
    Finger* finger = Find(event.finger);
    switch (event.kind) {
        case InputEvent::KeyDown:
            // A key that is struck and let go between two steps is down in the first and up in the
            // second: its release finds the change, returns false and stays at the front of the
            // queue, with all later events behind it.
            if (HasChanged(IndexOf(event.key))) return false;
            Set(IndexOf(event.key), true);
            [[fallthrough]];
        case InputEvent::KeyRepeated: {
            auto isHeld = [&](Key left, Key right) { return held[IndexOf(left)] || held[IndexOf(right)]; };
            strokes.push_back(
                {{}, event.key, isHeld(Key::LeftShift, Key::RightShift), isHeld(Key::LeftControl, Key::RightControl)});
            break;
        }
        case InputEvent::KeyUp:
            if (HasChanged(IndexOf(event.key))) return false;
            Set(IndexOf(event.key), false);
            break;
        case InputEvent::Typed:
            // The final text replaces what the input method was still composing.
            composition.clear();
            strokes.push_back({event.text});
            break;
        case InputEvent::Composed:
            composition = event.text;
            break;
        case InputEvent::MouseMoved:
        case InputEvent::MouseDown:
        case InputEvent::MouseUp:
            // Even a mere move waits once a button has changed, so that the pointer stays where
            // the click happened for the rest of the step.
            for (auto button : {MouseButton::Left, MouseButton::Right, MouseButton::Middle})
                if (HasChanged(IndexOf(button))) return false;
            MovePointer(event.position);
            hasMouse = true;
            // A finger that rests somewhere doesn't keep the mouse from clicking.
            if (event.kind == InputEvent::MouseDown && !fingers.empty()) held[IndexOf(event.button)] = false;
            // When a finger already holds the left button, the line above has cleared the held
            // bit, so that Set sees a change here and marks the button as down.
            if (event.kind != InputEvent::MouseMoved) Set(IndexOf(event.button), event.kind == InputEvent::MouseDown);
            break;
        case InputEvent::MouseLeft:
            hasMouse = false;
            break;
        case InputEvent::Scrolled:
            scroll += event.position;
            break;
        case InputEvent::TouchBegan:
        case InputEvent::TouchMoved:
        case InputEvent::TouchEnded:
        case InputEvent::TouchCancelled:
            if (finger && finger->hasChanged) return false;
            // The first finger of a new tap is the first one again.
            if (!finger && std::ranges::any_of(fingers, [](auto& other) { return other.touch.phase >= Touch::Ended; }))
                return false;
            // The mouse counts as absent until it sends an event of its own again.
            hasMouse = false;
            Touched(event, event.kind == InputEvent::TouchBegan   ? Touch::Began
                           : event.kind == InputEvent::TouchMoved ? Touch::Moved
                           : event.kind == InputEvent::TouchEnded ? Touch::Ended
                                                                  : Touch::Cancelled);
            break;
        case InputEvent::Interrupted:
            Interrupt();
            break;
    }
    return true;
}

// The order matters: marks of the last step go first, then events set new ones, and touches and
// axes are derived from the result.
void State::Step() {
    down.reset();
    up.reset();
    strokes.clear();
    delta = scroll = {};
    wasInterrupted = false;
    // Covers cancelled fingers too. They go only now because the step in which they ended had to
    // show them.
    std::erase_if(fingers, [](auto& finger) { return finger.touch.phase >= Touch::Ended; });
    for (auto& finger : fingers) {
        finger.touch.phase = Touch::Resting;
        finger.touch.delta = {};
        finger.hasChanged = false;
    }

    // What comes after an interruption would undo it.
    while (!waiting.empty() && !wasInterrupted && Apply(waiting.front())) waiting.pop_front();

    touches.clear();
    for (auto& finger : fingers) touches.push_back(finger.touch);
    for (auto& axis : axes) {
        float wanted = Input::AxisRaw(axis.name);
        // Opposite signs give a negative product. The value then starts again from 0, so that
        // turning round doesn't first have to wear off the old direction.
        if (axis.value * wanted < 0) axis.value = 0;
        // Three units per second, so the full effect takes a third of a second: with a DeltaTime
        // of 0.1 the value goes 0.3, 0.6, 0.9, 1.
        float step = 3 * Clock::DeltaTime();
        axis.value += std::clamp(wanted - axis.value, -step, step);
    }
}

}

// Relies on the order of the Key enum: letters, digits and the characters of the list below must
// each follow one another there without gaps. So 'c' is two after A, and ',' two after Space.
// Capital letters have no key here.
Key KeyFor(char character) {
    if (character >= 'a' && character <= 'z') return static_cast<Key>(IndexOf(Key::A) + character - 'a');
    if (character >= '0' && character <= '9') return static_cast<Key>(IndexOf(Key::Digit0) + character - '0');
    static constexpr std::string_view others = " .,;'/\\-=[]`";
    size_t index = others.find(character);
    return index == others.npos ? Key::None : static_cast<Key>(IndexOf(Key::Space) + static_cast<int>(index));
}

// A single character goes through KeyFor. Longer names give no key, apart from the two that are
// handled below.
InputButton::InputButton(std::string_view name) : InputButton(name.size() == 1 ? KeyFor(name[0]) : Key::None) {
    if (name == "Cancel") *this = Key::Escape;
    if (name != "Submit") return;
    *this = Key::Return;
    second = static_cast<uint8_t>(Key::KeypadEnter);
    third = static_cast<uint8_t>(Key::Space);
}

template <class Keys>
static bool HasAny(const Keys& keys, uint8_t first, uint8_t second, uint8_t third) {
    return keys[first] || keys[second] || keys[third];
}

bool Input::Down(InputButton button) { return HasAny(state->down, button.first, button.second, button.third); }

bool Input::Held(InputButton button) { return HasAny(state->held, button.first, button.second, button.third); }

bool Input::Up(InputButton button) { return HasAny(state->up, button.first, button.second, button.third); }

bool Input::AnyHeld() { return state->held.any(); }

bool Input::AnyDown() { return state->down.any(); }

// A stroke carries either text or a key, so the parts join in the order of typing: "a", Backspace
// and "b" give "a\bb".
std::string Input::Typed() {
    std::string typed;
    for (auto& stroke : state->strokes) {
        typed += stroke.text;
        if (stroke.key == Key::Backspace) typed += '\b';
        if (stroke.key == Key::Return || stroke.key == Key::KeypadEnter) typed += '\n';
    }
    return typed;
}

std::span<const KeyStroke> Input::KeyStrokes() { return state->strokes; }

const std::string& Input::Composition() { return state->composition; }

Vector2 Input::PointerPosition() { return state->pointer; }

Vector2 Input::PointerDelta() { return state->delta; }

bool Input::HasMouse() { return state->hasMouse; }

Vector2 Input::Scroll() { return state->scroll; }

std::span<const Touch> Input::Touches() { return state->touches; }

// The two key axes give their smoothed value. Other names go on to AxisRaw, which throws for those
// that it doesn't know.
float Input::Axis(std::string_view name) {
    for (auto& axis : state->axes)
        if (axis.name == name) return axis.value;
    return AxisRaw(name);
}

// Keys of opposite directions cancel out: Right together with A gives 1 - 1 = 0. Two keys of the
// same direction still count as one.
float Input::AxisRaw(std::string_view name) {
    for (auto& axis : state->axes)
        if (axis.name == name)
            return static_cast<float>((Held(axis.more) || Held(axis.otherMore)) -
                                      (Held(axis.less) || Held(axis.otherLess)));
    if (name == "Mouse X") return state->delta.x / 10;
    if (name == "Mouse Y") return state->delta.y / 10;
    throw ArgumentException("There is no axis \"" + std::string(name) + "\".", "name");
}

// Only queues the event; nothing can be seen of it before the next Step.
void Input::Take(InputEvent event) { state->waiting.push_back(std::move(event)); }

bool Input::WasInterrupted() { return state->wasInterrupted; }

void Input::Step() { state->Step(); }

}
