/*
 * Tries out small effects on objects built from JSON texts: drifting bodies, jumping dots,
 * blinking, wobbling, skewing, and helpers that set sizes, pace about or split events. Most tests
 * let time run and measure what can be seen from outside, such as speed, height, alpha or angle.
 * Where an effect can be interrupted, the test also checks the state it leaves behind and how it
 * starts again.
 */
#include "engine/device/Device.h"
#include "engine/physics2d/Body2D.h"
#include "engine/physics2d/Shape2D.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/Image.h"
#include "minigames/QuizTest.h"
#include "minigames/portrait/effects/Blinker.h"
#include "minigames/portrait/effects/UISkewer.h"
#include "minigames/portrait/effects/UiWobble.h"
#include "minigames/portrait/templates/BoolEventSplitter.h"

namespace merivo::portrait {

namespace {

struct PortraitEffectsTest : QuizTest {};

TEST_F(PortraitEffectsTest, ADriftingBodyKeepsItsWayAndItsSpeed) {
    auto body = Show<Body2D>(R"({"name": "Body", "components": ["CircleShape2D", {"type": "Body2D", "gravity": 0},
        {"type": "RandomForceApplier", "tickInterval": 0.1, "minForce": 50, "maxForce": 60, "minMagnitude": 40, "maxMagnitude": 100}]})");
    Run(0.1);
    EXPECT_GE(body->Velocity().Length(), 49) << "it begins by itself";
    // A speed between the magnitudes 40 and 100 is kept, so 90 stays. Both 10 and 500 lie outside
    // and are replaced by one between the forces 50 and 60, with a margin of 1. The direction must
    // survive in each case.
    for (auto [given, least, most] : {std::array{90.0f, 89.0f, 91.0f}, {10, 49, 61}, {500, 49, 61}}) {
        body->SetVelocity({0, -given});
        Run(0.2);
        EXPECT_NEAR(body->Velocity().x, 0, 0.1);
        EXPECT_LE(body->Velocity().y, -least) << given;
        EXPECT_GE(body->Velocity().y, -most) << given;
    }
}

TEST_F(PortraitEffectsTest, DotsJumpOnlyInLongWaits) {
    auto dots = Show(
        R"({"name": "Dots", "components": ["CanvasGroup", {"type": "DotsWidget", "leftDot": "Left", "middleDot": "Middle",
        "rightDot": "Right", "dotsCanvasGroup": "#CanvasGroup"}], "children": [{"name": "Left", "rect": {}}, {"name": "Middle", "rect": {}}, {"name": "Right", "rect": {}}]})");
    // Looks every 0.05 seconds, because a single look at the end could miss the top of a jump. It
    // starts from 0, so it can't report a height below the ground.
    auto highest = [&](double seconds) {
        float height = 0;
        for (double time = 0; time < seconds; time += 0.05) {
            Run(0.05);
            height = std::max(height, dots->Find("Left")->LocalPosition().y);
        }
        return height;
    };
    EXPECT_EQ(highest(0.4), 0);
    // Ending the wait after 0.4 seconds must also cancel the jump that was still to come.
    dots->SetActive(false);
    EXPECT_EQ(highest(2), 0) << "it was a short one";
    dots->SetActive(true);
    EXPECT_NEAR(highest(3), 15, 1);
    // Switching off and on begins a new wait, so the dot has to return to the ground even if it
    // was in the air.
    dots->SetActive(false);
    dots->SetActive(true);
    Run(0.6);
    EXPECT_EQ(dots->Find("Left")->LocalPosition().y, 0) << "back on the ground";
}

TEST_F(PortraitEffectsTest, ALightBlinksUntilItIsPaused) {
    auto blinker =
        Show<Blinker>(R"({"name": "Light", "components": ["Image", {"type": "Blinker", "blinkDuration": 1}]})");
    auto alpha = [&] { return blinker->GetComponent<Image>()->GetColor().a; };
    Run(0.5);
    EXPECT_GT(alpha(), 0.9f);
    // Now 5.5 seconds have passed, which for a blink of 1 second is the same phase as at 0.5.
    Run(5);
    EXPECT_GT(alpha(), 0.8f) << "and so on";
    // Pausing leaves the light dark, whatever alpha it had, and playing brings it up again from
    // there.
    blinker->PauseBlinker();
    Run(0.5);
    EXPECT_EQ(alpha(), 0);
    blinker->PlayBlinker();
    Run(0.5);
    EXPECT_GT(alpha(), 0.9f);
}

