#pragma once

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

/// Smooths the steps of slanting edges in a finished picture. Where the processor does the work of a graphics card,
/// this takes a fraction of the time of drawing with several samples for each pixel.
class SoftEdges {
public:
    void Smooth(std::span<const Color32> picture, std::span<Color32> result, int width, int height);

    // The same for parts of a picture, on any thread: all that has changed must be known before its edges are smoothed,
    // and those up to `Reach` pixels beside it.
    void Fit(int newWidth, int newHeight);
    void Know(std::span<const Color32> picture, const IntRect& part);
    void Smooth(std::span<const Color32> picture, std::span<Color32> result, const IntRect& part) const;
    static constexpr int Reach = 13;

private:
    void SmoothRow(const Color32* original, Color32* result, int row, int first, int end) const;

    int width = 0, height = 0;
    std::vector<uint8_t> brightness;
};

}
