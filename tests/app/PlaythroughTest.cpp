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

TEST_F(PlaythroughTest, TheMorningRushLeadsToItsSummary) {
    Play("rush");
    EXPECT_EQ(talks, (std::set{21, 22, 23, 24, 25, 26, 27}));
    EXPECT_EQ(objectives, (std::set<std::string>{"water-door", "queue", "mia"}));
    EXPECT_EQ(quizzes, 4);
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 720 + bonus);
}

}

}
