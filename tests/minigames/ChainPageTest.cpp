/*
 * Answers a chain of two-way choices step by step and checks that each new step comes into view,
 * that wrong answers disappear and that scores follow only at the end. Steps are added while the
 * page runs, so the helpers search for them anew and treat the last one as the current one. Each
 * choice is followed by a wait, which gives the next step time to appear.
 */
#include "engine/ui/Text.h"
#include "foundation/extensions/Rects.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/chain/ChoiceChainAnswerControl.h"
#include "minigames/kinds/chain/ChoiceChainAnswerPairControl.h"

namespace merivo::portrait {

namespace {

struct ChainPageTest : PortraitTest {
    std::vector<Ref<ChoiceChainAnswerPairControl>> Steps() {
        return Page()->Host().FindAllBelow<ChoiceChainAnswerPairControl>();
    }
    static float BottomOf(const UiRect& part) { return GetScreenRect(part).Min().y; }
    // Taps an answer of the newest step. Calling it twice without a wait therefore aims at the
    // same step.
    void Choose(bool right) {
        auto step = Steps().back();
        Click((right ? step->CorrectAnswer() : step->IncorrectAnswer())->Host().Rect());
    }
};

TEST_F(ChainPageTest, TheRightAnswersStayAndAreScoredInTheEnd) {
    PlaySeries({"ch-oat-drink"});
    Look();
    for (bool right : {true, false, true, true}) {
        ASSERT_FALSE(Steps().back()->IsAnswered());
        Choose(right);
        // The second tap goes to the other answer of the same step and must not count. Otherwise
        // the result couldn't be 75 percent, three right out of four.
        Choose(!right);
        Run(0.25);
        Look();
        Run(1.2);
    }
    ASSERT_EQ(Steps().size(), 4u);
    EXPECT_LE(scores.size(), 2u) << "one after the other";
    EXPECT_FALSE(host->IsContinueButtonEnabled()) << "not before all have come";
    Run(3);
    Look();
    EXPECT_EQ(scores.size(), 4u);
    for (auto& step : Steps()) {
        EXPECT_TRUE(step->CorrectAnswer()->Host().IsActive());
        EXPECT_FALSE(step->IncorrectAnswer()->Host().IsActive());
    }
    Continue();
    EXPECT_EQ(Percents(), std::vector{75.0f});
}

TEST_F(ChainPageTest, ALongChainScrollsToItsNextStep) {
    LoadQuizzes();
    auto element = New<ChoiceChainMinigameElement>();
    // The four pairs of the quiz are repeated three times, which gives the twelve steps of the
    // loop below.
    for (int i = 0; i < 3; i++)
        for (auto& pair : Minigame::Elements::Get<ChoiceChainMinigameElement>("ch-oat-drink")->answerPairs)
            element->answerPairs.push_back(pair);
    // An empty pair must be passed over: the chain still ends after twelve steps with 100 percent.
    element->answerPairs.push_back(nullptr);
    PlayElements({element});
    for (int i = 0; i < 12; i++) {
        Run(0.4);
        // Two levels above a step is the part of the page through which the chain is seen. The
        // answer's lower edge may lie at most one unit below that part's own.
        auto* view = Steps().back()->Host().Parent()->Parent();
        EXPECT_GE(BottomOf(*Steps().back()->CorrectAnswer()->Host().Rect()), BottomOf(*view->Rect()) - 1) << i;
        Choose(true);
        ASSERT_TRUE(Steps().back()->IsAnswered()) << i;
        Run(1);
        for (int side : {1280, 540}) { // somebody turns it there and back
            // In the ninth round the screen becomes 1280 by 800 and then 540 by 960 again. The
            // checks of the later rounds show that scrolling still works.
            if (i == 8) Screen::Resize(side, side == 540 ? 960 : 800, 1.5f);
            Run(0.2);
        }
        if (i == 8) Look();
    }
    Run(9);
    Look();
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    TakeLog(); // of scores that nobody defined
}

TEST_F(ChainPageTest, TheStepThatFillsTheScreenIsSeenWhole) {
    // Tries the heights 840, 880, 920 and 960, because how much of the last step fits depends on
    // the height.
    for (int height = 840; height <= 960; height += 40) {
        Screen::Resize(540, height, 1.5f);
        PlaySeries({"ch-age"});
        for (int i = 0; i < 4; i++) {
            Run(0.4);
            auto* view = Steps().back()->Host().Parent()->Parent();
            const Ref<UiRect> answer(Steps().back()->CorrectAnswer()->Host().Rect());
            EXPECT_GE(BottomOf(*answer), BottomOf(*view->Rect()) - 1) << height << ", step " << i;
            Choose(false);
            Run(1.3);
        }
        Run(5);
        Continue();
    }
}

TEST_F(ChainPageTest, APictureStandsWithoutItsWords) {
    LoadQuizzes();
    auto element = New<ChoiceChainMinigameElement>();
    // The second name has no picture behind it. The label must stay empty there too, although the
    // answer has a text.
    for (const char* image : {"c_fruit", "gone"}) {
        auto& pair = element->answerPairs.emplace_back(New<ChoiceChainAnswerPair>());
        for (auto* answer : {&pair->correct, &pair->incorrect}) {
            *answer = New<CompetenceAnswer>();
            (*answer)->alternative.text = {{{"english", "Fish"}}};
            (*answer)->alternative.image = image;
        }
    }
    PlayElements({element});
    for (int i = 0; i < 2; i++) {
        Run(1);
        Look();
        auto answer = Steps().back()->CorrectAnswer();
        EXPECT_EQ(answer->Host().Find("Label")->GetComponent<merivo::Text>()->GetText(), "");
        EXPECT_TRUE(answer->Host().Find("Picture")->IsActive());
        Choose(true);
        Run(0.5);
        Look();
        Run(0.5);
    }
    TakeLog();
}

// With nothing to answer the page can be left at once, counts as fully right and logs one line.
TEST_F(ChainPageTest, AChainWithoutStepsKeepsNobody) {
    PlayElements({New<ChoiceChainMinigameElement>()});
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EXPECT_EQ(TakeLog().size(), 1u);
}

}

}
