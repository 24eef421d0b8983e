#include "minigames/portrait/video/FullscreenVideoDisplay.h"

#include "engine/ui/RawImage.h"
#include "gui/panels/SupervisedPanelBase.h"
#include "minigames/portrait/video/VideoController.h"
#include "minigames/portrait/video/VideoGuiControls.h"
#include "minigames/portrait/video/VideoManager.h"
#include "minigames/portrait/video/VideoScreen.h"

namespace merivo::portrait {

void FullscreenVideoDisplay::Describe(TypeBuilder<FullscreenVideoDisplay>& type) {
    type.Field("rawImage", &FullscreenVideoDisplay::rawImage)
        .Field("videoGuiControls", &FullscreenVideoDisplay::videoGuiControls)
        .Field("fitPanelToVideo", &FullscreenVideoDisplay::fitPanelToVideo)
        .Field("isRotated", &FullscreenVideoDisplay::isRotated)
        .Refers(&FullscreenVideoDisplay::renderTexture)
        .Refers(&FullscreenVideoDisplay::videoController);
}

void FullscreenVideoDisplay::Show(const Ref<VideoController>& controller) {
    Host().GetComponent<SupervisedPanelBase>()->Show();
    videoController = controller;
    const bool isTurned =
        isRotated || (VideoManager::ShouldBePlayedLandscape() && !controller->IsCurrentVideoPortrait());
    renderTexture = VideoScreen{*this, *rawImage, fitPanelToVideo, isTurned}.Take(*controller->Player());
    videoGuiControls->Initialize(controller);
    videoGuiControls->SetEnabled(true);
}

void FullscreenVideoDisplay::ReturnToOwner() {
    videoGuiControls->SetEnabled(false);
    Host().GetComponent<SupervisedPanelBase>()->Hide();
    if (auto owner = std::exchange(videoController, nullptr)) {
        videoGuiControls->UnInitialize(owner);
        owner->OnSwitchFromFullscreen();
    }
}

bool FullscreenVideoDisplay::IsShown() const {
    return Host().GetComponent<SupervisedPanelBase>()->IsShownOrInShowTransition();
}

void RotatedVideoImageScaler::RectChanged() {
    auto* parent = Host().Parent();
    if (!parent || !parent->Rect()) return;
    constexpr float nothing = 0.001f;
    const Vector2 size = parent->Rect()->Size();
    if (size.x > nothing && size.y > nothing) Host().SetLocalScale({size.y / size.x, size.x / size.y, 1});
}

}
