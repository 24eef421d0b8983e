/*
 * Checks how a player is led by walks, teleports and keys, and what the promise of a walk tells
 * when it is replaced, stopped or finished. Load builds a camera, a floor and a player with the
 * wanted controllers. The tests then start walks through PlayerExtensions, let simulated time pass
 * and look at the promise and the place together. Several of them act at a delicate moment: while
 * the player still turns, inside the handler of a cancelled walk, or inside the event that reports
 * the arrival.
 */
#include "world/player/Player.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Input.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/CharacterController.h"
#include "foundation/events/EventBus.h"
#include "model/requirements/Requirement.h"
#include "support/Devices.h"
#include "support/EngineTest.h"
#include "world/World.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/PlayerControllers.h"

namespace merivo {

namespace {

struct PlayerTest : EngineTest {
    ScriptedKeyboard keys;
    /// With a camera of its own, on a floor of 20 by 20.
    Ref<Player> Load(const std::string& controllers) {
        AddWorld();
        scene.Load(R"({"name": "Main", "tag": "MainCamera", "components": ["Camera", "CameraBrain"]})");
        // The floor's top is at y = 0 and its edges are 10 away from the middle, where the player
        // starts.
        scene.Load(
            R"({"name": "Floor", "components": [{"type": "BoxCollider", "size": [20, 1, 20], "center": [0, -0.5, 0]},
                   "NavSurface"]})");
        // The text of controllers is put into the JSON list as it is, so it has to be one or more
        // complete elements with their own quotes and with commas between them, but none at the
        // end.
        auto player = scene.Load<Player>(
            R"({"name": "Player", "components": ["Player", )" + controllers +
            R"(], "children": [{"name": "Eyes", "position": [0, 1.6, 0], "components": ["VirtualCamera"]}]})");
        Run(1.1);
        return player;
    }
};

TEST_F(PlayerTest, RequirementsAskForItsTagsWhileItLives) {
    auto player = Object("Player")->AddComponent<Player>();
    // Added with a capital and asked for below in other spellings, so the comparison has to ignore
    // case.
    player->Tags().Add("Manager");
    auto holds = [](const char* text) {
        return Requirement::Compile(text, {&Requirement::Functions::Default()})->Evaluate();
    };
    int asked = 0;
    EventBus::Subscribe<PlayerHasTagRequirementEvent>([&] { asked++; });
    EXPECT_TRUE(holds("playertag = MANAGER"));
    EXPECT_FALSE(holds("playertag != manager"));
    // Two requirements have been evaluated by now, yet the event is expected once.
    EXPECT_EQ(asked, 1);
    DestroyNow(player);
    EXPECT_FALSE(Player::Exists());
    EXPECT_FALSE(holds("playertag = manager"));
    LogsOnly({"Failed to get function playertag"});
}

TEST_F(PlayerTest, WhoIsPutElsewhereOnTheWayToSomethingStaysAndLooksAsTheyWerePut) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto thing = Object("Thing"), place = Object("There");
    thing->SetPosition({5, 0, 0});
    place->SetPosition({-4, 0, -4});
    for (double seconds : {0.5, 1.5, 2.5}) { // while they turn, when they have set out, and further on
        SCOPED_TRACE(seconds);
        // Starts each round at the same place, whatever the round before has left behind.
        PlayerExtensions::Teleport(player, Vector3());
        // Takes the cancellation that the teleport below may bring, so that it doesn't count as
        // unhandled.
        PlayerExtensions::WalkToObject(player, thing, 1).Catch<CancelledException>([] {});
        Run(seconds);
        PlayerExtensions::Teleport(player, *place);
        // Long enough for a walk that was not really ended to carry the player away again.
        Run(3);
        EXPECT_LT(Distance(player->Host().Position(), place->Position()), 0.1f);
        // The remainder maps 359.5 to -0.5, so a heading just below a full turn counts as near 0
        // too.
        EXPECT_NEAR(std::remainder(player->Host().EulerAngles().y, 360), 0, 1);
    }
}

TEST_F(PlayerTest, WhoIsLedToSomethingOnTheWayElsewhereGoesThere) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto thing = Object("Thing"), place = Object("There");
    thing->SetPosition({4, 0, 0});
    place->SetPosition({-4, 0, 0});
    PlayerExtensions::WalkTo(player, place, false, 0).Catch<CancelledException>([] {});
    Run(1);
    // Without a walk still under way, the next call would replace nothing and the test would show
    // nothing.
    ASSERT_TRUE(PlayerExtensions::IsNavigating(player));
    auto walk = PlayerExtensions::WalkToObject(player, thing, 1);
    Run(8);
    EXPECT_TRUE(walk.IsResolved());
    EXPECT_LT(Distance(player->Host().Position(), thing->Position()), 1.3f);
}

