#pragma once

#include "binding/scene/Highlander.h"
#include "engine/promises/Promise.h"
#include "world/audio/AudioChannel.h"

namespace merivo {

class AudioClip;
class AudioSource;

struct PlaySettings {
    float volume = 1;
    bool loop = false, exclusiveMode = false, overrideCooldown = false;
};

/// Plays all sounds that come from no place in the scene: effects, music, ambience and a narrator.
class AudioManager final : public Highlander<AudioManager> {
    TYPE(AudioManager, Highlander<AudioManager>)
    static void Describe(TypeBuilder<AudioManager>& type);

public:
    // Effects. Each answers the source that plays, or none.
    /// The same sound isn't begun again while it is still fresh, unless `overrideCooldown` allows it, and in exclusive
    /// mode not while it plays at all. `onComplete` comes after the length of the clip, also when it was stopped
    /// before.
    Ref<AudioSource> Play(const Ref<AudioClip>& clip, const PlaySettings& how = {}, Action<> onComplete = {});
    /// Rejected when it isn't played.
    Promise<Ref<AudioSource>> PlayPromise(const Ref<AudioClip>& clip, float volume, bool loop);
    Ref<AudioSource> PlayClipByName(const std::string& clipName, bool looped = false);
    /// A downloaded sound, or one of the catalogue.
    Promise<Ref<AudioSource>> PlayVersionedSoundPromise(const std::string& clipName);
    /// Over and over until the time is up.
    void PlayForSeconds(const Ref<AudioClip>& clip, float seconds, float volume, bool randomStartPosition);
    /// Wherever it plays.
    void Stop(const Ref<AudioClip>& clip);

    // Looped sounds of the catalogue. They are paused rather than stopped.
    void PlayMusic(const std::string& clipName, float fadeInTime = 0);
    void StopMusic(float fadeOutTime = 0);
    bool IsPlayingMusic() const;
    void PlayAmbience(const std::string& clipName, float fadeInTime = 0);
    void StopAmbience(float fadeOutTime = 0);
    bool IsPlayingAmbiance() const;

    /// True once it begins to speak.
    Promise<bool> PlayNarrator(const std::string& clipName);
    void StopNarrator(float time = 0);
    /// Also while the clip is still fetched.
    bool IsPlayingNarrator() const;
    Ref<AudioSource> GetDialogNarratorSource() const { return GetChannel(AudioChannel::Narrator); }

    void StopAllChannels();
    // Everything that sounds, in all scenes.
    void PauseAllChannels();
    void UnPauseAllChannels();

    Ref<AudioSource> GetChannel(AudioChannel channel) const;
    /// One for an effect; none when all of them play.
    Ref<AudioSource> GetAvailableSource() const;

    // Volumes go from 0 to 1.
    Promise<> SetVolumeForChannel(AudioChannel channel, float volume, float time);
    Promise<> SetMasterVolume(float volume, float time);
    /// In decibels.
    void SetMusicVolume(float value);

    bool MuteSoundFx() const { return muteSoundFx; }
    void SetMuteSoundFx(bool value);
    bool MuteDialog() const { return muteDialog; }
    void SetMuteDialog(bool value);
    bool MuteMusic() const { return muteMusic; }
    void SetMuteMusic(bool value);
    bool MuteAmbience() const { return muteAmbience; }
    void SetMuteAmbience(bool value);

    const Ref<AudioMixer>& Mixer() const { return audioMixer; }
    // For sources of others, such as the voice of a character.
    void SetToDialogMixerOutput(const Ref<AudioSource>& source) { AssignMixerGroup(source, AudioChannel::Dialogue); }
    void SetToSoundFXMixerOutput(const Ref<AudioSource>& source) { AssignMixerGroup(source, AudioChannel::SoundFX); }
    /// None when there is no mixer or no such group.
    Ref<AudioMixerGroup> TryFindMixerGroup(AudioChannel channel) const;

protected:
    void OnAwake() override;
    void Update() override;

private:
    void AssignMixerGroup(const Ref<AudioSource>& source, AudioChannel channel);
    Promise<> FadeParameter(const std::string& name, float volume, float time);
    void Mute(bool& flag, bool value, AudioChannel channel, const char* shownName);
    void PlayLooped(AudioChannel channel, const class AudioClipEntry& entry, float fadeInTime);
    /// `isOver` comes at the end of the fade, or at once without one.
    void FadeOut(AudioChannel channel, float time, void (AudioSource::*isOver)());

    Ref<AudioMixer> audioMixer;
    int numberOfSources = 15;
    bool pitchDialogueAudioToMatchTimescale = false;

    std::vector<Ref<AudioSource>> sources; ///< one for each channel first; from that of SoundFX on they play effects
    bool isWaitingForNarratorClip = false;
    bool muteSoundFx = false, muteDialog = false, muteMusic = false, muteAmbience = false;
};

}
