#pragma once

#include "engine/math/Matrix.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"

class btCollisionObject;

namespace merivo {

/// What the physics library knows of the scene. Before anything is asked of it, it follows the objects to where they
/// are.
class PhysicsWorld {
public:
    static PhysicsWorld& Get();
    PhysicsWorld();
    ~PhysicsWorld();

    void Add(Collider& collider);
    void Remove(Collider& collider);

    std::optional<PhysicsHit> RayCast(const Ray& ray, float length, LayerMask layers);
    /// How far the collider gets on this way before it meets another one, and what that is like there. Moves along a
    /// surface and away from it are free.
    struct Obstacle {
        float share = 1;
        Vector3 normal;
    };
    std::optional<Obstacle> Sweep(const Collider& collider, Vector3 shift, Vector3 way);

    void Step();
    void Show(float share);

    /// For those who want to know the ground: corners and triangles in the world. None while it isn't part of it.
    struct Surface {
        std::vector<Vector3> corners;
        std::vector<int> triangles;
        bool isClosed = false; ///< it has an inside
    };
    std::optional<Surface> SurfaceOf(const Collider& collider);

private:
    struct Library;
    struct Part;
    struct Falling;
    struct Touch {
        Ref<Collider> trigger, other;
        bool operator==(const Touch&) const = default;
    };

    void Follow();
    void Follow(Part& part);
    void FindBodies();
    void Compose(Falling& body, const std::vector<Part*>& itsParts);
    void TellTouches();
    Part* PartOf(const Collider& collider) const;
    /// Whose form a ray or another collider has met. `child` counts the colliders of a falling body.
    static Part* PartOf(const btCollisionObject& object, int child);

    std::unique_ptr<Library> library;
    std::vector<std::unique_ptr<Part>> parts;
    std::vector<std::unique_ptr<Falling>> falling;
    std::vector<Touch> touches, present; ///< as they were told, and as they are
};

}
