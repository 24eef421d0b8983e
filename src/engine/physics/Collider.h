#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class Mesh;
class RigidBody;

/// The form of a collider, before the scale of its object.
struct ColliderForm {
    enum Kind { Box, Sphere, Capsule, Triangles } kind = Box;
    Vector3 size{1, 1, 1}; ///< capsules stand upright; spheres and capsules are as wide as `x`
    Ref<Mesh> mesh;        ///< of `Triangles`
};

/// Something that rays, pointers and moving things meet. It moves with its object; below a `RigidBody` it also takes
/// part in its fall.
class Collider : public Component {
    TYPE(Collider, Component)
    static void Describe(TypeBuilder<Collider>& type);

public:
    /// Everything passes through a trigger, and hears of it: see `ITriggerEnter`.
    bool IsTrigger() const { return isTrigger; }
    void SetTrigger(bool value);
    Vector3 Center() const { return center; }

    /// The nearest one at or above its object; none for what stands still.
    Ref<RigidBody> Body() const;

    virtual ColliderForm Form() const = 0;

protected:
    explicit Collider(Vector3 center = {}) : center(center) {}
    // Overrides call these.
    void Enabled() override;
    void Disabled() override;
    /// To be called when the form has changed.
    void FormChanged() { version++; }

private:
    friend class PhysicsWorld;
    Vector3 center;
    bool isTrigger = false;
    unsigned version = 0; ///< counts the changes, for the world that it is part of
};

class BoxCollider final : public Collider {
    TYPE(BoxCollider, Collider)
    static void Describe(TypeBuilder<BoxCollider>& type);

public:
    Vector3 Size() const { return size; }
    void SetSize(Vector3 value);
    ColliderForm Form() const override { return {ColliderForm::Box, size, {}}; }

private:
    Vector3 size{1, 1, 1};
};

class SphereCollider final : public Collider {
    TYPE(SphereCollider, Collider)
    static void Describe(TypeBuilder<SphereCollider>& type);

public:
    float Radius() const { return radius; }
    void SetRadius(float value);
    ColliderForm Form() const override { return {ColliderForm::Sphere, Vector3{2, 2, 2} * radius, {}}; }

private:
    float radius = 0.5f;
};

/// Upright, with round ends: a person.
class CapsuleCollider final : public Collider {
    TYPE(CapsuleCollider, Collider)
    static void Describe(TypeBuilder<CapsuleCollider>& type);

public:
    float Radius() const { return radius; }
    /// From end to end.
    float Height() const { return height; }
    void SetSize(float newRadius, float newHeight);
    ColliderForm Form() const override { return {ColliderForm::Capsule, {2 * radius, height, 2 * radius}, {}}; }

private:
    float radius = 0.5f, height = 2;
};

/// As exact as what is seen. Only code moves it.
class MeshCollider final : public Collider {
    TYPE(MeshCollider, Collider)
    static void Describe(TypeBuilder<MeshCollider>& type);

public:
    /// None takes that of the renderer beside it.
    void SetMesh(const Ref<Mesh>& value);
    ColliderForm Form() const override;

private:
    Ref<Mesh> mesh;
};

}
