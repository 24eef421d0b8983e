/*
 * Walks agents through a small shop and checks how long they take, where they end and how near
 * they come to others. Most tests place agents with `Agent`, send them off with `WalkTo` and judge
 * the returned seconds or the positions it gathers in `track`. Others call `SetDestination`
 * themselves and run the scene for a fixed time, where something has to change on the way. The
 * bounds follow from the sizes in the scene and a pace of at most 1.5 m/s.
 */
#include "engine/navigation/Navigation.h"

#include "engine/navigation/NavAgent.h"
#include "engine/navigation/NavObstacle.h"
#include "engine/navigation/NavSurface.h"
#include "engine/physics/Collider.h"
#include "engine/solid/SolidTypes.h"
#include "support/EngineTest.h"

namespace merivo {

// The floor's top is at y = 0 and spans x from -4 to 12 and z from -4 to 4. The shelf covers x
// from -2.5 to 2.5, and the doorway is the gap in the wall from z = -3.5 to -2. The door's
// collider alone must not block the way: its `NavObstacle` starts disabled, and agents walk
// through.
struct NavigationTest : EngineTest {
    /// Two rooms of 8 × 8 metres with a shelf in the first one; a door leads to the second.
    Ref<SceneObject> shop = scene.Load(R"({"name": "Shop", "components": ["NavSurface"], "children": [
        {"name": "Floor", "position": [4, -0.5, 0], "components": [{"type": "BoxCollider", "size": [16, 1, 8]}]},
        {"name": "Shelf", "position": [0, 1, 0], "components": [{"type": "BoxCollider", "size": [5, 2, 0.6]}]},
        {"name": "Wall", "position": [4, 1, 1], "components": [{"type": "BoxCollider", "size": [0.2, 2, 6]}]},
        {"name": "Wall", "position": [4, 1, -3.75], "components": [{"type": "BoxCollider", "size": [0.2, 2, 0.5]}]},
        {"name": "Door", "position": [4, 1, -2.75], "components": [
            {"type": "BoxCollider", "size": [0.2, 2, 1.5]}, {"type": "NavObstacle", "size": [0.2, 2, 1.5], "enabled": false}]}
    ]})");

    Ref<NavAgent> Agent(Vector3 place) {
        auto object = Object("Anna");
        object->SetPosition(place);
        return object->AddComponent<NavAgent>();
    }
    /// As the player's walk knows it.
    static bool HasArrived(const Ref<NavAgent>& agent) {
        // A pending path never counts as arrival, whatever distance is left from before. With a
        // path the agent must also have slowed down, to about 0.32 m/s (0.1 is the square).
        return !agent->IsPathPending() && agent->RemainingDistance() <= agent->StoppingDistance() &&
               (!agent->HasPath() || agent->Velocity().SquaredLength() <= 0.1f);
    }
    /// In seconds; negative when it took more than this.
    double WalkTo(const Ref<NavAgent>& agent, Vector3 goal, double patience = 30) {
        agent->SetDestination(goal);
        // The path has to be pending at once, or the first check in the loop could take the last
        // goal's arrival for this one and return 0.
        EXPECT_TRUE(agent->IsPathPending());
        for (double time = 0; time < patience; time += 1.0 / 60) {
            if (HasArrived(agent)) return time;
            Step();
            track.push_back(agent->Host().Position());
        }
        // Tests for failure expect a result below 0; those with a lower bound such as
        // `EXPECT_GT(..., 2)` therefore prove both arrival and a plausible duration.
        return -1;
    }
    // Grows with each `WalkTo` of a test and is not cleared; steps made by `Run` are not in it.
    std::vector<Vector3> track;
};

TEST_F(NavigationTest, AnAgentWalksRoundAShelf) {
    auto agent = Agent({0, 0, -2});
    double time = WalkTo(agent, {0, 0, 2});
    // Straight across would be 4 m, or about 2.7 s at 1.5 m/s, so 4.8 s is only reached by a
    // detour.
    EXPECT_GT(time, 4.8) << "through the shelf";
    EXPECT_LT(time, 8);
    EXPECT_LT(Distance(agent->Host().Position(), {0, 0, 2}), 0.06);
    Vector3 before = track.front();
    for (Vector3 place : track) {
        EXPECT_NEAR(place.y, 0, 0.015);
        // The shelf's half sizes, 2.5 and 0.3, each widened by 0.2 for the walker's body.
        EXPECT_FALSE(std::abs(place.x) < 2.7f && std::abs(place.z) < 0.5f) << ToText(place);
        EXPECT_LT(Distance(before, place), 1.5 / 60) << "at most a stroll";
        before = place;
    }
    Run(1);
    EXPECT_EQ(agent->Velocity(), Vector3());
}

