/*
 * Plays clips through voices and works out how each should sound. A source has one main voice for
 * its clip, which can be paused and taken up again, and a list of others for sounds that are
 * played once. Enabled sources stand in a shared list: MakeVoice counts what plays there to keep
 * within a limit, and MixAll goes through it to drop ended voices and treat the rest anew. Mix
 * combines volume, mixer group, place and filters into one Treatment, and runs before a voice
 * starts as well as in MixAll.
 */
#include "engine/audio/AudioSource.h"

#include "engine/audio/AudioFilters.h"
#include "engine/audio/Voice.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"

namespace merivo {

static PerRun<std::vector<Ref<AudioSource>>> sources;

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Field("clip", &AudioSource::clip)
        .Field("loop", &AudioSource::isLooping)
        .Field("volume", &AudioSource::volume)
        .Field("pitch", &AudioSource::pitch)
        .Field("playAtStart", &AudioSource::playsAtStart)
        .Field("spatialBlend", &AudioSource::spatialBlend)
        .Field("range", &AudioSource::range)
        .Field("priority", &AudioSource::priority)
        .Field("mixer", &AudioSource::mixer)
        .Field("group", &AudioSource::group)
        .Refers(&AudioSource::output)
        .Property("volume", &AudioSource::Volume, &AudioSource::SetVolume)
        .Property("pitch", &AudioSource::Pitch, &AudioSource::SetPitch)
        .Method("Play", &AudioSource::Play)
        .Method("Pause", &AudioSource::Pause)
        .Method("Resume", &AudioSource::Resume)
        .Method("Stop", &AudioSource::Stop)
        .Method("PlayOnce", &AudioSource::PlayOnce, {"sound"});
}

void AudioSource::Enabled() {
    sources->push_back(this);
    // The group has to be found before Play, whose first mix already uses it. An output that was
    // set earlier is kept.
    if (!output && mixer)
        if (auto groups = mixer->FindGroups(group); !groups.empty()) output = groups.front();
    if (playsAtStart) Play();
}

void AudioSource::Disabled() {
    std::erase(*sources, this);
    Stop();
}

void AudioSource::SetClip(Ref<AudioClip> value) {
    if (clip == value) return;
    clip = std::move(value);
    // Asked before StopClip, after which it would be false. A paused source counts as not playing,
    // so it stays silent with the new clip.
    bool wasPlaying = IsClipPlaying();
    StopClip();
    if (wasPlaying) Play();
}

void AudioSource::SetLooping(bool value) {
    isLooping = value;
    if (main) main->SetLooping(isLooping);
}

void AudioSource::Play() {
    if (!clip || !clip->Content() || !IsActiveAndEnabled()) return;
    // A voice that already has these samples is kept, which lets a paused one go on where it was.
    // Another clip needs a new voice, and there may be none to be had.
    if (!main || main->Sound() != clip->Content()) main = MakeVoice(*clip);
    if (!main) return;
    main->SetLooping(isLooping);
    Mix(*main, volume, pitch);
    main->Play();
}

void AudioSource::PlayOnce(const Ref<AudioClip>& sound) {
    if (!sound || !sound->Content() || !IsActiveAndEnabled()) return;
    auto voice = MakeVoice(*sound);
    if (!voice) return;
    Mix(*voice, volume, pitch);
    voice->Play();
    others.push_back({std::move(voice), volume, pitch});
}

void AudioSource::Pause() {
    if (main) main->Pause();
    for (auto& other : others) other.voice->Pause();
}

void AudioSource::Resume() {
    auto resume = [](Voice& voice) {
        // Without this check, voices that have stopped would be told to play as well.
        if (voice.Now() == Voice::State::Paused) voice.Play();
    };
    if (main) resume(*main);
    for (auto& other : others) resume(*other.voice);
}

void AudioSource::Stop() {
    StopClip();
    others.clear();
}

void AudioSource::StopClip() {
    if (main) main->Stop();
}

static bool IsHeard(const Voice& voice) { return voice.Now() == Voice::State::Playing; }

bool AudioSource::IsClipPlaying() const { return main && IsHeard(*main); }

bool AudioSource::IsPlaying() const {
    return IsClipPlaying() || std::ranges::any_of(others, [](auto& other) { return IsHeard(*other.voice); });
}

