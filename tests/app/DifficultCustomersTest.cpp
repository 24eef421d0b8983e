/*
 * Plays the scenarios complaint and fish from sign-in to the summary and checks what the player's
 * conduct leads to. The fixture listens to two events, so the identifiers of completed objectives
 * and the audio file names of spoken lines gather in the order they arrive. Flags and habit have
 * to be set before Play, because the whole scenario has run by the time it returns. After that the
 * tests compare the lists, the score, the stars and the words on the screen.
 */
#include "PlayTest.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "app/scenario/tasks/Task.h"
#include "dialogue/nodes/DialogNodeContext.h"
#include "engine/ui/TextGraphic.h"
#include "foundation/events/EventBus.h"
#include "model/scenarios/Scenario.h"

namespace merivo {

namespace {

using testing::Contains;
using testing::Not;
using testing::UnorderedElementsAre;

/// The scenarios "An unhappy customer" and "Friday at the fish counter". What each answer is worth, and who says what
/// then, stands in the manuscript.
struct DifficultCustomersTest : PlayTest {
    // Both handlers are in place before a scenario can begin, so its first line is recorded too.
    // Nothing empties the lists again, hence one Play for each test.
    DifficultCustomersTest() {
        SignIn();
        EventBus::Subscribe<ObjectiveEvent::Completed>(
            [this](const ObjectiveEvent::Completed& message) { objectives.push_back(message.Identifier()); });
        EventBus::Subscribe<DialogTextEvent>(
            [this](const DialogTextEvent& message) { lines.push_back(message.GetDialogNode()->GetAudioFilename()); });
    }
    void Play(const char* scenario) {
        Begin(scenario);
        EXPECT_TRUE(PlayToSummary());
        Run(3);
        Look();
        EXPECT_THAT(TakeProblems(), testing::IsEmpty());
    }
    // Matches part of a single text and tells upper from lower case; a sentence spread over two
    // text objects is not found.
    static bool Reads(std::string_view words) {
        return std::ranges::any_of(Scenes::FindAllActive<TextGraphic>(),
                                   [&](auto& text) { return text->GetText().find(words) != std::string::npos; });
    }
    std::vector<std::string> objectives, lines;
    static constexpr int TalkBonus = 50;
};

TEST_F(DifficultCustomersTest, WhoListensToAnAngryManSeesHimSorry) {
    Play("complaint");
    EXPECT_THAT(talks, UnorderedElementsAre(31, 32, 33, 34, 35, 36));
    EXPECT_THAT(lines, Contains("D32F36")) << "I'm sorry I shouted";
    EXPECT_THAT(lines, Contains("D36F1")) << "He came and said sorry!";
    EXPECT_EQ(lines.back(), "D36F12") << "Mia misses nothing";
    EXPECT_THAT(objectives, UnorderedElementsAre("ken", "kettle", "two", "break"));
    EXPECT_THAT(quizzes, testing::Each(testing::Pair(testing::_, 100)));
    const int drawn = WorthOfDrawn("Good company");
    EXPECT_GT(drawn, 0) << "a question, neither a talk nor a card to read";
    // The two talk bonuses make 2 * 50 = 100 on top of the scenario's own maximum. The drawn
    // question and the rows are asked for at run time, as their worth is not fixed here.
    EXPECT_EQ(ScoreManager::GetCurrentScore(),
              FindScenario("complaint")->maxScore + drawn + 2 * TalkBonus + WorthOfRows())
        << "with that at the fridge";
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_TRUE(Reads("Five stars! The next time somebody is angry"));
}

TEST_F(DifficultCustomersTest, WhoDoesNotListenIsWrittenAbout) {
    answersWell = tidiesUp = false;
    Play("complaint");
    EXPECT_THAT(lines, Contains("D32F38")) << "I'll write about this";
    EXPECT_THAT(lines, Not(Contains("D32F36")));
    EXPECT_THAT(lines, Contains("D36F2")) << "Mia has heard of no excuse";
    EXPECT_EQ(lines.back(), "D36F13") << "and sees that the kettles are still for sale";
    EXPECT_THAT(objectives, UnorderedElementsAre("ken", "two", "break"));
    EXPECT_LT(ScoreManager::GetCurrentScore(), 0);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_TRUE(Reads("Meet Ken again"));
}

TEST_F(DifficultCustomersTest, FishIsSoldToThoseWhoCanEatIt) {
    greets = false; // Ruth strolls through the shop, and is not always met
    Play("fish");
    EXPECT_THAT(talks, UnorderedElementsAre(41, 42, 43, 44, 45, 46));
    EXPECT_THAT(objectives, UnorderedElementsAre("fish", "fan", "ice", "jonas"));
    EXPECT_EQ(lines.back(), "D46F11") << "Jonas misses nothing";
    // Ten points short of the maximum, then 100 for two talk bonuses; that is still enough for
    // five stars.
    EXPECT_EQ(ScoreManager::GetCurrentScore(), FindScenario("fish")->maxScore - 10 + 2 * TalkBonus + WorthOfRows());
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_TRUE(Reads("Jonas wants you here every Friday."));
}

TEST_F(DifficultCustomersTest, WhoOnlyForgetsTheMeltedIceHearsOfThatInTheEnd) {
    // Each call switches off the object of an ice task that is Ready and leaves other states
    // alone. All other conduct keeps its defaults, so the different closing line comes from this
    // one omission.
    habit = [] {
        for (auto& task : Scenes::FindAllActive<ITask>())
            if (task->Identifier() == "ice" && task->CurrentState() == TaskState::Ready)
                task->GetSceneObject()->SetActive(false); // nobody sees it
        return false;
    };
    Play("fish");
    EXPECT_EQ(lines.back(), "D46F18");
}

TEST_F(DifficultCustomersTest, FishIsSoldBadlyByWhoNeverAsks) {
    answersWell = tidiesUp = greets = false;
    Play("fish");
    EXPECT_THAT(objectives, UnorderedElementsAre("fish", "jonas"));
    EXPECT_EQ(lines.back(), "D46F13") << "the box still stands in front of the fan";
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_TRUE(Reads("Try again, and listen to Jonas"));
}

}

}