TEST_F(NavigationTest, GuestsStayBeforeTheCounterUnlessTheyWerePutBehindIt) {
    // This counter covers x from 5 to 11 and z from 0.5 to 3.5, so goals at z = 1.5 and 2 lie
    // inside it. The clerk gets there, while the guest arrives at its front edge near z = 0.5.
    scene.Load(
        R"({"position": [8, 0, 2], "components": [{"type": "NavObstacle", "size": [6, 1, 3], "letsStaffPass": true}]})");
    auto guest =
        scene.Load<NavAgent>(R"({"position": [8, 0, -2], "components": [{"type": "NavAgent", "isGuest": true}]})");
    auto clerk = Agent({10, 0, -2});
    EXPECT_GT(WalkTo(clerk, {10, 0, 2}), 2);
    EXPECT_GT(WalkTo(guest, {8, 0, 1.5f}), 1);
    EXPECT_NEAR(guest->Host().Position().z, 0.5, 0.3);
    // Having been put inside, the guest may walk out and later return to a place that was closed
    // to it before.
    guest->Host().SetPosition({8, 0, 2});
    Step();
    EXPECT_GT(WalkTo(guest, {8, 0, -2}), 2);
    EXPECT_GT(WalkTo(guest, {8, 0, 2}), 2) << "it belongs there";
}

TEST_F(NavigationTest, AClosedDoorCountsAtOnce) {
    auto agent = Agent({2, 0, -2.75f});
    auto door = shop->Find("Door")->GetComponent<NavObstacle>();
    EXPECT_GT(WalkTo(agent, {6, 0, -2.75f}), 2);
    door->SetEnabled(true);
    // Unlike the counter's edge, the near side of a closed door is no arrival: the walk lasts its
    // 10 s and gives -1.
    EXPECT_LT(WalkTo(agent, {2, 0, -2.75f}, 10), 0);
    EXPECT_NEAR(agent->Host().Position().x, 4.5, 0.3) << "as near as it gets";
    door->SetEnabled(false);
    EXPECT_GT(WalkTo(agent, {2, 0, -2.75f}), 1);

    agent->SetDestination({6, 0, -2.75f});
    // At 1.5 m/s half a second is at most 0.75 m, so the agent is still well before the door at x
    // = 4 when it closes.
    Run(0.5);
    door->SetEnabled(true);
    Run(5);
    EXPECT_LT(agent->Host().Position().x, 4) << "closed on the way";
    EXPECT_FALSE(HasArrived(agent));
}

TEST_F(NavigationTest, GoalsAreOnTheGroundOrNeverReached) {
    auto agent = Agent({-3, 0, -2});
    // The goal is 1 m beyond the floor and half a metre up; it is moved to the nearest place to
    // stand, about 0.3 m inside the edge. One 56 m off is left as it was given and never reached.
    WalkTo(agent, {-3, 0.5f, 5});
    EXPECT_NEAR(agent->Destination().y, 0, 0.015);
    EXPECT_NEAR(agent->Destination().z, 3.7, 0.15) << "the floor ends there";
    EXPECT_LT(Distance(agent->Host().Position(), agent->Destination()), 0.06);
    EXPECT_LT(WalkTo(agent, {0, 0, 60}, 2), 0);
    EXPECT_EQ(agent->Destination(), Vector3(0, 0, 60));
    // A goal that is not a number must neither count as reached nor break the steps that follow.
    EXPECT_LT(WalkTo(agent, {NAN, 0, 0}, 2), 0);

    EXPECT_TRUE(Navigation::Sample({-3, 1, 0}, 4));
    EXPECT_FALSE(Navigation::Sample({-3, 0, 20}, 4));
    // The shelf's top at y = 2 would be within the 4 m as well, so the height is checked along
    // with the distance from its middle.
    auto place = Navigation::Sample({0, 0, 0}, 4);
    ASSERT_TRUE(place);
    EXPECT_GT(std::abs(place->z), 0.55f) << "not inside the shelf";
    EXPECT_LT(place->y, 0.1f) << "nor on top of it";
}

