#pragma once

#include "engine/input/Input.h"
#include "engine/scene/Component.h"

namespace merivo {

/// The mouse of a test, or one of its fingers. What it does reaches the engine with the next step.
class ScriptedPointer {
public:
    static ScriptedPointer Finger(int number = 0) { return ScriptedPointer(number); }
    ScriptedPointer() = default;

    void MoveTo(Vector2 place);
    void MoveTo(float x, float y) { MoveTo(Vector2{x, y}); }
    void MoveBy(float x, float y) { MoveTo(position + Vector2{x, y}); }
    /// Where the pointer is, or at another place.
    void Press() { Press(position); }
    void Press(Vector2 place);
    void Press(float x, float y) { Press(Vector2{x, y}); }
    /// On the middle of its rectangle.
    void Press(const Ref<Component>& target);
    /// False when something lies over that, and would get the press.
    static bool CanPress(const Component& target);
    void Release();
    /// The system takes the finger away, or the focus from the window.
    void Cancel();
    void Scroll(float notches);

    Vector2 Position() const { return position; }

private:
    explicit ScriptedPointer(int finger) : isMouse(false), finger(finger) {}
    void Take(InputEvent::Kind kind);

    bool isMouse = true;
    int finger = 0;
    Vector2 position;
};

class ScriptedKeyboard {
public:
    void Press(Key key);
    void Release(Key key);
    /// Down in the next step, up in the one after it.
    void Tap(Key key);
    void Type(std::string text);
};

}
