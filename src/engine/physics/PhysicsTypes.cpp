#include "engine/physics/PhysicsTypes.h"

#include "engine/physics/CharacterController.h"
#include "engine/physics/PhysicsRayCaster.h"
#include "engine/physics/RigidBody.h"

namespace merivo {

void AddPhysicsTypes() {
    Types::Add<BoxCollider>();
    Types::Add<CapsuleCollider>();
    Types::Add<CharacterController>();
    Types::Add<MeshCollider>();
    Types::Add<PhysicsRayCaster>();
    Types::Add<RigidBody>();
    Types::Add<SphereCollider>();
}

}
