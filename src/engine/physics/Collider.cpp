/*
 * Joins the scene's colliders to PhysicsWorld: an enabled one is added there, a disabled one taken
 * out. The setters store a value and call FormChanged, which raises `version`. The world compares
 * that number with the one it last saw, and makes the form anew when it next follows the scene.
 */
#include "engine/physics/Collider.h"

#include "engine/physics/PhysicsWorld.h"
#include "engine/solid/MeshRenderer.h"

namespace merivo {

void Collider::Describe(TypeBuilder<Collider>& type) {
    type.Field("center", &Collider::center).Field("trigger", &Collider::isTrigger);
}

void Collider::Enabled() { PhysicsWorld::Get().Add(*this); }

void Collider::Disabled() { PhysicsWorld::Get().Remove(*this); }

// The form would be the same, but making it anew lets a falling body notice that its parts have to
// be gathered again.
void Collider::SetTrigger(bool value) {
    isTrigger = value;
    FormChanged();
}

Ref<RigidBody> Collider::Body() const { return Host().FindAbove<RigidBody>(); }

void BoxCollider::Describe(TypeBuilder<BoxCollider>& type) { type.Field("size", &BoxCollider::size); }

void BoxCollider::SetSize(Vector3 value) {
    size = value;
    FormChanged();
}

void SphereCollider::Describe(TypeBuilder<SphereCollider>& type) { type.Field("radius", &SphereCollider::radius); }

void SphereCollider::SetRadius(float value) {
    radius = value;
    FormChanged();
}

void CapsuleCollider::Describe(TypeBuilder<CapsuleCollider>& type) {
    type.Field("radius", &CapsuleCollider::radius).Field("height", &CapsuleCollider::height);
}

void CapsuleCollider::SetSize(float newRadius, float newHeight) {
    radius = newRadius;
    height = newHeight;
    FormChanged();
}

void MeshCollider::Describe(TypeBuilder<MeshCollider>& type) { type.Field("mesh", &MeshCollider::mesh); }

void MeshCollider::SetMesh(const Ref<Mesh>& value) {
    mesh = value;
    FormChanged();
}

ColliderForm MeshCollider::Form() const {
    // A mesh of its own comes first. With neither that nor a renderer, the form holds no mesh and
    // nothing meets it.
    auto renderer = mesh ? nullptr : GetComponent<MeshRenderer>();
    return {ColliderForm::Triangles, {1, 1, 1}, renderer ? renderer->GetMesh() : mesh};
}

}
