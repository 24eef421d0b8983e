#pragma once

#include "binding/Command.h"

namespace merivo {

class AudioClip;

/// Speaks the question of a panel when it comes, and again whenever the learner likes. Stands beside the panel.
class QuestionVoice final : public ObservableComponent {
    TYPE(QuestionVoice, ObservableComponent)
    static void Describe(TypeBuilder<QuestionVoice>& type);

public:
    /// Silent for questions without a sound.
    void Begin(const std::string& audioResourceId);
    void End() { Begin({}); }

    void Speak();
    void Stop();

protected:
    void OnDestroyed() override { Stop(); }

private:
    const Ref<ButtonCommand>& SpeakCommand();
    const Ref<ButtonCommand>& StopCommand();

    bool CanSpeak() const { return clip && !isSpeaking; }

    BoolObservable isSpeaking{false, DependentProperties{"CanSpeak"}};
    std::string wanted;
    Ref<AudioClip> clip;
    Ref<ButtonCommand> speak, stop;
    int number = 0; ///< of the times that it has begun or ended to speak
};

}
