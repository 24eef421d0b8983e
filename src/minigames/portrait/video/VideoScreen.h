#pragma once

#include "engine/drawing/RenderTexture.h"

namespace merivo {

class Component;
class RawImage;
class VideoPlayer;

namespace portrait {

/// How a video comes into a picture of the page, or into one of the whole screen.
struct VideoScreen {
    Component& panel;
    RawImage& image;
    bool isFittedToVideo = false; ///< the panel takes the shape of the video, at a width of 1080
    bool isTurned = false;        ///< by a quarter

    /// What the player plays into, and the image shows.
    Ref<RenderTexture> CreateRenderTexture(const VideoPlayer& player) const;
    float GetWidth() const { return WidthOf(panel); }
    static float WidthOf(const Component& panel);
};

}

}
