#include "PlaythroughTest.h"

#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/scene/MapViewManager.h"
#include "engine/device/Closing.h"
#include "engine/input/Focus.h"
#include "services/backend/Playthrough.h"
#include "ui/components/Registry.h"
#include "ui/components/XuiShowable.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

struct LeavingTest : PlaythroughTest {
    /// Presses the card, and plays for so long.
    void Begin(double seconds) {
        EventBus::Publish(New<ModuleEvent::Selected>(ScenarioData::Data()->scenarios.front()));
        for (double time = 0; time < seconds; time += 1 / 30.0) {
            Act();
            Step(1 / 30.0);
        }
    }
    Ref<Button> HudButton(const char* path) {
        return Registry::UI().Get<XuiShowable>("ScenarioHud")->Host().Find(path)->GetComponent<Button>();
    }
};

TEST_F(LeavingTest, WhoLeavesARunBeginsTheNextLikeTheFirst) {
    SignIn();
    for (double seconds : {0.2, 0.5, 1.0, 2.0, 4.0, 12.0, 25.0}) {
        Begin(seconds);
        ModuleManager::ExitToMainMenu(true, 0);
        EXPECT_TRUE(RunUntil([] {
            return Frame() == "MainMenu" && ScenarioView::CanBeClicked() && !LoadingScreen::IsShown();
        })) << seconds;
        Run(1);
        EXPECT_TRUE(Character::Tracker::All().empty()) << "after " << seconds << " s somebody was left behind";
    }
    talks.clear();
    Begin(60);
    EXPECT_TRUE(talks.contains(11));
    EndEngine();
    TakeLog();
}

TEST_F(LeavingTest, AClosedWindowEndsARunOnlyWhenTheLearnerWantsThat) {
    SignIn();
    EXPECT_TRUE(Closing::Request()) << "there is nothing to lose";
    Begin(3);
    Ref<Popup> question;
    EventBus::Subscribe([&](Popup& popup) { question = &popup; });
    EXPECT_FALSE(Closing::Request());
    ASSERT_TRUE(question);
    question->Resolve(PopupAnswer::Decline);
    Run(1);
    EXPECT_TRUE(Playthrough::HasActive());
    EXPECT_FALSE(Closing::Request()) << "it asks again";
    question->Resolve(PopupAnswer::Accept);
    EXPECT_TRUE(RunUntil([] { return Engine::IsQuitting(); }));
    EXPECT_FALSE(Playthrough::HasActive()) << "its end is reported";
    EndEngine();
    TakeLog();
}

TEST_F(LeavingTest, ReturnNeverLeadsOut) {
    SignIn();
    std::string asked;
    EventBus::Subscribe([&](Popup& popup) { asked += popup.title.value_or("?") + " "; });
    Focus::SetShown(true);
    EventBus::Publish(New<ModuleEvent::Selected>(ScenarioData::Data()->scenarios.front()));
    for (int i = 0; i < 300 && !talks.contains(11); i++) {
        keys.Tap(Key::Return);
        Run(0.5);
    }
    Run(2);
    EXPECT_TRUE(Focus::AreArrowsKept()) << "the learner can walk with them";
    EXPECT_EQ(asked, "First day ") << "but the one that begins the run";
    EXPECT_TRUE(Playthrough::HasActive());
    EndEngine();
    TakeLog();
}

TEST_F(LeavingTest, TheLearnerFindsTheMap) {
    SignIn();
    Begin(1);
    auto map = MapViewManager::Instance();
    for (int i = 0; i < 30 * 60 && !(talks.contains(11) && map->CanEnterMapView()); i++) {
        Act();
        Step(1 / 30.0);
    }
    Run(1.5);
    pointer.Press(HudButton("Map/Button"));
    Step();
    pointer.Release();
    Run(2);
    Look();
    EXPECT_TRUE(map->InMapView());
    pointer.Press(180, 120);
    Step();
    pointer.Release();
    Run(2);
    Look();
    EXPECT_FALSE(map->InMapView());
    EXPECT_LT(Player::Instance()->Host().Position().x, 0);

    map->EnterMapView();
    Run(1.5);
    DialogManager::Instance()->StartDialog(Character::Tracker::Get("Mia")->DefaultDialog());
    Run(2);
    Look();
    EXPECT_FALSE(map->InMapView());
    EXPECT_EQ(VirtualCameraManager::GetCurrentActiveVirtualCamera()->Name(), "DialogueCamera");
    EndEngine();
    TakeLog();
}

}

}
