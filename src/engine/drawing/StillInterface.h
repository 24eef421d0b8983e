#pragma once

#include "engine/drawing/ScreenArea.h"
#include "engine/math/Color.h"

namespace merivo {

/// What the canvases lay over the screen where they stay as they are, kept in memory. Where people stir behind them,
/// mixing the two there takes a fraction of what a driver needs that does it with the processor, call by call.
class StillInterface {
public:
    StillInterface() = default;
    StillInterface(const StillInterface&) = delete;
    ~StillInterface() { Release(); }

    /// That of a screen of this size. Another size is another picture.
    void Fit(int newWidth, int newHeight);
    /// The canvases look different there.
    void Forget(const IntRect& part);
    bool Has(const IntRect& part) const;
    /// Lets the canvases draw there once more, for the pictures to come.
    void Keep(const IntRect& part);
    /// The part of a picture as large as the screen, below the canvases: row by row, until the next call.
    std::span<const Color32> Over(std::span<const Color32> picture, const IntRect& part);

private:
    /// Of the screen, in pixels. Small, so that what stirs in one place takes little with it.
    static constexpr int CellSize = 16;
    IntRect CellsOf(const IntRect& part) const;
    void Release();

    int width = 0, height = 0, across = 0;
    std::vector<bool> isKept; ///< for each cell
    std::vector<Color32> colors, mixed;
    unsigned framebuffer = 0, buffer = 0;
};

}
