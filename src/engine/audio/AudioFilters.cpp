/*
 * Makes the one number of each filter a named field of its type: a cutoff or, for distortion, a
 * level.
 */
#include "engine/audio/AudioFilters.h"

namespace merivo {

void HighPassFilter::Describe(TypeBuilder<HighPassFilter>& type) { type.Field("cutoff", &HighPassFilter::cutoff); }

void LowPassFilter::Describe(TypeBuilder<LowPassFilter>& type) { type.Field("cutoff", &LowPassFilter::cutoff); }

void DistortionFilter::Describe(TypeBuilder<DistortionFilter>& type) { type.Field("level", &DistortionFilter::level); }

}
