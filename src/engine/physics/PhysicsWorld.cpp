/*
 * Keeps a Bullet world in line with the scene, answers rays and sweeps in it, and moves the bodies
 * that fall. Each enabled collider has a Part; those that fall are grouped by body into a Falling,
 * whose compound shape borrows their forms. Step finds the bodies, follows the scene, simulates,
 * and tells of triggers entered and left. Show then places the objects between the last two steps.
 * Rays and sweeps follow the scene first, so they see what has moved since the last step.
 */
#include "engine/physics/PhysicsWorld.h"

#include <BulletCollision/CollisionShapes/btShapeHull.h>
#include <btBulletDynamicsCommon.h>

#include "engine/core/PerRun.h"
#include "engine/input/Handlers.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/TriggerHandlers.h"
#include "engine/solid/Mesh.h"
#include "engine/time/Clock.h"

namespace merivo {

// The library doesn't care which hand the world is for: all of its formulas hold in a mirror, too.
static btVector3 ToBullet(Vector3 v) { return {v.x, v.y, v.z}; }
static Vector3 FromBullet(const btVector3& v) { return {v.x(), v.y(), v.z()}; }
static btQuaternion ToBullet(const Quaternion& q) { return {q.x, q.y, q.z, q.w}; }
static Quaternion FromBullet(const btQuaternion& q) { return {q.x(), q.y(), q.z(), q.w()}; }

// The order of the members matters: the world is made last, from the addresses of the others, and
// goes first.
struct PhysicsWorld::Library {
    /// Its pools begin small, and it takes what they lack from elsewhere.
    static btDefaultCollisionConstructionInfo Pools() {
        btDefaultCollisionConstructionInfo pools;
        pools.m_defaultMaxPersistentManifoldPoolSize = pools.m_defaultMaxCollisionAlgorithmPoolSize = 256;
        return pools;
    }

    btDefaultCollisionConfiguration configuration{Pools()};
    btCollisionDispatcher dispatcher{&configuration};
    btDbvtBroadphase broadphase;
    btSequentialImpulseConstraintSolver solver;
    btDiscreteDynamicsWorld world{&dispatcher, &broadphase, &solver, &configuration};
};

/// A collider. It has an object of the library to itself, unless it falls as a part of its body. Triggers are in no
/// world: they only ask who is there.
struct PhysicsWorld::Part {
    Ref<Collider> collider;
    // Found anew by FindBodies, so it is as old as the last call of that.
    Ref<RigidBody> body;

    // Declared before `object`, which points to it and so has to go first.
    std::unique_ptr<btCollisionShape> form;
    std::unique_ptr<btCollisionObject> object;
    // True exactly while the library's world holds `object`. Whoever replaces or destroys that has
    // to take it out first.
    bool isInWorld = false;
    // What it was made from.
    Matrix place;
    unsigned version = 0;

    // Triggers and mesh colliders don't fall even below a body; they follow their host as code
    // moves it.
    bool IsFalling() const {
        return body && body->IsEnabled() && !body->IsKinematic() && !collider->IsTrigger() &&
               !As<MeshCollider>(collider.Get());
    }
    // TellTouches asks this, so that a trigger that stands still doesn't hear of walls and floors.
    bool IsMoving() const { return body || As<CharacterController>(collider.Get()); }
};

/// A body that physics moves, with all of its colliders.
struct PhysicsWorld::Falling {
    Ref<RigidBody> body;
    // In the order of the children of `form`, so that a child's number finds its part.
    std::vector<Part*> parts;
    std::vector<btCollisionShape*> forms; ///< theirs, to notice changes
    btCompoundShape form;
    std::unique_ptr<btRigidBody> object;
    btVector3 middle; ///< of the colliders, seen from the object: that is what it turns about

    btTransform before, now; ///< of the middle, after the last two steps
    Matrix shown;            ///< where that has put the object; when it isn't there, somebody else has moved it

