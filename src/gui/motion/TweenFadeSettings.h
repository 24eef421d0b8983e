#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// How a panel fades while it comes and goes, in shares of the time that its transition takes.
struct TweenFadeSettings {
    bool useTransitionFade = false;
    /// Without it panels leave as they come.
    bool separateDelayFactors = false;
    float fadeDurationScaleFactorIn = 1, fadeDelayFactorIn = 0;
    float fadeDurationScaleFactorOut = 1, fadeDelayFactorOut = 0;

    struct Timing {
        float duration, delay;
        float Total() const { return duration + delay; }
    };
    Timing ForShow(float seconds) const { return {seconds * fadeDurationScaleFactorIn, seconds * fadeDelayFactorIn}; }
    Timing ForHide(float seconds) const {
        if (!separateDelayFactors) return ForShow(seconds);
        return {seconds * fadeDurationScaleFactorOut, seconds * fadeDelayFactorOut};
    }

    static void Describe(TypeBuilder<TweenFadeSettings>& type);
};

}
