/*
 * Translates SDL's events into the engine's own and passes them to Input. Key codes are looked up
 * here, and text is passed on separately from the keys. Mouse and finger positions become pixels
 * counted from the bottom left, the mouse from window points and fingers from shares of the
 * window. Between calls only the mouse position is kept, which a locked mouse moves on by its
 * relative motion.
 */
#include "engine/input/WindowEvents.h"

#include "engine/drawing/Screen.h"
#include "engine/drawing/Sdl.h"
#include "engine/input/Cursor.h"
#include "engine/input/Input.h"

namespace merivo {

namespace {

// Tries characters first, then the function keys, then the table; a code that none of them knows
// becomes Key::Other rather than being dropped.
Key KeyOf(SDL_Keycode code) {
    static constexpr std::pair<SDL_Keycode, Key> others[] = {{SDLK_RETURN, Key::Return},
                                                             {SDLK_KP_ENTER, Key::KeypadEnter},
                                                             {SDLK_TAB, Key::Tab},
                                                             {SDLK_BACKSPACE, Key::Backspace},
                                                             {SDLK_DELETE, Key::Delete},
                                                             {SDLK_ESCAPE, Key::Escape},
                                                             {SDLK_AC_BACK, Key::Escape},
                                                             {SDLK_UP, Key::Up},
                                                             {SDLK_DOWN, Key::Down},
                                                             {SDLK_LEFT, Key::Left},
                                                             {SDLK_RIGHT, Key::Right},
                                                             {SDLK_HOME, Key::Home},
                                                             {SDLK_END, Key::End},
                                                             {SDLK_PAGEUP, Key::PageUp},
                                                             {SDLK_PAGEDOWN, Key::PageDown},
                                                             {SDLK_LSHIFT, Key::LeftShift},
                                                             {SDLK_RSHIFT, Key::RightShift},
                                                             {SDLK_LCTRL, Key::LeftControl},
                                                             {SDLK_RCTRL, Key::RightControl},
                                                             {SDLK_LALT, Key::LeftAlt},
                                                             {SDLK_RALT, Key::RightAlt}};
    // Delete is 127 and so left to the table, as are Return, Tab, Backspace and Escape if KeyFor
    // has no key for them.
    if (code > 0 && code < 127)
        if (Key key = KeyFor(static_cast<char>(code)); key != Key::None) return key;
    // SDL numbers F1 to F12 without gaps, and Key has to do the same: SDLK_F3 is 2 after SDLK_F1
    // and becomes Key::F1 + 2.
    if (code >= SDLK_F1 && code <= SDLK_F12)
        return static_cast<Key>(static_cast<int>(Key::F1) + static_cast<int>(code - SDLK_F1));
    for (auto& [known, key] : others)
        if (known == code) return key;
    return Key::Other;
}

// SDL gives points from the top left. At density 2 on a screen 1000 pixels high, (10, 20) becomes
// (20, 1000 - 40) = (20, 960).
Vector2 FromPoints(int x, int y) {
    float density = Screen::Density();
    return {static_cast<float>(x) * density, Screen::Size().y - static_cast<float>(y) * density};
}

void TakeMouse(InputEvent::Kind kind, Vector2 position, uint8_t button = SDL_BUTTON_LEFT) {
    InputEvent event{kind};
    event.position = position;
    // SDL counts left, middle and right as 1, 2 and 3. Extra buttons above that end here, so the
    // choice below can take whatever is neither left nor right for the middle one.
    if (button > SDL_BUTTON_RIGHT) return;
    event.button = button == SDL_BUTTON_LEFT    ? MouseButton::Left
                   : button == SDL_BUTTON_RIGHT ? MouseButton::Right
                                                : MouseButton::Middle;
    Input::Take(event);
}

void TakeText(InputEvent::Kind kind, const char* text) {
    InputEvent event{kind};
    event.text = text;
    Input::Take(std::move(event));
}

}

void TakeWindowEvent(const SDL_Event& event) {
    static Vector2 mouse; // a locked one moves without end, though it stays where it is
    switch (event.type) {
        case SDL_KEYDOWN:
        case SDL_KEYUP: {
            InputEvent change{event.type == SDL_KEYUP ? InputEvent::KeyUp
                              : event.key.repeat      ? InputEvent::KeyRepeated
                                                      : InputEvent::KeyDown};
            change.key = KeyOf(event.key.keysym.sym);
            return Input::Take(change);
        }
        case SDL_TEXTINPUT:
            return TakeText(InputEvent::Typed, event.text.text);
        case SDL_TEXTEDITING:
            return TakeText(InputEvent::Composed, event.edit.text);

        // Fingers are told twice, as a mouse too.
        case SDL_MOUSEMOTION:
            if (event.motion.which == SDL_TOUCH_MOUSEID) return;
            // While locked, the position is summed up from relative steps, whose y grows downwards
            // in SDL, hence the minus. The first motion or button after unlocking sets it to the
            // real place again.
            if (Cursor::IsLocked())
                mouse += Vector2{static_cast<float>(event.motion.xrel), static_cast<float>(-event.motion.yrel)} *
                         Screen::Density();
            else mouse = FromPoints(event.motion.x, event.motion.y);
            return TakeMouse(InputEvent::MouseMoved, mouse);
        case SDL_MOUSEBUTTONDOWN:
        case SDL_MOUSEBUTTONUP:
            if (event.button.which == SDL_TOUCH_MOUSEID) return;
            // While locked, the event's own coordinates would throw away the way that the motions
            // have summed up.
            if (!Cursor::IsLocked()) mouse = FromPoints(event.button.x, event.button.y);
            return TakeMouse(event.type == SDL_MOUSEBUTTONDOWN ? InputEvent::MouseDown : InputEvent::MouseUp, mouse,
                             event.button.button);
        case SDL_MOUSEWHEEL:
            // The position carries the turn of the wheel here, not a place, so it is neither
            // scaled nor flipped.
            return TakeMouse(InputEvent::Scrolled, {event.wheel.preciseX, event.wheel.preciseY});

        case SDL_FINGERDOWN:
        case SDL_FINGERUP:
        case SDL_FINGERMOTION: {
            InputEvent change{event.type == SDL_FINGERDOWN ? InputEvent::TouchBegan
                              : event.type == SDL_FINGERUP ? InputEvent::TouchEnded
                                                           : InputEvent::TouchMoved};
            change.finger = event.tfinger.fingerId;
            // SDL gives fingers as shares of the window from 0 to 1, counted from the top: y =
            // 0.25 at a height of 1000 pixels becomes 750.
            change.position = Vector2{event.tfinger.x, 1 - event.tfinger.y} * Screen::Size();
            return Input::Take(change);
        }

        case SDL_WINDOWEVENT:
            if (event.window.event == SDL_WINDOWEVENT_FOCUS_LOST) Input::Take({InputEvent::Interrupted});
            // A mouse with a button held can still be dragging outside the window, so its leaving
            // is passed on only when no button is down.
            if (event.window.event == SDL_WINDOWEVENT_LEAVE && SDL_GetMouseState(nullptr, nullptr) == 0)
                Input::Take({InputEvent::MouseLeft});
            return;
    }
}

}
