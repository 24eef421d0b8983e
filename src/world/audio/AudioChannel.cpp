/*
 * Controls one group of an audio mixer as a channel: its volume through a mixer parameter, and its
 * playback through the active sources that put out to the group. TryCreate checks that both group
 * and parameter exist before it makes a channel.
 */
#include "world/audio/AudioChannel.h"

#include "engine/audio/AudioSource.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"

namespace merivo {

// The level in decibels that stands for a volume of 0.
static constexpr float Silence = -80;

float AudioMixerGroupChannel::LinearInterpolatedVolumeToDecibelAttenuation(float volume) {
    // The logarithm of 0 is no finite number, hence the floor. A volume of 0.1 becomes -20 dB, and
    // 1 becomes 0 dB.
    return volume > 0 ? 20 * std::log10(volume) : Silence;
}

float AudioMixerGroupChannel::DecibelAttenuationToLinearInterpolatedVolume(float decibels) {
    // Without this case, silence would come back as 0.0001 instead of 0.
    return Approximately(decibels, Silence) ? 0 : std::pow(10.0f, decibels / 20);
}

Ref<AudioMixerGroupChannel> AudioMixerGroupChannel::TryCreate(const Ref<AudioMixer>& mixer,
                                                              const std::string& channelName) {
    auto groups = mixer->FindGroups(channelName);
    if (groups.empty()) {
        Console::Error("Mixer " + mixer->Name() + " has no AudioMixerGroup with the name '" + channelName + "'", mixer);
        return {};
    }
    if (groups.size() > 1)
        Console::Warning("Multiple AudioMixerGroups matched to the name '" + channelName +
                             "'. Using AudioMixerGroup '" + groups.front()->Name() + "'",
                         mixer);
    // The name is put together the same way in Volume and SetVolume: "Music" needs "MusicVolume".
    if (!mixer->Get(channelName + "Volume")) {
        Console::Error("Mixer " + mixer->Name() + " has no parameter '" + channelName + "Volume'", mixer);
        return {};
    }
    return New<AudioMixerGroupChannel>(channelName, mixer, groups.front());
}

float AudioMixerGroupChannel::Volume() const {
    return DecibelAttenuationToLinearInterpolatedVolume(audioMixer->Get(channelName + "Volume").value_or(Silence));
}

void AudioMixerGroupChannel::SetVolume(float value) {
    audioMixer->Set(channelName + "Volume", LinearInterpolatedVolumeToDecibelAttenuation(value));
}

static void ForAllIn(const Ref<AudioMixerGroup>& group, void (AudioSource::*action)()) {
    // Compares the output itself, so a source in a subgroup isn't reached.
    for (auto& source : Scenes::FindAllActive<AudioSource>())
        if (source->Output() == group) (source.Get()->*action)();
}

void AudioMixerGroupChannel::Pause() { ForAllIn(audioMixerGroup, &AudioSource::Pause); }
void AudioMixerGroupChannel::Resume() { ForAllIn(audioMixerGroup, &AudioSource::Resume); }
void AudioMixerGroupChannel::Stop() { ForAllIn(audioMixerGroup, &AudioSource::Stop); }

}
