/*
 * Enabled volumes enter a shared list and leave it when disabled, and `Blur` goes through that
 * list on each call to find the strongest active effect.
 */
#include "engine/cameras/Volume.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<Ref<Volume>>> volumes;

void DepthOfField::Describe(TypeBuilder<DepthOfField>& type) {
    type.Field("active", &DepthOfField::active).Field("strength", &DepthOfField::strength);
}

void Volume::Describe(TypeBuilder<Volume>& type) { type.Field("depthOfField", &Volume::depthOfField); }

void Volume::Enabled() { volumes->push_back(this); }
void Volume::Disabled() { std::erase(*volumes, this); }

float Volume::Blur() {
    float strongest = 0;
    // Strengths don't add up: active ones of 0.6 and 0.8 give 0.8.
    for (auto& volume : *volumes)
        if (auto& effect = volume->depthOfField; effect && effect->active)
            strongest = std::max(strongest, effect->strength);
    return strongest;
}

}
