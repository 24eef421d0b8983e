/*
 * Tracks the one open keyboard in shared state and switches SDL's text input along with it; losing
 * the focus changes only its status, so it counts as open until it is closed.
 */
#include "engine/input/ScreenKeyboard.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Sdl.h"

namespace merivo {

namespace {

struct KeyboardState {
    Ref<ScreenKeyboard> open;
    std::optional<bool> isSupported;
};
PerRun<KeyboardState> keyboardState;

}

Ref<ScreenKeyboard> ScreenKeyboard::Open(KeyboardKind kind) {
    if (!keyboardState->isSupported.value_or(HasWindow() && SDL_HasScreenKeyboardSupport())) return {};
    // The old one goes first, since its Close stops the text input that the next line starts.
    if (keyboardState->open) keyboardState->open->Close();
    if (HasWindow()) SDL_StartTextInput();
    return keyboardState->open = New<ScreenKeyboard>(kind);
}

void ScreenKeyboard::Close() {
    if (status == KeyboardStatus::Visible) status = KeyboardStatus::Closed;
    // A keyboard that has since been replaced must not stop the text input of its successor.
    if (keyboardState->open != this) return;
    keyboardState->open = nullptr;
    if (HasWindow()) SDL_StopTextInput();
}

bool ScreenKeyboard::IsAnyOpen() { return keyboardState.Exists() && keyboardState->open; }

void ScreenKeyboard::ShowPlace(const Rect& caret) {
    if (!HasWindow()) return;
    float density = Screen::Density();
    auto points = [density](float pixels) { return static_cast<int>(pixels / density); };
    // SDL counts from the top: at density 2 and height 1000, a caret from 200 to 240 starts at
    // (1000 - 240) / 2 = 380.
    SDL_Rect place{points(caret.x), points(Screen::Size().y - caret.Max().y), std::max(1, points(caret.width)),
                   points(caret.height)};
    SDL_SetTextInputRect(&place);
}

void ScreenKeyboard::LoseFocus() {
    if (keyboardState.Exists() && keyboardState->open) keyboardState->open->status = KeyboardStatus::LostFocus;
}

void ScreenKeyboard::SetSupported(bool value) { keyboardState->isSupported = value; }

}
