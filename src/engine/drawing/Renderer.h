#pragma once

#include <functional>

#include "engine/drawing/SceneDrawer.h"
#include "engine/drawing/Texture.h"

namespace merivo {

/// Draws frames: what cameras see, those with a texture first, and then the canvases that lie over the screen.
class Renderer {
public:
    /// Makes what drawing needs of the driver, which the first frame would else wait for. Needs a graphics context.
    static void Prepare();
    /// Into memory. Whoever owns a window copies it there.
    static void DrawFrame();
    /// Draws the present frame and hands it out.
    static Ref<Texture> TakePicture();

    /// Whoever draws what the cameras see. It stays until the engine ends.
    static void SetSceneDrawer(std::unique_ptr<SceneDrawer> drawer);

    // For the window. What the engine has drawn goes to `present`, which copies it to the window's surface.
    static void SetPresent(std::function<void()> present);
    /// Only what has changed, when the surface has kept what it got last.
    static void CopyToWindow(int width, int height, bool isKept);
    /// The surface has lost its content.
    static void DrawAgain();

    /// Whether the last step at most showed people who stir, to a camera that rests, and small changes of the
    /// interface. Half as many frames do then.
    static bool IsCalm();

    /// The engine's call: draws for the window, unless nothing has changed.
    static void Step();
};

}
