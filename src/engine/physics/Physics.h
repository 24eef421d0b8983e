#pragma once

#include <limits>
#include <optional>

#include "engine/math/Ray.h"
#include "engine/physics/Collider.h"
#include "engine/physics/LayerMask.h"

namespace merivo {

/// What a ray meets.
struct PhysicsHit {
    Ref<SceneObject> object; ///< of the collider
    Vector3 point;
    Vector3 normal; ///< of the surface, towards the side that the ray came from
    float distance = 0;
};

/// What can be asked of all colliders. Answers count with places and sizes as they are at that moment.
class Physics {
public:
    static constexpr float Endless = std::numeric_limits<float>::infinity();

    /// The nearest thing on the way. Rays pass through triggers, and through what they start in.
    static std::optional<PhysicsHit> RayCast(const Ray& ray, float length = Endless, LayerMask layers = {});
    /// Whether nothing else is in the way of eyes that look at a point of the object.
    static bool CanSee(Vector3 eyes, Vector3 point, const SceneObject& object);

    // The engine's calls: a step of `Clock::FixedStep`, and once a frame the places in between.
    static void Step();
    static void Show(double sinceLastStep);
};

}
