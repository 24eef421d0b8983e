#pragma once

#include "engine/events/Event.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class RawImage;
class RenderTexture;
class VideoPlayer;

namespace portrait {

class VideoGuiControls;

/// The video of a page: loads it, plays it into the page, and lends it to the whole screen.
class VideoController final : public Component {
    TYPE(VideoController, Component)
    static void Describe(TypeBuilder<VideoController>& type);

public:
    /// It begins to play as soon as it can. While one is on its way, others are refused.
    void Load(const std::string& url);
    void Play();
    void Pause();
    /// Pauses it, and one that is on its way doesn't begin.
    void Silence();
    void Stop();
    void Restart();
    void Loop(bool value);
    /// From 0 to 1. False when that can't be done now.
    bool Seek(float normalizedTime);
    void ShowLoadingWidget(bool value);

    const Ref<VideoPlayer>& Player() const { return videoPlayer; }
    bool IsPlaying() const;
    bool IsPrepared() const;
    bool IsSeeking() const { return isSeeking; }
    void SetIsSeeking(bool value) { isSeeking = value; }
    float Time() const;
    /// In whole seconds; 0 while it isn't known.
    uint64_t Duration() const { return DurationOf(*videoPlayer); }
    static uint64_t DurationOf(int64_t frameCount, float frameRate);
    /// From 0 to 1.
    float NormalizedTime() const { return Time() / static_cast<float>(Duration()); }
    /// Not wider than high.
    bool IsCurrentVideoPortrait() const;

    /// How wide the page shows it.
    float GetWidth() const;
    /// Makes what it plays into, in the size that it has now.
    void SetupVideoSizeAndTexture();
    void SwitchToFullscreen();
    /// The screen gives it back.
    void OnSwitchFromFullscreen();

    Event<bool>& OnShowLoadingWidget() { return onShowLoadingWidget; }
    Event<>& OnPrepared() { return onPrepared; }
    Event<>& OnStarted() { return onStarted; }
    Event<bool>& OnPlayStateChanged() { return onPlayStateChanged; }

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    static uint64_t DurationOf(const VideoPlayer& player);
    void OnPrepareCompleted();
    void OnPlaybackStarted();
    void OnSeekCompleted();
    void OnLoopPoint();
    void OnError(const std::string& reason);

    Ref<RawImage> rawImage;
    Ref<VideoPlayer> videoPlayer;
    Ref<VideoGuiControls> videoGuiControls;
    bool fitPanelToVideo = false; ///< the panel takes the shape of the video
    Ref<SceneObject> loadingWidget;

    Ref<RenderTexture> renderTexture;
    Event<> onPrepared, onStarted;
    Event<bool> onPlayStateChanged, onShowLoadingWidget;
    bool isPreparing = false, startsWhenPrepared = false, isSeeking = false;
    double timeBeforeSeeking = 0;
};

}

}
