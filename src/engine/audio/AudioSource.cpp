#include "engine/audio/AudioSource.h"

#define AL_ALEXT_PROTOTYPES
#include <AL/al.h>
#include <AL/alc.h>
#include <AL/efx.h>

#include <set>

#include "engine/audio/AudioFilters.h"
#include "engine/audio/Mixer.h"
#include "engine/audio/Sound.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"

namespace merivo {

namespace {

/// How a sound is mixed.
struct Treatment {
    float gain = 1, pitch = 1;
    float low = 1, high = 1; ///< what is left of deep and of high tones
    float distortion = 0;
    Vector3 direction; ///< from the listener

    bool operator==(const Treatment&) const = default;
};

PerRun<std::vector<Ref<AudioSource>>> sources;

/// The library's filters weigh the tones beyond a fixed frequency. This is what a filter with another cutoff leaves of
/// them there.
float Passed(float frequency, float cutoff) { return 1 / std::sqrt(1 + frequency * frequency / (cutoff * cutoff)); }

/// Sources copy what it says when it is given to them.
unsigned FilterFor(float gain, float low, float high) {
    static unsigned filter = 0;
    if (!alIsFilter(filter) || !filter) {
        alGenFilters(1, &filter);
        alFilteri(filter, AL_FILTER_TYPE, AL_FILTER_BANDPASS);
    }
    if (gain == 1 && low == 1 && high == 1) return AL_FILTER_NULL;
    alFilterf(filter, AL_BANDPASS_GAIN, gain);
    alFilterf(filter, AL_BANDPASS_GAINLF, low);
    alFilterf(filter, AL_BANDPASS_GAINHF, high);
    return filter;
}

}

struct AudioSource::Voice {
    unsigned name = 0; ///< the library's
    std::shared_ptr<Sound> sound;
    float volume = 1, pitch = 1; ///< of those that play once
    int priority = 0;
    std::optional<Treatment> treatment;
    unsigned effect = 0, slot = 0;
    bool isOn = false; ///< as far as its source knows

    static std::set<Voice*>& All() {
        static auto& all = *new std::set<Voice*>; // the last ones go after everything else
        return all;
    }
    Voice() { All().insert(this); }
    Voice(const Voice&) = delete;
    ~Voice() {
        All().erase(this);
        Lose();
    }

    void Lose() {
        if (name) alDeleteSources(1, &name);
        if (slot) alDeleteAuxiliaryEffectSlots(1, &slot);
        if (effect) alDeleteEffects(1, &effect);
        name = slot = effect = 0;
        sound = nullptr;
        treatment = {};
    }

    ALint State() const {
        ALint state = AL_STOPPED;
        if (name) alGetSourcei(name, AL_SOURCE_STATE, &state);
        return state;
    }

    void SetSound(std::shared_ptr<Sound> value) {
        if (sound == value) return;
        alSourceStop(name);
        alSourcei(name, AL_BUFFER, static_cast<ALint>(value->buffer));
        sound = std::move(value);
    }

    void Treat(const Treatment& how) {
        if (treatment == how) return;
        treatment = how;
        alSourcef(name, AL_GAIN, how.gain);
        alSourcef(name, AL_PITCH, how.pitch);
        alSource3f(name, AL_POSITION, how.direction.x, how.direction.y, -how.direction.z); // it is right-handed
        Distort(how.distortion);
        // What is distorted takes the way over the effect alone.
        alSource3i(name, AL_AUXILIARY_SEND_FILTER, static_cast<ALint>(how.distortion > 0 ? slot : 0), 0,
                   static_cast<ALint>(FilterFor(1, how.low, how.high)));
        alSourcei(name, AL_DIRECT_FILTER,
                  static_cast<ALint>(FilterFor(how.distortion > 0 && slot ? 0 : 1, how.low, how.high)));
    }

private:
    void Distort(float level) {
        if (level <= 0) return;
        if (!slot) {
            alGenAuxiliaryEffectSlots(1, &slot);
            alGenEffects(1, &effect);
            alEffecti(effect, AL_EFFECT_TYPE, AL_EFFECT_DISTORTION);
        }
        alEffectf(effect, AL_DISTORTION_EDGE, std::min(level, 1.0f));
        alEffectf(effect, AL_DISTORTION_GAIN, 0.5f); // about as loud as before
        alAuxiliaryEffectSloti(slot, AL_EFFECTSLOT_EFFECT, static_cast<ALint>(effect));
    }
};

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
        .Method("PlayOnce", &AudioSource::PlayOnce);
}

void AudioSource::Enabled() {
    sources->push_back(this);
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
    bool wasPlaying = IsClipPlaying();
    StopClip();
    if (wasPlaying) Play();
}

void AudioSource::SetLooping(bool value) {
    isLooping = value;
    if (main) alSourcei(main->name, AL_LOOPING, isLooping);
}

