/*
 * Plays whole scenarios with different kinds of learners and checks that each gets to the summary
 * or is led to the right place. A learner's manner is the habit, a function set on the base
 * fixture together with switches such as greets and tidiesUp, and the play loop runs until a
 * test's condition holds. The first two kinds run once for each scenario listed at the end. The
 * other tests play up to a certain talk or task, then tap the arrow and look at where it has led.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/ModuleManager.h"
#include "app/scenario/tasks/Disorder.h"
#include "app/scenario/tasks/FindTaskManager.h"
#include "dialogue/DialogManager.h"
#include "engine/drawing/Camera.h"
#include "engine/input/EventSystem.h"
#include "engine/physics/Physics.h"
#include "foundation/events/EventBus.h"
#include "gui/panels/TwoStatePanel.h"
#include "minigames/kinds/dialogue/DialogueMinigameElementControl.h"
#include "npc/characters/Character.h"
#include "npc/characters/CharacterIcons.h"
#include "world/player/Player.h"

namespace merivo {

namespace {

/// Somebody who knows nothing of a scenario: taps what has a sign, and else lets the arrow lead.
struct StrangerTest : PlayTest, testing::WithParamInterface<const char*> {
    StrangerTest() {
        // Does nothing while the learner can't move, is talking, playing or already walking, since
        // a tap would then hit something else or break off the way. Otherwise a sign comes before
        // the arrow, and true is returned just after a tap.
        habit = [this] {
            if (!Player::Exists() || !Player::Instance()->CanMove() || DialogManager::Instance()->IsInDialog() ||
                Minigamer::HasActiveGame() || PlayerExtensions::IsNavigating(Player::Instance()))
                return false;
            if (auto sign = FindSign()) return TapAt(*sign), true;
            auto arrow = Part("ScenarioHud/FindTask");
            if (!arrow) return false;
            return Tap(arrow), true;
        };
        tidiesUp = greets = false;
    }
    /// One that is near, and would get the tap.
    static std::optional<Vector2> FindSign() {
        for (auto& icons : Scenes::FindAllActive<CharacterIcons>()) {
            auto sign = icons->Host().Find("want_interaction");
            if (!sign || !sign->IsActiveInHierarchy()) continue;
            Vector3 point = Camera::Main()->WorldToScreen(sign->Position());
            // The depth of the projected point: below 0 it lies behind the camera, and beyond 5 it
            // is too far off to count as near.
            if (point.z < 0 || point.z > 5) continue;
            // Something in front may take the tap, so what lies topmost at that point must be the
            // sign itself or belong to the same person.
            auto hit = EventSystem::Current()->FindTopmost(point.Flat()).object;
            if (hit && (hit == sign || hit->IsBelow(*icons->Host().Parent()))) return point.Flat();
        }
        return {};
    }
};

TEST_P(StrangerTest, ArrowAndSignsLeadThroughTheScenario) {
    SignIn();
    Begin(GetParam());
    double picture = 0;
    double quizBegin = 0;
    ASSERT_TRUE(PlayUntil(
        [&] {
            // Moves along while no game is active and so stops at the moment one begins. With a
            // game begun at 20, the check below falls between 20.96 and 21.04, when the first
            // change of panels should be done.
            if (!Minigamer::HasActiveGame()) quizBegin = Clock::Time();
            else if (std::abs(Clock::Time() - quizBegin - 1) < 0.04 &&
                     !Scenes::FindActive<portrait::DialogueMinigameElementControl>()) {
                auto line = Part("Conversation/Talk/Lines/Line/Card");
                EXPECT_FALSE(line && line->GetComponent<TwoStatePanel>()->State() == TransitionState::Shown)
                    << "it would shine through the questions";
            }
            // With PICTURES set in the environment, takes a picture at most every four seconds;
            // without it the run is just checked.
            if (std::getenv("PICTURES") && Clock::Time() > picture) {
                picture = Clock::Time() + 4;
                Look();
            }
            return Frame() == "Summary";
        },
        12));
    Run(3);
    Look();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

/// Somebody who is never in a hurry: clocks run out, and people wait until whoever can leave has left.
struct DawdlerTest : PlayTest, testing::WithParamInterface<const char*> {
    DawdlerTest() {
        EventBus::Subscribe<DialogEvent::QuickDecisionTimerStarted>([this] { isTimed = true; });
        EventBus::Subscribe<DialogEvent::QuickDecisionTimerEnded>([this] { isTimed = false; });
        habit = [this] {
            // Moves along until there is a player and the module can be ended, and so holds the
            // last moment at which that was not yet possible.
            if (!Player::Exists() || !ModuleManager::CanEndModule()) lastTalk = Clock::Time();
            constexpr double longEnough = 45;
            // True in two cases: while a quick decision's clock is running, so that it runs out,
            // and for up to 45 seconds after the module could be ended. If that became possible at
            // 100, the waiting lasts until 145, or until an offer has to be accepted.
            return isTimed || (ModuleManager::CanEndModule() && Clock::Time() - lastTalk < longEnough && !IsAsked());
        };
        answersWell = greets = false;
    }
    static bool IsAsked() { return Part("Dialog/Answers/Accept") != nullptr; }
    bool isTimed = false;
    double lastTalk = 0;
};

TEST_P(DawdlerTest, ComesToTheEndAsWell) {
    SignIn();
    Begin(GetParam());
    EXPECT_TRUE(PlayToSummary());
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

/// Enter presses what has the keys, and else goes to what comes next and begins it.
TEST_F(PlayTest, KeysLeadThroughTheFirstDay) {
    SignIn();
    Begin("intro");
    ScriptedKeyboard keys;
    int turn = 0;
    habit = [&] {
        // Return alone hurries lines, and some questions ask for several answers.
        const bool goesOn = (Minigamer::HasActiveGame() || DialogManager::Instance()->IsInDialog()) && turn++ % 2;
        keys.Tap(goesOn ? Key::Down : Key::Return);
        return true;
    };
    secondsBetweenTaps = 1.5;
    ASSERT_TRUE(PlayUntil([] { return Frame() == "Summary"; }, 12));
    EXPECT_GE(talks.size(), 5u) << "with Grace, Mia, Jonas and Walter, and with Grace again";
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

/// Also past what lies on the floor there.
TEST_F(PlayTest, TheArrowLeadsToWhereACustomerIsGoingToStand) {
    SignIn();
    // Set before the scenario begins, so that things stay on the floor and the arrow has to lead
    // past them.
    tidiesUp = greets = false;
    Begin("intro");
    ASSERT_TRUE(PlayUntil([&] { return std::ranges::count(talks, 12) && std::ranges::count(talks, 13); }));
    Ref<Character> walter;
    // Also fills in walter on each call, which the lines after the wait depend on. He may not be
    // there yet, so an empty result just means to go on waiting.
    auto leadsToHim = [&] {
        walter = Character::Tracker::TryGet("Walter");
        auto task = FindTaskManager::GetHighestPriorityTaskOnNavmesh();
        return walter && task && task->GetSceneObject() == &walter->Host();
    };
    ASSERT_TRUE(RunUntil(leadsToHim));
    Tap("ScenarioHud/FindTask");
    auto sign = walter->Icons()->Host().Find("want_interaction");
    // Waits up to 30 seconds for his sign, as he may still be on his way when the learner arrives.
    for (int i = 0; i < 60 && !sign->IsActiveInHierarchy(); i++) Run(0.5);
    Run(3);
    // Across the picture x and y run from 0 to 1, and z is the distance. The head must lie between
    // 0.1 and 0.9 sideways and between 0.15 and 0.85 in height.
    auto head = Camera::Main()->WorldToViewport(walter->Head()->Position());
    EXPECT_GT(head.z, 1);
    EXPECT_LT(head.z, 4.5f);
    EXPECT_NEAR(head.x, 0.5f, 0.4f);
    EXPECT_NEAR(head.y, 0.5f, 0.35f) << "the eyes are not on the floor";
    // Comes before the check of the log, so that whatever is logged on shutting down is checked as
    // well.
    EndEngine();
    LogsOnly(FlowLines);
}

/// From behind the counter, which hides the box before it.
TEST_F(PlayTest, TheArrowLeadsToWhereTheNextTaskCanBeSeen) {
    SignIn();
    tidiesUp = greets = false;
    Begin("fish");
    ASSERT_TRUE(PlayUntil([&] { return std::ranges::count(talks, 45) > 0; }));
    for (auto& thing : Scenes::FindAllActive<Disorder>())
        if (thing->Identifier() == "ice") thing->FinishTask(true); // the learner stands beside it
    ASSERT_TRUE(RunUntil([] {
        auto task = FindTaskManager::GetHighestPriorityTaskOnNavmesh();
        return task && task->Identifier() == "fan";
    }));
    // The counter's front edge along z; greater values are on the side where the box can be seen.
    constexpr float counterFront = -2.6f;
    auto isBefore = [] { return Player::Instance()->Host().Position().z > counterFront; };
    // Without this the wait below could hold at once and prove nothing about the arrow.
    EXPECT_FALSE(isBefore());
    Tap("ScenarioHud/FindTask");
    EXPECT_TRUE(RunUntil(isBefore));
    EndEngine();
    LogsOnly(FlowLines);
}

TEST_F(PlayTest, TheArrowLeadsRoundWhoStandsBeforeWhatLiesOnTheFloor) {
    SignIn();
    tidiesUp = greets = false;
    Begin("petter");
    ASSERT_TRUE(PlayUntil([] {
        auto next = FindTaskManager::CanFindTask() ? FindTaskManager::FindNext() : nullptr;
        return next && next->Identifier() == "milk";
    }));
    const Vector3 petter = Character::Tracker::TryGet("Petter")->Host().Position();
    auto crates = Scenes::FindAllActive<Disorder>();
    // Leaves the crates still to be tidied, nearest to Petter first. All but the first are then
    // finished, so that the arrow has a single one to lead to.
    std::erase_if(crates, [](auto& each) { return each->CurrentState() != TaskState::Ready; });
    std::ranges::sort(crates, {}, [&](auto& each) { return Distance(each->Host().Position(), petter); });
    for (size_t i = 1; i < crates.size(); i++) crates[i]->FinishTask(true);
    auto& milk = crates[0]->Host();
    const Vector3 crate = milk.Position();
    // Puts the learner on the line from the crate through Petter, 0.9 behind him. With the crate
    // at x = 0 and Petter at x = 2 that is x = 2.9, so he stands in between.
    PlayerExtensions::Teleport(Player::Instance(), petter + (petter - crate).Normalized() * 0.9f);
    PlayerExtensions::Face(Player::Instance(), crate);
    Run(1);
    // Looks from the camera to a point 0.2 above the crate's position. It has to be hidden before
    // the tap, or seeing it afterwards would say nothing.
    auto isHidden = [&] {
        const Vector3 eyes = Camera::Main()->Host().Position();
        return !Physics::CanSee(eyes, crate + Vector3{0, 0.2f, 0}, milk);
    };
    ASSERT_TRUE(isHidden());
    Tap("ScenarioHud/FindTask");
    Look();
    EXPECT_TRUE(RunUntil([] { return !Part("ScenarioHud/FindTask"); }));
    Look();
    EXPECT_FALSE(isHidden());
    EndEngine();
    LogsOnly(FlowLines);
}

// The parameter becomes the last part of the test's name, which lets one scenario be run by
// itself. Such names must be unique and made of letters and digits, so a token with a hyphen would
// need converting first.
INSTANTIATE_TEST_SUITE_P(, StrangerTest, testing::Values("intro", "rush", "complaint", "fish"),
                         [](auto& info) { return std::string(info.param); });
INSTANTIATE_TEST_SUITE_P(, DawdlerTest, testing::Values("intro", "rush", "complaint", "fish", "petter"),
                         [](auto& info) { return std::string(info.param); });

}

}
