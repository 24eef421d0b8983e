/*
 * Registers the switches and factors of a fade under the names of their members. With a duration
 * factor of 0.5 and a delay factor of 0.25, a transition of 2 seconds fades for 1 second after
 * waiting 0.5.
 */
#include "gui/motion/TweenFadeSettings.h"

namespace merivo {

void TweenFadeSettings::Describe(TypeBuilder<TweenFadeSettings>& type) {
    type.Field("useTransitionFade", &TweenFadeSettings::useTransitionFade)
        .Field("separateDelayFactors", &TweenFadeSettings::separateDelayFactors)
        .Field("fadeDurationScaleFactorIn", &TweenFadeSettings::fadeDurationScaleFactorIn)
        .Field("fadeDelayFactorIn", &TweenFadeSettings::fadeDelayFactorIn)
        .Field("fadeDurationScaleFactorOut", &TweenFadeSettings::fadeDurationScaleFactorOut)
        .Field("fadeDelayFactorOut", &TweenFadeSettings::fadeDelayFactorOut);
}

}
