/*
 * Mirrors scene objects into a Box2D world and brings the results back. Components register their
 * object through Add; Step then copies places, shapes and settings into the library, advances it
 * by one fixed step, copies velocities back and only after that tells handlers about new touches.
 * Show runs between steps and places objects between their last two positions. Each member
 * remembers where it was last shown, which is how a move by other code is told from its own.
 */
#include "engine/physics2d/World2D.h"

#include <box2d/box2d.h>

#include "engine/core/PerRun.h"
#include "engine/input/Handlers.h"
#include "engine/physics2d/Physics2D.h"
#include "engine/time/Clock.h"
#include "engine/ui/Canvas.h"

namespace merivo {

// A length of 250 units becomes 2.5 for the library, and gravity of 9.81 pulls at 981 units per
// second squared.
static constexpr float UnitsPerMetre = 100;
static b2Vec2 ToBox2D(Vector2 v) { return {v.x / UnitsPerMetre, v.y / UnitsPerMetre}; }
static Vector2 FromBox2D(b2Vec2 v) { return Vector2{v.x, v.y} * UnitsPerMetre; }

/// An object with a body, a shape, or both.
struct World2D::Member {
    /// A shape as the library has it.
    struct Form {
        Ref<Shape2D> shape;
        Vector2 reach; ///< with the scale of the object
        b2Fixture* fixture = nullptr;
    };
    /// The middle of its rectangle and its angle, on the canvas.
    struct Place {
        Vector2 middle;
        float angle = 0; ///< in degrees
        bool operator==(const Place&) const = default;
    };

    Ref<SceneObject> host;
    int uses = 0; ///< of its components
    Ref<Body2D> body;
    b2Body* object = nullptr;
    std::vector<Form> forms;
    Place before, now; ///< after the last two steps
    Place shown;       ///< where that has put the object; when it isn't there, somebody else has moved it

    // Null without a canvas; world coordinates then take the place of canvas coordinates.
    const SceneObject* Ground() const {
        auto canvas = host->FindAbove<Canvas>(Inactive::Include);
        return canvas ? &canvas->Root().Host() : nullptr;
    }
    Vector3 Middle() const { return host->Rect() ? Vector3(host->Rect()->Rect().Center()) : Vector3(); }

    Place PlaceOnCanvas() const {
        Vector3 middle = host->ToWorld(Middle());
        auto* ground = Ground();
        return {(ground ? ground->ToLocal(middle).value_or(middle) : middle).Flat(), host->EulerAngles().z};
    }
    // Turning comes first because it can shift the middle of the rectangle; the middle is measured
    // afterwards and the object moved by what is left. Its depth on the canvas stays.
    void PutAt(const Place& place, bool turns) {
        auto* ground = Ground();
        if (turns) host->SetRotation(Quaternion::Euler({0, 0, place.angle}));
        Vector3 middle = host->ToWorld(Middle()), local = ground ? ground->ToLocal(middle).value_or(middle) : middle;
        Vector3 goal{place.middle, local.z};
        host->SetPosition(host->Position() + (ground ? ground->ToWorld(goal) : goal) - middle);
    }
    /// How much larger than on its canvas it is.
    Vector2 Scale() const {
        auto length = [](const SceneObject* object, Vector3 axis) {
            return object ? object->WorldMatrix().Direction(axis).Length() : 1;
        };
        auto* ground = Ground();
        Vector2 whole{length(ground, {1, 0, 0}), length(ground, {0, 1, 0})};
        // Guards the division below. Normally an object with world scale 3 on a canvas with 1.5
        // gets 2.
        if (whole.x < 1e-6f || whole.y < 1e-6f) return {};
        return Vector2{length(host.Get(), {1, 0, 0}), length(host.Get(), {0, 1, 0})} / whole;
    }
};

/// Two shapes that began to touch in this step.
struct World2D::Meeting {
    Ref<Shape2D> a, b;
    Vector2 normal;   ///< from a to b
    Vector2 velocity; ///< of a, seen from b
};

struct World2D::Listener final : b2ContactListener {
    std::vector<Meeting> meetings;

