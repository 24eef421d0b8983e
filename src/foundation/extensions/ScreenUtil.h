/*
 * Switches the resolution of the screen, but only when size or mode differ from the present ones.
 */
#pragma once

#include "engine/drawing/Screen.h"

namespace merivo {

class ScreenUtil {
public:
    /// Leaves the screen alone when it is like that already.
    static void SetResolution(const Resolution& resolution, bool fullScreen) {
        if (fullScreen != Screen::IsFullScreen() || !Equals(resolution, Screen::CurrentResolution()))
            Screen::SetResolution(resolution.width, resolution.height, fullScreen);
    }
    static bool Equals(const Resolution& resolution, const Resolution& other) { return resolution == other; }
    // Takes the last of the known resolutions for the largest, which holds as long as the list is
    // sorted upwards. When none are known, the current one stands in, so there is a result in
    // either case.
    static Resolution MaxResolution() {
        auto known = Screen::Resolutions();
        return known.empty() ? Screen::CurrentResolution() : known.back();
    }
    static void SetResolutionToMax(bool fullScreen) { SetResolution(MaxResolution(), fullScreen); }
};

}
