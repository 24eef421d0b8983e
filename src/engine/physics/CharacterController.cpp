#include "engine/physics/CharacterController.h"

#include "engine/physics/PhysicsWorld.h"

namespace merivo {

void CharacterController::Describe(TypeBuilder<CharacterController>& type) {
    type.AtMostOnePerObject()
        .Field("radius", &CharacterController::radius)
        .Field("height", &CharacterController::height)
        .Field("stepHeight", &CharacterController::stepHeight)
        .Field("minMoveDistance", &CharacterController::minMoveDistance);
}

bool CharacterController::Move(Vector3 delta) {
    constexpr float gap = 0.01f;      // stays between it and a wall, so that the next move doesn't begin inside
    constexpr float steepest = 0.64f; // the upward part of the normal of a slope of 50°
    auto& world = PhysicsWorld::Get();
    bool isFree = true;
    Vector3 moved, left = delta;

    // Goes on along whatever it meets; in a corner that is over soon.
    for (int i = 0; i < 4 && left.SquaredLength() > 1e-10f; i++) {
        auto obstacle = world.Sweep(*this, moved, left);
        if (!obstacle) {
            moved += left;
            break;
        }
        isFree = false;
        const float length = left.Length();
        const float share = std::max(0.0f, obstacle->share - gap / length);
        moved += left * share;
        left = left * (1 - share);
        Vector3 normal = obstacle->normal;
        if (normal.y < steepest && delta.y <= 0) {
            // Where there is room above a low edge, it steps up.
            const Vector3 up{0, stepHeight, 0};
            if (!world.Sweep(*this, moved, up) && !world.Sweep(*this, moved + up, left)) {
                moved += up + left;
                if (auto ground = world.Sweep(*this, moved, -up)) moved += -up * std::max(0.0f, ground->share - 0.02f);
                else moved += -up;
                break;
            }
            normal = Vector3(normal.x, 0, normal.z).Normalized(); // nobody walks up a wall
        }
        left = left - normal * Dot(left, normal);
        if (Dot(left, delta) <= 0) break;
    }
    Host().SetPosition(Host().Position() + moved);
    return isFree;
}

}
