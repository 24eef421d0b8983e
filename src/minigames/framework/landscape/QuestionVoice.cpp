/*
 * Plays the sound of a question and offers commands to start and stop it. Begin drops the old clip
 * and requests the new one, whose arrival leads to Speak. From then on isSpeaking follows the
 * playback and, together with the clip, decides whether CanSpeak holds. The counter ties the end
 * of a playback to the start that it belongs to.
 */
#include "minigames/framework/landscape/QuestionVoice.h"

#include "engine/audio/AudioClip.h"
#include "services/content/VersionedResources.h"
#include "world/audio/AudioManager.h"

namespace merivo {

void QuestionVoice::Describe(TypeBuilder<QuestionVoice>& type) {
    type.Property("CanSpeak", &QuestionVoice::CanSpeak)
        .Property("IsSpeaking", &QuestionVoice::isSpeaking)
        .Property("SpeakCommand", &QuestionVoice::SpeakCommand)
        .Property("StopCommand", &QuestionVoice::StopCommand)
        .Refers(&QuestionVoice::clip)
        .Refers(&QuestionVoice::speak)
        .Refers(&QuestionVoice::stop);
}

void QuestionVoice::Begin(const std::string& audioResourceId) {
    // Has to come before the clip is cleared, since Stop hands that clip to the AudioManager.
    Stop();
    clip = {};
    wanted = audioResourceId;
    NotifyPropertyChanged("CanSpeak");
    if (wanted.empty()) return;
    auto begin = [this, audioResourceId](const Ref<AudioClip>& loaded) {
        if (wanted != audioResourceId) return; // the learner was faster
        clip = loaded;
        Speak();
    };
    VersionedAudioClip::Get(wanted).Then(this, begin, [](const std::exception_ptr&) {}); // its request was reported
}

const Ref<ButtonCommand>& QuestionVoice::SpeakCommand() {
    return ButtonCommand::Once(speak, Bind<&QuestionVoice::Speak>(this));
}

const Ref<ButtonCommand>& QuestionVoice::StopCommand() {
    return ButtonCommand::Once(stop, Bind<&QuestionVoice::Stop>(this));
}

void QuestionVoice::Speak() {
    if (!clip || !AudioManager::Exists()) return;
    // Every start takes a new number, and Stop takes one too. The end of an earlier playback holds
    // an older number, so it can't switch off isSpeaking for the present one.
    auto end = [this, now = ++number] {
        if (now == number) isSpeaking.Set(this, false, "IsSpeaking");
    };
    AudioManager::Instance()->Play(clip, 1, false, false, false, Bind(this, end));
    isSpeaking.Set(this, true, "IsSpeaking");
}

void QuestionVoice::Stop() {
    number++;
    if (isSpeaking && AudioManager::Exists()) AudioManager::Instance()->Stop(clip);
    isSpeaking.Set(this, false, "IsSpeaking");
}

}
