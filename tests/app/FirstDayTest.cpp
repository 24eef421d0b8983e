#include "PlayTest.h"
#include "app/scenario/lifecycle/ScoreManager.h"

namespace merivo {

namespace {

using testing::ElementsAre;

/// The scenario "First day". What its answers are worth stands in the manuscript.
struct FirstDayTest : PlayTest {
    FirstDayTest() {
        SignIn();
        Begin("intro");
    }
};

TEST_F(FirstDayTest, TheBestAnswersToGraceAreWorthAllThatHerTalkHas) {
    ASSERT_TRUE(PlayUntil([&] { return !talks.empty(); }));
    EXPECT_THAT(talks, ElementsAre(11));
    EXPECT_EQ(ScoreManager::GetCurrentScore(), 120);
    TakeLog();
}

}

}