TEST_F(NavigationTest, StepsOfAnAnimationMoveAnAgent) {
    auto agent = Agent({-3, 0, -3});
    agent->SetDestination({3, 0, -3});
    Step();
    EXPECT_FALSE(agent->IsPathPending());
    EXPECT_TRUE(agent->HasPath());
    EXPECT_NEAR(agent->RemainingDistance(), 6, 0.1);
    Vector3 start = agent->Host().Position();
    // Drives the agent for 60 steps with a velocity of its own instead of the path's. The result
    // is measured from the first `start`, so the offsets of successive calls add up.
    auto animate = [&](Vector3 velocity) {
        for (int i = 0; i < 60; i++) {
            agent->SetVelocity(velocity);
            Step();
        }
        return agent->Host().Position() - start;
    };
    EXPECT_LT(animate({}).Length(), 0.01);
    EXPECT_GT(agent->DesiredVelocity().x, 1) << "what the path asks for";
    EXPECT_NEAR(animate({0.5f, 0, 0}).x, 0.5, 0.02);
    agent->SetVelocity({NAN, 0, 0});
    // Three metres are asked for, but from z = -3 only 0.7 m remain before the walkable edge near
    // -3.7.
    EXPECT_NEAR(animate({0, 0, -3}).z, -0.7, 0.1) << "no further than the floor";
}

TEST_F(NavigationTest, StoppedAndSwitchedOffAgents) {
    auto agent = Agent({-3, 0, -3});
    agent->SetDestination({3, 0, -3});
    Run(1);
    agent->SetStopped(true);
    // Gives the agent time to come to a halt, since its place is compared exactly afterwards.
    Run(0.5);
    Vector3 place = agent->Host().Position();
    Run(1);
    EXPECT_EQ(agent->Host().Position(), place);
    EXPECT_TRUE(agent->HasPath());
    EXPECT_EQ(agent->DesiredVelocity(), Vector3());
    agent->SetStopped(false);
    Run(0.5);
    EXPECT_GT(agent->Host().Position().x, place.x + 0.3);

    agent->SetEnabled(false);
    // While switched off, the agent must not pull its object back. Switched on again it starts
    // from the new place and still heads for the old goal, which is not set a second time.
    agent->Host().SetPosition({-3, 0, 3});
    Run(0.5);
    EXPECT_EQ(agent->Host().Position(), Vector3(-3, 0, 3));
    agent->SetEnabled(true);
    Run(0.5);
    EXPECT_LT(Distance(agent->Host().Position(), {-3, 0, 3}), 1) << "it goes on from there";
    Run(10);
    EXPECT_LT(Distance(agent->Host().Position(), {3, 0, -3}), 0.06);
}

TEST_F(NavigationTest, PeopleWhoStandAreWalkedAround) {
    auto standing = Agent({0, 0, -2.5f}), walking = Agent({-3, 0, -2.5f});
    // Begins above any distance that occurs here, so the first step already replaces it.
    float nearest = 10;
    walking->SetDestination({3, 0, -2.5f});
    for (int i = 0; i < 360; i++) {
        Step();
        nearest = std::min(nearest, Distance(standing->Host().Position(), walking->Host().Position()));
    }
    EXPECT_GT(nearest, 0.45f);
    EXPECT_LT(Distance(walking->Host().Position(), {3, 0, -2.5f}), 0.06);
    EXPECT_LT(Distance(standing->Host().Position(), {0, 0, -2.5f}), 0.001) << "no sliding feet";
}

TEST_F(NavigationTest, PeopleGetPastThoseRightInFrontOfThem) {
    auto standing = Agent({0, 0, -2.5f}), walking = Agent({-0.61f, 0, -2.5f});
    walking->SetDestination({3, 0, -2.5f});
    float nearest = 10;
    for (int i = 0; i < 60 * 8; i++) {
        walking->SetVelocity(walking->DesiredVelocity()); // as steps do, so that they begin from a stand
        Step();
        nearest = std::min(nearest, Distance(standing->Host().Position(), walking->Host().Position()));
    }
    EXPECT_LT(Distance(walking->Host().Position(), {3, 0, -2.5f}), 0.1);
    EXPECT_GT(nearest, 0.45f);
}

