#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class RawImage;
class RenderTexture;
class SupervisedPanelBase;
class VideoPlayer;

namespace portrait {

class VideoController;
class VideoGuiControls;

/// One way to show a video over the whole screen, with controls of its own.
class FullscreenVideoDisplay final : public Component {
    TYPE(FullscreenVideoDisplay, Component)
    static void Describe(TypeBuilder<FullscreenVideoDisplay>& type);

public:
    // How wide videos are shown, and what counts where one doesn't say its size.
    static constexpr float ActualWidth = 1080, DefaultRenderTextureWidth = 640, DefaultRenderTextureHeight = 380;

    /// The texture that its video is to play into.
    Ref<RenderTexture> BindController(const Ref<VideoController>& controller);
    void ReturnToOwner();
    SupervisedPanelBase& Panel() const;
    float GetWidth() const;
    /// What the video plays into while it is here.
    void CreateRenderTexture(const VideoPlayer& player);

private:
    Ref<RawImage> rawImage;
    Ref<VideoGuiControls> videoGuiControls;
    bool fitPanelToVideo = false;
    bool isRotated = false; ///< by a quarter turn

    Ref<RenderTexture> renderTexture;
    Ref<VideoController> videoController;
};

/// Lets a picture that is turned by a quarter fill its parent.
class RotatedVideoImageScaler final : public Component {
    TYPE(RotatedVideoImageScaler, Component)
protected:
    void RectChanged() override;
};

}

}
