#pragma once

#include "engine/math/Color.h"

namespace merivo {

/// Smooths the steps of slanting edges in a finished picture. Where the processor does the work of a graphics card,
/// this takes a fraction of the time of drawing with several samples for each pixel.
class SoftEdges {
public:
    /// In place.
    void Smooth(std::span<Color32> picture, int width, int height);

private:
    void SmoothRow(std::span<Color32> picture, int row) const;

    int width = 0, height = 0;
    std::vector<Color32> original;
    std::vector<uint8_t> brightness;
};

}
