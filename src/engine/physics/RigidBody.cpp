/*
 * Registers kinematic, gravity and mass as named fields; velocity is left to code.
 */
#include "engine/physics/RigidBody.h"

namespace merivo {

void RigidBody::Describe(TypeBuilder<RigidBody>& type) {
    type.AtMostOnePerObject()
        .Field("kinematic", &RigidBody::isKinematic)
        .Field("gravity", &RigidBody::hasGravity)
        .Field("mass", &RigidBody::mass);
}

}
