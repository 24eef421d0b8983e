#pragma once

namespace merivo {

class Camera;

/// Draws what the canvases show, with the present target of the graphics context. Whatever can share a draw call does.
class UiPainter {
public:
    /// The canvases that lie over the screen, or those that this camera sees.
    static void Draw(const Camera* camera = nullptr);
    /// How many calls the last `Draw` took.
    static int DrawCalls();
};

}
