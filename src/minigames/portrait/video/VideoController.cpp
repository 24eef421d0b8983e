/*
 * Runs the video player of a page. Load starts the preparation, and once the player reports back,
 * a texture is made, playback begins and the listeners are told. Controls follow the play state
 * through events. For the whole screen the same player is pointed at another texture and later
 * back at its own, so nothing is loaded twice.
 */
#include "minigames/portrait/video/VideoController.h"

#include "engine/ui/RawImage.h"
#include "engine/video/VideoPlayer.h"
#include "foundation/execution/Execute.h"
#include "minigames/portrait/Util.h"
#include "minigames/portrait/video/VideoGuiControls.h"
#include "minigames/portrait/video/VideoManager.h"
#include "minigames/portrait/video/VideoScreen.h"

namespace merivo::portrait {

void VideoController::Describe(TypeBuilder<VideoController>& type) {
    type.Needs<UiRect>()
        .Field("rawImage", &VideoController::rawImage)
        .Field("videoPlayer", &VideoController::videoPlayer)
        .Field("videoGuiControls", &VideoController::videoGuiControls)
        .Field("fitPanelToVideo", &VideoController::fitPanelToVideo)
        .Field("loadingWidget", &VideoController::loadingWidget)
        .Refers(&VideoController::renderTexture)
        .Refers(&VideoController::onPrepared)
        .Refers(&VideoController::onStarted)
        .Refers(&VideoController::onPlayStateChanged)
        .Refers(&VideoController::onShowLoadingWidget)
        .Method("SwitchToFullscreen", &VideoController::SwitchToFullscreen);
}

void VideoController::Created() {
    videoGuiControls->Initialize(this);
    videoPlayer->Error().Subscribe(Bind<&VideoController::OnError>(this));
    videoPlayer->LoopPoint().Subscribe(Bind<&VideoController::OnLoopPoint>(this));
    videoPlayer->Prepared().Subscribe(Bind<&VideoController::OnPrepareCompleted>(this));
    videoPlayer->SeekCompleted().Subscribe(Bind<&VideoController::OnSeekCompleted>(this));
    videoPlayer->PlaybackStarted().Subscribe(Bind<&VideoController::OnPlaybackStarted>(this));
    onShowLoadingWidget.Subscribe(Bind<&VideoController::ShowLoadingWidget>(this));
    // Goes to the player directly, past the check in Play and without telling the listeners.
    Execute::OnCondition([this] { return Host().IsActiveInHierarchy(); }, Bind(this, [this] { videoPlayer->Play(); }));
}

void VideoController::Destroyed() {
    // The manager may be gone already, so it is asked for only if it exists. Leave ends the full
    // screen only when it shows this video.
    if (VideoManager::Exists()) VideoManager::Instance()->Leave(this);
}

// What it is

bool VideoController::IsPlaying() const { return videoPlayer->IsPlaying(); }
bool VideoController::IsPrepared() const { return videoPlayer->IsPrepared(); }
float VideoController::Time() const { return static_cast<float>(videoPlayer->Time()); }

// 900 frames at 29.97 count as 900 / 29 = 31 seconds. An unknown frame count, or a rate below 1,
// gives 0 instead of a division by zero.
uint64_t VideoController::DurationOf(int64_t frameCount, float frameRate) {
    // The rate counts without its fraction.
    const auto wholeRate = static_cast<int64_t>(std::abs(frameRate));
    return frameCount <= 0 || wholeRate == 0 ? 0 : static_cast<uint64_t>(frameCount / wholeRate);
}
uint64_t VideoController::DurationOf(const VideoPlayer& player) {
    return DurationOf(player.FrameCount(), player.FrameRate());
}

// The margin lets square videos count as portrait: 1080 < 1.01 * 1080. With both sides still 0 the
// answer is false.
bool VideoController::IsCurrentVideoPortrait() const {
    constexpr float square = 1.01f;
    return static_cast<float>(videoPlayer->Width()) < square * static_cast<float>(videoPlayer->Height());
}

// Loading

void VideoController::Load(const std::string& url) {
    if (isPreparing) return Console::Log("Video is preparing, please wait.", this);
    videoPlayer->EnableAudio(0);
    Console::Log("Load video", this);
    // isPreparing refuses further loads until the player reports success or an error.
    // startsWhenPrepared can be withdrawn by Silence in the meantime.
    isPreparing = startsWhenPrepared = true;
    videoPlayer->SetUrl(url);
    videoPlayer->Prepare();
    isSeeking = false;
}

void VideoController::OnPrepareCompleted() {
    // Comes before Play, so that the player has its target when the first picture arrives.
    SetupVideoSizeAndTexture();
    if (startsWhenPrepared) Play();
    // Cleared before the listeners are called, so that one of them can load the next video without
    // being refused.
    isPreparing = false;
    onPrepared.Invoke();
    onShowLoadingWidget.Invoke(false);
}

float VideoController::GetWidth() const { return VideoScreen::WidthOf(*this); }

void VideoController::SetupVideoSizeAndTexture() {
    renderTexture = VideoScreen{*this, *rawImage, fitPanelToVideo}.CreateRenderTexture(*videoPlayer);
    // Player and image have to share one texture: the first writes what the second shows.
    videoPlayer->SetTarget(renderTexture);
    rawImage->SetTexture(renderTexture);
}

void VideoController::OnPlaybackStarted() {
    onStarted.Invoke();
    Console::Log(std::string("VideoPlayer Started ") + (renderTexture ? "True" : "False"), this);
    if (renderTexture)
        Console::Log(
            "SIZE: " + std::to_string(renderTexture->Width()) + " x " + std::to_string(renderTexture->Height()), this);
}

void VideoController::OnError(const std::string& reason) {
    Console::Log("VideoPlayer Error: " + reason, this);
    isPreparing = false; // another one can be loaded
}

void VideoController::ShowLoadingWidget(bool value) {
    if (loadingWidget) loadingWidget->SetActive(value);
}

// Playing

void VideoController::Play() {
    // Listeners hear only of real changes, as a video that already plays ends here.
    if (!IsPrepared() || IsPlaying()) return;
    videoPlayer->Play();
    onPlayStateChanged.Invoke(true);
}

void VideoController::Pause() {
    if (!IsPrepared() || !IsPlaying()) return;
    videoPlayer->Pause();
    onPlayStateChanged.Invoke(false);
    isSeeking = false;
}

void VideoController::Silence() {
    // Withdrawn first, or a video that is still preparing would start in OnPrepareCompleted.
    startsWhenPrepared = false;
    Pause();
    // Pause returns early when the video isn't prepared or doesn't play, so the player itself is
    // told in any case.
    videoPlayer->Pause();
}

void VideoController::Stop() {
    if (!IsPlaying()) return;
    videoPlayer->Stop();
    onPlayStateChanged.Invoke(false);
    isSeeking = false;
}

void VideoController::Restart() {
    if (!IsPrepared()) return;
    Stop();
    Play();
}

void VideoController::Loop(bool value) {
    // A wish that comes before the video is prepared is dropped, not kept for later.
    if (IsPrepared()) videoPlayer->SetLooping(value);
}

void VideoController::Update() {
    if (loadingWidget && loadingWidget->IsActive()) Util::TurnRing(*loadingWidget);
    // The player can still count as playing on its last frame, so the listeners are told here that
    // it is over.
    if (IsPlaying() && videoPlayer->Frame() == videoPlayer->FrameCount()) onPlayStateChanged.Invoke(false);
}

void VideoController::OnLoopPoint() {
    Console::Log("VideoPlayer looping", this);
    if (!VideoManager::Exists() || !VideoManager::Instance()->IsFullscreen())
        return videoGuiControls->ShowControls(false);
    // Paused before leaving, because OnSwitchFromFullscreen passes IsPlaying on to the page's
    // buttons.
    videoPlayer->Pause();
    VideoManager::Instance()->ExitFullscreen();
}

// Seeking

bool VideoController::Seek(float normalizedTime) {
    if (!videoPlayer->CanSetTime()) {
        Console::Error("Supplied video does not support seeking, please check documentation for supported formats.",
                       this);
        return false;
    }
    if (!IsPrepared()) return false;
    // One seek at a time: a second would overwrite timeBeforeSeeking, which OnSeekCompleted
    // compares with.
    if (isSeeking) {
        Console::Error("Already seeking, will not seek again", this);
        return false;
    }
    Console::Log("Seeking", this);
    isSeeking = true;
    timeBeforeSeeking = videoPlayer->Time();
    // In a video of 80 seconds, 0.25 leads to second 20. Values outside 0 to 1 end at the start or
    // the end.
    videoPlayer->SetTime(std::clamp(normalizedTime, 0.0f, 1.0f) * static_cast<float>(Duration()));
    return true;
}

void VideoController::OnSeekCompleted() {
    constexpr double noMove = 0.1;
    // The report alone doesn't end the seek. isSeeking stays until the time has moved by more than
    // 0.1 seconds, and then to the end of that frame. Until then VideoGuiControls leaves the
    // slider alone, so the handle doesn't jump back to the old time.
    Execute::OnCondition([this] { return std::abs(videoPlayer->Time() - timeBeforeSeeking) > noMove; },
                         Bind(this, [this] { Execute::OnEndOfFrame(Bind(this, [this] { isSeeking = false; })); }));
}

// The whole screen

void VideoController::SwitchToFullscreen() {
    if (!IsPrepared()) return;
    videoPlayer->SetTarget(VideoManager::Instance()->BindToFullscreenAndShow(this));
    // Comes after the binding, which may first end a full screen of this same video and thereby
    // enable these controls again.
    videoGuiControls->SetEnabled(false);
}

void VideoController::OnSwitchFromFullscreen() {
    // renderTexture still holds the page's own texture, since SwitchToFullscreen changes only the
    // player's target.
    videoPlayer->SetTarget(renderTexture);
    videoGuiControls->SetEnabled(true);
    // Sent even if nothing changed, so that the page's buttons show the present state.
    onPlayStateChanged.Invoke(IsPlaying());
}

}
