#pragma once

#include "engine/audio/AudioClip.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Plays one clip at a time. Switched off or on an inactive object it is silent.
class AudioSource : public Component {
    TYPE(AudioSource, Component)
    static void Describe(TypeBuilder<AudioSource>& type);

public:
    const Ref<AudioClip>& Clip() const { return clip; }
    /// A source that plays goes on with the new one.
    void SetClip(Ref<AudioClip> value);
    bool IsLooping() const { return isLooping; }
    void SetLooping(bool value);

    /// From the start, or from where it was paused.
    void Play();
    void Pause();
    void Stop();
    /// Neither paused nor at its end.
    bool IsPlaying() const;

    /// In seconds; 0 when it was stopped or has ended.
    float Time() const;
    void SetTime(float seconds);

protected:
    void Disabled() override { Stop(); }
    void Free() override;

private:
    Ref<AudioClip> clip;
    bool isLooping = false;
    std::shared_ptr<Sound> taken; ///< what the mixer reads
    unsigned source = 0;          ///< the mixer's name for it; made when it first plays
};

}
