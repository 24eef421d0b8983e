#pragma once

#include "engine/audio/AudioMixer.h"

namespace merivo {

/// What the learner can turn down apart from the rest. The names are those of groups of the mixer.
enum class AudioChannel { Dialogue, Narrator, Ambience, Music, SoundFX };

class IAudioChannel {
    INTERFACE(IAudioChannel)
    virtual const std::string& Name() const = 0;
    virtual float Volume() const = 0;
    virtual void SetVolume(float value) = 0;
    // Everything that plays in it, in all loaded scenes.
    virtual void Pause() = 0;
    virtual void Resume() = 0;
    virtual void Stop() = 0;
};

/// A channel that is a group of a mixer.
class AudioMixerGroupChannel final : public Shared, public IAudioChannel {
    TYPE(AudioMixerGroupChannel, Shared)
public:
    /// None when the mixer lacks the group or its volume; that is logged.
    static Ref<AudioMixerGroupChannel> TryCreate(const Ref<AudioMixer>& mixer, const std::string& channelName);
    // Volumes from 0 to 1 as people set them, and as mixers have them.
    static float LinearInterpolatedVolumeToDecibelAttenuation(float volume);
    static float DecibelAttenuationToLinearInterpolatedVolume(float decibels);

    AudioMixerGroupChannel(std::string name, Ref<AudioMixer> mixer, Ref<AudioMixerGroup> group)
        : channelName(std::move(name)), audioMixer(std::move(mixer)), audioMixerGroup(std::move(group)) {}

    const std::string& Name() const override { return channelName; }
    float Volume() const override;
    void SetVolume(float value) override;
    void Pause() override;
    void Resume() override;
    void Stop() override;

private:
    std::string channelName;
    Ref<AudioMixer> audioMixer;
    Ref<AudioMixerGroup> audioMixerGroup;
};

}
