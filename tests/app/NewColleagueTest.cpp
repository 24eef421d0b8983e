#include "PlayTest.h"
#include "app/scenario/lifecycle/ScoreManager.h"

namespace merivo {

namespace {

/// The scenario "The new one".
struct NewColleagueTest : PlayTest {
    NewColleagueTest() {
        SignIn();
        Begin("petter");
    }
};

TEST_F(NewColleagueTest, WhoTeachesWellGetsFiveStars) {
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(talks, testing::ElementsAre(51, 52, 53, 54, 56, 57, 58, 59, 93, 60));
    for (auto& [name, percent] : quizzes) EXPECT_EQ(percent, 100) << name;
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 5);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

TEST_F(NewColleagueTest, WhoLetsTheMilkGetWarmHearsOfIt) {
    answersWell = false;
    secondsBetweenTaps = 15; // the milk stands about for longer than it may
    ASSERT_TRUE(PlayToSummary());
    EXPECT_THAT(talks, testing::Contains(55));
    EXPECT_EQ(ScoreManager::GetCurrentStars(), 0);
    EXPECT_THAT(TakeProblems(), testing::IsEmpty());
}

}

}
