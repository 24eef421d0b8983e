/*
 * Connects bodies and shapes to the 2D world, which counts the enabled components of an object,
 * and registers their fields by name.
 */
#include "engine/physics2d/Physics2D.h"
#include "engine/physics2d/PhysicsRayCaster2D.h"
#include "engine/physics2d/World2D.h"

namespace merivo {

void Body2D::Describe(TypeBuilder<Body2D>& type) {
    type.AtMostOnePerObject()
        .Field("kinematic", &Body2D::isKinematic)
        .Field("simulated", &Body2D::isSimulated)
        .Field("turns", &Body2D::turns)
        .Field("mass", &Body2D::mass)
        .Field("gravity", &Body2D::gravity)
        .Field("drag", &Body2D::drag);
}

void Body2D::Enabled() { World2D::Get().Add(Host()); }

// Pairs with Enabled: an object with a body and one shape counts two uses and leaves the world at
// the second call.
void Body2D::Disabled() { World2D::Get().Remove(Host()); }

// Both are read when World2D makes the fixture, so later changes wait for the next one.
void Shape2D::Describe(TypeBuilder<Shape2D>& type) {
    type.Field("bounce", &Shape2D::bounce).Field("friction", &Shape2D::friction);
}

void Shape2D::Enabled() { World2D::Get().Add(Host()); }

void Shape2D::Disabled() { World2D::Get().Remove(Host()); }

void CircleShape2D::Describe(TypeBuilder<CircleShape2D>& type) { type.Field("radius", &CircleShape2D::radius); }

void BoxShape2D::Describe(TypeBuilder<BoxShape2D>& type) { type.Field("size", &BoxShape2D::size); }

void AddPhysics2DTypes() { Types::Add<Body2D, CircleShape2D, BoxShape2D, PhysicsRayCaster2D>(); }

}
