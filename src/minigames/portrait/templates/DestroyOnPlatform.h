/*
 * Holds one flag for each kind of platform and removes its object at creation where the matching
 * one is set.
 */
#pragma once

#include "engine/scene/Component.h"

namespace merivo::portrait {

/// Its object isn't there on some platforms.
class DestroyOnPlatform final : public Component {
    TYPE(DestroyOnPlatform, Component)
    static void Describe(TypeBuilder<DestroyOnPlatform>& type);

public:
    bool ShouldDestroy() const;

protected:
    void Created() override;

private:
    // With all flags off, as they start, the object stays everywhere.
    bool destroyOnPC = false, destroyOnMac = false, destroyOnWebGL = false;
    bool destroyOnIOS = false, destroyOnAndroid = false;
};

}
