/*
 * Plays sounds through a fixed set of sources made at awakening, where the index of a source is
 * the value of its channel and those from SoundFX on form a shared pool. Effects take an idle
 * source of that pool, while music, ambience and narrator are set on the source of their own
 * channel. Fades of a single sound are tweens on its source, which a new use of the source kills
 * first. Mixer levels fade separately, through parameters whose names are built from the channel.
 */
#include "world/audio/AudioManager.h"

#include "engine/audio/AudioFilters.h"
#include "engine/audio/AudioSource.h"
#include "engine/audio/Mixer.h"
#include "engine/math/Random.h"
#include "engine/time/Clock.h"
#include "engine/time/Tween.h"
#include "foundation/execution/Execute.h"
#include "foundation/execution/PromiseAdapters.h"
#include "foundation/extensions/DecoratedString.h"
#include "foundation/extensions/NamedColors.h"
#include "services/content/ResourceExceptions.h"
#include "services/content/VersionedResources.h"
#include "world/audio/AudioClipCatalog.h"

namespace merivo {

// GetAvailableSource starts at this index, so an effect can't take a source that comes before it.
static constexpr int FirstOfPool = static_cast<int>(AudioChannel::SoundFX);

// The text of a channel serves to find its mixer group and, with "Volume" appended, its mixer
// parameter, so the mixer has to use the same names.
static std::string NameOf(AudioChannel channel) { return Value(channel).ToText(); }

void AudioManager::Describe(TypeBuilder<AudioManager>& type) {
    type.Field("audioMixer", &AudioManager::audioMixer)
        .Field("numberOfSources", &AudioManager::numberOfSources)
        .Field("pitchDialogueAudioToMatchTimescale", &AudioManager::pitchDialogueAudioToMatchTimescale)
        .Refers(&AudioManager::sources);
}

void AudioManager::OnAwake() {
    auto parent = SceneObject::Create("AudioSources");
    for (int i = 0; i < numberOfSources; i++) {
        auto object = SceneObject::Create("AudioSource" + std::to_string(i));
        auto source = object->AddComponent<AudioSource>();
        // Indices up to the first of the pool look for the group of their own channel. The rest of
        // the pool, and a channel whose group is missing, go to SoundFX.
        auto group = i <= FirstOfPool ? TryFindMixerGroup(static_cast<AudioChannel>(i)) : nullptr;
        if (!group) group = TryFindMixerGroup(AudioChannel::SoundFX);
        if (group) source->SetOutput(group);
        else Console::Warning("AudioSource " + std::to_string(i) + " could not be assigned to a mixer group!", this);
        // The filters start switched off, so they leave the sound as it is until something enables
        // them.
        object->AddComponent<HighPassFilter>()->SetEnabled(false);
        object->AddComponent<LowPassFilter>()->SetEnabled(false);
        object->AddComponent<DistortionFilter>()->SetEnabled(false);
        object->SetParent(parent.Get());
        sources.push_back(source);
    }
    parent->SetParent(&Host());
    if (!sources.empty()) sources.front()->SetPriority(0);
}

void AudioManager::Update() {
    // Written every frame, so a changed time scale is followed without anybody having to announce
    // it.
    if (pitchDialogueAudioToMatchTimescale && audioMixer) audioMixer->Set("DialoguePitch", Clock::TimeScale());
}

// Sources

Ref<AudioMixerGroup> AudioManager::TryFindMixerGroup(AudioChannel channel) const {
    if (!audioMixer) return {};
    auto groups = audioMixer->FindGroups(NameOf(channel));
    return groups.empty() ? nullptr : groups.front();
}

void AudioManager::AssignMixerGroup(const Ref<AudioSource>& source, AudioChannel channel) {
    if (auto group = TryFindMixerGroup(channel); group && source) source->SetOutput(group);
}

Ref<AudioSource> AudioManager::GetChannel(AudioChannel channel) const {
    auto index = static_cast<size_t>(channel);
    // With fewer sources than channels the missing ones give null, which the callers here take as
    // nothing to play. A negative value becomes a huge index and gives null as well.
    return index < sources.size() ? sources[index] : nullptr;
}

Ref<AudioSource> AudioManager::GetAvailableSource() const {
    for (size_t i = FirstOfPool; i < sources.size(); i++)
        if (!sources[i]->IsPlaying()) return sources[i];
    Console::Error("Could not find any available sources, looks like you have used up all " +
                       std::to_string(numberOfSources) + "sources.",
                   &SharedPart());
    return {};
}

// Effects

Ref<AudioSource> AudioManager::Play(const Ref<AudioClip>& clip, const PlaySettings& how, Action<> onComplete) {
    constexpr float cooldown = 0.25f;
    if (!clip) {
        Console::Warning("AudioClip is null", this);
        return {};
    }
    if (sources.empty()) {
        Console::Warning("Audio sources is null", this);
        return {};
    }
    // A clip that already sounds can block a new start: in exclusive mode for as long as it plays,
    // otherwise during its first 0.25 seconds. A second request at 0.1 seconds is dropped, one at
    // 0.3 seconds sounds on top of the first. Overriding the cooldown doesn't lift exclusive mode.
    // The channel sources are searched too, so music that plays blocks the same clip as an effect.
    for (auto& source : sources)
        if (source->Clip() == clip && source->IsPlaying() &&
            (how.exclusiveMode || (source->Time() < cooldown && !how.overrideCooldown)))
            return {};
    auto source = GetAvailableSource();
    if (!source) {
        Console::Warning("No free audio sources available to play the sound", this);
        return {};
    }
    // Whoever got this source from an earlier call may have left a tween on it, which would go on
    // changing the volume of the new sound.
    Tweens::Kill(source);
    source->SetLooping(how.loop);
    source->SetClip(clip);
    source->SetVolume(how.volume);
    source->Play();
    // The time counts from the start of the clip and takes no notice of looping, so a looped sound
    // reports its end after the first round.
    if (onComplete) Execute::Delayed(clip->Length(), std::move(onComplete));
    return source;
}

Promise<Ref<AudioSource>> AudioManager::PlayPromise(const Ref<AudioClip>& clip, float volume, bool loop) {
    // Exclusive mode makes the promise fail when the clip plays already, however far it has come.
    if (auto source = Play(clip, {.volume = volume, .loop = loop, .exclusiveMode = true}))
        return Promise<Ref<AudioSource>>::Resolved(source);
    return Promise<Ref<AudioSource>>::Rejected(CancelledException("The sound was not played."));
}

Ref<AudioSource> AudioManager::PlayClipByName(const std::string& clipName, bool looped) {
    // The entry converts to its clip here. One without a clip passes null, which Play answers with
    // a warning and no source.
    if (auto* entry = AudioClipCatalog::GetLocalClip(clipName))
        return Play(*entry, {.volume = entry->Volume(), .loop = looped});
    Console::Warning("Clip not found: " + clipName, this);
    return {};
}

Promise<Ref<AudioSource>> AudioManager::PlayVersionedSoundPromise(const std::string& clipName) {
    // A refusal by Play, for the cooldown or for want of a free source, still fulfils the promise,
    // with null; only a missing clip throws here.
    auto play = [this](const Ref<AudioClip>& clip) {
        if (!clip) throw CancelledException("The versioned sound could not be located");
        return Play(clip);
    };
    // Just a missing resource leads to the catalogue, and other failures pass on to the caller.
    // Catch stands before Then, so that a clip from the catalogue is played by the same function
    // as a downloaded one.
    return VersionedAudioClip::Get(clipName)
        .Catch<MissingResourceException>([clipName](const MissingResourceException&) {
            auto* entry = AudioClipCatalog::GetLocalClip(clipName);
            if (!entry || !entry->Clip()) throw MissingResourceException("AudioClip " + clipName + " was not found");
            return entry->Clip();
        })
        .Then(this, play);
}

void AudioManager::PlayForSeconds(const Ref<AudioClip>& clip, float seconds, float volume, bool randomStartPosition) {
    if (!clip) return Console::Warning("AudioClip is null", this);
    // The source is taken directly, without the checks in Play, so the same clip can sound several
    // times at once.
    auto source = GetAvailableSource();
    if (!source) return;
    Tweens::Kill(source);
    // Looping fills a time longer than the clip: a clip of 2 seconds asked for 5 runs two and a
    // half rounds.
    source->SetLooping(true);
    source->SetClip(clip);
    source->SetVolume(volume);
    source->Play();
    if (randomStartPosition) source->SetTime(Random::Range(0.0f, clip->Length()));
    Execute::Delayed(seconds, Bind(source.Get(),
                                   [source = source.Get(), clip] {
                                       if (source->Clip() == clip) source->Stop(); // else it plays something newer
                                   }))
        ->MakeStatic(); // the sources outlive the scene of the moment
}

void AudioManager::Stop(const Ref<AudioClip>& clip) {
    for (auto& source : sources)
        if (source->Clip() == clip && source->IsPlaying()) source->Stop();
}

// Music, ambience, narrator

void AudioManager::PlayLooped(AudioChannel channel, const AudioClipEntry& entry, float fadeInTime) {
    auto source = GetChannel(channel);
    if (!source) return;
    // The end of an earlier fade would silence it.
    Tweens::Kill(source);
    source->SetVolume(fadeInTime > 0 ? 0 : entry.Volume()); // before the clip, which takes the place of one that plays
    source->SetClip(entry.Clip());
    source->SetLooping(true);
    source->Play();
    // The fade ends at the volume of the entry and not at 1, so a sound listed with 0.4 rises from
    // 0 to 0.4.
    if (fadeInTime > 0) Tweens::To(source, &AudioSource::Volume, &AudioSource::SetVolume, entry.Volume(), fadeInTime);
}

void AudioManager::FadeOut(AudioChannel channel, float time, void (AudioSource::*isOver)()) {
    auto source = GetChannel(channel);
    if (!source) return;
    Tweens::Kill(source);
    // Without a fade the volume stays as it was. After one it is left at 0, so whatever starts
    // this source next has to set the volume again, as PlayLooped and PlayNarrator do.
    if (time <= 0) return (source.Get()->*isOver)();
    Tweens::To(source, &AudioSource::Volume, &AudioSource::SetVolume, 0, time)
        ->OnComplete([source = source.Get(), isOver] { (source->*isOver)(); });
}

void AudioManager::PlayMusic(const std::string& clipName, float fadeInTime) {
    if (auto* entry = AudioClipCatalog::GetLocalClip(clipName)) PlayLooped(AudioChannel::Music, *entry, fadeInTime);
    else Console::Error("Clip not found: " + clipName, this);
}

void AudioManager::StopMusic(float fadeOutTime) { FadeOut(AudioChannel::Music, fadeOutTime, &AudioSource::Pause); }

void AudioManager::PlayAmbience(const std::string& clipName, float fadeInTime) {
    // An unknown name is passed over without a message, and the ambience that plays goes on.
    if (auto* entry = AudioClipCatalog::GetLocalClip(clipName)) PlayLooped(AudioChannel::Ambience, *entry, fadeInTime);
}

void AudioManager::StopAmbience(float fadeOutTime) {
    FadeOut(AudioChannel::Ambience, fadeOutTime, &AudioSource::Pause);
}

static bool IsPlaying(const Ref<AudioSource>& source) { return source && source->IsPlaying(); }

bool AudioManager::IsPlayingMusic() const { return IsPlaying(GetChannel(AudioChannel::Music)); }
bool AudioManager::IsPlayingAmbiance() const { return IsPlaying(GetChannel(AudioChannel::Ambience)); }

Promise<bool> AudioManager::PlayNarrator(const std::string& clipName) {
    // Set before the request, so IsPlayingNarrator is already true while nothing can be heard yet.
    // Finally lowers it after success and failure alike, so a failed download doesn't leave the
    // narrator marked as speaking.
    isWaitingForNarratorClip = true;
    return AudioClipCatalog::GetClip(clipName)
        .Finally(this, [this] { isWaitingForNarratorClip = false; })
        .Then(this, [this](const Ref<AudioClip>& clip) {
            auto source = GetDialogNarratorSource();
            // A missing narrator source gives false rather than a rejected promise.
            if (!source) return false;
            Tweens::Kill(source);
            // A faded StopNarrator leaves the source at volume 0, which would make this clip
            // silent.
            source->SetVolume(1);
            source->SetClip(clip);
            source->Play();
            return true;
        });
}

void AudioManager::StopNarrator(float time) { FadeOut(AudioChannel::Narrator, time, &AudioSource::Stop); }

bool AudioManager::IsPlayingNarrator() const {
    return isWaitingForNarratorClip || IsPlaying(GetDialogNarratorSource());
}

// All channels

void AudioManager::StopAllChannels() {
    for (auto& source : sources) {
        if (!source->IsPlaying()) continue;
        source->Stop();
        // Without its clip the source no longer matches the one that a pending PlayForSeconds
        // timer compares, so the timer leaves it alone.
        source->SetClip(nullptr);
    }
}

void AudioManager::PauseAllChannels() { merivo::Mixer::SetPaused(true); }
void AudioManager::UnPauseAllChannels() { merivo::Mixer::SetPaused(false); }

// Volumes

Promise<> AudioManager::FadeParameter(const std::string& name, float volume, float time) {
    auto present = audioMixer ? audioMixer->Get(name) : std::nullopt;
    // No mixer, or a parameter that it doesn't know, counts as done at once, so whoever waits for
    // the fade still goes on.
    if (!present) return Promise<>::Resolved();
    // The fade runs between two values in decibels: the one read above, and the target converted
    // from the range 0 to 1. It belongs to the manager and not to a source, so killing the tweens
    // of a source doesn't end it.
    return AsPromise(Tweens::To<float>(
        this, [start = *present] { return start; },
        [mixer = audioMixer, name](float value) { mixer->Set(name, value); },
        AudioMixerGroupChannel::LinearInterpolatedVolumeToDecibelAttenuation(volume), time));
}

Promise<> AudioManager::SetVolumeForChannel(AudioChannel channel, float volume, float time) {
    return FadeParameter(NameOf(channel) + "Volume", volume, time);
}

Promise<> AudioManager::SetMasterVolume(float volume, float time) {
    return FadeParameter("MasterVolume", volume, time);
}

void AudioManager::SetMusicVolume(float value) {
    // The value goes to the mixer unconverted and at once. Here 0 means no attenuation, while in
    // SetVolumeForChannel it means silence.
    if (audioMixer) audioMixer->Set("MusicVolume", value);
}

void AudioManager::Mute(bool& flag, bool value, AudioChannel channel, const char* shownName) {
    flag = value;
    if (value)
        Console::Log(
            StringFormattingExtensions::C(std::string("Muting Mixer-channel: ") + shownName, C::Cyan, true).B(), this);
    // The flag has changed already, while the sound follows over one second. Unmuting goes to the
    // full volume of 1, whatever level the channel had before it was muted.
    SetVolumeForChannel(channel, value ? 0.0f : 1.0f, 1);
}

void AudioManager::SetMuteSoundFx(bool value) { Mute(muteSoundFx, value, AudioChannel::SoundFX, "SoundFX"); }
void AudioManager::SetMuteDialog(bool value) { Mute(muteDialog, value, AudioChannel::Dialogue, "Voice/Dialog"); }
void AudioManager::SetMuteMusic(bool value) { Mute(muteMusic, value, AudioChannel::Music, "Music"); }
void AudioManager::SetMuteAmbience(bool value) { Mute(muteAmbience, value, AudioChannel::Ambience, "Ambience"); }

}
