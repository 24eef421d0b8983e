#pragma once

#include "engine/scene/Component.h"

// They change how the audio source beside them sounds, while they are switched on.

namespace merivo {

/// Takes the deep tones out: a telephone.
class HighPassFilter final : public Component {
    TYPE(HighPassFilter, Component)
    static void Describe(TypeBuilder<HighPassFilter>& type);

public:
    float cutoff = 5000; ///< in hertz
};

/// Takes the high tones out: a voice behind a door.
class LowPassFilter final : public Component {
    TYPE(LowPassFilter, Component)
    static void Describe(TypeBuilder<LowPassFilter>& type);

public:
    float cutoff = 5000;
};

class DistortionFilter final : public Component {
    TYPE(DistortionFilter, Component)
    static void Describe(TypeBuilder<DistortionFilter>& type);

public:
    float level = 0.5f; ///< from 0 to 1
};

}
