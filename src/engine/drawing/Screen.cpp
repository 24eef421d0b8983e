#include "engine/drawing/Screen.h"

#include <optional>

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct State {
    int width = 1080, height = 1920;
    float density = 1;
    std::optional<Rect> safeArea;
    Screen::Display display;
};
PerRun<State> state;

}

int Screen::Width() { return state->width; }

int Screen::Height() { return state->height; }

Vector2 Screen::Size() { return {static_cast<float>(state->width), static_cast<float>(state->height)}; }

float Screen::Density() { return state->density; }

Rect Screen::SafeArea() { return state->safeArea.value_or(Rect{0, 0, Size().x, Size().y}); }

std::vector<Resolution> Screen::Resolutions() {
    auto& known = state->display.resolutions;
    return known.empty() ? std::vector{CurrentResolution()} : known;
}

Resolution Screen::CurrentResolution() { return {state->width, state->height, state->display.refreshRate}; }

bool Screen::IsFullScreen() { return state->display.isFullScreen; }

void Screen::SetResolution(int width, int height, bool isFullScreen) {
    state->display.isFullScreen = isFullScreen;
    if (state->display.change) state->display.change(width, height, isFullScreen);
    else Resize(width, height, state->density);
}

void Screen::Resize(int width, int height, float density) {
    state->width = std::max(1, width);
    state->height = std::max(1, height);
    state->density = density;
    state->safeArea.reset();
}

void Screen::SetSafeArea(const Rect& area) { state->safeArea = area; }

void Screen::SetDisplay(Display display) { state->display = std::move(display); }

}
