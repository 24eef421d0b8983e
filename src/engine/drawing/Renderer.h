#pragma once

#include "engine/drawing/Texture.h"

namespace merivo {

/// Draws frames: what cameras see, those with a texture first, and then the canvases that lie over the screen.
class Renderer {
public:
    /// Into memory. Whoever owns a window copies it there.
    static void DrawFrame();
    /// Draws the present frame and hands it out.
    static Ref<Texture> TakePicture();

    /// For the window: the last frame, brought to its surface.
    static void CopyToWindow(int width, int height);
};

}
