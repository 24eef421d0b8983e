#pragma once

#include "engine/input/EventSystem.h"

namespace merivo {

/// Brings pointer events to flat shapes that no graphic covers. Stands beside a camera.
class PhysicsRayCaster2D final : public RayCaster {
    TYPE(PhysicsRayCaster2D, RayCaster)

public:
    void Cast(Vector2 point, const Ref<Camera>& camera, std::vector<RayHit>& hits) override;
};

}
