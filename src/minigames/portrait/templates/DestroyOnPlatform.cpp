/*
 * Looks up the flag that belongs to the running platform and, where it is set, destroys the whole
 * host object, not just this component, on creation.
 */
#include "minigames/portrait/templates/DestroyOnPlatform.h"

#include "engine/device/Device.h"

namespace merivo::portrait {

void DestroyOnPlatform::Describe(TypeBuilder<DestroyOnPlatform>& type) {
    type.Field("destroyOnPC", &DestroyOnPlatform::destroyOnPC)
        .Field("destroyOnMac", &DestroyOnPlatform::destroyOnMac)
        .Field("destroyOnWebGL", &DestroyOnPlatform::destroyOnWebGL)
        .Field("destroyOnIOS", &DestroyOnPlatform::destroyOnIOS)
        .Field("destroyOnAndroid", &DestroyOnPlatform::destroyOnAndroid);
}

bool DestroyOnPlatform::ShouldDestroy() const {
    switch (Device::GetPlatform()) {
        // Windows and Linux share one flag, so neither can be chosen without the other.
        case Platform::Windows:
        case Platform::Linux:
            return destroyOnPC;
        case Platform::Mac:
            return destroyOnMac;
        case Platform::WebGL:
            return destroyOnWebGL;
        case Platform::Ios:
            return destroyOnIOS;
        case Platform::Android:
            return destroyOnAndroid;
    }
    // A platform that the switch doesn't name keeps its object.
    return false;
}

void DestroyOnPlatform::Created() {
    if (ShouldDestroy()) Destroy(&Host());
}

}
