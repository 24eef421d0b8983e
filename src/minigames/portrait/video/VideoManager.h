#pragma once

#include "binding/scene/Highlander.h"

namespace merivo {

class RenderTexture;

namespace portrait {

class FullscreenVideoDisplay;
class VideoController;

/// Shows the video of a page over the whole screen. On a phone, wide ones are turned.
class VideoManager final : public Highlander<VideoManager> {
    TYPE(VideoManager, Highlander<VideoManager>)
    static void Describe(TypeBuilder<VideoManager>& type);

public:
    /// The texture that the video is to play into.
    Ref<RenderTexture> BindToFullscreenAndShow(const Ref<VideoController>& controller);
    /// The page has its video back.
    void ExitFullscreen();
    void ShowFullscreenPanel(bool value);
    bool IsFullscreen() const;
    /// The owner of a video goes.
    void Leave(const Ref<VideoController>& controller);

    /// There is another display for wide videos.
    static bool ShouldBePlayedLandscape();
    const Ref<FullscreenVideoDisplay>& GetFullscreenDisplay(bool isPortraitVideo) const;

protected:
    void OnStart() override;

private:
    Ref<FullscreenVideoDisplay> standard, rotated;
    Ref<FullscreenVideoDisplay> current;         ///< that the last one was given to
    Ref<VideoController> currentVideoController; ///< the last one
    bool isOnExternalScreen = false;             ///< from then on
};

}

}
