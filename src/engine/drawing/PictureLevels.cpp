/*
 * Turns pixels into what the graphics card gets: colours multiplied by their alpha, and an area of
 * a texture array filled level by level. SendLevels uploads one level, lets Halve shrink the same
 * buffer in place, and repeats this until `levels` are filled, so it needs at least one.
 */
#include "engine/drawing/PictureLevels.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>

namespace merivo {

Color32 Multiplied(Color32 color) {
    auto part = [&](int value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
    return color.a == 255 ? color : Color32(part(color.r), part(color.g), part(color.b), color.a);
}

/// The mean of four colours, two of their parts at a time.
static Color32 Mean(Color32 a, Color32 b, Color32 c, Color32 d) {
    // Each 16-bit lane sums four parts and 2 for rounding, at most 4 * 255 + 2 = 1022, so nothing
    // carries into the lane beside it.
    constexpr uint32_t parts = 0x00ff00ff, half = 0x00020002;
    const uint32_t colors[] = {std::bit_cast<uint32_t>(a), std::bit_cast<uint32_t>(b), std::bit_cast<uint32_t>(c),
                               std::bit_cast<uint32_t>(d)};
    uint32_t low = half, high = half;
    for (uint32_t color : colors) {
        low += color & parts;
        high += color >> 8 & parts;
    }
    return std::bit_cast<Color32>((low >> 2 & parts) | (high >> 2 & parts) << 8);
}

// What is written has been read.
void Halve(std::vector<Color32>& pixels, int& width, int& height) {
    // Along a side of one pixel the offset is 0: that pixel counts twice, and nothing past the end
    // is read.
    const int right = width > 1 ? 1 : 0, up = height > 1 ? width : 0, stride = width;
    width = std::max(1, width / 2);
    height = std::max(1, height / 2);
    Color32* to = pixels.data();
    for (int y = 0; y < height; y++) {
        const Color32* from = &pixels[size_t{2} * y * stride];
        for (int x = 0; x < width; x++, from += 2) *to++ = Mean(from[0], from[right], from[up], from[up + right]);
    }
}

void SendLevels(std::vector<Color32> pixels, const IntRect& area, int layer, int levels) {
    int width = area.width, height = area.height;
    for (int level = 0;; level++) {
        glTexSubImage3D(GL_TEXTURE_2D_ARRAY, level, area.x >> level, area.y >> level, layer, width, height, 1, GL_RGBA,
                        GL_UNSIGNED_BYTE, pixels.data());
        if (level + 1 == levels) return;
        Halve(pixels, width, height);
    }
}

// For 300 × 200 this is bit_width(300) = 9: 300, 150, 75, 37, 18, 9, 4, 2, 1.
int AllLevels(int width, int height) { return std::bit_width(static_cast<unsigned>(std::max(width, height))); }

}
