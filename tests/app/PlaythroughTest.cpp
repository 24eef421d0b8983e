/*
 * Three scenarios are played from the card to the summary by the learner of the fixture, and what
 * was collected on the way is compared with what the scenario has to offer. Play does the driving
 * and fills talks, objectives, lines and quizzes; the score is read afterwards. How the customer's
 * story ends depends on answersWell, which has to be set before Play.
 */
#include "PlaythroughTest.h"

namespace merivo {

namespace {

TEST_F(PlaythroughTest, TheFirstDayLeadsToItsSummary) {
    Play("intro");
    EXPECT_EQ(talks, (std::set{11, 12, 13, 14, 15}));
    EXPECT_EQ(objectives, (std::set<std::string>{"colleagues", "customer", "jam-glass", "grace"}));
    EXPECT_GT(quizzes, 0);
    EXPECT_GT(ScoreManager::GetCurrentScore(), 700);
}

TEST_F(PlaythroughTest, AnAngryCustomerIsSorryWhenSomebodyListens) {
    Play("complaint");
    EXPECT_EQ(talks, (std::set{31, 32, 33, 34, 35, 36}));
    EXPECT_EQ(objectives, (std::set<std::string>{"ken", "kettle", "two", "break"}));
    EXPECT_EQ(quizzes, 2);
    EXPECT_TRUE(lines.contains("D32F36")) << "I'm sorry I shouted.";
    EXPECT_TRUE(lines.contains("D36F1")) << "He came and said sorry!";
    // This makes 750 + 50 + 100 + 25 = 925. The two bonuses come from the fixture, so a change of
    // the scoring has to be followed there.
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 750 + 5 * 10 + 2 * TalkBonus + QuizBonus);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 4);
}

TEST_F(PlaythroughTest, AnAngryCustomerStaysAngryWhenNobodyListens) {
    answersWell = false;
    Play("complaint");
    EXPECT_EQ(talks, (std::set{31, 32, 33, 34, 35, 36}));
    EXPECT_TRUE(lines.contains("D32F38")) << "I'll write about this.";
    EXPECT_FALSE(lines.contains("D32F36"));
    EXPECT_TRUE(lines.contains("D36F2")) << "Mia has heard of no excuse.";
    // -20 - 40 + 50 = -10: without a bonus the total can fall below zero, and it isn't cut off
    // there.
    EXPECT_EQ(ScoreManager::GetCurrentScore(), -2 * 10 - 2 * 20 + 5 * 10);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
}

TEST_F(PlaythroughTest, TheFishCounterGoesBackToJonas) {
    Play("fish");
    EXPECT_EQ(talks, (std::set{41, 42, 43, 44, 45, 46}));
    EXPECT_EQ(objectives, (std::set<std::string>{"fish", "fan", "jonas"}));
    EXPECT_EQ(quizzes, 4);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 685 + 3 * 10 + 2 * TalkBonus + 2 * QuizBonus);
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 4);
}

}

}
