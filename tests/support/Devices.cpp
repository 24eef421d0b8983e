#include "support/Devices.h"

#include "engine/drawing/Camera.h"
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

void ScriptedPointer::Press(const Ref<Component>& target) {
    auto& object = target->Host();
    auto canvas = object.FindAbove<Canvas>(Inactive::Include);
    Press(Camera::ToScreen(canvas->ViewCamera().Get(), object.ToWorld(object.Rect()->Rect().Center())));
}

void ScriptedPointer::Release() { Take(isMouse ? InputEvent::MouseUp : InputEvent::TouchEnded); }

void ScriptedPointer::Cancel() { Take(isMouse ? InputEvent::Interrupted : InputEvent::TouchCancelled); }

void ScriptedPointer::Scroll(float notches) {
    InputEvent event{InputEvent::Scrolled};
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
