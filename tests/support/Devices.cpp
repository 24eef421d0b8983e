/*
 * Turns the scripted moves of a test into InputEvents and hands them to Input::Take. The pointer
 * keeps its place and finger between calls; a press or move stores the new place before it sends
 * the event, so a later Release or Cancel goes out from there. One flag picks the mouse or the
 * touch kind of each event.
 */
#include "support/Devices.h"

#include "engine/drawing/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/ui/Canvas.h"

namespace merivo {

void ScriptedPointer::Take(InputEvent::Kind kind) {
    InputEvent event{kind};
    event.finger = finger;
    event.position = position;
    Input::Take(event);
}

void ScriptedPointer::MoveTo(Vector2 place) {
    position = place;
    Take(isMouse ? InputEvent::MouseMoved : InputEvent::TouchMoved);
}

void ScriptedPointer::Press(Vector2 place) {
    position = place;
    Take(isMouse ? InputEvent::MouseDown : InputEvent::TouchBegan);
}

// FindAbove has to find a Canvas, inactive ones included, because its camera is used at once to
// bring the centre of the rectangle from the world to the screen.
static Vector2 MiddleOf(const SceneObject& object) {
    auto canvas = object.FindAbove<Canvas>(Inactive::Include);
    return Camera::ToScreen(canvas->ViewCamera().Get(), object.ToWorld(object.Rect()->Rect().Center()));
}

void ScriptedPointer::Press(const Ref<Component>& target) { Press(MiddleOf(target->Host())); }

bool ScriptedPointer::CanPress(const Component& target) {
    auto hit = EventSystem::Current()->FindTopmost(MiddleOf(target.Host())).object;
    // A hit on something below the target counts too, such as a label on a button.
    return hit && (hit == &target.Host() || hit->IsBelow(target.Host()));
}

void ScriptedPointer::Release() { Take(isMouse ? InputEvent::MouseUp : InputEvent::TouchEnded); }

void ScriptedPointer::Cancel() { Take(isMouse ? InputEvent::Interrupted : InputEvent::TouchCancelled); }

void ScriptedPointer::Scroll(float notches) {
    InputEvent event{InputEvent::Scrolled};
    // The notches travel in the y of the position, so this event doesn't say where the pointer is.
    event.position = {0, notches};
    Input::Take(event);
}

static void TakeKey(InputEvent::Kind kind, Key key) {
    InputEvent event{kind};
    event.key = key;
    Input::Take(event);
}

void ScriptedKeyboard::Press(Key key) { TakeKey(InputEvent::KeyDown, key); }

void ScriptedKeyboard::Release(Key key) { TakeKey(InputEvent::KeyUp, key); }

void ScriptedKeyboard::Tap(Key key) {
    Press(key);
    Release(key);
}

void ScriptedKeyboard::Type(std::string text) {
    InputEvent event{InputEvent::Typed};
    event.text = std::move(text);
    Input::Take(event);
}

}