    /// Colliders that have changed since have let go of their old forms.
    bool IsStale() const {
        return !body || !std::ranges::equal(parts, forms, {}, [](auto* part) { return part->form.get(); });
    }
    // The host's place without its scale, moved to `middle`: an unturned host at (5, 0, 0) with a
    // middle of (0, 1, 0) gives (5, 1, 0).
    btTransform PlaceOfObject() const {
        auto& host = body->Host();
        btTransform place(ToBullet(host.Rotation()), ToBullet(host.Position()));
        return place * btTransform(btQuaternion::getIdentity(), middle);
    }
};

static PerRun<PhysicsWorld> physicsWorld;

PhysicsWorld& PhysicsWorld::Get() { return *physicsWorld; }

PhysicsWorld::PhysicsWorld() : library(std::make_unique<Library>()) {}

// The library's world holds plain pointers to the objects, so they are taken out while both still
// exist.
PhysicsWorld::~PhysicsWorld() {
    for (auto& part : parts)
        if (part->isInWorld) library->world.removeCollisionObject(part->object.get());
    for (auto& each : falling) library->world.removeRigidBody(each->object.get());
}

// The part has no form or object yet; the first Follow makes them. Until FindBodies has run it has
// no body either, and counts as something that doesn't fall.
void PhysicsWorld::Add(Collider& collider) {
    auto part = std::make_unique<Part>();
    part->collider = &collider;
    parts.push_back(std::move(part));
}

void PhysicsWorld::Remove(Collider& collider) {
    auto found = std::ranges::find(parts, &collider, [](auto& part) { return part->collider.Get(); });
    if (found == parts.end()) return;
    // Kept until the end of the method: a falling body may still use its form until FindBodies has
    // composed that body without it.
    auto removed = std::move(*found);
    parts.erase(found);
    if (removed->isInWorld) library->world.removeCollisionObject(removed->object.get());
    if (removed->body != nullptr) FindBodies(); // one that has ended before its parts still has their forms
}

// Null for a collider that isn't enabled, since its part is gone.
PhysicsWorld::Part* PhysicsWorld::PartOf(const Collider& collider) const {
    for (auto& part : parts)
        if (part->collider == &collider) return part.get();
    return nullptr;
}

// Falling bodies are the only rigid bodies here, and their pointer leads to a Falling; that of any
// other object leads to a Part. Compose and Follow have to set them that way, as these casts check
// nothing. A child out of range, such as -1, gives the first part.
PhysicsWorld::Part* PhysicsWorld::PartOf(const btCollisionObject& object, int child) {
    if (!btRigidBody::upcast(&object)) return static_cast<Part*>(object.getUserPointer());
    auto& parts = static_cast<Falling*>(object.getUserPointer())->parts;
    return parts[child >= 0 && child < static_cast<int>(parts.size()) ? child : 0];
}

// Following the scene

/// The lengths of the axes.
static Vector3 ScaleOf(const Matrix& place) {
    // Lengths have no sign, so an axis mirrored to (0, -2, 0) counts as 2.
    return {place.Direction({1, 0, 0}).Length(), place.Direction({0, 1, 0}).Length(),
            place.Direction({0, 0, 1}).Length()};
}

/// Rotations leave a trace in it.
static bool IsSameScale(Vector3 a, Vector3 b) { return (a - b).SquaredLength() < 1e-8f * a.SquaredLength(); }

namespace {

/// Corners as large as they are seen: the library has a form for scaled meshes, but confuses their normals.
struct Triangles {
    Triangles(const Mesh& mesh, Vector3 scale) : corners(mesh.Indices().begin(), mesh.Indices().end()) {
        for (auto& vertex : mesh.Vertices()) points.push_back(vertex.position * scale);
        // Goes in empty and is filled in its place, since adding it is what sets the type of its
        // indices to int.
        list.addIndexedMesh({});
        btIndexedMesh& part = list.getIndexedMeshArray()[0];
        part.m_numTriangles = static_cast<int>(corners.size() / 3);
        // The library reads from both vectors by address and copies nothing, so they must not grow
        // or move as long as the form lives.
        part.m_triangleIndexBase = reinterpret_cast<unsigned char*>(corners.data());
        part.m_triangleIndexStride = 3 * sizeof(int);
        part.m_numVertices = static_cast<int>(points.size());
        part.m_vertexBase = reinterpret_cast<unsigned char*>(points.data());
        part.m_vertexStride = sizeof(Vector3);
    }
    std::vector<Vector3> points;
    std::vector<int> corners;
    btTriangleIndexVertexArray list;
};

// Triangles has to stay the first base: the constructor of the second reads `list` to build its
// tree, and the corners have to outlive it.
struct MeshForm final : Triangles, btBvhTriangleMeshShape {
    MeshForm(const Mesh& mesh, Vector3 scale) : Triangles(mesh, scale), btBvhTriangleMeshShape(&list, true) {}
};

}

// Sides are made positive and at least 1e-4, so a flat box keeps some thickness. Spheres can't be
// stretched and take their widest side: a size of (1, 3, 1) gives a radius of 1.5. For `Triangles`
// the size is (1, 1, 1), so what remains is the scale itself.
static std::unique_ptr<btCollisionShape> MakeForm(const ColliderForm& form, Vector3 scale) {
    Vector3 size = form.size * scale;
    for (float* side : {&size.x, &size.y, &size.z}) *side = std::max(std::abs(*side), 1e-4f);
    switch (form.kind) {
        case ColliderForm::Sphere:
            return std::make_unique<btSphereShape>(std::max({size.x, size.y, size.z}) / 2);
        case ColliderForm::Capsule: {
            float width = std::max(size.x, size.z);
            // The library measures a capsule between the middles of its round ends: 0.6 wide and
            // 1.8 high gives a radius of 0.3 and a height of 1.2. One that is wider than high
            // becomes a ball.
            return std::make_unique<btCapsuleShape>(width / 2, std::max(size.y - width, 0.0f));
        }
        case ColliderForm::Triangles:
            // An empty form is met by nothing, but still gives the part an object to follow with.
            if (!form.mesh || form.mesh->Indices().empty()) return std::make_unique<btEmptyShape>();
            return std::make_unique<MeshForm>(*form.mesh, size);
        default:
            return std::make_unique<btBoxShape>(ToBullet(size / 2));
    }
}

// Brings one part up to date with its collider, in the cheapest way that will do: nothing when
// form, place and membership are the same, a new transform when it has just moved, and a new form
// and object when the form or the scale has changed.
void PhysicsWorld::Follow(Part& part) {
    const Collider& collider = *part.collider;
    const Matrix& place = collider.Host().WorldMatrix();
    const bool hasSameForm = part.form && part.version == collider.version;
    const bool belongsToWorld = !part.IsFalling() && !collider.IsTrigger();
    if (hasSameForm && part.place == place && part.isInWorld == belongsToWorld) return;

    auto& world = library->world;
    if (part.isInWorld && !belongsToWorld) {
        world.removeCollisionObject(part.object.get());
        part.isInWorld = false;
    }
    if (!hasSameForm || !IsSameScale(ScaleOf(place), ScaleOf(part.place))) {
        // The old object has to leave the world before it is replaced below; the end of the method
        // puts the new one in.
        if (part.isInWorld) world.removeCollisionObject(part.object.get());
        part.isInWorld = false;
        part.form = MakeForm(collider.Form(), ScaleOf(place));
        part.object = std::make_unique<btCollisionObject>();
        part.object->setCollisionShape(part.form.get());
        part.object->setUserPointer(&part);
        // Code moves it, or nobody.
        part.object->setCollisionFlags(btCollisionObject::CF_KINEMATIC_OBJECT);
    }
    part.version = collider.version;
    part.place = place;
    // The centre goes through the whole matrix, so the scale shifts it too: (0, 0.9, 0) at a scale
    // of 2 lies 1.8 above the object. The rotation comes without scale, as the form already holds
    // that.
    part.object->setWorldTransform(
        btTransform(ToBullet(collider.Host().Rotation()), ToBullet(place.Point(collider.Center()))));
    if (part.isInWorld) {
        // Rays and sweeps search by bounds, so these have to move along at once.
        world.updateSingleAabb(part.object.get());
    } else if (belongsToWorld) {
        // The mask lets it meet what has the default group: falling bodies, rays, sweeps and
        // contact tests. Parts that don't fall make no pairs with each other.
        world.addCollisionObject(part.object.get(), btBroadphaseProxy::KinematicFilter,
                                 btBroadphaseProxy::DefaultFilter);
        part.isInWorld = true;
    }
}

// Asks each collider for its body and groups the falling parts by body. Bodies without such parts
// leave the world; the others are composed, which changes nothing where parts and forms are the
// same.
void PhysicsWorld::FindBodies() {
    std::vector<std::pair<Ref<RigidBody>, std::vector<Part*>>> bodies;
    for (auto& part : parts) {
        part->body = part->collider->Body();
        if (!part->IsFalling()) continue;
        auto known = std::ranges::find(bodies, part->body, [](auto& each) { return each.first; });
        if (known == bodies.end()) known = bodies.insert(known, {part->body, {}});
        known->second.push_back(part.get());
    }
    std::erase_if(falling, [&](auto& each) {
        bool isGone = std::ranges::none_of(bodies, [&](auto& body) { return body.first == each->body; });
        if (isGone) library->world.removeRigidBody(each->object.get());
        return isGone;
    });
    for (auto& [body, itsParts] : bodies) {
        // Gives the part a form and a place, which Compose needs, and takes it out of the world as
        // an object of its own.
        for (auto* part : itsParts) Follow(*part);
        auto known = std::ranges::find(falling, body, [](auto& each) { return each->body; });
        if (known == falling.end()) {
            // Held by pointer, so that the address kept in the rigid body stays valid when the
            // list grows.
            known = falling.insert(known, std::make_unique<Falling>());
            (*known)->body = body;
        }
        Compose(**known, itsParts);
    }
}

// Makes one rigid body out of the parts, unless parts and forms are those that it already has. The
// parts need their forms and places before this.
void PhysicsWorld::Compose(Falling& body, const std::vector<Part*>& itsParts) {
    std::vector<btCollisionShape*> forms;
    for (auto* part : itsParts) forms.push_back(part->form.get());
    if (body.object && body.parts == itsParts && body.forms == forms) return;

    if (body.object) library->world.removeRigidBody(body.object.get());
    while (body.form.getNumChildShapes() > 0) body.form.removeChildShapeByIndex(0);
    body.parts = itsParts;
    body.forms = std::move(forms);
    // With a middle of zero, PlaceOfObject gives the place of the host itself. Against that, the
    // parts' centres are averaged: (0, 0, 0) and (0, 2, 0) give (0, 1, 0). The second call then
    // includes the new middle, and the children are placed around it.
    body.middle = {0, 0, 0};
    const btTransform host = body.PlaceOfObject();
    for (auto* part : itsParts)
        body.middle += host.invXform(part->object->getWorldTransform().getOrigin()) / btScalar(itsParts.size());
    const btTransform place = body.PlaceOfObject();
    for (auto* part : itsParts)
        body.form.addChildShape(place.inverse() * part->object->getWorldTransform(), part->form.get());

    // The library takes a body without mass for one that doesn't move.
    const float mass = std::max(body.body->Mass(), 1e-3f);
    btVector3 inertia;
    body.form.calculateLocalInertia(mass, inertia);
    body.object = std::make_unique<btRigidBody>(mass, nullptr, &body.form, inertia);
    body.object->setUserPointer(&body);
    body.object->setActivationState(DISABLE_DEACTIVATION); // nobody wakes it when what it lies on moves away
    body.shown = {};
    library->world.addRigidBody(body.object.get());
}

// The order matters: parts come first, since they may get new forms, then bodies that used the old
// forms are composed anew, and then bodies whose objects have been moved are put in their new
// places.
void PhysicsWorld::Follow() {
    for (auto& part : parts) Follow(*part);
    if (std::ranges::any_of(falling, [](auto& each) { return each->IsStale(); })) FindBodies();
    for (auto& each : falling) {
        // Show noted the matrix that it left behind. While the host still has it, the simulation
        // goes on from its own place, also when several steps run before the next Show.
        if (each->shown == each->body->Host().WorldMatrix()) continue;
        // Both are the same, so that Show doesn't draw a glide from the old place to the new one.
        each->before = each->now = each->PlaceOfObject();
        each->object->setWorldTransform(each->now);
        each->object->setInterpolationWorldTransform(each->now);
        library->world.updateSingleAabb(each->object.get());
        each->shown = each->body->Host().WorldMatrix();
    }
}

// Questions

std::optional<PhysicsHit> PhysicsWorld::RayCast(const Ray& ray, float length, LayerMask layers) {
    struct Nearest : btCollisionWorld::RayResultCallback {
        LayerMask layers;
        Part* part = nullptr;
        btVector3 normal;

        btScalar addSingleResult(btCollisionWorld::LocalRayResult& hit, bool isNormalOfWorld) override {
            // For a composed body, the library gives the number of the child in `m_triangleIndex`.
            // For a mesh it is a triangle, which PartOf ignores.
            Part* met =
                PartOf(*hit.m_collisionObject, hit.m_localShapeInfo ? hit.m_localShapeInfo->m_triangleIndex : 0);
            // Returning the old fraction leaves the ray as long as it was, so things behind this
            // one are still found.
            if (!layers.Has(met->collider->Host().Layer())) return m_closestHitFraction;
            part = met;
            m_collisionObject = hit.m_collisionObject;
            normal = isNormalOfWorld ? hit.m_hitNormalLocal
                                     : hit.m_collisionObject->getWorldTransform().getBasis() * hit.m_hitNormalLocal;
            return m_closestHitFraction = hit.m_hitFraction;
        }
    };
    Follow();
    // No ray needs to go further than the last collider; a shorter one is more exact.
    btVector3 min, max, origin = ToBullet(ray.origin);
    library->broadphase.getBroadphaseAabb(min, max);
    // No point of the bounds is further away than their lowest corner plus their diagonal. From
    // (0, 0, -10), bounds from (0, 0, 0) to (3, 4, 0) give 5 + 10 + 1 = 16. This also turns an
    // endless ray into one that has an end point.
    length = std::min(length, ((max - min).length() + (min - origin).length() + 1));
    // Written this way round, the test also turns away a length that isn't a number.
    if (!(length > 0) || ray.direction == Vector3()) return {};

    Nearest nearest;
    nearest.layers = layers;
    library->world.rayTest(origin, ToBullet(ray.At(length)), nearest);
    if (!nearest.part) return {};
    PhysicsHit hit;
    hit.object = &nearest.part->collider->Host();
    hit.distance = length * nearest.m_closestHitFraction;
    hit.point = ray.At(hit.distance);
    hit.normal = FromBullet(nearest.normal).Normalized();
    return hit;
}

// Moves the collider's own form along `way` and gives the nearest thing that stops it, with the
// share of the way until then. It starts `shift` away from where it stands, so that a caller can
// try several moves before it places the object. Nothing comes back for a collider that isn't
// enabled, or for a way of zero.
std::optional<PhysicsWorld::Obstacle> PhysicsWorld::Sweep(const Collider& collider, Vector3 shift, Vector3 way) {
    struct Nearest : btCollisionWorld::ConvexResultCallback {
        const Part* self = nullptr;
        btVector3 way, normal;

        bool needsCollision(btBroadphaseProxy* proxy) const override {
            // Any child will do, as all parts of a falling body share that body.
            auto* part = PartOf(*static_cast<btCollisionObject*>(proxy->m_clientObject), 0);
            return part != self && !(self->body && part->body == self->body);
        }
        btScalar addSingleResult(btCollisionWorld::LocalConvexResult& hit, bool isNormalOfWorld) override {
            btVector3 met = isNormalOfWorld
                                ? hit.m_hitNormalLocal
                                : hit.m_hitCollisionObject->getWorldTransform().getBasis() * hit.m_hitNormalLocal;
            // Surfaces that it slides along or leaves don't stop it. On a floor with the normal
            // (0, 1, 0), a way of (1, 0, 0) gives 0 and goes on, while (0, -1, 0) gives -1 and is
            // stopped.
            if (met.dot(way) > -1e-3f) return m_closestHitFraction;
            normal = met;
            return m_closestHitFraction = hit.m_hitFraction;
        }
    };
    Part* part = PartOf(collider);
    if (!part || way == Vector3()) return {};
    Follow();
    // Read after Follow, which may have replaced the form. Meshes and empty forms aren't convex
    // and can't be swept.
    auto* form = dynamic_cast<btConvexShape*>(part->form.get());
    if (!form) return {};
    btTransform from = part->object->getWorldTransform();
    from.setOrigin(from.getOrigin() + ToBullet(shift));
    btTransform to = from;
    to.setOrigin(from.getOrigin() + ToBullet(way));
    Nearest nearest;
    nearest.self = part;
    nearest.way = ToBullet(way.Normalized());
    library->world.convexSweepTest(form, from, to, nearest);
    if (nearest.m_closestHitFraction >= 1) return {};
    return Obstacle{nearest.m_closestHitFraction, FromBullet(nearest.normal).Normalized()};
}

// The surface in world space, three indices to a triangle. A mesh gives its own triangles; other
// forms give a closed hull, in which round ones become faceted. An empty form gives no corners. It
// works for falling parts too, since Follow also places objects that are in no world.
std::optional<PhysicsWorld::Surface> PhysicsWorld::SurfaceOf(const Collider& collider) {
    Part* part = PartOf(collider);
    if (!part) return {};
    Follow(*part);
    Surface surface;
    if (auto* form = dynamic_cast<MeshForm*>(part->form.get())) {
        for (Vector3 point : form->points)
            surface.corners.push_back(FromBullet(part->object->getWorldTransform() * ToBullet(point)));
        surface.triangles = form->corners;
    } else if (auto* form = dynamic_cast<btConvexShape*>(part->form.get())) {
        surface.isClosed = true;
        btShapeHull hull(form);
        if (!hull.buildHull(0)) return {};
        for (int i = 0; i < hull.numVertices(); i++)
            surface.corners.push_back(FromBullet(part->object->getWorldTransform() * hull.getVertexPointer()[i]));
        surface.triangles.assign(hull.getIndexPointer(), hull.getIndexPointer() + hull.numIndices());
    }
    return surface;
}

// Steps

void PhysicsWorld::Step() {
    // First of all, since bodies may have come, gone or become kinematic since the last step.
    FindBodies();
    Follow();
    const btVector3 gravity = library->world.getGravity();
    for (auto& each : falling) {
        // The component holds the velocity between steps, so code can change it there; after the
        // step it gets the result back.
        each->object->setGravity(each->body->HasGravity() ? gravity : btVector3(0, 0, 0));
        each->object->setLinearVelocity(ToBullet(each->body->velocity));
    }
    // With 0 substeps, the library advances by exactly this time and doesn't divide it up itself.
    library->world.stepSimulation(Clock::FixedStep, 0);
    for (auto& each : falling) {
        // The former `now` becomes `before`, which gives Show its two ends.
        each->before = std::exchange(each->now, each->object->getWorldTransform());
        each->body->velocity = FromBullet(each->object->getLinearVelocity());
    }
    TellTouches();
}

// A share of 0 shows the step before the last, 1 the last one: between middles at x = 2 and x = 4,
// 0.5 gives 3.
void PhysicsWorld::Show(float share) {
    for (auto& each : falling) {
        auto& host = each->body->Host();
        btQuaternion rotation = each->before.getRotation().slerp(each->now.getRotation(), share);
        btVector3 middle = each->before.getOrigin().lerp(each->now.getOrigin(), share);
        host.SetRotation(FromBullet(rotation));
        // Goes back from the middle to the object's own origin. With a middle of (0, 1, 0) and a
        // turn of 90° about z, the offset is (-1, 0, 0), so the object lies at the middle plus (1,
        // 0, 0).
        host.SetPosition(FromBullet(middle - quatRotate(rotation, each->middle)));
        // Read after both changes, so that Follow knows this place as its own.
        each->shown = host.WorldMatrix();
    }
}

// Collects what each trigger touches now and compares it with the step before. Those that have
// left are told before those that have entered. It needs the objects that Follow has made.
void PhysicsWorld::TellTouches() {
    struct Inside : btCollisionWorld::ContactResultCallback {
        const Part* self = nullptr;
        std::vector<Touch>* touches = nullptr;

        bool needsCollision(btBroadphaseProxy* proxy) const override {
            auto* part = PartOf(*static_cast<btCollisionObject*>(proxy->m_clientObject), 0);
            return (part->IsMoving() || self->IsMoving()) && !(self->body && part->body == self->body);
        }
        btScalar addSingleResult(btManifoldPoint& point, const btCollisionObjectWrapper* a, int, int childOfA,
                                 const btCollisionObjectWrapper* b, int, int childOfB) override {
            // The library also reports points that are merely close; a distance above 0 means that
            // there is still a gap.
            if (point.getDistance() > 0) return 0;
            // The trigger can be on either side, so the other one is whichever isn't its object.
            const bool isA = a->getCollisionObject() != self->object.get();
            Touch touch{self->collider,
                        PartOf(*(isA ? a : b)->getCollisionObject(), isA ? childOfA : childOfB)->collider};
            // Two forms can touch at many points, but make one touch.
            if (std::ranges::find(*touches, touch) == touches->end()) touches->push_back(touch);
            return 0;
        }
    };
    present.clear();
    for (auto& part : parts) {
        if (!part->collider->IsTrigger()) continue;
        Inside inside;
        inside.self = part.get();
        inside.touches = &present;
        library->world.contactTest(part->object.get(), inside);
    }
    if (present == touches) return;
    // `touches` is up to date before the first handler runs, and the loops go over copies of their
    // own.
    const std::vector<Touch> former = std::exchange(touches, present), latter = touches;
    auto tell = [](const Touch& touch, auto call) {
        // Both sides hear of it, each with the other's collider.
        for (auto& [self, other] : {std::pair(touch.trigger, touch.other), std::pair(touch.other, touch.trigger)}) {
            Ref<SceneObject> host = &self->Host();
            call(host, other);
            auto body = self->Body();
            // The body's object hears of it as well, unless it is the collider's own, which would
            // be told twice.
            if (body && host != &body->Host()) call(&body->Host(), other);
        }
    };
    for (auto& touch : former)
        if (std::ranges::find(latter, touch) == latter.end())
            tell(touch, [](const Ref<SceneObject>& object, auto& other) {
                Handlers::TellEnd(object, &ITriggerExit::OnTriggerExit, other);
            });
    for (auto& touch : latter)
        if (std::ranges::find(former, touch) == former.end())
            tell(touch, [](const Ref<SceneObject>& object, auto& other) {
                Handlers::Tell(object, &ITriggerEnter::OnTriggerEnter, other);
            });
}

}
