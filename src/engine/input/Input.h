#pragma once

#include <span>

#include "engine/input/InputEvent.h"

namespace merivo {

/// A finger on the screen.
struct Touch {
    enum Phase { Began, Moved, Resting, Ended, Cancelled };

    int id = 0; ///< 0 is the first one that came down
    Phase phase = Began;
    Vector2 position;
    Vector2 delta; ///< since the last step
};

/// A text that was typed, or a key with a meaning for texts. Held keys come again and again.
struct KeyStroke {
    std::string text;
    Key key = Key::None;
    bool withShift = false, withControl = false;
};

/// What `Input` can be asked for: a key, a mouse button, the character of a key ("v"), or "Submit" and "Cancel", which
/// stand for keys that mean that.
class InputButton {
public:
    constexpr InputButton(Key key) : first(static_cast<uint8_t>(key)) {}
    constexpr InputButton(MouseButton button)
        : first(static_cast<uint8_t>(Key::Count) + static_cast<uint8_t>(button)) {}
    InputButton(std::string_view name);
    InputButton(const char* name) : InputButton(std::string_view(name)) {}

private:
    friend class Input;
    uint8_t first, second = 0, third = 0;
};

/// Keyboard, mouse and fingers, as they are in the present step. What went down or up stays so for the whole of it.
class Input {
public:
    static bool Down(InputButton button);
    static bool Held(InputButton button);
    static bool Up(InputButton button);
    /// Keys and mouse buttons, those that have no name here too.
    static bool AnyHeld();
    static bool AnyDown();

    /// All texts of this step together, with "\b" for Backspace and "\n" for Return.
    static std::string Typed();
    static std::span<const KeyStroke> KeyStrokes();
    /// What an input method has made of the keys so far.
    static const std::string& Composition();

    /// The mouse, or the first finger, which also counts as the left mouse button.
    static Vector2 PointerPosition();
    static Vector2 PointerDelta();
    /// False while fingers are used, and when the mouse is outside of the window.
    static bool HasMouse();
    /// Of the wheel, in notches.
    static Vector2 Scroll();
    static std::span<const Touch> Touches();

    /// "Horizontal" and "Vertical" go from -1 to 1 with the arrow keys and with A, D, S, W; "Mouse X" and "Mouse Y" are
    /// tenths of the pixels that the mouse has moved.
    static float Axis(std::string_view name);
    /// Without the short while that keys take to their full effect.
    static float AxisRaw(std::string_view name);

    /// For the window and for tests. Each key, button and finger changes at most once a step, so that nothing is
    /// missed; what comes too soon waits for the next one.
    static void Take(InputEvent event);
    /// Whether the app has lost the focus in this step.
    static bool WasInterrupted();

    /// The engine's call.
    static void Step();
};

}
