#pragma once

#include <memory>

#include "engine/drawing/RenderTexture.h"
#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

class AudioSource;
class HttpRequest;
class Video;

/// Plays a video into a texture, in step with the frames. Its sound comes from the audio source beside it. On an
/// inactive object nothing is prepared or played.
class VideoPlayer final : public Component {
    TYPE(VideoPlayer, Component)
    static void Describe(TypeBuilder<VideoPlayer>& type);

public:
    /// An address (http or https) or the path of a file, that of the package unless it begins with a slash. Setting the
    /// same one again keeps what is prepared.
    const std::string& Url() const { return url; }
    void SetUrl(std::string value);

    /// Raises `Prepared` or `Error` once it has. Does nothing when it is prepared or on its way.
    void Prepare();
    bool IsPrepared() const { return isReady; }
    /// Goes on where it was paused or stands. Prepares it first when need be.
    void Play();
    void Pause();
    /// Back to the start; it stays prepared.
    void Stop();
    /// From `Play` until it is paused, stopped or has shown its end for a frame.
    bool IsPlaying() const { return isPlaying; }

    /// In seconds. Writing it seeks: `SeekCompleted` comes once the picture is there, and then it reads the new place.
    double Time() const { return time; }
    void SetTime(double seconds);
    bool CanSetTime() const;
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool value) { isLooping = value; }

    // Known once it is prepared.
    double Length() const;
    int64_t Frame() const;
    int64_t FrameCount() const;
    float FrameRate() const;
    int Width() const;
    int Height() const;

    /// It can change at any time.
    const Ref<RenderTexture>& Target() const { return target; }
    void SetTarget(const Ref<RenderTexture>& value);
    /// The first is 0, and plays unless it was switched off before the preparation.
    void EnableAudio(int track, bool isEnabled = true);

    Event<>& Prepared() { return prepared; }
    Event<>& PlaybackStarted() { return playbackStarted; }
    Event<>& SeekCompleted() { return seekCompleted; }
    /// At each end, also when it doesn't loop.
    Event<>& LoopPoint() { return loopPoint; }
    /// What went wrong, in words for the log.
    Event<std::string>& Error() { return error; }

protected:
    void Enabled() override;
    void Disabled() override;
    void Update() override;
    void Free() override;

private:
    void Forget();
    void Fail(std::string reason);
    /// Fetches, opens and decodes what has to be there before it can play.
    void GetReady();
    std::string FetchedFile() const;
    void Advance();
    void StartSound();

    std::string url;
    Ref<RenderTexture> target;
    bool playsAtStart = false, isLooping = false;
    int audioTrack = 0;

    bool isPreparing = false, isReady = false, isPlaying = false, isSeeking = false, startsWhenReady = false;
    bool hasStarted = false; ///< its listeners have heard of it
    double time = 0, goal = 0;
    Ref<HttpRequest> download;
    std::shared_ptr<Video> file;
    Ref<AudioSource> sound;
    Event<> prepared, playbackStarted, seekCompleted, loopPoint;
    Event<std::string> error;
};

}
