/*
 * Opens a map view over a small shop and checks what taps, keys and events do to it: which camera
 * shows, where the learner ends up and what state a task reaches. The fixture builds floor,
 * street, shelf, cameras and player in code, and the tests rely on their coordinates. Open waits
 * out the camera's way to the map, after which a tap, a task or an event sends the view back to
 * the learner's own camera. The lengths of the waits matter: about 0.8 seconds after a click the
 * learner's camera shows while the task is unfinished, and after 1.3 it is done.
 */
#include "ScenarioTest.h"

#include "app/scenario/characters/TaskNpc.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/scene/MapViewManager.h"
#include "app/scenario/tasks/Disorder.h"
#include "dialogue/DialogContext.h"
#include "engine/drawing/Camera.h"
#include "model/scoring/ScoringDefinition.h"
#include "npc/behaviour/tasks/FlowTasks.h"
#include "npc/navigation/NPCNavigator.h"
#include "ui/feedback/FloatyNotification.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

/// A floor with its map, whose upper edge is the learner's right, and a street to the left of it.
struct MapViewTest : ScenarioTest {
    MapViewTest() {
        // Player::Instance() in the tests is to mean the learner loaded below, so the inherited
        // one goes before anything else is built.
        DestroyNow(&player->Host());
        // The top of the floor is at height 0 and reaches from -15 to 15 along x. The street runs
        // from -22 to -14, so a place such as x = -19 has a surface to walk on but lies outside
        // the shop. The shelf fills x from 4 to 6 and is 2 high. Changing these numbers changes
        // what the places in the tests mean.
        scene.Load(R"({"name": "Shop", "components": ["SceneRegion", {
            "type": "NavSurface", "floors": [[[-22, 0, -2], [-22, 0, 2], [-14, 0, 2], [-14, 0, -2]]]}], "children": [
            {"name": "Floor", "tag": "Floor", "layer": 8, "position": [0, -0.5, 0], "components": [
                {"type": "BoxCollider", "size": [30, 1, 30]}]},
            {"name": "Shelf", "position": [5, 1, 0], "components": [{"type": "BoxCollider", "size": [2, 2, 2]}]},
            {"name": "MapView", "position": [0, 20, 0], "rotation": [85, 90, 0], "components": [
                {"type": "VirtualCamera", "enabled": false, "priority": 0}, "CameraScenePoint"]}]})");
        scene.Load(R"({"name": "Eye", "tag": "MainCamera", "components": ["Camera", "CameraBrain"]})");
        scene.Load(R"({"name": "Events", "components": ["EventSystem", "InputModule"]})");
        player = scene.Load<Player>(R"({"name": "Player", "template": "Templates/World/Learner"})");
        map = scene.Load<MapViewManager>(R"({"name": "Map", "components": [
            {"type": "MapViewManager", "canEnterMapView": true, "openMapviewKeys": ["M"]}]})");
        // The last test repeats this call after a Reset event, before it opens the map again.
        map->EnableMapViewSystem(true);
        Run(0.2);
    }
    // The assertions here end this method and not the test that calls it, which goes on after a
    // failure.
    void Open() {
        map->EnterMapView();
        Run(1.3);
        ASSERT_TRUE(map->InMapView());
        ASSERT_EQ(Shown(), "MapView");
    }
    static std::string Shown() { return VirtualCameraManager::GetCurrentActiveVirtualCamera()->Name(); }
    // Viewport shares run from 0 to 1, so they are scaled to a picture of 400 by 300. A place in
    // the middle, at 0.5 and 0.5, becomes the pixel 200, 150.
    Vector2 OnScreen(Vector3 place) {
        auto share = Camera::Main()->WorldToViewport(place);
        return {share.x * 400, share.y * 300};
    }
    // Press, move and release each get a frame of their own, so that they arrive as separate
    // input. Without a drag the pointer moves to where it already is.
    void Tap(Vector2 place, Vector2 drag = {}) {
        pointer.Press(place);
        Step();
        pointer.MoveTo(place + drag);
        Step();
        pointer.Release();
        Run(0.1);
    }
    Ref<MapViewManager> map;
};