    // Box2D calls this during its step, when bodies and fixtures can't be created or destroyed, so
    // the meeting is only noted and told later by Step.
    void BeginContact(b2Contact* contact) override {
        b2WorldManifold touch;
        contact->GetWorldManifold(&touch);
        auto shape = [](b2Fixture* fixture) { return reinterpret_cast<Shape2D*>(fixture->GetUserData().pointer); };
        auto velocity = [](b2Fixture* fixture) { return FromBox2D(fixture->GetBody()->GetLinearVelocity()); };
        b2Fixture *a = contact->GetFixtureA(), *b = contact->GetFixtureB();
        meetings.push_back({shape(a), shape(b), {touch.normal.x, touch.normal.y}, velocity(a) - velocity(b)});
    }
};

static PerRun<World2D> world2D;
World2D& World2D::Get() { return *world2D; }

World2D::World2D() : world(std::make_unique<b2World>(b2Vec2(0, -9.81f))), listener(std::make_unique<Listener>()) {
    world->SetContactListener(listener.get());
    world->SetAllowSleeping(false);
}

// Defined here because Member and Listener are complete types only in this file.
World2D::~World2D() = default;

// One member stands for the object however many components it has. Its library body is made later,
// by the first Follow.
void World2D::Add(SceneObject& host) {
    auto known = std::ranges::find(members, &host, [](auto& member) { return member->host.Get(); });
    if (known == members.end()) {
        known = members.insert(known, std::make_unique<Member>());
        (*known)->host = &host;
    }
    (*known)->uses++;
}

void World2D::Remove(SceneObject& host) {
    auto known = std::ranges::find(members, &host, [](auto& member) { return member->host.Get(); });
    if (known == members.end() || --(*known)->uses > 0) return;
    // Destroying the body takes its fixtures along, so the forms need no cleanup of their own.
    if ((*known)->object) world->DestroyBody((*known)->object);
    members.erase(known);
}

std::vector<Ref<Shape2D>> World2D::Shapes() const {
    std::vector<Ref<Shape2D>> shapes;
    for (auto& member : members)
        for (auto& shape : member->host->GetComponents<Shape2D>())
            if (shape->IsActiveAndEnabled()) shapes.push_back(shape);
    return shapes;
}

void World2D::FollowShapes(Member& member) {
    const Vector2 scale = member.Scale();
    auto isCurrent = [&](const Member::Form& form) {
        return form.shape && form.shape->IsActiveAndEnabled() &&
               Distance(form.reach, form.shape->Reach() * scale) < 1e-3f;
    };
    // Forms whose shape is gone, disabled or resized lose their fixture here, and the loop below
    // makes a new one where needed. With reach 50, a scale going from 2 to 1 changes 100 to 50 and
    // forces this.
    std::erase_if(member.forms, [&](auto& form) {
        bool isOver = !isCurrent(form);
        if (isOver) member.object->DestroyFixture(form.fixture);
        return isOver;
    });
    for (auto& component : member.host->Components()) {
        auto* shape = As<Shape2D>(component.Get());
        if (!shape || !shape->IsActiveAndEnabled() ||
            std::ranges::find(member.forms, shape, [](auto& form) { return form.shape.Get(); }) != member.forms.end())
            continue;
        const Vector2 reach = shape->Reach() * scale, size = reach / UnitsPerMetre;
        // No form is stored for it, so it is tried again in each step and gets its fixture once it
        // is large enough.
        if (size.x < b2_linearSlop || size.y < b2_linearSlop) continue; // nothing can meet it
        b2CircleShape circle;
        // A circle can't be stretched: reach 50 under a scale of 1 by 2 gives radius 1, from the
        // longer axis.
        circle.m_radius = std::max(size.x, size.y);
        b2PolygonShape box;
        box.SetAsBox(size.x, size.y);
        b2FixtureDef definition;
        // The library copies the shape, so locals are enough.
        definition.shape = shape->IsRound() ? static_cast<b2Shape*>(&circle) : &box;
        definition.restitution = shape->bounce;
        definition.restitutionThreshold = 0; // slow ones bounce as well
        definition.friction = shape->friction;
        // Gives the body a first mass and inertia, which Follow then scales to the mass of the
        // component.
        definition.density = 1;
        definition.userData.pointer = reinterpret_cast<uintptr_t>(shape);
        member.forms.push_back({shape, reach, member.object->CreateFixture(&definition)});
    }
}

void World2D::Follow(Member& member) {
    // Looked up anew in each step, so a body added or removed later is noticed. Without an enabled
    // one the object is static.
    member.body = member.host->GetComponent<Body2D>();
    const Body2D* body = member.body && member.body->IsActiveAndEnabled() ? member.body.Get() : nullptr;
    const auto place = member.PlaceOnCanvas();
    if (!member.object) {
        b2BodyDef definition;
        definition.position = ToBox2D(place.middle);
        member.object = world->CreateBody(&definition);
        // NaN equals nothing, not even itself, so the comparison below is sure to set the
        // transform the first time, including the angle that the definition leaves out.
        member.shown = {{NAN, NAN}, 0};
    }
    b2Body& object = *member.object;
    const b2BodyType type = !body ? b2_staticBody : body->isKinematic ? b2_kinematicBody : b2_dynamicBody;
    if (object.GetType() != type) object.SetType(type);
    object.SetEnabled(!body || body->isSimulated);
    FollowShapes(member);
    // Only a move by others is taken over. If the last step went from 0 to 10 and Show put the
    // object at 5, it still stands where it was shown, and the library's body rightly stays at 10.
    // After a foreign move all three places agree, so nothing glides from the old one.
    if (place != member.shown) {
        object.SetTransform(ToBox2D(place.middle), ToRadians(place.angle));
        member.before = member.now = member.shown = place;
    }
    if (!body) return;

    object.SetFixedRotation(!body->turns);
    object.SetLinearDamping(body->drag);
    object.SetGravityScale(body->gravity);
    b2MassData mass;
    object.GetMassData(&mass);
    // Creating or destroying fixtures and changing fixed rotation make the library compute the
    // mass from density again, so this has to come after them. Inertia grows in proportion: a box
    // of 100 by 100 has mass 1, and a mass of 3 triples both.
    if (mass.mass != body->mass && type == b2_dynamicBody) {
        mass.I *= body->mass / std::max(mass.mass, 1e-6f);
        mass.mass = std::max(body->mass, 1e-4f);
        object.SetMassData(&mass);
    }
    // Code may have changed the velocity since the last step; Step reads the result back.
    object.SetLinearVelocity(ToBox2D(body->velocity));
    object.ApplyForceToCenter(ToBox2D(body->force), true);
}

void World2D::Step() {
    if (members.empty()) return;
    for (auto& member : members) Follow(*member);
    world->Step(Clock::FixedStep, 8, 3);
    for (auto& member : members) {
        if (!member->body) continue;
        if (member->body->isSimulated) member->body->velocity = FromBox2D(member->object->GetLinearVelocity());
        // Forces count for one step, also when the body isn't simulated and they had no effect.
        member->body->force = {};
        member->before = std::exchange(
            member->now, {FromBox2D(member->object->GetPosition()), ToDegrees(member->object->GetAngle())});
    }
    // Told after the loops over the members, because a handler may enable or disable components
    // and so change that list. The exchange empties the notes for the next step.
    for (auto& meeting : std::exchange(listener->meetings, {})) {
        auto tell = [](const Ref<Shape2D>& shape, const Contact2D& contact) {
            Handlers::Tell(&shape->Host(), &IContact2D::OnContact, contact);
        };
        // The noted normal points from a to b, but a handler expects it to point from the other
        // shape to its own, so it is turned round for a. For b the velocity is turned instead.
        tell(meeting.a, {meeting.b, -meeting.normal, meeting.velocity});
        tell(meeting.b, {meeting.a, meeting.normal, -meeting.velocity});
    }
}

void World2D::Show(float share) {
    for (auto& member : members) {
        if (!member->body || !member->object || member->before == member->now) continue;
        if (member->PlaceOnCanvas() != member->shown) continue; // somebody holds it
        // Share 0 is the place before the last step and 1 the one after it: from 10 to 20, a share
        // of 0.25 gives 12.5.
        member->PutAt({Lerp(member->before.middle, member->now.middle, share),
                       Lerp(member->before.angle, member->now.angle, share)},
                      member->body->turns);
        // Read back instead of keeping the goal: rounding, or an angle that wasn't applied, would
        // make the exact comparison take this for a move by others.
        member->shown = member->PlaceOnCanvas();
    }
}

void Physics2D::Step() { World2D::Get().Step(); }

void Physics2D::Show(double sinceLastStep) {
    // A late frame stops at the last computed place and doesn't run ahead of it; half a step gives
    // 0.5.
    World2D::Get().Show(Clamp01(static_cast<float>(sinceLastStep / Clock::FixedStep)));
}

}
