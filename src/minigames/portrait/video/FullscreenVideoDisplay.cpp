/*
 * Gives a page's video a place over the whole screen. BindController moves the controls to the new
 * controller and makes a texture, which the caller has to set as the player's target;
 * ReturnToOwner switches the controls off and has the controller take its player back. A separate
 * scaler stretches a turned picture over its parent.
 */
#include "minigames/portrait/video/FullscreenVideoDisplay.h"

#include "engine/ui/RawImage.h"
#include "gui/panels/SupervisedPanelBase.h"
#include "minigames/portrait/video/VideoController.h"
#include "minigames/portrait/video/VideoGuiControls.h"
#include "minigames/portrait/video/VideoManager.h"
#include "minigames/portrait/video/VideoScreen.h"

namespace merivo::portrait {

void FullscreenVideoDisplay::Describe(TypeBuilder<FullscreenVideoDisplay>& type) {
    type.Needs<UiRect>()
        .Field("rawImage", &FullscreenVideoDisplay::rawImage)
        .Field("videoGuiControls", &FullscreenVideoDisplay::videoGuiControls)
        .Field("fitPanelToVideo", &FullscreenVideoDisplay::fitPanelToVideo)
        .Field("isRotated", &FullscreenVideoDisplay::isRotated)
        .Refers(&FullscreenVideoDisplay::renderTexture)
        .Refers(&FullscreenVideoDisplay::videoController);
}

SupervisedPanelBase& FullscreenVideoDisplay::Panel() const { return *Host().GetComponent<SupervisedPanelBase>(); }

float FullscreenVideoDisplay::GetWidth() const { return VideoScreen::WidthOf(*this); }

Ref<RenderTexture> FullscreenVideoDisplay::BindController(const Ref<VideoController>& controller) {
    Console::Log("Bind controller", this);
    // Without this, the former controller would go on switching these buttons, and binding the
    // same one again would subscribe twice.
    if (videoController) videoGuiControls->UnInitialize(videoController);
    // Has to be set before CreateRenderTexture, which asks it for the shape of the video.
    videoController = controller;
    CreateRenderTexture(*controller->Player());
    videoGuiControls->Initialize(controller);
    videoGuiControls->SetEnabled(true);
    Console::Log("Bind controller End", this);
    return renderTexture;
}

void FullscreenVideoDisplay::CreateRenderTexture(const VideoPlayer& player) {
    const bool isTurned =
        isRotated || (VideoManager::ShouldBePlayedLandscape() && !videoController->IsCurrentVideoPortrait());
    renderTexture = VideoScreen{*this, *rawImage, fitPanelToVideo, isTurned}.CreateRenderTexture(player);
    Console::Log(
        "Setting rendertexture: " + renderTexture->ToText() + " Width: " + std::to_string(renderTexture->Width()) +
            " Height: " + std::to_string(renderTexture->Height()) + " Rotated?: " + (isRotated ? "True" : "False"),
        this);
    rawImage->SetTexture(renderTexture);
    Console::Log("After Setting rendertexture", this);
}

void FullscreenVideoDisplay::ReturnToOwner() {
    videoGuiControls->SetEnabled(false);
    // The reference is kept, so that the next BindController can unsubscribe from it.
    if (videoController) videoController->OnSwitchFromFullscreen();
}

void RotatedVideoImageScaler::RectChanged() {
    auto* parent = Host().Parent();
    if (!parent || !parent->Rect()) return;
    // Keeps a parent that has no size yet from causing a division by zero.
    constexpr float nothing = 0.001f;
    const Vector2 size = parent->Rect()->Size();
    // A picture as large as its parent, say 1080 x 1920, is scaled to 1920 x 1080, and the quarter
    // turn lays that over 1080 x 1920 again.
    if (size.x > nothing && size.y > nothing) Host().SetLocalScale({size.y / size.x, size.x / size.y, 1});
}

}
