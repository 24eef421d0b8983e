#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class AudioSource;

/// Tells how loud somebody speaks, so that the mouth can follow.
class VoiceLevel final : public Component {
    TYPE(VoiceLevel, Component)
    static void Describe(TypeBuilder<VoiceLevel>& type);

public:
    /// Of what the first audio source at or below the object plays at this moment, from 0 to 1; 0 while it is silent.
    float Loudness() const;

private:
    mutable Ref<AudioSource> voice;
};

}
