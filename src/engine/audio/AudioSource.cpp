#include "engine/audio/AudioSource.h"

#include <AL/al.h>

#include "engine/audio/Sound.h"

namespace merivo {

void AudioSource::Describe(TypeBuilder<AudioSource>& type) {
    type.Field("clip", &AudioSource::clip)
        .Field("loop", &AudioSource::isLooping)
        .Method("Play", &AudioSource::Play)
        .Method("Pause", &AudioSource::Pause)
        .Method("Stop", &AudioSource::Stop);
}

void AudioSource::SetClip(Ref<AudioClip> value) {
    if (clip == value) return;
    clip = std::move(value);
    bool wasPlaying = IsPlaying();
    Stop();
    if (wasPlaying) Play();
}

void AudioSource::SetLooping(bool value) {
    isLooping = value;
    if (source) alSourcei(source, AL_LOOPING, isLooping);
}

void AudioSource::Play() {
    if (!clip || !clip->Content() || !IsActiveAndEnabled()) return;
    if (!source) alGenSources(1, &source);
    if (taken != clip->Content()) {
        alSourceStop(source);
        alSourcei(source, AL_BUFFER, static_cast<ALint>(clip->Content()->buffer));
        taken = clip->Content();
    }
    alSourcei(source, AL_LOOPING, isLooping);
    alSourcePlay(source);
}

void AudioSource::Pause() {
    if (source) alSourcePause(source);
}

void AudioSource::Stop() {
    if (source) alSourceStop(source);
}

bool AudioSource::IsPlaying() const {
    ALint state = AL_STOPPED;
    if (source) alGetSourcei(source, AL_SOURCE_STATE, &state);
    return state == AL_PLAYING;
}

float AudioSource::Time() const {
    float seconds = 0;
    if (source) alGetSourcef(source, AL_SEC_OFFSET, &seconds);
    return seconds;
}

void AudioSource::SetTime(float seconds) {
    if (source) alSourcef(source, AL_SEC_OFFSET, seconds);
}

void AudioSource::Free() {
    if (source) alDeleteSources(1, &source);
    source = 0;
    taken = nullptr;
}

}
