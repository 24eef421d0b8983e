/*
 * Sets up pictures that are drawn into. The constructor gives the bitmap a size but no colours, so
 * PictureStore makes an empty texture for a camera to fill; SetPixels supplies colours, and
 * Changed has them uploaded at the next Find.
 */
#include "engine/drawing/RenderTexture.h"

#include "engine/core/Exceptions.h"
#include "engine/drawing/Picture.h"

namespace merivo {

static std::shared_ptr<Picture> MakeTarget(bool hasDepth) {
    auto picture = std::make_shared<Picture>();
    picture->isReadable = false;
    picture->isTarget = true;
    picture->hasDepth = hasDepth;
    return picture;
}

// 99.9 becomes 99, and 0.4 becomes 1.
static int WholePixels(float size) { return static_cast<int>(std::clamp(size, 1.0f, float{MaxPictureSide})); }

RenderTexture::RenderTexture(float width, float height, int depthBits)
    : Texture(WholePixels(width), WholePixels(height), MakeTarget(depthBits > 0)) {
    picture->bitmap.width = Width();
    picture->bitmap.height = Height();
}

void RenderTexture::SetPixels(int width, int height, std::span<const Color32> pixels) {
    // Widened before multiplying, so that large sizes don't overflow an int.
    if (width < 1 || height < 1 || pixels.size() != static_cast<size_t>(width) * height)
        throw ArgumentException("The pixels don't fill the frame.", "pixels");
    if (!picture) return;
    picture->bitmap.width = width;
    picture->bitmap.height = height;
    picture->bitmap.colors.assign(pixels.begin(), pixels.end());
    picture->Changed();
}

}
