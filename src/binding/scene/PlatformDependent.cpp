/*
 * Deactivates its object when the flag for the current platform is not among those chosen by the
 * author, both at creation and at start.
 */
#include "binding/scene/PlatformDependent.h"

#include "engine/device/Device.h"

namespace merivo {

void PlatformDependent::Describe(TypeBuilder<PlatformDependent>& type) {
    type.Field("supportedPlatforms", &PlatformDependent::supportedPlatforms);
}

static SupportedPlatform CurrentPlatform() {
    switch (Device::GetPlatform()) {
        case Platform::Mac:
            return SupportedPlatform::Mac;
        case Platform::Android:
            return SupportedPlatform::Android;
        case Platform::Ios:
            return SupportedPlatform::Ios;
        case Platform::WebGL:
            return SupportedPlatform::WebGL;
        default:
            return SupportedPlatform::Windows; // and all that has no flag of its own
    }
}

void PlatformDependent::CheckPlatform() {
    // With flags 12 (Android and Ios), Mac gives 2 & 12 = 0 and the object goes off. None matches
    // no platform.
    if (!HasFlag(CurrentPlatform())) Host().SetActive(false);
}

}
