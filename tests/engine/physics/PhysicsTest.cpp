/*
 * Checks rays, triggers, a walking character, falling bodies and pointer clicks against small
 * scenes. Several tests change an object and cast a ray with no step in between, so queries must
 * see the scene as it is now and not as the last step left it. Trigger events and falling, by
 * contrast, need `Run` before anything is expected. Two small components, `Door` and `Bell`,
 * record what they are told, so that tests can compare it.
 */
#include "engine/physics/Physics.h"

#include "engine/input/PointerHandlers.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/RigidBody.h"
#include "engine/physics/TriggerHandlers.h"
#include "engine/solid/MeshRenderer.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Lists who is inside.
class Door final : public Component, public ITriggerEnter, public ITriggerExit {
    TYPE(Door, Component)
public:
    void OnTriggerEnter(const Ref<Collider>& other) override { inside.push_back(other->Host().Name()); }
    // Removes by name, so people in one test need different names.
    void OnTriggerExit(const Ref<Collider>& other) override { std::erase(inside, other->Host().Name()); }
    std::vector<std::string> inside;
};

}

struct PhysicsTest : EngineTest {
    // Has to come before a scene that names "Door" among its components is loaded.
    PhysicsTest() { Types::Add<Door>(); }

    static std::string NameOf(const std::optional<PhysicsHit>& hit) { return hit ? hit->object->Name() : ""; }
    static constexpr Ray Ahead{{0, 1, 0}, {0, 0, 1}};
};

TEST_F(PhysicsTest, RaysSeeWhatIsThereAtThisMoment) {
    auto shelf = scene.Load(R"({"name": "Shelf", "position": [0, 1, 5], "components": ["BoxCollider"], "layer": 8})");
    auto zone = scene.Load(
        R"({"name": "Zone", "position": [0, 1, 2], "components": [{"type": "SphereCollider", "trigger": true}]})");
    auto hit = Physics::RayCast(Ahead);
    ASSERT_EQ(NameOf(hit), "Shelf") << "rays pass through triggers";
    // A box is 1 wide by default, so the front of the shelf at z = 5 is met at 4.5; a ray of 4.4
    // just falls short.
    EXPECT_NEAR(hit->distance, 4.5, 0.01);
    EXPECT_NEAR(hit->point.z, 4.5, 0.01);
    EXPECT_NEAR(hit->normal.z, -1, 0.01);

    EXPECT_FALSE(Physics::RayCast(Ahead, 4.4f));
    EXPECT_FALSE(Physics::RayCast(Ahead, 30, LayerMask::Of(0)));
    EXPECT_TRUE(Physics::RayCast(Ahead, 30, LayerMask::Named("ClickableToWalkArea")));
    // A layer name that does not exist gives a mask that meets nothing, rather than everything.
    EXPECT_FALSE(Physics::RayCast(Ahead, 30, LayerMask::Named("Nowhere")));

    zone->GetComponent<Collider>()->SetTrigger(false);
    EXPECT_EQ(NameOf(Physics::RayCast(Ahead)), "Zone");
    zone->SetPosition({0, 1, 0});
    EXPECT_EQ(NameOf(Physics::RayCast(Ahead)), "Shelf") << "it starts inside the zone";
    // The left side is now at 0.6 - 0.5 = 0.1, just beside the ray. Scaled by 1.3 it reaches
    // -0.05, and with a size of 0.5 it draws back to 0.275.
    shelf->SetPosition({0.6f, 1, 5});
    EXPECT_FALSE(Physics::RayCast(Ahead));
    shelf->SetLocalScale({1.3f, 1, 1});
    EXPECT_TRUE(Physics::RayCast(Ahead));
    shelf->GetComponent<BoxCollider>()->SetSize({0.5f, 1, 1});
    EXPECT_FALSE(Physics::RayCast(Ahead));
    // Turned by 90 degrees, the depth of 2 lies along x and reaches from -0.4 to 1.6.
    shelf->SetLocalEulerAngles({0, 90, 0});
    shelf->SetLocalScale({1, 1, 2});
    EXPECT_TRUE(Physics::RayCast(Ahead)) << "turned, its long side reaches the ray";
    shelf->SetActive(false);
    EXPECT_FALSE(Physics::RayCast(Ahead));
}

