/*
 * Plays the scenario "rush" through to its summary three times, with differing skill, and compares
 * what was gathered on the way with what is expected. The fixture subscribes to events before it
 * begins the scenario, and the handlers keep the completed objectives and the current speaker up
 * to date. The tests steer the play through switches such as answersWell, set before or during it,
 * and check scores, talks and objectives once the summary is reached.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "dialogue/DialogEvents.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/Physics.h"
#include "foundation/events/EventBus.h"
#include "minigames/framework/Minigamer.h"
#include "model/scenarios/Scenario.h"
#include "npc/characters/Character.h"
#include "npc/navigation/NPCNavigator.h"

namespace merivo {

namespace {

/// The scenario "The morning rush".
struct MorningRushTest : PlayTest {
    MorningRushTest() {
        // Subscribed before Begin, so that nothing completed early is missed. Being a set,
        // objectives holds one entry even if the same one is reported twice.
        EventBus::Subscribe<ObjectiveEvent::Completed>(
            [this](const ObjectiveEvent::Completed& message) { objectives.insert(message.Identifier()); });
        EventBus::Subscribe<DialogEvent::NpcBeganTalking>(
            [this](const DialogEvent::NpcBeganTalking& message) { speaker = message.CurrentNpc(); });
        EventBus::Subscribe<DialogEvent::PlayerBeganTalking>([this] { speaker = {}; });
        EventBus::Subscribe<DialogEvent::End>([this] { speaker = {}; });
        greets = false; // nobody strolls here
        SignIn();
        Begin("rush");
    }
    /// Whether whoever speaks turns their face to the learner, and nobody stands before them.
    bool IsSpeakerSeen() const {
        if (!speaker || Minigamer::HasActiveGame()) return true; // regular customers have a stage of their own
        // The ray ends at the head, so whatever stands behind the speaker doesn't count. Of the
        // things it can hit, only another character fails the check: the speaker's own body and
        // objects that belong to no character are let through.
        const Vector3 eyes = Camera::Main()->Host().Position(), way = speaker->Head()->Position() - eyes;
        auto hit = Physics::RayCast({eyes, way.Normalized()}, way.Length());
        return std::abs(NPCNavigator::AngleToPosition(speaker->Host(), eyes)) < 50 &&
               (!hit || !hit->object->FindAbove<Character>() || hit->object->FindAbove<Character>() == speaker);
    }
    std::set<std::string> objectives;
    Ref<Character> speaker;
};

TEST_F(MorningRushTest, WhoDoesAllWellGetsAllPoints) {
    int unseen = 0;
    ASSERT_TRUE(PlayUntil([&] {
        unseen += !IsSpeakerSeen();
        return Frame() == "Summary";
    }));
    // Every failed check adds one, and 30 are taken as a second: 89 give 2.97 and pass, 90 give 3
    // and fail.
    EXPECT_LT(unseen / 30.0, 3) << "seconds of the talks";
    EXPECT_THAT(talks, testing::ElementsAre(21, 22, 23, 24, 25, 26, 94, 27));
    EXPECT_EQ(objectives, (std::set<std::string>{"water-door", "queue", "mia"}));
    for (auto& [name, percent] : quizzes) EXPECT_EQ(percent, 100) << name;
    const int drawn = WorthOfDrawn("Safe floor");
    EXPECT_GT(drawn, 0);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), FindScenario("rush")->maxScore + drawn + 2 * 50 + WorthOfRows())
        << "with what is asked at the fridge, and rows of perfect talks and tasks";
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    Run(3);
    Look();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(MorningRushTest, WhoDoesItBadlyGetsToTheEndAsWell) {
    answersWell = tidiesUp = false;
    ASSERT_TRUE(PlayToSummary());
    // Unlike in the good run, "water-door" must be absent, while the other two are completed even
    // with bad answers.
    EXPECT_EQ(objectives, (std::set<std::string>{"queue", "mia"}));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(MorningRushTest, WhoOnlyForgetsToAskForIdHearsOfThatInTheEnd) {
    std::string line;
    EventBus::Subscribe<DialogTextEvent>([&](const DialogTextEvent& message) {
        line = message.GetDialogNode()->GetAudioFilename();
        // Decided anew at each text, so answers turn good again as soon as the next line comes.
        // The last text of the run stays in line for the check below.
        answersWell = line != "D23F1"; // Petter wants a beer
    });
    ASSERT_TRUE(PlayToSummary());
    EXPECT_EQ(line, "D27F13") << "and nothing about the water, which is gone";
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