TEST_F(MapViewTest, ATapOnTheFloorMovesThePlayerThere) {
    keys.Tap(Key::M);
    Run(0.6);
    // The second press comes after 0.6 seconds, while the camera is still under way, and mustn't
    // turn it round.
    keys.Tap(Key::M);
    Run(1);
    EXPECT_EQ(Shown(), "MapView") << "nothing closes it on its way";
    // Three taps that have to leave the map open. The first starts on free floor, but a move of
    // two pixels and one already makes it a drag. The second hits the top of the shelf, the third
    // a button in the middle of the picture.
    Tap(OnScreen({-4, 0, 3}), {2, 1});
    Tap(OnScreen({5, 2, 0}));
    auto button = ShowImage("Button");
    Tap({200, 150});
    EXPECT_TRUE(map->InMapView()) << "for a drag, a shelf and a button";
    EXPECT_NEAR(player->Host().Position().x, 0, 0.1);
    // The button has to be gone before the next tap, else it could take what is meant for the
    // floor.
    Destroy(&button->Host());
    Step();

    Tap(OnScreen({-4, 0, 3}));
    EXPECT_FALSE(map->InMapView());
    EXPECT_LT(Distance(player->Host().Position(), {-4, 0, 3}), 0.4f);
    EXPECT_NEAR(player->Host().EulerAngles().y, 90, 20) << "the view is as good there as anywhere";
    Run(1.3);
    EXPECT_EQ(Shown(), "PlayerCamera");
    // The learner looks along x now, so a tap low in the picture means the floor ahead, and x
    // grows from about -4.
    Tap({200, 60});
    Run(3);
    EXPECT_GT(player->Host().Position().x, -3.5f) << "and walks on from there";

    auto somebody = scene.Load(R"({"name": "Somebody", "components": [
        {"type": "BoxCollider", "size": [0.5, 0.5, 0.5]}, "PointerInteractable"]})");
    const Vector3 place = player->Host().Position();
    // Somebody is put two units along the ray through the very pixel that is tapped next. The
    // collider is thus met before the floor, on which the same tap made the learner walk a moment
    // ago.
    const Ray view = Camera::Main()->ScreenRay({200, 60});
    somebody->SetPosition(view.origin + view.direction * 2);
    Run(0.1);
    Tap({200, 60});
    Run(2);
    EXPECT_LT(Distance(player->Host().Position(), place), 0.1f) << "that was for who stands there";
}

TEST_F(MapViewTest, WhatATapClearsAwayIsSeenFirst) {
    auto spill = scene.Load<Disorder>(R"({"name": "Spill", "components": ["TwoStateObject", "Disorder", {
        "type": "BoxCollider", "size": [0.6, 0.2, 0.6]}]})");
    const Vector3 feet = player->Host().Position();
    // The second one lies behind the shelf, the third one on another that is as high, the last one below the picture.
    for (Vector3 place : {Vector3{-4, 0, 3}, Vector3{8, 0, 0}, Vector3{8, 2, 0}, Vector3{feet.x + 0.8f, 0, feet.z}}) {
        // The round before has moved the learner, and the distances below are meant from the same
        // start.
        PlayerExtensions::Teleport(Player::Instance(), feet);
        spill->Host().SetPosition(place);
        spill->Spawn();
        Open();
        spill->HandleClicked();
        Run(0.8);
        EXPECT_EQ(Shown(), "PlayerCamera");
        // At 0.8 seconds the learner's camera is back but the spill still lies there. It is
        // finished half a second later, so there is time to see it.
        EXPECT_EQ(spill->CurrentState(), TaskState::Ready);
        const Vector3 seen = Camera::Main()->WorldToViewport(place);
        // A positive z means before the camera, x near 0.5 the middle of the picture, and a
        // positive y that it isn't cut off below.
        EXPECT_GT(seen.z, 0);
        EXPECT_NEAR(seen.x, 0.5f, 0.1f);
        EXPECT_GT(seen.y, 0);
        EXPECT_LT(Distance(player->Host().Position(), place), 5.1f);
        EXPECT_NEAR(player->Host().Position().y, feet.y, 0.1f) << "nobody gets down from a shelf again";
        Run(0.5);
        EXPECT_EQ(spill->CurrentState(), TaskState::Finished);
    }
    // The map is closed and the learner still stands near the last place, so no camera has to
    // travel and the click finishes the task within the call.
    spill->Spawn();
    spill->HandleClicked();
    EXPECT_EQ(spill->CurrentState(), TaskState::Finished) << "at once for who stands before it";
    LogsOnly({"Could not find scoring definition"});
}

