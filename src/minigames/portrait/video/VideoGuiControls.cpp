/*
 * Connects buttons, a slider and a time text with a video controller. The controller's events
 * switch the buttons, while Update hides the controls after a while, writes the time and starts
 * seeks. A moved handle only leaves a target and a moment behind; CheckSeek passes the target on
 * once the handle has rested. Before a change of controller, UnInitialize has to release the old
 * one, or its events would still arrive here.
 */
#include "minigames/portrait/video/VideoGuiControls.h"

#include "engine/input/Focus.h"
#include "engine/time/Clock.h"
#include "engine/ui/Button.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "foundation/execution/Execute.h"
#include "gui/panels/SupervisedPanelBase.h"
#include "minigames/portrait/video/VideoController.h"

namespace merivo::portrait {

void VideoGuiControls::Describe(TypeBuilder<VideoGuiControls>& type) {
    type.Field("showControlsDuration", &VideoGuiControls::showControlsDuration)
        .Field("isVisible", &VideoGuiControls::isVisible)
        .Field("controlPanel", &VideoGuiControls::controlPanel)
        .Field("playButton", &VideoGuiControls::playButton)
        .Field("pauseButton", &VideoGuiControls::pauseButton)
        .Field("seekSlider", &VideoGuiControls::seekSlider)
        .Field("text", &VideoGuiControls::text)
        .Refers(&VideoGuiControls::videoController)
        .Method("Play", &VideoGuiControls::Play)
        .Method("Pause", &VideoGuiControls::Pause)
        .Method("OnSliderChanged", &VideoGuiControls::OnSliderChanged)
        .Method("ToggleVisibility", &VideoGuiControls::ToggleVisibility);
}

void VideoGuiControls::Initialize(const Ref<VideoController>& controller) {
    ShowControls(false);
    videoController = controller;
    controller->OnPlayStateChanged().Subscribe(Bind<&VideoGuiControls::SetIsPlaying>(this));
    controller->OnPrepared().Subscribe(Bind<&VideoGuiControls::OnVideoPrepared>(this));
    // A request made for the former video mustn't move the new one.
    lastSeekRequest.reset();
}

void VideoGuiControls::UnInitialize(const Ref<VideoController>& controller) {
    controller->OnPlayStateChanged().RemoveListener(Bind<&VideoGuiControls::SetIsPlaying>(this));
    controller->OnPrepared().RemoveListener(Bind<&VideoGuiControls::OnVideoPrepared>(this));
}

void VideoGuiControls::OnVideoPrepared() {
    constexpr float glance = 0.5f;
    SetSliderTime(0);
    ShowControls(true);
    lastSeekRequest.reset();
    // Has to follow ShowControls, which sets the full duration. With the default of 2, the
    // controls of a new video thus leave after 0.5 seconds of playing instead.
    showControlsDurationLeft = glance;
}

void VideoGuiControls::Play() {
    if (videoController) videoController->Play();
}
void VideoGuiControls::Pause() {
    if (videoController) videoController->Pause();
}

void VideoGuiControls::ShowControls(bool value) {
    isVisible = value;
    showControlsDurationLeft = value ? showControlsDuration : 0;
    controlPanel->SetShown(value);
    // The buttons may be out of date after a time out of sight, so the state is asked for anew.
    // Without a controller, the play button shows.
    if (value) SetIsPlaying(videoController && videoController->IsPlaying());
}

void VideoGuiControls::SetIsPlaying(bool value) {
    // Read before the buttons are switched, since one that is switched off may lose the selection.
    const bool hasKeys = playButton->IsSelected() || pauseButton->IsSelected();
    playButton->Host().SetActive(!value);
    pauseButton->Host().SetActive(value);
    if (hasKeys) (value ? pauseButton : playButton)->Select(); // they share a place
    ResetVisibilityTime();
}

void VideoGuiControls::Update() {
    if (!videoController) return;
    // A waiting request ends Update early, so the controls stay and playback doesn't pull the
    // handle away. Each move restarts the wait: moved at 10.0 and again at 10.15, the handle leads
    // to a seek after 10.35.
    if (lastSeekRequest) {
        if (videoController->IsSeeking() || Clock::RealTime() - *lastSeekRequest <= SeekDelay) return;
        UpdateTimer(false);
        return CheckSeek();
    }
    const auto selected = Focus::IsShown() ? Focus::Selected() : nullptr;
    const bool isUsedByKeys = selected && selected->IsBelow(Host());
    // Time runs out only during playback, so a paused video keeps its controls, and so does one
    // whose controls hold the visible key focus.
    if (videoController->IsPlaying() && showControlsDurationLeft > 0 && !isUsedByKeys) {
        showControlsDurationLeft -= Clock::DeltaTime();
        if (showControlsDurationLeft <= 0) ShowControls(false);
    }
    if (!videoController->IsSeeking()) UpdateTimer(true);
}

float VideoGuiControls::SliderTime() const { return seekSlider ? seekSlider->Normalized() : 0; }

void VideoGuiControls::SetSliderTime(float normalized) {
    if (!seekSlider) return;
    // The slider may report this change to OnSliderChanged, which would take the video's own
    // progress for a wish to seek.
    updatingSliderViaCode = true;
    seekSlider->SetNormalized(normalized);
    updatingSliderViaCode = false;
}

void VideoGuiControls::OnSliderChanged() {
    if (updatingSliderViaCode) return;
    lastSeekRequest = Clock::RealTime();
    seekTarget = seekSlider->Normalized();
}

void VideoGuiControls::CheckSeek() {
    if (!videoController) return;
    if (videoController->IsSeeking()) return Console::Warning("Already seeking", this);
    if (!seekTarget) {
        lastSeekRequest.reset();
        return Console::Error("The seek target is not set, though a seek request has been!", this);
    }
    ResetVisibilityTime();
    if (!videoController->IsPlaying() && videoController->Duration() == 0) {
        // One that never began does that first, and goes there a moment later.
        Play();
        // Only the request is withdrawn; seekTarget stays. Once the video plays, a fresh request
        // waits for SeekDelay again and then leads to the kept target. The wait also ends when the
        // controller is gone.
        lastSeekRequest.reset();
        Execute::OnCondition([controller = videoController] { return !controller || controller->IsPlaying(); },
                             Bind(this, [this] { lastSeekRequest = Clock::RealTime(); }));
        return;
    }
    // When refused, request and target both stay, so the next Update tries again.
    if (!videoController->IsPrepared() || !videoController->Seek(*seekTarget)) return;
    lastSeekRequest.reset();
    seekTarget.reset();
}

static std::string Digits(uint64_t number) { return (number < 10 ? "0" : "") + std::to_string(number); }
// 125 seconds become 02:05. Hours aren't split off: 3725 seconds become 62:05.
static std::string Minutes(uint64_t seconds) { return Digits(seconds / 60) + ":" + Digits(seconds % 60); }

void VideoGuiControls::UpdateTimer(bool updateSlider) {
    if (!seekSlider || !videoController) return;
    constexpr float none = 0.001f;
    const uint64_t duration = videoController->Duration();
    const float time = videoController->Time();
    // Without a duration there is nothing to divide by, so a video that plays or stands at its
    // start keeps the text it has.
    if (duration == 0 && (time < none || videoController->IsPlaying())) return;
    const float part = videoController->NormalizedTime();
    if (updateSlider && part > none) SetSliderTime(part);
    text->SetText(Minutes(static_cast<uint64_t>(time)) + " / " + Minutes(duration));
}

}
