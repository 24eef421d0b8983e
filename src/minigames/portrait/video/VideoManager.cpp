#include "minigames/portrait/video/VideoManager.h"

#include "engine/drawing/Displays.h"
#include "engine/drawing/Screen.h"
#include "minigames/portrait/video/FullscreenVideoDisplay.h"
#include "minigames/portrait/video/VideoController.h"

namespace merivo::portrait {

void VideoManager::Describe(TypeBuilder<VideoManager>& type) {
    type.Field("standard", &VideoManager::standard)
        .Field("rotated", &VideoManager::rotated)
        .Refers(&VideoManager::current)
        .Refers(&VideoManager::currentVideoController)
        .Method("ExitFullscreen", &VideoManager::ExitFullscreen);
}

bool VideoManager::ShouldBePlayedLandscape() { return Displays::Count() > 1; }

/// Phones are quickly turned. What is wider shows films large enough, and may be a screen on a desk.
static bool IsPhone() { return Screen::IsUpright() && Screen::Size().x < 600 * Screen::Density(); }

const Ref<FullscreenVideoDisplay>& VideoManager::GetFullscreenDisplay(bool isPortraitVideo) const {
    return isPortraitVideo || ShouldBePlayedLandscape() || !IsPhone() ? standard : rotated;
}

void VideoManager::BindToFullscreenAndShow(const Ref<VideoController>& controller) {
    ExitFullscreen();
    const bool isPortrait = controller->IsCurrentVideoPortrait();
    if (ShouldBePlayedLandscape() && !isPortrait) {
        isOnExternalScreen = true;
        Displays::SetOrientation(ScreenOrientation::LandscapeLeft);
    }
    currentVideoController = controller;
    current = GetFullscreenDisplay(isPortrait);
    current->Show(controller);
}

bool VideoManager::IsFullscreen() const { return currentVideoController && current && current->IsShown(); }

void VideoManager::ExitFullscreen() {
    if (isOnExternalScreen) Displays::SetOrientation(ScreenOrientation::Portrait);
    currentVideoController = nullptr;
    isOnExternalScreen = false;
    if (auto display = std::exchange(current, nullptr)) display->ReturnToOwner();
}

void VideoManager::Leave(const Ref<VideoController>& controller) {
    if (currentVideoController.Get() == controller.Get()) ExitFullscreen();
}

}
