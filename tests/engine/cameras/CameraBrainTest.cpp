/*
 * Switches virtual cameras on and off and checks which one the brain shows, and whether the view
 * blends to it or cuts. The cameras of the fixture lie on the x axis, the player's at 0 and the
 * shelf's at 10, so the progress of a blend can be read from X() alone. The brain takes up a
 * change during the next Step(), and what is registered with AtEndOfFrame() looks at it within
 * that same frame.
 */
#include "engine/cameras/CameraBrain.h"

#include "engine/drawing/Camera.h"
#include "engine/physics/Collider.h"
#include "engine/physics/RigidBody.h"
#include "support/EngineTest.h"

namespace merivo {

namespace {

struct CameraBrainTest : EngineTest {
    CameraBrainTest() {
        auto main = Object("Main");
        main->SetTag("MainCamera");
        brain = main->AddComponent<CameraBrain>();
        player = Add("PlayerCamera", {0, 0, 0});
        shelf = Add("Shelf", {10, 0, 0});
        // Off from the start, so the first frame shows the player's camera and a test begins a
        // switch by enabling this one.
        shelf->SetEnabled(false);
    }
    static Ref<VirtualCamera> Add(std::string name, Vector3 place) {
        auto object = Object(std::move(name));
        object->SetPosition(place);
        return object->AddComponent<VirtualCamera>();
    }
    float X() const { return brain->Host().Position().x; }

    Ref<CameraBrain> brain;
    Ref<VirtualCamera> player, shelf;
};

TEST_F(CameraBrainTest, TheEndOfTheSameFrameKnowsOfASwitchAndABlendEnds) {
    Step();
    EXPECT_TRUE(brain->IsLive(player));
    EXPECT_FALSE(brain->IsBlending());

    bool wasBlending = false, wasLive = false;
    // Runs at the end of the next Step(), not here. The switch is made after this line and must
    // still be known by then.
    Engine::AtEndOfFrame([&] { wasBlending = brain->IsBlending(), wasLive = brain->IsLive(shelf); });
    shelf->SetEnabled(true);
    Step();
    EXPECT_TRUE(wasBlending && wasLive);
    float before = X();
    // Ten units in about 60 frames are 0.17 a frame on average. The limit of 0.3 leaves room for a
    // soft start and end but not for a leap.
    for (int frame = 0; frame < 61; frame++) {
        Step();
        EXPECT_GE(X(), before);
        EXPECT_LT(X() - before, 0.3f) << "no jump";
        before = X();
    }
    EXPECT_FALSE(brain->IsBlending());
    EXPECT_EQ(X(), 10);

    Engine::AtEndOfFrame([&] { wasBlending = brain->IsBlending(); });
    // Off and on between two frames leaves the same camera live, so there is nothing to blend
    // from.
    shelf->SetEnabled(false), shelf->SetEnabled(true);
    Step();
    EXPECT_FALSE(wasBlending) << "it was live already";
}

TEST_F(CameraBrainTest, WhoIsOffForAMomentCutsToTheNewPlace) {
    shelf->SetEnabled(true);
    Step();
    // Once another camera is there to step in for the missing frame, once there is none. Both
    // times the view must hold still for that frame and then be at the new place at once.
    for (bool withOthers : {true, false}) {
        player->SetEnabled(withOthers);
        shelf->Host().SetActive(false);
        Engine::AtEndOfFrame([&] {
            shelf->Host().SetPosition({X() + 20, 0, 0});
            shelf->Host().SetActive(true);
        });
        float before = X();
        Step();
        EXPECT_EQ(X(), before);
        Step();
        EXPECT_EQ(X(), before + 20);
        EXPECT_FALSE(brain->IsBlending());
    }
}

TEST_F(CameraBrainTest, ItCutsInPlaceOfFlyingThroughThingsOrSwingingRound) {
    Step();
    // Each call toggles the shelf's camera, so two calls go there and back. The two seconds at the
    // end let a blend finish before the next switch starts.
    auto cuts = [&] {
        shelf->SetEnabled(!shelf->IsEnabled());
        Step();
        Step();
        const bool isThere = !brain->IsBlending();
        Run(2);
        return isThere;
    };
    auto between = Object("Between");
    // Halfway between the two cameras, right in the path of the view.
    between->SetPosition({5, 0, 0});
    between->AddComponent<BoxCollider>();
    EXPECT_TRUE(cuts() && cuts());
    // With a body the same collider counts as something that can move, and no longer prevents a
    // blend.
    between->AddComponent<RigidBody>()->SetKinematic(true);
    EXPECT_FALSE(cuts() || cuts()) << "somebody will step aside";
    shelf->Host().SetLocalEulerAngles({0, 90, 0});
    EXPECT_TRUE(cuts() && cuts());
}

TEST_F(CameraBrainTest, TheHighestShowsAndAmongEqualsTheLastOneSwitchedOn) {
    // Without a blend one Step() is enough to see who has won.
    brain->SetBlendTime(0);
    auto map = Add("Map", {5, 0, 0});
    map->SetPriority(20);
    shelf->SetEnabled(true);
    Step();
    EXPECT_TRUE(brain->IsLive(map));
    map->SetPriority(0);
    Step();
    EXPECT_TRUE(brain->IsLive(shelf));
    // Switching off and on makes this camera the latest among equals.
    player->SetEnabled(false), player->SetEnabled(true);
    Step();
    EXPECT_TRUE(brain->IsLive(player));
    for (auto& camera : {map, shelf, player}) camera->SetEnabled(false);
    Step();
    EXPECT_FALSE(brain->Live());
    EXPECT_EQ(X(), 0) << "the view stays";
}

TEST_F(CameraBrainTest, ACameraKeepsWhomItLooksAtInTheMiddle) {
    auto anchor = Object("Anchor"), head = Object("Head");
    anchor->SetPosition({0, 1.5f, 1});
    head->SetPosition({0, 1.5f, 0});
    head->SetLocalEulerAngles({0, 90, 0});
    shelf->SetFollow(anchor);
    // The heading bias turns the offset by 180 degrees, from -0.5 to +0.5 along z, so the camera
    // stands at z = 1 + 0.5 = 1.5.
    shelf->SetFollowOffset({0, 0, -0.5f});
    shelf->SetHeadingBias(180);
    shelf->SetLookAt(head);
    shelf->SetAimOffset({0.1f, 0.1f, 0.5f});
    brain->SetBlendTime(0);
    shelf->SetEnabled(true);
    Step();
    auto& view = brain->Host();
    EXPECT_LT(Distance(view.Position(), {0, 1.5f, 1.5f}), 1e-3f);
    // The aim offset is added along the axes of the world: (0, 1.5, 0) and (0.1, 0.1, 0.5) give
    // this point, though the head is turned by 90 degrees. A cosine of 0.9999 allows less than one
    // degree.
    EXPECT_GT(Dot(view.Forward(), (Vector3(0.1f, 1.6f, 0.5f) - view.Position()).Normalized()), 0.9999f)
        << "whichever way the head looks";

    anchor->SetPosition({0, 1.5f, 3});
    Step();
    // The goal is now 3.5, but one frame covers only a small part of the way.
    EXPECT_LT(view.Position().z, 2) << "it follows softly";
    Run(3);
    EXPECT_NEAR(view.Position().z, 3.5f, 0.01f);
}

}

}