TEST_F(PhysicsTest, MeshesAreMetWhereTheyAreSeen) {
    Mesh::Data slope; // rises by 1 over 1, towards z
    for (Vector3 corner : {Vector3(), Vector3(0, 1, 1), Vector3(1, 0, 0)})
        slope.vertices.emplace_back().position = corner;
    slope.indices = {0, 1, 2};
    auto object = Object("Slope");
    object->SetPosition({-1, 0, 0});
    object->SetLocalScale({2, 1, 3});
    object->AddComponent<MeshRenderer>()->SetMesh(New<Mesh>(slope));
    // Without a mesh of its own the collider takes the renderer's.
    auto collider = object->AddComponent<MeshCollider>();
    // Scaled by 3 along z, the slope rises by 1 over 3, so at z = 1.5 it is 0.5 high. The ray at x
    // = 0.5 is past the slanted side, which is at x = 0 there.
    auto hit = Physics::RayCast({{-0.5f, 5, 1.5f}, {0, -1, 0}});
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit->point.y, 0.5, 1e-3);
    EXPECT_GT(hit->normal.y, 0.9f);
    EXPECT_FALSE(Physics::RayCast({{0.5f, 5, 1.5f}, {0, -1, 0}})) << "beside the triangle";
    // A mesh of its own goes before the renderer's: the box reaches z = 1.5 after scaling and is
    // met at 1.4.
    collider->SetMesh(New<BoxMesh>(Vector3(1, 1, 1)));
    EXPECT_TRUE(Physics::RayCast({{-1, 5, 1.4f}, {0, -1, 0}}));
    collider->SetMesh(New<Mesh>());
    object->GetComponent<MeshRenderer>()->SetMesh(nullptr);
    EXPECT_FALSE(Physics::RayCast({{-0.5f, 5, 1.5f}, {0, -1, 0}}));
}

TEST_F(PhysicsTest, DoorsKnowWhoIsInside) {
    auto door = scene.Load<Door>(
        R"({"name": "Door", "components": ["Door", {"type": "BoxCollider", "trigger": true, "size": 2}]})");
    auto person = [&](const char* name) {
        auto object = Object(name);
        object->SetPosition({5, 0, 0});
        auto body = Object("Body", object);
        // The door notes the name of the collider's object, which is this child, so the child must
        // be called like the person.
        body->SetName(name);
        body->AddComponent<CapsuleCollider>();
        object->AddComponent<RigidBody>()->SetKinematic(true);
        return object;
    };
    // Stands in the doorway without a body and must not be reported.
    scene.Load(R"({"name": "Wall", "components": ["BoxCollider"]})");
    auto anna = person("Anna"), berit = person("Berit"), olav = person("Olav"), erik = person("Erik");
    using testing::ElementsAre;
    Run(0.1);
    EXPECT_THAT(door->inside, ElementsAre()) << "what stands still comes from nowhere";
    // One at a time, because `ElementsAre` also compares the order of entry.
    for (auto& each : {anna, berit, olav, erik}) {
        each->SetPosition({0.5f, 0, 0});
        Run(0.1);
    }
    EXPECT_THAT(door->inside, ElementsAre("Anna", "Berit", "Olav", "Erik"));
    // Moving away, being switched off and being destroyed must each count as leaving. For the
    // destroyed one the exit still has to pass a collider whose name can be read, or `Door` could
    // not strike it off.
    anna->SetPosition({5, 0, 0});
    berit->SetActive(false);
    DestroyNow(olav);
    Run(0.1);
    EXPECT_THAT(door->inside, ElementsAre("Erik"));
    // Switching off the door's own collider must also report those inside as gone.
    door->GetComponent<Collider>()->SetEnabled(false);
    Run(0.1);
    EXPECT_THAT(door->inside, ElementsAre());
}

TEST_F(PhysicsTest, WallsStopAPlayerAndLetHerSlide) {
    scene.Load(R"({"name": "Room", "children": [
        {"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [20, 1, 20]}]},
        {"name": "Wall", "position": [0, 1, 3], "components": [{"type": "BoxCollider", "size": [6, 2, 1]}]},
        {"name": "Step", "position": [-5, 0, 3], "components": [{"type": "BoxCollider", "size": [2, 0.4, 1]}]}]})");
    auto player = Object("Player")->AddComponent<CharacterController>();
    auto walk = [&](Vector3 step, int times) {
        for (int i = 0; i < times; i++) player->Move(step);
        return player->Host().Position();
    };
    // `Move` returns true while there is a way to go and false once the wall takes up the whole
    // step.
    EXPECT_TRUE(player->Move({0, 0, 0.1f}));
    Vector3 place = walk({0, 0, 0.1f}, 50);
    EXPECT_NEAR(place.z, 2.2, 0.02) << "the wall begins at 2.5, and she is 0.3 thick";
    EXPECT_NEAR(place.y, 0, 0.01);
    EXPECT_FALSE(player->Move({0, 0, 0.1f}));

    // Twenty diagonal steps make 2 m along x although the wall blocks z: only the blocked part of
    // a step is lost.
    place = walk({0.1f, 0, 0.1f}, 20);
    EXPECT_NEAR(place.x, 2, 0.05);
    EXPECT_NEAR(place.z, 2.2, 0.02);
    // Brings her to x = 4, beyond the wall's end at 3, so the way ahead is free.
    walk({0.1f, 0, 0.1f}, 20);
    EXPECT_GT(walk({0, 0, 0.1f}, 20).z, 4) << "round the corner";

    player->Host().SetPosition({-5, 0, 0});
    place = walk({0, 0, 0.1f}, 30);
    EXPECT_NEAR(place.z, 3, 0.1);
    // The box is 0.4 high around y = 0, so its top, and her feet, are at 0.2.
    EXPECT_NEAR(place.y, 0.2, 0.03) << "on the step";
}

