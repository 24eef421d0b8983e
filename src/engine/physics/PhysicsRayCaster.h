#pragma once

#include "engine/input/EventSystem.h"
#include "engine/physics/LayerMask.h"

namespace merivo {

/// Brings pointer events to colliders. Stands beside a camera.
class PhysicsRayCaster final : public RayCaster {
    TYPE(PhysicsRayCaster, RayCaster)
    static void Describe(TypeBuilder<PhysicsRayCaster>& type);

public:
    void Cast(Vector2 point, const Ref<Camera>& camera, std::vector<RayHit>& hits) override;

private:
    std::vector<std::string> layers; ///< by name; all when there are none
};

}
