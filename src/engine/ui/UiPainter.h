#pragma once

#include "engine/ui/Composition.h"

namespace merivo {

class Camera;

/// Draws what the canvases show, with the present target of the graphics context. Whatever can share a draw call does.
class UiPainter {
public:
    /// Brings what is drawn up to date, and says what looks different since the last call.
    static Composition::Difference Update();
    /// A part of the canvases that lie over the screen, or of those that this camera sees.
    static void Draw(const IntRect& part, const Camera* camera = nullptr);
    /// Whether this camera has something of a canvas in its view.
    static bool IsSeenBy(const Camera& camera);
    /// Whether a single graphic hides all that would be drawn before.
    static bool Covers(const IntRect& part);
    /// The larger parts of the screen where nothing below the canvases can be seen.
    static std::vector<IntRect> Hidden();
    /// How many calls the last `Draw` took.
    static int DrawCalls();
    /// Its programs, for the bound target: before the first frame, and for canvases in the world.
    static void Compile();
    /// The one that few screens need.
    static void CompileMasks();
};

}
