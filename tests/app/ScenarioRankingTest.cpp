/*
 * Plays a ranking quiz through its real panel template: finds the rank for a height, reorders the
 * answers, hands them in and follows the scores as they arrive one by one. The fixture supplies
 * the panels, the quizzes and the recorded scores.
 */
#include "app/scenario/minigames/RankingPanel.h"
#include "minigames/QuizTest.h"

namespace merivo {

namespace {

TEST_F(QuizTest, ARowGoesToTheNearestRankAndEachIsScored) {
    Types::Add<RankingPanel>();
    Types::Add<RankingSelectionView>();
    DestroyNow(panels->Find("Ranking"));
    Instantiate(Resources::Load<SceneObject>("Templates/Minigames/ranking/ScenarioPanel"), panels.Get());
    LoadQuizzes();
    Play("rk-complaint");
    Run(0.5);
    auto view = panels->FindBelow<RankingSelectionView>();
    ASSERT_TRUE(view);
    // Heights fall as ranks rise, so rank r lies at top - r * step. Halves decide: 0.49 gives 0
    // and 0.51 gives 1, while -3 and 9 are held to the ends, 0 and 3.
    const float top = view->GetPosition(0).y, step = top - view->GetPosition(1).y;
    for (auto [ranks, expected] : {std::pair{-3.0f, 0}, {0.49f, 0}, {0.51f, 1}, {1.49f, 1}, {2.51f, 3}, {9.0f, 3}})
        EXPECT_EQ(view->GetIndexOfY(top - ranks * step), expected) << ranks;

    auto rows = view->GetAnswerList();
    ASSERT_EQ(rows.size(), 4u);
    EXPECT_EQ(rows[0]->Host().Rect()->Size().x, 800);
    // Sending each row to the last place in turn leaves them in the order of the list: 0123, 1230,
    // 1302, 3021, 0213.
    for (int rank : {0, 2, 1, 3}) view->MoveAnswers(rows[rank], 3); // the two in the middle are wrong
    Run(0.5);
    const std::string button = "ScenarioRanking/Halves/Column/Foot/Next/Button";
    Click(button);
    Click(button);
    Run(2.4);
    EXPECT_EQ(scores, (std::vector{25, -5, -5}));
    Run(0.2);
    Look();
    EXPECT_EQ(scores, (std::vector{25, -5, -5, 25}));
    EXPECT_TRUE(result.IsPending());
    Click(button);
    // The result is 50, not the sum of the scores, 25 - 5 - 5 + 25 = 40.
    EXPECT_EQ(End(), 50);
}

}

}
