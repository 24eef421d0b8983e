#pragma once

#include "binding/scene/Highlander.h"

namespace merivo {

namespace portrait {

class FullscreenVideoDisplay;
class VideoController;

/// Shows the video of a page over the whole screen. On a phone, wide ones are turned.
class VideoManager final : public Highlander<VideoManager> {
    TYPE(VideoManager, Highlander<VideoManager>)
    static void Describe(TypeBuilder<VideoManager>& type);

public:
    void BindToFullscreenAndShow(const Ref<VideoController>& controller);
    /// The page has its video back.
    void ExitFullscreen();
    bool IsFullscreen() const;
    /// The owner of a video goes.
    void Leave(const Ref<VideoController>& controller);

    /// There is another display for wide videos.
    static bool ShouldBePlayedLandscape();
    const Ref<FullscreenVideoDisplay>& GetFullscreenDisplay(bool isPortraitVideo) const;

private:
    Ref<FullscreenVideoDisplay> standard, rotated;
    Ref<FullscreenVideoDisplay> current; ///< that the video was given to
    Ref<VideoController> currentVideoController;
    bool isOnExternalScreen = false;
};

}

}