void AudioSource::Play() {
    if (!clip || !clip->Content() || !IsActiveAndEnabled()) return;
    if (!main || !main->name) main = MakeVoice();
    if (!main) return;
    main->SetSound(clip->Content());
    main->priority = priority;
    alSourcei(main->name, AL_LOOPING, isLooping);
    Mix(*main, volume, pitch);
    alSourcePlay(main->name);
    main->isOn = true;
}

void AudioSource::PlayOnce(const Ref<AudioClip>& sound) {
    if (!sound || !sound->Content() || !IsActiveAndEnabled()) return;
    auto voice = MakeVoice();
    if (!voice) return;
    voice->SetSound(sound->Content());
    voice->volume = volume;
    voice->pitch = pitch;
    Mix(*voice, volume, pitch);
    alSourcePlay(voice->name);
    others.push_back(std::move(voice));
}

void AudioSource::Pause() {
    if (main) {
        alSourcePause(main->name);
        main->isOn = false;
    }
    for (auto& voice : others) alSourcePause(voice->name);
}

void AudioSource::Resume() {
    if (main && main->State() == AL_PAUSED) {
        alSourcePlay(main->name);
        main->isOn = true;
    }
    for (auto& voice : others)
        if (voice->State() == AL_PAUSED) alSourcePlay(voice->name);
}

void AudioSource::Stop() {
    StopClip();
    others.clear();
}

void AudioSource::StopClip() {
    if (!main) return;
    alSourceStop(main->name);
    main->isOn = false;
}

bool AudioSource::IsClipPlaying() const { return main && main->State() == AL_PLAYING; }

bool AudioSource::IsPlaying() const {
    return IsClipPlaying() || std::ranges::any_of(others, [](auto& voice) { return voice->State() == AL_PLAYING; });
}

float AudioSource::Time() const {
    float seconds = 0;
    if (main) alGetSourcef(main->name, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void AudioSource::SetTime(float seconds) {
    if (main) alSourcef(main->name, AL_SEC_OFFSET, seconds);
}

float AudioSource::Loudness() const { return IsClipPlaying() ? main->sound->Loudness(Time()) : 0; }

std::shared_ptr<AudioSource::Voice> AudioSource::MakeVoice() const {
    auto voice = std::make_shared<Voice>();
    voice->priority = priority;
    Mixer::Prepare();
    alGetError();
    alGenSources(1, &voice->name);
    if (alGetError() != AL_NO_ERROR) {
        AudioSource* least = nullptr;
        for (auto& source : *sources)
            if ((source->main || !source->others.empty()) && (!least || source->priority > least->priority))
                least = source.Get();
        if (!least || least->priority < priority) return nullptr;
        least->main = nullptr;
        least->others.clear();
        alGenSources(1, &voice->name);
    }
    alSourcei(voice->name, AL_SOURCE_RELATIVE, true);
    alSourcef(voice->name, AL_ROLLOFF_FACTOR, 0);
    return voice;
}

void AudioSource::Mix(Voice& voice, float itsVolume, float itsPitch) const {
    Treatment how;
    how.gain = itsVolume;
    how.pitch = itsPitch;
    if (output.Get()) {
        how.gain *= output->Gain();
        how.pitch *= output->Pitch();
    }
    if (auto camera = spatialBlend > 0 ? Camera::Main() : nullptr) {
        Vector3 place = camera->Host().ToLocal(Host().Position()).value_or(Vector3());
        float nearness = std::max(0.0f, 1 - place.Length() / std::max(range, 0.01f));
        how.gain *= Lerp(1, nearness * nearness, spatialBlend);
        how.direction = Lerp({0, 0, 1}, place.Normalized(), spatialBlend);
    }
    auto filter = [this]<class T>(T*) {
        auto found = GetComponent<T>();
        return found && found->IsEnabled() ? found : nullptr;
    };
    if (auto highPass = filter(static_cast<HighPassFilter*>(nullptr))) how.low = Passed(highPass->cutoff, 250);
    if (auto lowPass = filter(static_cast<LowPassFilter*>(nullptr))) how.high = Passed(5000, lowPass->cutoff);
    if (auto distortion = filter(static_cast<DistortionFilter*>(nullptr))) how.distortion = distortion->level;
    how.gain = std::max(how.gain, 0.0f);
    how.pitch = std::max(how.pitch, 0.001f);
    voice.Treat(how);
}

void AudioSource::MixAll() {
    for (auto& source : *sources) {
        if (source->IsClipPlaying()) source->Mix(*source->main, source->volume, source->pitch);
        std::erase_if(source->others, [](auto& voice) { return voice->State() == AL_STOPPED; });
        for (auto& voice : source->others) source->Mix(*voice, voice->volume, voice->pitch);
    }
}

std::vector<Ref<AudioSource>> AudioSource::LoseAll() {
    std::vector<Ref<AudioSource>> looping;
    for (auto& source : *sources) {
        if (source->isLooping && source->main && source->main->isOn) looping.push_back(source);
        source->others.clear();
    }
    for (auto* voice : Voice::All()) voice->Lose();
    return looping;
}

void AudioSource::Free() {
    main = nullptr;
    others.clear();
}

}
