/*
 * Keeps the size, density, safe area and sleep timeout of what the app is drawn on in one
 * `ScreenState`, which the getters read. The window fills it through `Resize`, `SetSafeArea` and
 * `SetDisplay`, while wishes for another resolution or timeout go out through the functions held
 * in `Display`.
 */
#include "engine/drawing/Screen.h"

#include <optional>

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct ScreenState {
    int width = 1080, height = 1920;
    float density = 1;
    std::optional<Rect> safeArea;
    SleepTimeout sleepTimeout = SleepTimeout::SystemSetting;
    Screen::Display display;
};
PerRun<ScreenState> screenState;

}

int Screen::Width() { return screenState->width; }

int Screen::Height() { return screenState->height; }

Vector2 Screen::Size() { return {static_cast<float>(screenState->width), static_cast<float>(screenState->height)}; }

float Screen::Density() { return screenState->density; }

Rect Screen::SafeArea() { return screenState->safeArea.value_or(Rect{0, 0, Size().x, Size().y}); }

std::vector<Resolution> Screen::Resolutions() {
    auto& known = screenState->display.resolutions;
    // Without a list from the display, the present resolution stands in, so the result is never
    // empty.
    return known.empty() ? std::vector{CurrentResolution()} : known;
}

Resolution Screen::CurrentResolution() {
    return {screenState->width, screenState->height, screenState->display.refreshRate};
}

bool Screen::IsFullScreen() { return screenState->display.isFullScreen; }

void Screen::SetResolution(int width, int height, bool isFullScreen) {
    screenState->display.isFullScreen = isFullScreen;
    // With `change` set, the new size isn't stored here: `Width` and `Height` stay as they were
    // until `Resize` is called.
    if (screenState->display.change) screenState->display.change(width, height, isFullScreen);
    else Resize(width, height, screenState->density);
}

SleepTimeout Screen::GetSleepTimeout() { return screenState->sleepTimeout; }

void Screen::SetSleepTimeout(SleepTimeout value) {
    screenState->sleepTimeout = value;
    if (screenState->display.changeSleep) screenState->display.changeSleep(value);
}

void Screen::Resize(int width, int height, float density) {
    screenState->width = std::max(1, width);
    screenState->height = std::max(1, height);
    screenState->density = density;
    // It was measured for the old size, so `SetSafeArea` has to come after `Resize`.
    screenState->safeArea.reset();
}

void Screen::SetSafeArea(const Rect& area) { screenState->safeArea = area; }

void Screen::SetDisplay(Display display) {
    screenState->display = std::move(display);
    // The new display's `changeSleep` hasn't heard yet what was chosen before.
    SetSleepTimeout(screenState->sleepTimeout);
}

}
