#pragma once

namespace merivo {

enum class ScreenOrientation { Portrait, LandscapeLeft };

/// The displays of the device, and how the first one is held to be. Where the window has its own shape, the orientation
/// is only remembered.
class Displays {
public:
    static int Count();
    /// For tests.
    static void SetCount(int value);
    static ScreenOrientation Orientation();
    static void SetOrientation(ScreenOrientation value);
};

}
