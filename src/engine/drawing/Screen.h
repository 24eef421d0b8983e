#pragma once

#include <functional>
#include <vector>

#include "engine/math/Rect.h"

namespace merivo {

struct Resolution {
    int width = 0, height = 0;
    int refreshRate = 60;
    bool operator==(const Resolution&) const = default;
};

/// When the display goes dark by itself.
enum class SleepTimeout {
    SystemSetting, ///< some time after the last touch, as its owner wants it
    Never
};

/// What the app is drawn on: a window, the whole display, or a picture in memory. All sizes are in pixels.
class Screen {
public:
    static int Width();
    static int Height();
    static Vector2 Size();
    /// Higher than wide, as phones are held most of the time.
    static bool IsUpright() { return Height() > Width(); }
    /// Pixels to a point; 1 on old displays, 2 and more where single pixels can't be seen.
    static float Density();
    /// What notches and bars leave free, counted from the lower left corner.
    static Rect SafeArea();

    /// The largest is the last.
    static std::vector<Resolution> Resolutions();
    static Resolution CurrentResolution();
    static bool IsFullScreen();
    static void SetResolution(int width, int height, bool isFullScreen);

    /// To keep it awake for a while, have an `AwakeScreen`.
    static SleepTimeout GetSleepTimeout();
    static void SetSleepTimeout(SleepTimeout value);

    // For the window and for tests.
    static void Resize(int width, int height, float density = 1);
    static void SetSafeArea(const Rect& area);

    /// What a window has to say of its display.
    struct Display {
        std::vector<Resolution> resolutions;
        int refreshRate = 60;
        bool isFullScreen = false;
        std::function<void(int width, int height, bool isFullScreen)> change;
        std::function<void(SleepTimeout value)> changeSleep;
    };
    static void SetDisplay(Display display);
};

/// While there is one, the display doesn't go dark.
class AwakeScreen {
public:
    AwakeScreen() { Screen::SetSleepTimeout(SleepTimeout::Never); }
    ~AwakeScreen() { Screen::SetSleepTimeout(before); }
    AwakeScreen(const AwakeScreen&) = delete;
    AwakeScreen& operator=(const AwakeScreen&) = delete;

private:
    const SleepTimeout before = Screen::GetSleepTimeout();
};

}
