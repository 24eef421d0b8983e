/*
 * Makes the texture that a video plays into and matches the layout to it. A fitted panel takes the
 * shape of the video and the texture has the video's own size; otherwise the texture takes the
 * panel's size and the frame gets the video's ratio.
 */
#include "minigames/portrait/video/VideoScreen.h"

#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RawImage.h"
#include "engine/video/VideoPlayer.h"
#include "minigames/portrait/video/FullscreenVideoDisplay.h"

namespace merivo::portrait {

float VideoScreen::WidthOf(const Component& panel) {
    const float width = panel.Host().Rect()->Size().x;
    // Once it has a width, a panel counts as ActualWidth, whatever it measures.
    return width > 0 ? FullscreenVideoDisplay::ActualWidth : width;
}

Ref<RenderTexture> VideoScreen::CreateRenderTexture(const VideoPlayer& player) const {
    // Sides that the player doesn't know yet are replaced one by one, so neither ratio below
    // divides by zero.
    const float width =
        player.Width() >= 1 ? static_cast<float>(player.Width()) : FullscreenVideoDisplay::DefaultRenderTextureWidth;
    const float height =
        player.Height() >= 1 ? static_cast<float>(player.Height()) : FullscreenVideoDisplay::DefaultRenderTextureHeight;
    Vector2 size{width, height};
    if (isFittedToVideo) {
        // A 1920 x 1080 video shown 1080 wide becomes 1080 * 1080 / 1920 = 607.5 high.
        const float shownWidth = GetWidth(), shownHeight = shownWidth * height / width;
        if (auto layout = panel.GetComponent<LayoutElement>()) {
            layout->SetPreferredSize(Axis::Horizontal, shownWidth);
            layout->SetPreferredSize(Axis::Vertical, shownHeight);
        } else {
            player.Host().Rect()->SetSize(Axis::Horizontal, shownWidth);
        }
        player.Host().Rect()->SetSize(Axis::Vertical, shownHeight);
    } else {
        size = panel.Host().Rect()->Size();
        // A turned picture on a 1080 x 1920 panel needs a texture of 1920 x 1080.
        if (isTurned) std::swap(size.x, size.y);
        // The frame around the picture keeps the video from being stretched.
        if (auto frame = image.Host().FindAbove<FitAspectRatio>(Inactive::Include))
            frame->SetRatio(isTurned ? height / width : width / height);
    }
    return New<RenderTexture>(size.x, size.y);
}

}
