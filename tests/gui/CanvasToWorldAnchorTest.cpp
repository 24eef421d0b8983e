/*
 * Places a sign on a canvas where a point of the world is seen by the camera, and checks its
 * position on each kind of canvas. The fixture sets up camera, thing and sign; SeenAt moves the
 * thing, lets a frame pass and reads where the sign went. Points out of view are pulled to the
 * edge of the screen along the line from its middle. Offsets, fixed positions, other elements as
 * anchors and layouts are covered as well.
 */
#include "gui/CanvasToWorldAnchor.h"

#include "engine/drawing/Camera.h"
#include "engine/ui/LineLayout.h"
#include "gui/Gui.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// A camera at the origin that sees 90 degrees of a screen of 300 x 300.
struct CanvasToWorldAnchorTest : ScreenTest {
    CanvasToWorldAnchorTest() : ScreenTest(300, 300) {
        AddGui();
        camera = Object("Camera")->AddComponent<Camera>();
        camera->Host().SetTag("MainCamera");
        camera->SetFieldOfView(90);
        thing = Object("Thing");
        sign = ShowImage("Sign")->Host().AddComponent<CanvasToWorldAnchor>();
        sign->SetWorldAnchor(thing);
    }

    // Rounds to whole pixels, so 187.5 is compared as 188.
    Vector2 SeenAt(Vector3 place) {
        thing->SetPosition(place);
        Step();
        Vector3 at = sign->Host().Position();
        return {std::round(at.x), std::round(at.y)};
    }

    Ref<Camera> camera;
    Ref<SceneObject> thing;
    Ref<CanvasToWorldAnchor> sign;
};

TEST_F(CanvasToWorldAnchorTest, StaysOverItsPointOrAtTheEdge) {
    // At 90 degrees the view is as wide to each side as it is deep, so at depth 10 one unit is 15
    // pixels: 5 gives 150 + 75 = 225. The point (20, 10) would lie 300 and 150 pixels from the
    // middle; halving both brings it to the edge at (300, 225).
    for (auto [place, seen] : {std::pair{Vector3(0, 0, 10), Vector2{150, 150}},
                               {Vector3(5, -5, 10), Vector2{225, 75}},
                               {Vector3(20, 10, 10), Vector2{300, 225}}, // further right than it can be seen
                               {Vector3(-20, 0, 10), Vector2{0, 150}},
                               {Vector3(5, 20, 10), Vector2{188, 300}},
                               {Vector3(4, 8, -10), Vector2{225, 300}}, // behind
                               {Vector3(0, 0, -10), Vector2{150, 0}}})
        EXPECT_EQ(SeenAt(place), seen) << place.x << " " << place.y << " " << place.z;

    sign->SetScreenOffset({0, 20});
    sign->SetWorldOffset({5, 0, 0});
    // The world offset of 5 adds 75 pixels to x, the screen offset 20 to y.
    EXPECT_EQ(SeenAt({0, 0, 10}), (Vector2{225, 170}));
    sign->AnchorToWorldPosition({0, 0, 10});
    // A fixed position replaces the thing, so moving it has no effect. The world offset still
    // counts, the screen offset doesn't.
    EXPECT_EQ(SeenAt({9, 9, 9}), (Vector2{225, 150}));
}

TEST_F(CanvasToWorldAnchorTest, WorksOnAllCanvases) {
    canvas->SetMode(CanvasMode::Camera);
    canvas->SetWorldCamera(camera);
    SeenAt({5, -5, 10});
    // On a camera canvas the sign has a position in the world, which is projected back for the
    // comparison.
    Vector2 seen = Camera::ToScreen(camera.Get(), sign->Host().Position());
    EXPECT_NEAR(seen.x, 225, 0.1);
    EXPECT_NEAR(seen.y, 75, 0.1);

    canvas->SetMode(CanvasMode::World);
    canvas->Host().SetPosition({0, 0, 10});
    canvas->Host().SetLocalScale({1, 1, 1});
    canvas->Host().SetRotation({});
    canvas->Host().Rect()->SetSizeDelta({20, 20});
    // A canvas in the world takes over x and y of the point and ignores its depth. It is 20 wide,
    // so x = 40 stops at the edge at 10.
    EXPECT_EQ(SeenAt({5, -5, 30}), (Vector2{5, -5}));
    EXPECT_NEAR(SeenAt({40, 0, 30}).x, 10, 1);
}

TEST_F(CanvasToWorldAnchorTest, FollowsElementsAndLeavesLayoutsAlone) {
    auto other = ShowImage("Other", {}, {30, 40});
    sign->SetWorldAnchor(&other->Host());
    Step();
    // The middle of the screen at 150 plus the other element's place (30, 40).
    EXPECT_EQ(sign->Host().Position(), (Vector3{180, 190, 0}));

    auto column = ShowImage("Column")->Host().AddComponent<ColumnLayout>();
    sign->Host().SetParent(&column->Host());
    auto first = ShowImage("First", &column->Host());
    Step();
    Step();
    // The column centres its image as if the sign weren't among its children.
    EXPECT_EQ(first->Host().Position().y, 150);
    EXPECT_EQ(sign->Host().Position(), (Vector3{180, 190, 0}));
}

}

}
