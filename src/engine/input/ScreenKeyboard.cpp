#include "engine/input/ScreenKeyboard.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "engine/drawing/Sdl.h"

namespace merivo {

namespace {

struct State {
    Ref<ScreenKeyboard> open;
    std::optional<bool> isSupported;
};
PerRun<State> state;

}

Ref<ScreenKeyboard> ScreenKeyboard::Open(KeyboardKind kind) {
    if (!state->isSupported.value_or(HasWindow() && SDL_HasScreenKeyboardSupport())) return {};
    if (state->open) state->open->Close();
    if (HasWindow()) SDL_StartTextInput();
    return state->open = New<ScreenKeyboard>(kind);
}

void ScreenKeyboard::Close() {
    if (status == KeyboardStatus::Visible) status = KeyboardStatus::Closed;
    if (state->open != this) return;
    state->open = nullptr;
    if (HasWindow()) SDL_StopTextInput();
}

void ScreenKeyboard::ShowPlace(const Rect& caret) {
    if (!HasWindow()) return;
    float density = Screen::Density();
    auto points = [density](float pixels) { return static_cast<int>(pixels / density); };
    SDL_Rect place{points(caret.x), points(Screen::Size().y - caret.Max().y), std::max(1, points(caret.width)),
                   points(caret.height)};
    SDL_SetTextInputRect(&place);
}

void ScreenKeyboard::LoseFocus() {
    if (state.Exists() && state->open) state->open->status = KeyboardStatus::LostFocus;
}

void ScreenKeyboard::SetSupported(bool value) { state->isSupported = value; }

}