TEST_F(PlayerTest, WhoIsLedToSomethingTwiceHasArrivedOnlyThere) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto thing = Object("Thing");
    thing->SetPosition({9, 0, 0});
    PlayerExtensions::WalkToObject(player, thing, 1).Catch<CancelledException>([] {});
    Run(0.8); // they still look round
    // Asks for the same goal while the first walk goes on. The promise and the distance are both
    // checked, since a promise that resolved by mistake would say nothing of where the player is.
    auto walk = PlayerExtensions::WalkToObject(player, thing, 1);
    Run(8);
    EXPECT_TRUE(walk.IsResolved());
    EXPECT_LT(Distance(player->Host().Position(), thing->Position()), 1.3f);
}

TEST_F(PlayerTest, WhoFindsSomebodyAtTheirGoalHasArrivedBesideThem) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    // Stands exactly on the goal, so the player can't get to its middle and has to be content with
    // a place beside it.
    auto somebody = scene.Load(R"({"name": "Somebody", "position": [3, 0, 0], "components": ["NavAgent"]})");
    auto walk = PlayerExtensions::WalkTo(player, somebody, false, 0);
    Run(5);
    EXPECT_TRUE(walk.IsResolved());
    EXPECT_LT(Distance(player->Host().Position(), somebody->Position()), 0.9f);
}

TEST_F(PlayerTest, APlaceBeforeSomethingAtTheEdgeOfTheGroundIsOnIt) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    PlayerExtensions::Teleport(player, {9.6f, 0, 0});
    // The filter accepts every place, so the search itself has to keep to the ground: 9.3 + 2.8 =
    // 12.1 would lie beyond the edge at 10.
    auto place = PlayerExtensions::FindPlaceAround(player, {9.3f, 0, 0}, {2.8f}, [](Vector3) { return true; });
    ASSERT_TRUE(place);
    EXPECT_LT(place->x, 10);
}

TEST_F(PlayerTest, WhoIsSentElsewhereSinceThereIsNoWayGoes) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto roof = Object("Roof"), door = Object("Door");
    // Far outside the floor, which ends at 10, and above it, so that no way leads there.
    roof->SetPosition({30, 5, 0});
    door->SetPosition({3, 0, 0});
    std::optional<Promise<>> second;
    // The second walk starts inside the handler of the first one's failure. Whatever ends the
    // first walk must not take the second with it.
    PlayerExtensions::WalkTo(player, roof, false, 0).Catch<NoWayException>([&] {
        second = PlayerExtensions::WalkTo(player, door, false, 0);
    });
    Run(12);
    // Is empty if the handler never ran, so this has to come before the promise is used.
    ASSERT_TRUE(second);
    EXPECT_TRUE(second->IsResolved());
    LogsOnly({"Nothing leads the player to Roof"});
}

TEST_F(PlayerTest, WhoIsSentOnWhenTheirWalkIsCancelledHearsOfBothWalks) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto shelf = Object("Shelf"), door = Object("Door"), till = Object("Till");
    shelf->SetPosition({5, 0, 0});
    door->SetPosition({0, 0, 3});
    till->SetPosition({-3, 0, 0});
    std::optional<Promise<>> answer;
    // This handler runs because the walk to the till replaces the one to the shelf. It sends the
    // player to the door, which makes the door the latest goal although the call for the till
    // stands further down.
    PlayerExtensions::WalkTo(player, shelf, false, 0).Catch<CancelledException>([&] {
        answer = PlayerExtensions::WalkTo(player, door, false, 0);
    });
    Run(0.5);
    // What is kept is the promise that Catch returns, so a walk that was cancelled and handled
    // counts as resolved as well.
    auto other = PlayerExtensions::WalkTo(player, till, false, 0).Catch<CancelledException>([] {});
    Run(8);
    ASSERT_TRUE(answer);
    EXPECT_TRUE(answer->IsResolved());
    EXPECT_TRUE(other.IsResolved());
    EXPECT_LT(Distance(player->Host().Position(), door->Position()), 0.1f) << "the last one counts";
}

TEST_F(PlayerTest, WhoMayNoLongerMoveIsStillLedToSomethingUnlessTheyAreStopped) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto thing = Object("Thing");
    thing->SetPosition({3, 0, 0});
    // The round that stops the player comes first and ends it before they set out, so the second
    // round still has the way before it.
    for (bool isStopped : {true, false}) {
        // Gives back the permission that the round before has taken away.
        player->SetMovementAllowed(true, false);
        auto walk = PlayerExtensions::WalkToObject(player, thing, 1);
        walk.MarkHandled();
        Run(0.5); // they still look round
        player->SetMovementAllowed(false, isStopped);
        Run(7);
        // The second argument decides: true rejects the running walk, false lets it go on to its
        // end although the player may no longer move by themselves.
        EXPECT_EQ(walk.IsRejected(), isStopped);
        EXPECT_EQ(walk.IsResolved(), !isStopped);
    }
}

