#pragma once

#include <vector>

#include "engine/math/Color.h"
#include "engine/math/Rect.h"

namespace merivo {

/// By its alpha, as everything is drawn.
Color32 Multiplied(Color32 color);
/// In place, with the means of four pixels. Of an odd size the last row or column is left out.
void Halve(std::vector<Color32>& pixels, int& width, int& height);

/// Fills an area of the texture array that is bound, and its smaller copies. Drivers could make these too, but one that
/// draws without a graphics card first compiles programs for it, which takes longer than all pictures of a screen.
/// `area` lies so that each level has it on whole pixels.
void SendLevels(std::vector<Color32> pixels, const IntRect& area, int layer, int levels);

/// So many levels that the smallest is a single pixel.
int AllLevels(int width, int height);

}