TEST_F(PhysicsTest, BodiesFallAndComeToRest) {
    scene.Load(
        R"({"name": "Floor", "position": [0, -0.5, 0], "components": [{"type": "BoxCollider", "size": [20, 1, 20]}]})");
    // One body carries the colliders of both children. They are centred at 0.5 and 1 high, so the
    // parent comes to rest at y = 0, while a ray names the child it meets.
    auto box = scene.Load(R"({"name": "Box", "position": [0, 3, 0], "components": ["RigidBody"], "children": [
        {"name": "Left", "position": [-0.5, 0.5, 0], "components": ["BoxCollider"]},
        {"name": "Right", "position": [0.5, 0.5, 0], "components": ["BoxCollider"]}]})");
    Run(0.5);
    // Half of 9.81 times 0.5 squared is about 1.23 m of fall, which leaves y near 1.77; the
    // tolerance allows for the fixed steps.
    EXPECT_NEAR(box->Position().y, 3 - 9.81 / 2 * 0.25, 0.15);
    EXPECT_NEAR(box->GetComponent<RigidBody>()->Velocity().y, -9.81 * 0.5, 0.3);
    Run(2);
    EXPECT_NEAR(box->Position().y, 0, 0.03);
    EXPECT_EQ(NameOf(Physics::RayCast({{0.5f, 5, 0}, {0, -1, 0}})), "Right");
    // A place set by hand wins over the simulated one, and in 0.1 s the box falls only about 0.05
    // from there.
    box->SetPosition({0, 8, 0});
    Run(0.1);
    EXPECT_NEAR(box->Position().y, 8, 0.1) << "lifted by somebody";
    box->GetComponent<RigidBody>()->SetKinematic(true);
    Run(1);
    EXPECT_NEAR(box->Position().y, 8, 0.1);
}

TEST_F(PhysicsTest, AFallingThingMayChangeBetweenTwoSteps) {
    auto box = scene.Load(
        R"({"name": "Box", "position": [0, 1, 5], "components": ["BoxCollider", {"type": "RigidBody", "gravity": false}]})");
    Run(0.1);
    EXPECT_FALSE(Physics::RayCast({{1, 1, 0}, {0, 0, 1}}));
    // The box grows from 0.5 to 1.5 on either side of the middle, so the ray at x = 1 meets it at
    // once, without another step.
    box->SetLocalScale({3, 3, 3});
    EXPECT_TRUE(Physics::RayCast({{1, 1, 0}, {0, 0, 1}}));
    // The collider must outlive its body and still be met by rays.
    DestroyNow(box->GetComponent<RigidBody>());
    EXPECT_TRUE(Physics::RayCast(Ahead)) << "it has stopped";
}

TEST_F(PhysicsTest, NothingIsLeftOfAThingWhoseBodyWentFirst) {
    auto box = scene.Load(R"({"name": "Box", "position": [0, 1, 3], "components": [
        "BoxCollider", {"type": "RigidBody", "gravity": false}]})");
    Run(0.1);
    ASSERT_EQ(NameOf(Physics::RayCast(Ahead)), "Box");
    // The reverse of the usual end: the body goes before its object, and the collider, by then
    // without a body, must still vanish with the object.
    DestroyNow(box->GetComponent<RigidBody>());
    DestroyNow(box);
    EXPECT_EQ(NameOf(Physics::RayCast(Ahead)), "");
}

/// Notes where it was clicked.
class Bell final : public Component, public IPointerClick {
    TYPE(Bell, Component)
public:
    void OnPointerClick(PointerData& data) override { places.push_back(data.hit.point); }
    std::vector<Vector3> places;
};

struct ColliderPointerTest : ScreenTest {};

TEST_F(ColliderPointerTest, TheMouseReachesWhatACameraSees) {
    Types::Add<Bell>();
    // Only the default layer is seen, so the pane on layer 5 must let clicks through although it
    // is nearer.
    scene.Load(R"({"name": "Eye", "components": ["Camera", {"type": "PhysicsRayCaster", "layers": ["Default"]}]})");
    // The collider is on the child, so the click has to find its way up to the parent's `Bell`.
    // The point at z = 4.5 is the front of the shell; the pane's would be 2.5.
    auto bell = scene.Load<Bell>(R"({"name": "Bell", "position": [0, 0, 5], "components": ["Bell"],
                                     "children": [{"name": "Shell", "components": ["BoxCollider"]}]})");
    scene.Load(R"({"name": "Pane", "position": [0, 0, 3], "components": ["BoxCollider"], "layer": 5})");
    auto click = [&](float x, float y) {
        pointer.Press(x, y);
        // A step after the press and another after the release let both be noticed as separate
        // events.
        Step();
        pointer.Release();
        Step();
    };
    Step();
    click(200, 150);
    ASSERT_EQ(bell->places.size(), 1u);
    EXPECT_NEAR(bell->places[0].z, 4.5, 0.01);
    click(20, 150);
    EXPECT_EQ(bell->places.size(), 1u);
    ShowImage("Sign");
    Step();
    click(200, 150);
    EXPECT_EQ(bell->places.size(), 1u) << "the interface lies over it";
}

}
