#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/audio/AudioMixer.h"
#include "engine/scene/Component.h"

namespace merivo {

class Voice;

/// Plays one clip at a time, and short ones over it. Switched off or on an inactive object it is silent.
class AudioSource : public Component {
    TYPE(AudioSource, Component)
    static void Describe(TypeBuilder<AudioSource>& type);

public:
    const Ref<AudioClip>& Clip() const { return clip; }
    /// A source that plays goes on with the new one.
    void SetClip(Ref<AudioClip> value);
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool value);
    float Volume() const { return volume; }
    void SetVolume(float value) { volume = value; }
    void SetPlaysAtStart(bool value) { playsAtStart = value; }
    /// A factor: 2 plays twice as fast.
    float Pitch() const { return pitch; }
    void SetPitch(float value) { pitch = value; }

    /// From the start, or from where it was paused.
    void Play();
    void Pause();
    /// Plays on after a pause, and does nothing otherwise.
    void Resume();
    void Stop();
    /// Over what it plays, with the volume and pitch of this moment.
    void PlayOnce(const Ref<AudioClip>& sound);
    /// Neither paused nor at its end. Sounds that are played once count as well.
    bool IsPlaying() const;

    /// In seconds; 0 when it was stopped or has ended.
    float Time() const;
    void SetTime(float seconds);

    /// None plays as it is.
    const Ref<AudioMixerGroup>& Output() const { return output; }
    void SetOutput(const Ref<AudioMixerGroup>& value) { output = value; }
    /// 0 is the most important. When more play than can be mixed, the least important one ends.
    int Priority() const { return priority; }
    void SetPriority(int value) { priority = value; }
    /// 0 is heard alike everywhere, 1 comes from the place of the object.
    void SetSpatialBlend(float value) { spatialBlend = value; }

    /// How loud the clip is at this moment, from 0 to 1, whatever the volume.
    float Loudness() const;

protected:
    void Enabled() override;
    void Disabled() override;
    void Free() override;

private:
    friend class Mixer;
    /// A sound that plays once has the volume and pitch of its start.
    struct Once {
        std::shared_ptr<Voice> voice;
        float volume, pitch;
    };

    void StopClip();
    bool IsClipPlaying() const;
    std::shared_ptr<Voice> MakeVoice(const AudioClip& of) const;
    void Mix(Voice& voice, float itsVolume, float itsPitch) const;
    /// Everything that has changed since the last frame becomes heard.
    static void MixAll();

    Ref<AudioClip> clip;
    Ref<AudioMixerGroup> output;
    Ref<AudioMixer> mixer;
    std::string group;
    bool isLooping = false, playsAtStart = false;
    float volume = 1, pitch = 1, spatialBlend = 0;
    float range = 15; ///< as far as it is heard
    int priority = 128;
    std::shared_ptr<Voice> main;
    std::vector<Once> others;
};

}
