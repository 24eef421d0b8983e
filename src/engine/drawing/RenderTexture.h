#pragma once

#include "engine/drawing/Texture.h"

namespace merivo {

/// A texture that a camera or a video player draws into.
class RenderTexture final : public Texture {
    TYPE(RenderTexture, Texture)

public:
    /// Sizes are cut to whole pixels, and at least one is left. Cameras that see solid things need the 24 bits of
    /// depth.
    RenderTexture(float width, float height, int depthBits = 0);

    /// A frame of a video. It may have another size than the texture, which keeps its own.
    void SetPixels(int width, int height, std::span<const Color32> pixels) override;
};

}
