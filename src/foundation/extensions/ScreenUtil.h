#pragma once

#include "engine/drawing/Screen.h"

namespace merivo {

class ScreenUtil {
public:
    /// Leaves the screen alone when it is like that already.
    static void SetResolution(const Resolution& resolution, bool fullScreen) {
        if (fullScreen != Screen::IsFullScreen() || resolution != Screen::CurrentResolution())
            Screen::SetResolution(resolution.width, resolution.height, fullScreen);
    }
    static void SetResolutionToMax(bool fullScreen) {
        if (auto known = Screen::Resolutions(); !known.empty()) SetResolution(known.back(), fullScreen);
    }
};

}