TEST_F(PortraitEffectsTest, ABlowPassesAfterAWhile) {
    auto wobble = Show<UiWobble>(
        R"({"name": "Bubble", "components": ["Image", {"type": "UiWobble", "reverberations": 2, "RangeX": 0, "RangeY": 0, "OriginZ": 30, "RangeZ": 10}]})");
    wobble->Wobble(1);
    Run(0.05);
    EXPECT_NE(wobble->Host().LocalRotation(), Quaternion());
    Run(3);
    EXPECT_NEAR(AngleBetween(wobble->Host().LocalRotation(), {}), 0, 0.1);
}

TEST_F(PortraitEffectsTest, ThingsAreWhatTemplatesSay) {
    auto skewed = Show<UISkewer>(
        R"({"name": "Skewed", "components": [{"type": "Image"}, {"type": "UISkewer", "xSkew": 0.5, "ySkew": 0.5}]})");
    MeshBuilder mesh;
    mesh.AddVertex({10, 20}, Color32());
    skewed->Modify(mesh);
    // Both axes use the old values: x is 10 + 0.5 * 20 = 20 and y is 20 + 0.5 * 10 = 25. With the
    // new x, y would wrongly be 30.
    EXPECT_EQ(mesh.Get(0).position, (Vector3{20, 25, 0}));

    auto box = Show<BoxShape2D>(
        R"({"name": "Box", "rect": {"sizeDelta": [70, 30]}, "components": ["BoxShape2D", {"type": "DynamicBoxCollider", "onUpdate": true}]})");
    for (int i = 0; i < 3; i++) {
        Step();
        EXPECT_EQ(box->Size(), (Vector2{70, 30})) << "in every frame";
    }

    auto pacing = Show(
        R"({"name": "Room", "rect": {}, "children": [{"name": "Left", "rect": {"position": [-50, 0, 0]}}, {"name": "Right", "rect": {"position": [50, 0, 0]}},
        {"name": "Walker", "rect": {}, "components": [{"type": "DropSpawnerController", "leftBoundry": "Left", "rightBoundry": "Right", "speed": 100}]}]})");
    // The walker starts in the middle at 0 and has to reach both ends within the 200 steps.
    float least = 0, most = 0;
    for (int i = 0; i < 200; i++) {
        Step();
        least = std::min(least, pacing->Find("Walker")->LocalPosition().x);
        most = std::max(most, pacing->Find("Walker")->LocalPosition().x);
    }
    EXPECT_NEAR(least, -50, 5);
    EXPECT_NEAR(most, 50, 5);

    auto splitter = Show<BoolEventSplitter>(R"({"name": "Splitter", "components": ["BoolEventSplitter"]})");
    std::string heard;
    splitter->OnTrue().AddListener([&] { heard += "yes "; });
    splitter->OnFalse().AddListener([&] { heard += "no "; });
    splitter->ReceiveValue(true);
    splitter->ReceiveValue(false);
    EXPECT_EQ(heard, "yes no ");

    // Stretched anchors with a sizeDelta of -80 would leave it 80 smaller than its parent, yet
    // after the start it has the canvas's full size.
    auto filling = Show(
        R"({"name": "Filling", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": -80}, "components": ["CenterRectOnStart"]})");
    Step();
    EXPECT_EQ(filling->Rect()->Size(), canvas->Host().Rect()->Size());

    Device::SetPlatform(Platform::Android);
    // The platform completes the name of the field, destroyOnPC or destroyOnAndroid. On Android
    // the first must do nothing, while the second removes the object.
    for (std::string platform : {"PC", "Android"}) {
        auto object = Show(R"({"name": "Some", "components": [{"type": "DestroyOnPlatform", "destroyOn)" + platform +
                           R"(": true}]})");
        Step();
        EXPECT_EQ(object->IsAlive(), platform == "PC");
    }
}

}

}