TEST_F(PlayerTest, AWalkTellsWhenItArrivesAndWhenItWontAnyMore) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto place = Object("There");
    place->SetPosition({3, 0, 0});
    place->SetLocalEulerAngles({0, 90, 0});
    std::string told;
    EventBus::Subscribe<NavMeshAgentController::DestinationReached>([&] { told += "reached "; });
    EventBus::Subscribe<NavMeshAgentController::OrientationAssumedAtDestination>([&] { told += "turned "; });
    // Replaced by the next line before a single step has run, and expected to be rejected at once.
    auto replaced = PlayerExtensions::WalkTo(player, place, false, 0);
    auto walk = PlayerExtensions::WalkTo(player, place, true, 0);
    replaced.MarkHandled();
    EXPECT_TRUE(replaced.IsRejected());
    Run(6);
    EXPECT_TRUE(walk.IsResolved());
    // One arrival and then one turn: the replaced walk must not add words of its own.
    EXPECT_EQ(told, "reached turned ");
    EXPECT_NEAR(player->Host().Position().x, 3, 0.2);
    EXPECT_NEAR(player->Host().EulerAngles().y, 90, 1);

    // The place is 7 above the floor, and with true as the last argument the player is expected
    // down on it.
    PlayerExtensions::Teleport(player, Vector3{0, 7, 0}, true);
    EXPECT_NEAR(player->Host().Position().y, 0, 0.2);
    auto stopped = PlayerExtensions::WalkTo(player, place, false, 0);
    Run(0.5);
    player->SetMovementAllowed(false, true);
    stopped.MarkHandled();
    EXPECT_TRUE(stopped.IsRejected());
}

TEST_F(PlayerTest, AWalkEndsAlsoForWhoIsStoppedOrPutElsewhereWhileTheyTurnAtItsEnd) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto place = Object("There");
    place->SetPosition({1, 0, 0});
    bool isThere = false;
    EventBus::Subscribe<NavMeshAgentController::DestinationReached>([&] { isThere = true; });
    auto walk = PlayerExtensions::WalkTo(player, place, true, 0);
    // Stops in the very step of the arrival. The player came along x and the place looks along z,
    // so the turn is still to be made. The limit of 1000 steps keeps a failure from running for
    // good.
    for (int i = 0; i < 1000 && !isThere; i++) Step();
    ASSERT_TRUE(isThere);
    player->SetMovementAllowed(false, true);
    // Stopping alone leaves the promise open at this point; the teleport below is what settles it,
    // without a further step.
    EXPECT_TRUE(walk.IsPending());
    PlayerExtensions::Teleport(player, Vector3());
    EXPECT_TRUE(walk.IsResolved()) << "who waits for it would wait for good";
}

TEST_F(PlayerTest, WhoIsSentOnAtTheEndOfAWalkHasNotArrivedThereYet) {
    auto player = Load(R"("NavMeshAgentController", "NavAgent")");
    auto first = Object("First"), second = Object("Second");
    first->SetPosition({1, 0, 0});
    second->SetPosition({2, 0, 0});
    std::optional<Promise<>> next;
    EventBus::Subscribe<NavMeshAgentController::DestinationReached>([&] {
        // The event comes again when the second goal is reached. Without the condition, that
        // arrival would start another walk and replace the promise under test.
        if (!next) next = PlayerExtensions::WalkTo(player, second, false, 0);
    });
    PlayerExtensions::WalkTo(player, first, false, 0).MarkHandled();
    for (int i = 0; i < 1000 && !next; i++) Step();
    ASSERT_TRUE(next);
    // The end of the first walk, in whose event the second was started, must not settle the second
    // one.
    EXPECT_TRUE(next->IsPending());
    for (int i = 0; i < 1000 && next->IsPending(); i++) Step();
    EXPECT_TRUE(next->IsResolved());
    EXPECT_NEAR(player->Host().Position().x, 2, 0.2);
}

TEST_F(PlayerTest, KeysWalkAndTurnUnlessThePlayerMayNot) {
    auto player = Load(R"({"type": "FirstPersonPlayerController", "fpsVirtualCamera": "Eyes"})");
    keys.Press(Key::W);
    Run(0.5);
    keys.Release(Key::W);
    float way = player->Host().Position().z;
    // Half a second makes about 4 metres, a speed of 8 a second.
    EXPECT_NEAR(way, 4, 0.5);
    keys.Press(Key::D);
    Run(0.5);
    EXPECT_GT(player->Host().EulerAngles().y, 20);
    keys.Release(Key::D);
    player->SetCanMove(false);
    keys.Press(Key::W);
    Run(0.5);
    EXPECT_NEAR(player->Host().Position().z, way, 0.01);
}

TEST_F(PlayerTest, KeysWaitUntilTheViewHasComeBackToThePlayer) {
    auto player = Load(R"({"type": "FirstPersonPlayerController", "fpsVirtualCamera": "Eyes"})");
    auto other = Object("Other")->AddComponent<VirtualCamera>();
    other->Host().SetPosition({0.5f, 2, 0});
    VirtualCameraContext::Create("Other", 300, {other})->PushSelf();
    Run(1.1);
    VirtualCameraContext::Pop();
    Step();
    // The key stays down from here to the end. The first half second must not move the player, as
    // the view is still on its way back; the second after it must.
    keys.Press(Key::W);
    Run(0.5);
    EXPECT_NEAR(player->Host().Position().z, 0, 0.01) << "the player's own body is no wall that a blend can't cross";
    Run(1);
    EXPECT_GT(player->Host().Position().z, 1);
}

}

}
