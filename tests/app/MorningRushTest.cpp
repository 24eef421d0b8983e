#include "PlayTest.h"
#include "app/scenario/lifecycle/Objectives.h"
#include "app/scenario/lifecycle/ScoreManager.h"
#include "foundation/events/EventBus.h"

namespace merivo {

namespace {

/// The scenario "The morning rush".
struct MorningRushTest : PlayTest {
    MorningRushTest() {
        EventBus::Subscribe<ObjectiveEvent::Completed>(
            [this](const ObjectiveEvent::Completed& message) { objectives.insert(message.Identifier()); });
        greets = false; // nobody strolls here
        SignIn();
        Begin("rush");
    }
    std::set<std::string> objectives;
};

TEST_F(MorningRushTest, WhoDoesAllWellGetsAllPoints) {
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(talks, testing::ElementsAre(21, 22, 23, 24, 25, 26, 27));
    EXPECT_EQ(objectives, (std::set<std::string>{"water-door", "queue", "mia"}));
    EXPECT_THAT(quizzes, testing::SizeIs(4));
    for (auto& [name, percent] : quizzes) EXPECT_EQ(percent, 100) << name;
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 1000 + 2 * 50 + 2 * 25) << "with rows of perfect talks and tasks";
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    Run(3);
    Look();
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(MorningRushTest, WhoDoesItBadlyGetsToTheEndAsWell) {
    answersWell = tidiesUp = false;
    ASSERT_TRUE(PlayToSummary());
    EXPECT_EQ(objectives, (std::set<std::string>{"queue", "mia"}));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