float AudioSource::Time() const { return main ? main->Time() : 0; }

void AudioSource::SetTime(float seconds) {
    if (main) main->SetTime(seconds);
}

float AudioSource::Loudness() const { return main ? main->Loudness() : 0; }

// Gives none when too much plays and all of it is more important. If 64 sounds play and the
// highest number among their sources is 128, a source with 200 gets nothing, while one with 128 or
// less makes that source stop all of its sounds. Among equals the one enabled first has to stop.
std::shared_ptr<Voice> AudioSource::MakeVoice(const AudioClip& of) const {
    constexpr size_t most = 64; // at once
    AudioSource* least = nullptr;
    size_t count = 0;
    for (auto& source : *sources) {
        const size_t its = source->others.size() + source->IsClipPlaying();
        count += its;
        if (its > 0 && (!least || source->priority > least->priority)) least = source.Get();
    }
    if (count >= most) {
        // With so many sounds counted, at least one source had some, so there is a least important
        // one here.
        if (least->priority < priority) return nullptr;
        least->Stop();
    }
    return std::make_shared<Voice>(of.Content());
}

void AudioSource::Mix(Voice& voice, float itsVolume, float itsPitch) const {
    Treatment how;
    float gain = itsVolume;
    how.pitch = itsPitch;
    if (output.Get()) {
        gain *= output->Gain();
        how.pitch *= output->Pitch();
    }
    Vector3 direction; // from the listener
    if (auto camera = spatialBlend > 0 ? Camera::Main() : nullptr) {
        // In the camera's own space x tells left from right, and the length is the distance that
        // the range is compared with.
        Vector3 place = camera->Host().ToLocal(Host().Position()).value_or(Vector3());
        float nearness = std::max(0.0f, 1 - place.Length() / std::max(range, 0.01f));
        // Falls with the square of the nearness: halfway to the range a blend of 1 leaves 0.25 of
        // the gain, and a blend of 0.5 leaves 0.625. Beyond the range a full blend is silent.
        gain *= Lerp(1, nearness * nearness, spatialBlend);
        direction = Lerp({0, 0, 1}, place.Normalized(), spatialBlend).Normalized();
    }
    gain = std::max(gain, 0.0f);
    how.left = how.right = gain;
    if (voice.Sound()->channels == 1) { // as loud before the listener as it is in one ear when it comes from that side
        constexpr float before = 0.6f;
        // Straight ahead both ears get 0.6. With x at 1 the left gets 0 and the right 1; with x at
        // 0.5 they get 0.3 and 0.8. Sounds with two channels keep their own balance.
        how.left *= Lerp(before, direction.x < 0 ? 1.0f : 0.0f, std::abs(direction.x));
        how.right *= Lerp(before, direction.x > 0 ? 1.0f : 0.0f, std::abs(direction.x));
    }
    // The factors may multiply to zero or less, but a voice is never given such a pitch.
    how.pitch = std::max(how.pitch, 0.001f);
    auto filter = [this]<class T>(T*) {
        auto found = GetComponent<T>();
        return found && found->IsEnabled() ? found : nullptr;
    };
    if (auto highPass = filter(static_cast<HighPassFilter*>(nullptr))) how.highPass = highPass->cutoff;
    if (auto lowPass = filter(static_cast<LowPassFilter*>(nullptr))) how.lowPass = lowPass->cutoff;
    if (auto distortion = filter(static_cast<DistortionFilter*>(nullptr)))
        how.distortion = std::min(distortion->level, 1.0f);
    voice.Treat(how);
}

void AudioSource::MixAll() {
    for (auto& source : *sources) {
        // Else each would keep the sound that it played last.
        if (source->main && source->main->Now() == Voice::State::Stopped) source->main = nullptr;
        if (source->main) source->Mix(*source->main, source->volume, source->pitch);
        std::erase_if(source->others, [](auto& other) { return other.voice->Now() == Voice::State::Stopped; });
        // Volume and pitch are those of the start, but the place, the group and the filters are
        // the present ones.
        for (auto& [voice, volume, pitch] : source->others) source->Mix(*voice, volume, pitch);
    }
}

void AudioSource::Free() {
    main = nullptr;
    others.clear();
}

}