TEST_F(NavigationTest, WhoStandsInADoorKeepsNobodyForEver) {
    // The trolley fills z from -2.7 to -2, which leaves 0.8 m of the doorway, and the standing
    // agent is in the very middle of that. There is no way round, so the walker must get through
    // after a while.
    scene.Load(
        R"({"name": "Trolley", "position": [4, 1, -2.35], "components": [{"type": "NavObstacle", "size": [0.2, 2, 0.7]}]})");
    auto standing = Agent({4, 0, -3.1f}), walking = Agent({2, 0, -3.1f});
    double time = WalkTo(walking, {6, 0, -3.1f});
    EXPECT_GT(time, 6) << "it tries to get round them first";
    EXPECT_LT(time, 15);
    EXPECT_LT(Distance(standing->Host().Position(), {4, 0, -3.1f}), 0.2) << "not pushed along";
    // Somebody with a goal who has been stopped must be treated like one who merely stands, and
    // not be waited for endlessly.
    standing->SetDestination({2, 0, -3.1f});
    standing->SetStopped(true); // by a talk
    EXPECT_GT(WalkTo(walking, {2, 0, -3.1f}, 15), 6);
}

/// As the learner does.
TEST_F(NavigationTest, WhoKeepsMuchRoomKeepsNobodyFromTheirGoal) {
    // The guest's goal is 0.7 m from this agent and so inside its berth of 1.1, yet it must be
    // reached.
    scene.Load(R"({"position": [5, 0, -2.3], "components": [{"type": "NavAgent", "berth": 1.1}]})");
    auto guest = Agent({7, 0, -2.3f});
    EXPECT_GT(WalkTo(guest, {5.7f, 0, -2.3f}), 0.8);
}

TEST_F(NavigationTest, WhoIsSentElsewhereOnTheWayIsNotHeldUp) {
    auto learner = scene.Load<NavAgent>(
        R"({"position": [-3, 0, -2.5], "components": [{"type": "NavAgent", "berth": 1.1, "speed": 0.5}]})");
    auto standing = Agent({1, 0, -3.2f});
    learner->SetDestination({-2, 0, -2.5f});
    // At 0.5 m/s the first goal, 1 m away, is at best half reached, so the new one comes in
    // mid-walk.
    Run(1);
    WalkTo(learner, {3, 0, -2.5f});
    float nearest = 10;
    for (Vector3 place : track) nearest = std::min(nearest, Distance(place, standing->Host().Position()));
    // The straight line passes the standing agent at 0.7 m; more than 0.95 shows that the learner
    // swings out.
    EXPECT_GT(nearest, 0.95f) << "others keep their distance";
}

TEST_F(NavigationTest, MeshesCarryPeople) {
    AddSolidTypes();
    // Takes the shop's floor at y = 0 away, so that only the mesh can carry the agent. It is 0.2
    // thick around y = 0, hence the expected height of 0.1.
    shop->SetActive(false);
    scene.Load(R"({"name": "Hall", "components": ["NavSurface"], "children": [
        {"name": "Floor", "components": [{"type": "MeshCollider", "mesh": {"type": "BoxMesh", "size": [8, 0.2, 8]}}]}]})");
    auto agent = Agent({-3, 0.1f, -3});
    EXPECT_GT(WalkTo(agent, {3, 0.1f, 3}), 5);
    EXPECT_NEAR(agent->Host().Position().y, 0.1, 0.015);
}

TEST_F(NavigationTest, FloorsCanBeDrawn) {
    shop->SetActive(false);
    auto agent = Agent({2, 5, 2});
    EXPECT_LT(WalkTo(agent, {3, 5, 3}, 1), 0) << "no ground yet";
    scene.Load(R"({"name": "Deck", "position": [0, 5, 0], "components": [
        {"type": "NavSurface", "floors": [[[0, 0, 0], [0, 0, 6], [6, 0, 6], [6, 0, 0]]]}]})");
    // The agent existed before the deck and must find it without being made anew. The outline is
    // local to the object, so its y of 0 means 5 in the scene.
    EXPECT_GT(WalkTo(agent, {4, 5, 4}), 1);
    EXPECT_NEAR(agent->Host().Position().y, 5, 0.015);
}

}
