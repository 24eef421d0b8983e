#include "engine/drawing/PictureLevels.h"

#include <GLES3/gl3.h>

#include <algorithm>
#include <bit>

namespace merivo {

Color32 Multiplied(Color32 color) {
    auto part = [&](int value) { return static_cast<uint8_t>((value * color.a + 127) / 255); };
    return color.a == 255 ? color : Color32(part(color.r), part(color.g), part(color.b), color.a);
}

/// In place: what is written has been read. Of an odd size the last row or column is left out.
static void Halve(std::vector<Color32>& pixels, int& width, int& height) {
    const int right = width > 1 ? 1 : 0, up = height > 1 ? width : 0, stride = width;
    width = std::max(1, width / 2);
    height = std::max(1, height / 2);
    Color32* to = pixels.data();
    for (int y = 0; y < height; y++) {
        const Color32* from = &pixels[size_t{2} * y * stride];
        for (int x = 0; x < width; x++, from += 2) {
            auto mean = [&](uint8_t Color32::* part) {
                return static_cast<uint8_t>(
                    (from[0].*part + from[right].*part + from[up].*part + from[up + right].*part + 2) / 4);
            };
            *to++ = Color32(mean(&Color32::r), mean(&Color32::g), mean(&Color32::b), mean(&Color32::a));
        }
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

int AllLevels(int width, int height) { return std::bit_width(static_cast<unsigned>(std::max(width, height))); }

}
