#pragma once

#include "engine/promises/Promise.h"
#include "engine/scene/Component.h"

namespace merivo {

class VideoPlayer;
class XuiShowable;

/// Shows a video over the whole screen, on the panel "VideoPlayer". It stands beside the player.
class VideoController final : public Component {
    TYPE(VideoController, Component)
    static void Describe(TypeBuilder<VideoController>& type);

public:
    static constexpr float FadeDuration = 1.5f;

    static bool IsPlaying();
    // In seconds.
    static double VideoLength();
    static double VideoTime();
    static double VideoTimeLeft() { return VideoLength() - VideoTime(); }

    /// A later one for another video takes its place. Rejected when the video can't be played.
    static Promise<> Prepare(const std::string& url);
    /// Resolved when it is over. With fades the screen stays covered.
    static Promise<> Play(const std::string& url, bool useFades);
    static Promise<> PlayPreparedVideo(bool useFades);
    static Promise<> Stop(bool useFades);
    /// A video of the content, to see how it looks.
    static void Test(const std::string& resourceId);

protected:
    void Created() override;
    void Started() override;
    void Destroyed() override;

private:
    /// A video belongs to its run.
    void HandleEnd();
    void HandleError(const std::string& reason);
    void Close();

    Ref<VideoPlayer> videoPlayer;
    Ref<XuiShowable> videoPlayerPanel;
    Promise<> preparePromise, playPromise;
    bool isPreparing = false, isShowing = false;
};

}
