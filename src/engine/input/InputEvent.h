#pragma once

#include <cstdint>
#include <string>

#include "engine/input/Key.h"
#include "engine/math/Vector.h"

namespace merivo {

enum class MouseButton { Left, Right, Middle };

/// Something that a keyboard, a mouse or a finger has just done. Positions are pixels from the lower left corner.
struct InputEvent {
    enum Kind {
        KeyDown,
        KeyRepeated, ///< it is held for long
        KeyUp,
        Typed,    ///< `text`
        Composed, ///< `text` is not yet final: an input method is still at work
        MouseMoved,
        MouseDown,
        MouseUp,
        MouseLeft, ///< the window
        Scrolled,  ///< by `position`, in notches; up and right are positive
        TouchBegan,
        TouchMoved,
        TouchEnded,
        TouchCancelled,
        Interrupted ///< nothing is held any more: the app has lost the focus
    };

    Kind kind;
    Key key = Key::None;
    std::string text = {};
    MouseButton button = MouseButton::Left;
    int64_t finger = 0; ///< any number that stays the same while it is down
    Vector2 position = {};
};

}
