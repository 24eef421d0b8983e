/*
 * Takes a video from its address to a texture, driven by Update once a frame. Prepare and Play
 * only set flags; GetReady then downloads, opens and decodes over as many frames as it needs.
 * After that Advance moves the time, corrected by the sound, and the file decodes up to it. While
 * isReady is set there is a file, which the getters rely on. Listeners may change the player in
 * the midst of this, so state is checked again after events.
 */
#include "engine/video/VideoPlayer.h"

#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/core/Exceptions.h"
#include "engine/files/Files.h"
#include "engine/http/HttpRequest.h"
#include "engine/time/Clock.h"
#include "engine/video/JpegVideo.h"
#include "engine/video/VideoFile.h"
#include "engine/video/VideoTypes.h"

namespace merivo {

/// How long a frame may decode ahead, in seconds of real time.
static constexpr double Patience = 0.008;

void VideoPlayer::Describe(TypeBuilder<VideoPlayer>& type) {
    type.Field("url", &VideoPlayer::url)
        .Field("target", &VideoPlayer::target)
        .Field("playAtStart", &VideoPlayer::playsAtStart)
        .Field("loop", &VideoPlayer::isLooping)
        .Refers(&VideoPlayer::sound)
        .Refers(&VideoPlayer::download)
        .Refers(&VideoPlayer::prepared)
        .Refers(&VideoPlayer::playbackStarted)
        .Refers(&VideoPlayer::seekCompleted)
        .Refers(&VideoPlayer::loopPoint)
        .Refers(&VideoPlayer::error)
        .Method("Prepare", &VideoPlayer::Prepare)
        .Method("Play", &VideoPlayer::Play)
        .Method("Pause", &VideoPlayer::Pause)
        .Method("Stop", &VideoPlayer::Stop);
}

// Forget comes first, since it clears all that belongs to the old address.
void VideoPlayer::SetUrl(std::string value) {
    if (url == value) return;
    Forget();
    url = std::move(value);
}

// Back to the state before any preparation; the address, the target and the settings stay.
void VideoPlayer::Forget() {
    if (sound && file) {
        sound->Stop();
        sound->SetClip(nullptr);
    }
    file = nullptr;
    if (download) {
        // Cancelled before its file is deleted.
        if (!download->IsDone()) download->Cancel();
        Files::Delete(FetchedFile());
    }
    download = nullptr;
    isPreparing = isReady = isPlaying = isSeeking = startsWhenReady = false;
    time = 0;
}

std::string VideoPlayer::FetchedFile() const {
    return Files::DataFolder() + "/videos/" + std::to_string(InstanceId()) + ".part";
}

// Forgets before it tells, so a listener may set another address or prepare again at once.
void VideoPlayer::Fail(std::string reason) {
    Forget();
    error.Invoke("Can't play " + url + ": " + std::move(reason));
}

void VideoPlayer::Prepare() { isPreparing = !isReady && !url.empty(); }

// Before the video is ready this is only a wish, which GetReady fulfils. At the end it begins
// again from 0.
void VideoPlayer::Play() {
    if (!IsActiveAndEnabled()) return;
    if (!isReady) {
        startsWhenReady = true;
        return Prepare();
    }
    if (isPlaying && time < Length()) return;
    if (time >= Length()) {
        time = 0;
        file->SeekTo(0);
    }
    isPlaying = true;
    // Advance reports the start on the next update, also after a pause.
    hasStarted = false;
    StartSound();
}

void VideoPlayer::Pause() {
    // Also takes back a Play that still waits for the preparation.
    isPlaying = startsWhenReady = false;
    if (sound) sound->Pause();
}

void VideoPlayer::Stop() {
    Pause();
    if (sound) sound->Stop();
    // A video that still stands at 0 is spared the seek.
    if (std::exchange(time, 0) > 0 && file) file->SeekTo(0);
    isSeeking = false;
}

void VideoPlayer::StartSound() {
    if (!sound || !sound->Clip()) return;
    sound->Play();
    // Set after Play, so sound resumes beside the picture.
    if (time > 0) sound->SetTime(static_cast<float>(time));
}

// Only starts the seek: `time` keeps its old value until Update has decoded up to the goal. Values
// beyond the ends are clamped.
void VideoPlayer::SetTime(double seconds) {
    if (!CanSetTime() || !std::isfinite(seconds)) return;
    goal = std::clamp(seconds, 0.0, Length());
    isSeeking = true;
    file->SeekTo(goal);
    if (sound) sound->Pause();
}

bool VideoPlayer::CanSetTime() const { return isReady && file->CanSeek(); }
double VideoPlayer::Length() const { return isReady ? file->Length() : 0; }
int64_t VideoPlayer::FrameCount() const { return isReady ? file->FrameCount() : 0; }
float VideoPlayer::FrameRate() const { return isReady ? file->FrameRate() : 0; }
int VideoPlayer::Width() const { return isReady ? file->Width() : 0; }
int VideoPlayer::Height() const { return isReady ? file->Height() : 0; }

int64_t VideoPlayer::Frame() const {
    if (!isReady) return 0;
    // For 2 seconds at 25 a second, time 1 is frame 25, and the end is 50, one past the last
    // picture.
    return time >= Length() ? FrameCount() : std::min(static_cast<int64_t>(time * FrameRate()), FrameCount() - 1);
}

void VideoPlayer::SetTarget(const Ref<RenderTexture>& value) {
    target = value;
    // Otherwise a paused video would leave the new texture without its picture.
    if (file) file->ShowAgain();
}

// One track at most is chosen. It counts when the file is opened, so a later change waits for the
// next preparation.
void VideoPlayer::EnableAudio(int track, bool isEnabled) {
    if (isEnabled) audioTrack = track;
    else if (audioTrack == track) audioTrack = -1;
}

void VideoPlayer::Enabled() {
    if (playsAtStart) Play();
}

void VideoPlayer::Disabled() { Pause(); }

void VideoPlayer::Free() { Forget(); }

// Runs once a frame until all is there, and takes up where it left off: an existing download or
// file isn't made again.
void VideoPlayer::GetReady() {
    if (!file) {
        std::string path = url;
        if (url.starts_with("http://") || url.starts_with("https://")) {
            path = FetchedFile();
            if (!download) {
                download = New<HttpRequest>("GET", url);
                download->SetFile(path);
                download->Start();
            }
            if (!download->IsDone()) return;
            if (download->HasFailed()) return Fail(download->Error());
        } else if (!url.starts_with('/')) {
            path = Files::PackagedFolder() + "/" + url;
        }
        try {
            // A fetched file ends in .part, so it goes to VideoFile whatever its address ends in.
            if (path.ends_with(".mjpeg")) file = std::make_shared<JpegVideo>(path);
            else file = std::make_shared<VideoFile>(path, audioTrack);
            if (download) Files::Delete(path); // stays while it is open, and not after a run that is killed
        } catch (const Exception& e) {
            return Fail(e.Message());
        }
    }
    try {
        // Sound comes before the first picture; once it is done, its call returns at once and the
        // time goes to the picture.
        if (!file->DecodeSound(Patience) || !file->GoTo(0, Patience)) return;
        if (auto samples = file->TakeSound()) {
            auto clip = New<AudioClip>();
            clip->SetName(Host().Name());
            clip->SetSamples(*std::move(samples));
            sound = Host().GetOrAddComponent<AudioSource>();
            sound->SetClip(clip);
        }
    } catch (const Exception& e) {
        return Fail(e.Message());
    }
    isPreparing = false;
    isReady = true;
    Ref<VideoPlayer> self = this; // listeners may do anything
    prepared.Invoke();
    // Read after the listeners, so a Pause in one of them cancels the start.
    if (std::exchange(startsWhenReady, false)) Play();
}

void VideoPlayer::Advance() {
    if (!std::exchange(hasStarted, true)) playbackStarted.Invoke();
    // Checked again, since a listener may just have paused it.
    if (!isPlaying || Mixer::IsPaused()) return;
    if (time >= Length()) { // the end was there to be seen for a frame
        isPlaying = false;
        return;
    }
    time += Clock::UnscaledDeltaTime();
    // Ears notice a jump, eyes don't.
    if (sound && sound->IsPlaying() && std::abs(sound->Time() - time) > 0.1) time = sound->Time();
    if (time < Length()) return;
    // Without a loop it still counts as playing here, and the next call ends that.
    time = Length();
    if (isLooping) {
        time = 0;
        file->SeekTo(0);
        if (sound) sound->Stop();
        StartSound();
    }
    loopPoint.Invoke();
}

void VideoPlayer::Update() {
    if (isPreparing) GetReady();
    if (!isReady) return;
    if (isSeeking) {
        // Until the goal is reached, the texture keeps the old picture.
        if (!file->GoTo(goal, Patience)) return;
        isSeeking = false;
        // Set before StartSound, which places the sound by it.
        time = goal;
        if (isPlaying) StartSound();
        seekCompleted.Invoke();
    } else if (isPlaying) {
        Advance();
    }
    // The events above may have led to another address or another seek.
    if (!isReady || isSeeking) return;
    // When this runs out of time, the picture reached so far is shown and the next frames catch
    // up.
    file->GoTo(time, 2 * Patience);
    if (target) file->Show(*target);
}

void AddVideoTypes() { Types::Add<VideoPlayer>(); }

}
