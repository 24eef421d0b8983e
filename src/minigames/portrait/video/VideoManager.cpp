/*
 * Lends a full-screen display to one page's video at a time. Binding ends a full screen that is
 * still up, picks the display by the shape of the video and the screen, shows it and returns the
 * texture that the caller has to make the player's target. Leaving hands the player back to its
 * controller.
 */
#include "minigames/portrait/video/VideoManager.h"

#include "engine/drawing/Displays.h"
#include "engine/drawing/Screen.h"
#include "gui/panels/SupervisedPanelBase.h"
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

void VideoManager::OnStart() {
    standard->Host().SetActive(false);
    // Waking up again, it takes the size of the screen.
    rotated->Host().SetActive(false);
    rotated->Host().SetActive(true);
}

bool VideoManager::ShouldBePlayedLandscape() { return Displays::Count() > 1; }

// On a screen that lies, nothing has to be turned.
const Ref<FullscreenVideoDisplay>& VideoManager::GetFullscreenDisplay(bool isPortraitVideo) const {
    // A 1920 x 1080 video on a single upright screen gets the rotated display; with a second
    // display, or on a lying screen, it gets the standard one.
    return isPortraitVideo || ShouldBePlayedLandscape() || !Screen::IsUpright() ? standard : rotated;
}

Ref<RenderTexture> VideoManager::BindToFullscreenAndShow(const Ref<VideoController>& controller) {
    // Has to come before current is replaced, or the former video would never be given back.
    if (IsFullscreen()) ExitFullscreen();
    currentVideoController = controller;
    const bool isPortrait = controller->IsCurrentVideoPortrait();
    if (ShouldBePlayedLandscape() && !isPortrait) {
        isOnExternalScreen = true;
        Displays::SetOrientation(ScreenOrientation::LandscapeLeft);
    }
    current = GetFullscreenDisplay(isPortrait);
    ShowFullscreenPanel(true); // it has its size then
    return current->BindController(controller);
}

void VideoManager::ShowFullscreenPanel(bool value) {
    if (current) current->Panel().SetShown(value);
}

bool VideoManager::IsFullscreen() const {
    return currentVideoController && current && current->Panel().IsShownOrInShowTransision();
}

void VideoManager::ExitFullscreen() {
    if (isOnExternalScreen) Displays::SetOrientation(ScreenOrientation::Portrait);
    // Both references stay set afterwards; IsFullscreen turns false through the state of the
    // panel.
    if (current) current->ReturnToOwner();
    ShowFullscreenPanel(false);
}

void VideoManager::Leave(const Ref<VideoController>& controller) {
    // A page that goes while another one's video is on the full screen doesn't end that.
    if (IsFullscreen() && currentVideoController.Get() == controller.Get()) ExitFullscreen();
}

}
