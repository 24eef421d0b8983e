#include "minigames/portrait/video/VideoScreen.h"

#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/RawImage.h"
#include "engine/video/VideoPlayer.h"

namespace merivo::portrait {

float VideoScreen::Width() const {
    constexpr float actualWidth = 1080;
    const float width = panel.Host().Rect()->Size().x;
    return width > 0 ? actualWidth : width;
}

Ref<RenderTexture> VideoScreen::Take(VideoPlayer& player) const {
    constexpr float defaultWidth = 640, defaultHeight = 380;
    const float width = player.Width() >= 1 ? static_cast<float>(player.Width()) : defaultWidth;
    const float height = player.Height() >= 1 ? static_cast<float>(player.Height()) : defaultHeight;
    Vector2 size{width, height};
    if (isFittedToVideo) {
        const float shownHeight = Width() * height / width;
        if (auto layout = panel.GetComponent<LayoutElement>()) {
            layout->SetPreferredSize(Axis::Horizontal, Width());
            layout->SetPreferredSize(Axis::Vertical, shownHeight);
        } else {
            player.Host().Rect()->SetSize(Axis::Horizontal, Width());
        }
        player.Host().Rect()->SetSize(Axis::Vertical, shownHeight);
    } else {
        size = panel.Host().Rect()->Size();
        if (isTurned) std::swap(size.x, size.y);
        // The frame around the picture keeps the video from being stretched.
        if (auto frame = image.Host().FindAbove<FitAspectRatio>(Inactive::Include))
            frame->SetRatio(isTurned ? height / width : width / height);
    }
    auto texture = New<RenderTexture>(size.x, size.y);
    player.SetTarget(texture);
    image.SetTexture(texture);
    return texture;
}

}
