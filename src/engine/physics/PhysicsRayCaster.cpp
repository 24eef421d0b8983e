/*
 * Turns a pointer's place into a ray and adds the nearest collider on the chosen layers to the
 * hits.
 */
#include "engine/physics/PhysicsRayCaster.h"

#include "engine/drawing/Camera.h"
#include "engine/physics/Physics.h"

namespace merivo {

void PhysicsRayCaster::Describe(TypeBuilder<PhysicsRayCaster>& type) {
    type.Field("layers", &PhysicsRayCaster::layers);
}

void PhysicsRayCaster::Cast(Vector2 point, const Ref<Camera>& camera, std::vector<RayHit>& hits) {
    // With names that no layer has, the mask stays empty and nothing is hit.
    LayerMask mask{layers.empty() ? ~uint32_t{0} : 0};
    for (auto& name : layers) mask = mask | LayerMask::Named(name);
    if (auto hit = Physics::RayCast(camera->ScreenRay(point), camera->Far(), mask))
        hits.push_back({hit->object, camera, hit->distance, hit->point});
}

}
