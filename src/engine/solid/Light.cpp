/*
 * Keeps the enabled lights, in the order in which they were enabled, and one pair of ambient
 * colours for whoever draws.
 */
#include "engine/solid/Light.h"

#include "engine/core/PerRun.h"

namespace merivo {

static PerRun<std::vector<Light*>> lights;
static PerRun<AmbientLight::Colors> ambient;

void Light::Describe(TypeBuilder<Light>& type) { type.Field("color", &Light::color); }

const std::vector<Light*>& Light::Shown() { return *lights; }

void Light::Enabled() { lights->push_back(this); }

void Light::Disabled() { std::erase(*lights, this); }

Color Light::AmbientColor() { return Lerp(ambient->ground, ambient->sky, 0.5f); }

void Light::SetAmbientColor(Color value) { *ambient = {value, value}; }

void AmbientLight::Describe(TypeBuilder<AmbientLight>& type) {
    type.Field("sky", &AmbientLight::sky).Field("ground", &AmbientLight::ground);
}

const AmbientLight::Colors& AmbientLight::Present() { return *ambient; }

// Copies the colours once. They stay after this component is disabled, until another one is
// enabled or `SetAmbientColor` replaces them.
void AmbientLight::Enabled() { *ambient = {sky, ground}; }

}
