/*
 * Puts contexts, each a named group of virtual cameras with a priority, on a shared stack and
 * checks which cameras are enabled as a result. The fixture leaves one camera to the default
 * context and keeps two for the tests to hand out. On lists the enabled ones, so a single string
 * shows whose view is on top. Later tests unload scenes and bring in the manager that finds
 * cameras by name.
 */
#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "support/EngineTest.h"
#include "world/World.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cameras/VirtualCameraManager.h"

namespace merivo {

namespace {

using testing::ElementsAre;

struct CameraContextTest : EngineTest {
    Ref<VirtualCamera> Camera(const std::string& name) { return Object(name)->AddComponent<VirtualCamera>(); }
    using Contexts = VirtualCameraContext;
    std::string On() {
        std::string names;
        // A camera that is gone is skipped. Cameras made inside a test aren't listed, so an empty
        // string can mean that one of those has the view.
        for (auto& camera : {shop, talk, close})
            if (camera && camera->IsEnabled()) names += camera->Name();
        return names;
    }
    // These are created before the body of the constructor runs, so the cameras are there when the
    // world is added. The default context then has to give up talk and close.
    Ref<VirtualCamera> shop = Camera("a"), talk = Camera("b"), close = Camera("c");
    CameraContextTest() {
        AddWorld();
        Contexts::Default()->RemoveCameras({talk, close}, false);
    }
};

TEST_F(CameraContextTest, OnlyTheContextOnTopShowsItsCameras) {
    auto dialogue = Contexts::Create("Dialogue", 20, {talk});
    auto preset = Contexts::Create("Preset", 200, {close});
    // A new context is switched off here until it is pushed, so that the default view is what the
    // test starts from.
    dialogue->Deactivate();
    preset->Deactivate();
    EXPECT_EQ(On(), "a");
    dialogue->PushSelf();
    EXPECT_EQ(On(), "b");
    preset->PushSelf();
    EXPECT_EQ(On(), "c");
    // Names are compared without their case. Taking out a context below the top leaves the view as
    // it is.
    EXPECT_TRUE(Contexts::Remove("dialogue"));
    EXPECT_EQ(On(), "c");
    EXPECT_EQ(Contexts::Pop(), preset);
    EXPECT_EQ(On(), "a");
    // At the bottom of the stack Pop gives the default context.
    EXPECT_EQ(Contexts::Pop(), Contexts::Default());
}

TEST_F(CameraContextTest, PrioritiesMoveContextsOnTheStack) {
    auto low = Contexts::Create("Low", 5, {talk}), high = Contexts::Create("High", 50, {close});
    low->PushSelf();
    high->PushSelf();
    low->PushToTop();
    // Moving to the top raises the priority to 100 above the highest, here 50 + 100. ResetPriority
    // goes back to the 5 it was created with, which puts it below High again.
    EXPECT_EQ(low->Priority(), 150);
    EXPECT_EQ(On(), "b");
    low->ResetPriority();
    EXPECT_EQ(On(), "c");
    // The contexts come back from the top down.
    EXPECT_THAT(Contexts::PopAllAbove(Contexts::Default()), ElementsAre(high, low));
    EXPECT_EQ(On(), "a");
    low->SetPriority(-1);
    Contexts::Default()->SetPriority(3);
    // Both calls before this are reported with one message each: a negative priority, and another
    // one for the default context.
    EXPECT_EQ(TakeLog().size(), 2u);
    // Popped contexts keep their names, and the case makes no difference, so HIGH is still taken.
    EXPECT_THROW(Contexts::Create("HIGH", 1), ArgumentException);
    EXPECT_THROW(Contexts::Create(" ", 1), ArgumentException);
    EXPECT_THROW(Contexts::Remove("Default"), ArgumentException);
}

TEST_F(CameraContextTest, AmongEqualsTheOneThatCameEarlierStaysAboveWhateverItsPriorityWas) {
    auto early = Contexts::Create("Early", 5, {talk}), late = Contexts::Create("Late", 50, {close});
    early->PushSelf();
    late->PushSelf();
    EXPECT_EQ(On(), "c");
    // Raised from 5 to 50, the context draws level with the other and passes it, because it was
    // pushed first.
    early->SetPriority(50);
    EXPECT_EQ(On(), "b");
}

TEST_F(CameraContextTest, AContextGoesWithItsSceneAndTheViewComesBack) {
    auto menu = Scenes::Create("Menu");
    Scenes::SetActive(menu);
    Contexts::Create("Menu", 10, {Camera("menu")})->PushSelf();
    // The camera of the menu isn't among the three that On lists, so nothing is shown.
    EXPECT_EQ(On(), "");
    Scenes::Unload(menu);
    Run(0.1);
    EXPECT_EQ(On(), "a");
    EXPECT_FALSE(Contexts::Exists("Menu"));
}

TEST_F(CameraContextTest, TheEyesOfANewSceneStayWhenTheOneBeforeGoes) {
    auto before = Scenes::Active(), shop = Scenes::Create("Shop");
    // The learner is loaded inactive into the given scene and woken once the first scene is active
    // again. Its context must therefore go by the scene the learner is in, not by the active one.
    auto enter = [&](const Ref<Scene>& place) {
        Scenes::SetActive(place);
        auto learner = scene.Load(R"({"name": "Learner", "active": false, "children": [
            {"name": "Eyes", "components": ["VirtualCamera"]}], "components": ["CharacterController",
            {"type": "FirstPersonPlayerController", "fpsVirtualCamera": "Eyes"}]})");
        Scenes::SetActive(before);
        learner->SetActive(true);
        return learner->FindBelow<VirtualCamera>();
    };
    enter(before);
    auto eyes = enter(shop);
    // Both learners bring a first-person context. The one that leaves with its scene mustn't take
    // the view from the one that stays.
    Scenes::Unload(before);
    Run(0.1);
    EXPECT_EQ(Contexts::Current()->Name(), "FirstPersonCamera");
    EXPECT_TRUE(eyes->IsActiveAndEnabled());
}

TEST_F(CameraContextTest, AManagerThatComesLateLeavesTheViewBelowAsItWas) {
    Contexts::Default()->AddCameras({talk, close}, false);
    Contexts::Create("Eyes", 100, {talk})->PushSelf();
    // No manager has been added, so this lookup is what brings one in; it must not switch cameras
    // while doing so.
    EXPECT_TRUE(VirtualCameraManager::TryGetCamera("a"));
    EXPECT_EQ(On(), "b");
    Contexts::Pop();
    // The default context holds all three cameras again, yet just a comes back, as it was before.
    EXPECT_EQ(On(), "a");
}

TEST_F(CameraContextTest, TheManagerKnowsTheCamerasByName) {
    Object("Manager")->AddComponent<VirtualCameraManager>();
    EXPECT_EQ(VirtualCameraManager::GetCamera("b"), talk);
    VirtualCameraManager::ActivateCamera("b");
    EXPECT_EQ(On(), "b");
    auto main = Object("Main");
    main->SetTag("MainCamera");
    // The namespace is needed because the fixture has a method called Camera that hides the type.
    main->AddComponent<merivo::Camera>();
    main->AddComponent<CameraBrain>();
    // The brain needs a frame to take up the enabled camera before it can be asked for it.
    Step();
    EXPECT_EQ(VirtualCameraManager::GetCurrentActiveVirtualCamera(), talk);
    EXPECT_THROW(VirtualCameraManager::GetCamera("z"), ArgumentException);
}

}

}
