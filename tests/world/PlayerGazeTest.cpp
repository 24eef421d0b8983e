/*
 * Walks and turns the learner by scripted taps, drags and arrow keys, and checks where the body
 * ends up and how the main camera's view follows it. The fixture loads the camera and the room
 * before the player. The tests then feed input and let time pass through Step, Run or Watch, and
 * compare the player's host with Camera::Main(). Watch uses up time itself, so the checks after it
 * see the state at its end.
 */
#include "world/player/PlayerGaze.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "support/ScreenTest.h"
#include "world/World.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// The learner of the scenarios before the wall of a room, three metres away.
struct PlayerGazeTest : ScreenTest {
    PlayerGazeTest() {
        AddWorld();
        scene.Load(R"({"name": "Eye", "tag": "MainCamera", "components": ["Camera", "CameraBrain"]})");
        // The floor's top lies at y = 0 and its edges at 6 to either side. The wall's near face is
        // at z = 3.5 - 0.5 = 3.
        scene.Load(R"({"name": "Room", "components": ["NavSurface"], "children": [
            {"name": "Floor", "layer": 8, "components": [{"type": "BoxCollider", "center": [0, -0.5, 0], "size": [12, 1, 12]}]},
            {"name": "Wall", "components": [{"type": "BoxCollider", "center": [0, 1.5, 3.5], "size": [12, 3, 1]}]}]})");
        player = scene.Load<Player>(R"({"name": "Player", "template": "Templates/World/Learner"})");
        Run(0.2);
    }
    static Vector3 Ahead() { return Camera::Main()->Host().Forward(); }
    static Vector2 OnScreen(Vector3 place) { return Camera::Main()->WorldToScreen(place).Flat(); }
    /// How fast the view turns at most, in degrees a second.
    float Watch(double seconds) {
        float fastest = 0;
        for (int i = 0; i < seconds * 60; i++) {
            Quaternion before = Camera::Main()->Host().Rotation();
            Step();
            // One step counts as a sixtieth of a second, so a turn of 1 degree in a step reads as
            // 60. The tests' limit of 61 leaves a little for rounding.
            fastest = std::max(fastest, AngleBetween(before, Camera::Main()->Host().Rotation()) * 60);
        }
        return fastest;
    }

    Ref<Player> player;
};

TEST_F(PlayerGazeTest, WhoWalksToAWallLooksBackIntoTheRoomWithoutHaste) {
    pointer.Press(OnScreen({0.5f, 0, 2.8f}));
    Step();
    pointer.Release();
    EXPECT_LT(Watch(7), 61);
    EXPECT_GT(player->Host().Position().z, 2.4f);
    // Facing the wall would give a z near 1; below 0.3 the view is more than 72 degrees away from
    // it.
    EXPECT_LT(Ahead().z, 0.3f) << "there is floor to tap again";
    EXPECT_GT(Dot(player->Host().Forward(), Ahead()), 0.9f);

    // Also when somebody is turned at once, as flows do it.
    player->Host().SetRotation(Quaternion::Euler({0, 0, 0}));
    EXPECT_LT(Watch(4), 61);
    EXPECT_GT(Ahead().z, 0.9f);
}

TEST_F(PlayerGazeTest, ADragLooksRoundAndWalksNowhere) {
    pointer.Press(300, 60);
    // Twenty moves of 10 to the left make 200 pixels and turn the learner to the right.
    for (int i = 0; i < 20; i++) {
        pointer.MoveBy(-10, 0);
        Step();
    }
    pointer.Release();
    const float turned = player->Host().EulerAngles().y;
    EXPECT_NEAR(turned, 45, 6) << "half the screen is half a quarter turn";
    Run(2);
    EXPECT_LT(player->Host().Position().Length(), 0.1f);
    EXPECT_NEAR(player->Host().EulerAngles().y, turned, 0.1f);
}

TEST_F(PlayerGazeTest, ArrowKeysWalkAndLookRoundAsFarAsFeetCanGo) {
    keys.Press(Key::Right);
    EXPECT_LT(Watch(1), 61);
    keys.Release(Key::Right);
    Run(0.5);
    EXPECT_NEAR(player->Host().EulerAngles().y, 55, 10);
    EXPECT_GT(Dot(player->Host().Forward(), Ahead()), 0.99f);
    keys.Press(Key::Up);
    Run(1);
    EXPECT_GT(player->Host().Position().x, 1);
    Run(5);
    EXPECT_LT(player->Host().Position().z, 2.8f) << "there is the wall";
    keys.Release(Key::Up);
    Run(1);
    // Taken at rest, so that the way back is measured without the rest of the walk forwards.
    const Vector3 place = player->Host().Position();
    const float heading = player->Host().EulerAngles().y;
    keys.Press(Key::S);
    Run(1);
    EXPECT_LT(player->Host().Position().x, place.x - 1);
    EXPECT_NEAR(player->Host().EulerAngles().y, heading, 1) << "backwards";
}

TEST_F(PlayerGazeTest, KeysDontLeadOutOfTheDoor) {
    // The street begins at x = 9 - 3 = 6, just where the floor ends, so it is not a gap that stops
    // the learner before 5.7.
    scene.Load(
        R"({"name": "Street", "components": [{"type": "BoxCollider", "center": [9, -0.5, 0], "size": [6, 1, 12]}]})");
    player->Host().SetRotation(Quaternion::Euler({0, 90, 0}));
    Run(1);
    keys.Press(Key::Up);
    Run(7);
    EXPECT_GT(player->Host().Position().x, 4.5f);
    const float end = player->Host().Position().x;
    EXPECT_LT(end, 5.7f);
    keys.Release(Key::Up);
    keys.Press(Key::Down);
    Run(1);
    EXPECT_LT(player->Host().Position().x, end - 0.5f) << "the way back is free";
}

}

}
