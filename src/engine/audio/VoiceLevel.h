#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class AudioSource;

/// Tells how loud the audio source of its object speaks, for lips that follow.
class VoiceLevel final : public Component {
    TYPE(VoiceLevel, Component)
    static void Describe(TypeBuilder<VoiceLevel>& type);

public:
    /// At this moment: from 0, for silence, a pause and the end, to 1 for the loudest of a voice.
    float Loudness() const;

private:
    mutable Ref<AudioSource> source;
};

}
