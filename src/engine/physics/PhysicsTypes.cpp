/*
 * Registers the physics components in one call; the abstract Collider isn't among them.
 */
#include "engine/physics/PhysicsTypes.h"

#include "engine/physics/CharacterController.h"
#include "engine/physics/PhysicsRayCaster.h"
#include "engine/physics/RigidBody.h"

namespace merivo {

void AddPhysicsTypes() {
    Types::Add<BoxCollider, CapsuleCollider, CharacterController, MeshCollider, PhysicsRayCaster, RigidBody,
               SphereCollider>();
}

}
