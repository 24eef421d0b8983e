/*
 * Breaks off runs at many moments and by several ways, through the menu, the closing window and
 * the keyboard, and checks that nothing of a run stays behind and that no run or points are lost
 * without a question. Scenarios are started by publishing the selection event, then the inherited
 * helpers play up to the wanted moment. Questions to the learner are popups on the event bus,
 * which the tests catch to read or answer them. Most tests shut the engine down themselves before
 * they look at the problems, so that those of the shutdown are included.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/lifecycle/Popup.h"
#include "app/scenario/scene/MapViewManager.h"
#include "app/shell/overlays/PopupPanel.h"
#include "app/shell/overlays/UiManager.h"
#include "dialogue/DialogManager.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/audio/AudioSource.h"
#include "engine/device/Closing.h"
#include "engine/files/Files.h"
#include "engine/input/Focus.h"
#include "engine/scene/Scene.h"
#include "foundation/events/EventBus.h"
#include "model/scenarios/ScenarioData.h"
#include "npc/characters/Character.h"
#include "services/backend/Playthrough.h"
#include "services/texts/Texts.h"
#include "world/audio/AudioManager.h"
#include "world/cameras/VirtualCameraManager.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

struct LeavingTest : PlayTest {
    // The empty surveys are written before the sign-in, so the app finds them when it loads its
    // content.
    LeavingTest() {
        server.Write("content/Surveys.xml", "<Surveys/>"); // they would lie over the menu
        SignIn();
        tidiesUp = greets = false;
    }
    /// Presses the card, and plays for so long; a part of a second is over before the scene is there.
    void PlayFor(double seconds) {
        Choose("intro");
        // The end is worked out once, when the lambda is made, and not anew at each call. Whether
        // the scene has appeared by then doesn't matter, so the result is ignored.
        PlayUntil([end = Clock::Time() + seconds] { return Clock::Time() >= end; });
    }
    static void Choose(const std::string& scenario) {
        EventBus::Publish(New<ModuleEvent::Selected>(FindScenario(scenario)));
    }
    // True if an active source is playing into the mixer group of this channel; sources that are
    // silent or belong to another channel don't count.
    static bool IsHeard(AudioChannel channel) {
        return std::ranges::any_of(Scenes::FindAllActive<AudioSource>(), [&](auto& source) {
            return source->IsPlaying() && source->Output() == AudioManager::Instance()->TryFindMixerGroup(channel);
        });
    }
    // Sounds are checked as soon as the menu is ready, characters and talks a second later, so
    // that something which was still loading when the run was left has time to turn up.
    void ExpectNothingIsLeft() {
        ASSERT_TRUE(RunUntil([] { return Frame() == "MainMenu" && IsMenuReady(); }));
        EXPECT_FALSE(IsHeard(AudioChannel::SoundFX) || IsHeard(AudioChannel::Ambience) ||
                     IsHeard(AudioChannel::Dialogue));
        Run(1);
        EXPECT_TRUE(Character::Tracker::All().empty());
        EXPECT_FALSE(DialogManager::Instance()->IsInDialog());
    }
    bool HasTalked() const { return std::ranges::count(talks, 11) > 0; }
};

TEST_F(LeavingTest, NothingIsLeftOfARunWheneverItIsLeft) {
    // The short times fall into the loading and the longer ones into the scene, as these take
    // different ways out.
    for (double seconds : {0.2, 0.5, 1.0, 2.0, 4.0}) {
        SCOPED_TRACE(seconds);
        PlayFor(seconds);
        ModuleManager::ExitToMainMenu(true, 0);
        ExpectNothingIsLeft();
    }
    // Each scenario is chosen through the event, whether it is locked or not.
    for (auto& scenario : ScenarioData::Data()->scenarios) {
        SCOPED_TRACE(scenario->scenarioToken);
        Choose(scenario->scenarioToken);
        ASSERT_TRUE(PlayUntil([] { return DialogManager::Instance()->IsInDialog(); }));
        Run(1.5);
        // The second call comes while the first is still under way and must not do any harm.
        for (int i = 0; i < 2; i++) ModuleManager::ExitToMainMenu(true, 0);
        ExpectNothingIsLeft();
    }
    EXPECT_FALSE(FindScenario("rush")->IsLocked()) << "a run that was left counts as played";
    Choose("intro");
    EXPECT_TRUE(PlayUntil([&] { return HasTalked(); }));
    // The engine ends in the middle of a run here, so the check for problems covers that way out
    // too.
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

// With the question open, the talk has to stand still for 20 seconds and then go on with the next
// step.
TEST_F(LeavingTest, WhoHesitatesToLeaveMissesNoLine) {
    int steps = 0;
    // Lines and choices are counted together, as either is a step of the talk that could slip by.
    EventBus::Subscribe<DialogTextEvent>([&] { steps++; });
    EventBus::Subscribe<DialogEvent::NodeSelectionRequired>([&] { steps++; });
    Choose("intro");
    ASSERT_TRUE(PlayUntil([&] { return steps == 1; }));
    EXPECT_FALSE(Closing::Request());
    Run(20);
    EXPECT_EQ(steps, 1);
    keys.Tap(Key::Return); // as the button that stands out says
    EXPECT_TRUE(HurryUntil([&] { return steps == 2; }, 20));
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(LeavingTest, AClosedWindowEndsARunOnlyWhenTheLearnerWantsThat) {
    EXPECT_TRUE(Closing::Request()) << "there is nothing to lose";
    Choose("intro");
    ASSERT_TRUE(PlayUntil([] { return Playthrough::HasActive(); }));
    Ref<Popup> question;
    // Holds the latest popup, so after the second request it is the new question that gets
    // answered.
    EventBus::Subscribe([&](Popup& popup) { question = &popup; });
    EXPECT_FALSE(Closing::Request());
    ASSERT_TRUE(question);
    question->Resolve(PopupAnswer::Decline);
    Run(1);
    EXPECT_TRUE(Playthrough::HasActive());
    EXPECT_FALSE(Closing::Request()) << "it asks again";
    question->Resolve(PopupAnswer::Accept);
    // Declining kept the run going; accepting ends the engine. It is then started anew to see what
    // the next session reports of the interrupted run.
    EXPECT_TRUE(Engine::IsQuitting());
    StartAgain();
    SignIn();
    Run(2);
    // Searches the bodies of all requests as plain text, so a report of the end would be found
    // wherever it stood.
    EXPECT_TRUE(std::ranges::none_of(server.Requests(), [](auto& request) {
        return request["body"].template get<std::string>().find("stopped") != std::string::npos;
    })) << "a run that was cut off is not finished";
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(LeavingTest, TheQuestionWhetherToLeaveGoesWithTheRun) {
    PlayFor(1);
    UiManager::AskToLeave();
    // Asked twice on purpose: only one panel may be active, and it has to vanish with the run.
    UiManager::AskToLeave();
    ASSERT_TRUE(RunUntil([] { return Part("Dialog/StayOrGo/Decline") != nullptr; }));
    EXPECT_EQ(std::ranges::count_if(Scenes::FindAllActive<PopupPanel>(), [](auto& popup) { return popup->IsActive(); }),
              1);
    ModuleManager::ExitToMainMenu(true, 0);
    ExpectNothingIsLeft();
    EXPECT_FALSE(Part("Dialog/StayOrGo/Decline")) << "the menu asks whether to leave the shop";
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(LeavingTest, WhoWouldLoseTheirPointsByClosingIsAsked) {
    server.Stop();
    const std::string file = Files::DataFolder() + "/playthroughs-" + std::to_string(User::Id()) + ".json";
    // A directory under the name of the temporary file makes the writing fail. With the server
    // stopped as well, the points exist only in memory, and this is the case in which closing has
    // to ask.
    std::filesystem::create_directories(file + ".new"); // nothing can be written beside the file
    Playthrough::Start("intro")->Finish({{"Total", true, true, false, 100, 80, {}}});
    std::string question;
    EventBus::Subscribe([&](Popup& popup) { question = popup.content.value_or(""); });
    EXPECT_FALSE(Closing::Request());
    EXPECT_EQ(question, Texts::Get("txt_confirm_unsaved"));
    std::filesystem::remove(file + ".new");
    TakeLog();
}

TEST_F(LeavingTest, ReturnNeverLeadsOut) {
    std::string asked;
    // Collects the title of each popup, with "?" for one without, so an unexpected question shows
    // up in the comparison at the end.
    EventBus::Subscribe([&](Popup& popup) { asked += popup.title.value_or("?") + " "; });
    Focus::SetShown(true);
    Choose("intro");
    for (int i = 0; i < 300 && !HasTalked(); i++) {
        // Even rounds press Return; odd ones press Down during a talk and Return otherwise. So in
        // a talk round 3 moves the selection and round 4 confirms it. After 300 rounds of 0.8
        // seconds the loop gives up.
        keys.Tap(i % 2 && DialogManager::Instance()->IsInDialog() ? Key::Down : Key::Return);
        Run(0.8);
    }
    Run(2);
    EXPECT_TRUE(Focus::AreArrowsKept()) << "the learner can walk with them";
    keys.Tap(Key::Tab);
    Run(0.2);
    EXPECT_TRUE(Focus::Selected());
    // Tab selects something first; each of these keys then has to drop the selection, so that the
    // arrows and letters move the learner again.
    for (Key back : {Key::Escape, Key::Left, Key::S}) {
        keys.Tap(Key::Tab);
        keys.Tap(back);
        Run(0.5);
        EXPECT_FALSE(Focus::Selected()) << "the learner can walk on";
    }
    int buttons = 0;
    auto goOn = [&] { keys.Tap(Key::Tab), Run(0.1); };
    // Counts the Tab presses that still select something. It ends when the selection is gone, and
    // the limit of 20 ends it if Tab only goes round in circles.
    for (goOn(); Focus::Selected() && buttons < 20; goOn()) buttons++;
    EXPECT_GE(buttons, 3);
    EXPECT_LT(buttons, 20) << "then Tab leads back to the shop";
    EXPECT_EQ(asked, "First day ") << "but the one that begins the run";
    EXPECT_TRUE(Playthrough::HasActive());
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(LeavingTest, TheLearnerFindsTheMap) {
    Choose("intro");
    auto map = MapViewManager::Instance();
    ASSERT_TRUE(PlayUntil([&] { return HasTalked() && Player::Instance()->CanMove(); }));
    Run(1.5);
    Tap(Part("ScenarioHud/Map/Button"));
    Run(2);
    Look();
    EXPECT_TRUE(map->InMapView());
    // Tapping a place on the map closes it and brings the learner there, which is the side where x
    // is negative.
    TapAt({180, 150});
    Run(2);
    Look();
    EXPECT_FALSE(map->InMapView());
    EXPECT_LT(Player::Instance()->Host().Position().x, 0);

    map->EnterMapView();
    Run(1.5);
    // A talk that starts while the map is open has to close it and hand the view to the dialogue
    // camera.
    DialogManager::Instance()->StartDialog(Character::Tracker::Get("Mia")->DefaultDialog());
    Run(2);
    Look();
    EXPECT_FALSE(map->InMapView());
    EXPECT_EQ(VirtualCameraManager::GetCurrentActiveVirtualCamera()->Name(), "DialogueCamera");
    EndEngine();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
