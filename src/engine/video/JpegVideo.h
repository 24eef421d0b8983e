#pragma once

#include "engine/drawing/Picture.h"
#include "engine/video/Video.h"

namespace merivo {

/// JPEG files one after the other, fifty a second: what the app begins with. The libraries that decode all other videos
/// bring a hundred more, which took a fifth of the start's time and memory.
class JpegVideo final : public Video {
public:
    explicit JpegVideo(const std::string& path);

    bool GoTo(double time, double patience) override;
    bool Show(RenderTexture& target) override;

private:
    std::string file;
    std::vector<std::string_view> pictures;
    size_t present = 0;
    Bitmap decoded;
};

}