TEST_F(MapViewTest, WhoIsGreetedIsSeen) {
    // The first place is in the shop, the second on the street, beyond the edge of the floor at
    // -15. There the learner has to see Ruth from inside.
    for (Vector3 place : {Vector3{-4, 0, 3}, Vector3{-19, 0, 0}}) {
        auto ruth = scene.Load<TaskNpc>(R"({"name": "Ruth", "components": [{"type": "CapsuleCollider",
            "center": [0, 0.85, 0], "radius": 0.25, "height": 1.7}, "Character", "AIAgent", "TaskNpc"]})");
        ruth->Host().SetPosition(place);
        ruth->SetCurrentState(TaskState::Ready);
        Open();
        EventBus::Publish(New<AITaskCallbackEventMessage>("DoGreet", ruth->AiAgent()));
        Run(0.8);
        EXPECT_EQ(Shown(), "PlayerCamera");
        // The capsule is 1.7 high and stands on the place, so 1.6 is about where the face is.
        const Vector3 face = Camera::Main()->WorldToViewport(place + Vector3{0, 1.6f, 0});
        EXPECT_GT(face.z, 0);
        EXPECT_NEAR(face.x, 0.5f, 0.1f);
        EXPECT_EQ(ruth->NpcNavigator()->LooksAt()->Name(), "PlayerCamera") << "and not up at the ceiling";
        EXPECT_GT(player->Host().Position().x, -15) << "learners stay in the shop";
        Run(0.5);
        EXPECT_EQ(ruth->CurrentState(), TaskState::Finished);
    }
    TakeLog();
}

TEST_F(MapViewTest, PointsFloatWhereTheThingIsSeen) {
    Object("Score")->AddComponent<ScoreManager>();
    EventBus::Publish(New<ModuleEvent::Started>(RunTest::MakeScenario(true)));
    // Stays empty until the callback has run and its score has come back as a notification. The
    // assertion below therefore also covers a callback that isn't called.
    std::optional<EventLocation> place;
    auto note = [&](const FloatyScoreNotification& message) { place = message.Location(); };
    EventBus::Subscribe<FloatyScoreNotification>(note);
    auto kettle = scene.Load(R"({"name": "Kettle", "position": [-4, 1, 3]})");
    Open();
    map->ShowFromNear(*kettle, [&] {
        auto tidy = New<ScoringDefinition>("Tidy", "Safety", "Task", 10);
        EventBus::Publish(tidy->CreateEvent(EventLocation::World(kettle->Position())));
    });
    Run(1.1);
    ASSERT_TRUE(place);
    EXPECT_EQ(place->Type(), EventLocation::LocationType::World) << "not where the map was tapped";
    EXPECT_LT(Distance(place->Position(), kettle->Position()), 0.5f);
    TakeLog();
}

TEST_F(MapViewTest, TheMapGivesWayToWhateverElseComes) {
    Open();
    PlayerFreeze::Hold(PlayerFreeze::Reason::Minigame);
    Run(0.1);
    EXPECT_FALSE(map->InMapView());
    Run(1.3);
    keys.Tap(Key::M);
    Run(0.1);
    EXPECT_FALSE(map->InMapView()) << "not in the middle of a quiz";
    // The hold outlasts the map that it closed, so without this release the next Open would fail.
    PlayerFreeze::Release(PlayerFreeze::Reason::Minigame);

    Open();
    EventBus::Publish(
        New<DialogEvent::Start>(New<DialogContext>(nullptr, New<Dialog>(), std::vector<Ref<IDialogParticipant>>())));
    // No frame passes between the event and this check: the head has to be the learner's camera as
    // soon as the dialogue starts.
    EXPECT_EQ(player->Head()->Name(), "PlayerCamera") << "people look into the learner's eyes";
    Run(1.3);

    map->EnterMapView();
    // After 0.3 of about 1.3 seconds the camera is still on its way to the map when the run ends.
    Run(0.3);
    auto scenario = New<Scenario>();
    EventBus::Publish(New<ModuleEvent::Ended>(scenario, 1, true));
    EXPECT_FALSE(map->InMapView()) << "also on its way";
    EventBus::Publish(New<ModuleEvent::Reset>(scenario));
    map->EnterMapView();
    EXPECT_FALSE(map->InMapView()) << "each run begins without one";
    // Permission alone isn't enough: the view that was broken off has to arrive first. Hence the
    // refusal just below, and the success of Open after another 1.3 seconds.
    map->EnableMapViewSystem(true);
    map->EnterMapView();
    EXPECT_FALSE(map->InMapView()) << "the view is still on its way back";
    Run(1.3);
    Open();
}

}

}
