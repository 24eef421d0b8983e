/*
 * Plays multiple choice elements on the portrait page and checks which answers appear, what a pick
 * marks and how it scores. The fixture searches the current page anew at each call, so its helpers
 * need a page that is shown. A test plays elements by name, or builds one with PlayChoice, picks
 * by right or wrong and an index, and then goes on to read the percentages. Where a series isn't
 * answered, a quit message ends it before the next one starts.
 */
#include "engine/ui/CanvasGroup.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/choice/MultipleChoiceAnswerButton.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"

namespace merivo::portrait {

namespace {

/// Questions whose answers are picked from texts or pictures.
struct PortraitChoicesTest : PortraitTest {
    // Keeps the order of the page search, so an index means the same button between calls as long
    // as the page keeps its buttons.
    std::vector<Ref<QuizButton>> Answers(bool areRight) {
        auto answers = Page()->Host().FindAllBelow<QuizButton>();
        std::erase_if(answers, [=](auto& answer) { return answer->IsAnswerCorrect() != areRight; });
        return answers;
    }
    // Since at() throws when there are too few such answers, a pick without a target fails the
    // test instead of clicking somewhere else.
    void Pick(bool isRight, size_t index = 0) { Click(Answers(isRight).at(index)->Host().Rect()); }
    static bool HasMark(const Ref<QuizButton>& answer) {
        // A mark may lie in the layout while hidden, so its icon has to be active up through its
        // parents. A mark that doesn't exist counts as unseen.
        auto isSeen = [&](const char* mark) {
            auto found = Util::FindDeepChild(answer->Host(), mark);
            return found && found->Find("Icon")->IsActiveInHierarchy();
        };
        return isSeen("Mark") || isSeen("Right") || isSeen("Wrong");
    }
    static bool IsShownToBeLearnt(const Ref<QuizButton>& answer) { return answer->Host().Find("Missed")->IsActive(); }

    template <class T>
    void PlayChoice(int right, int wrong, int answerCount = 4) {
        auto element = New<T>();
        // The right answers come first: with 1 and 5, index 0 is right and 1 to 5 are wrong.
        for (int i = 0; i < right + wrong; i++) {
            element->answers.push_back(New<MultipleChoiceAnswer>());
            element->answers.back()->isCorrect = i < right;
        }
        // An element type without this field still compiles and simply ignores the argument.
        if constexpr (requires { element->answerCount; }) element->answerCount = answerCount;
        PlayElements({element});
    }
};

TEST_F(PortraitChoicesTest, AWrongPickShowsWhatWasRight) {
    for (const std::string name : {"mc-avocado", "mp-date-first"}) {
        PlaySeries({name});
        Look();
        ASSERT_EQ(Answers(true).size(), 1u);
        ASSERT_EQ(Answers(false).size(), 3u);
        // Of these three picks only the first one, which is wrong, may count, hence the single
        // score of -5.
        Pick(false);
        Pick(true);
        Pick(false, 1);
        Run(0.5);
        Look();
        EXPECT_EQ(scores, std::vector{-5}) << "one pick counts";
        EXPECT_TRUE(IsShownToBeLearnt(Answers(true)[0]));
        const Rect card = GetScreenRect(*Answers(true)[0]->Host().Rect());
        EXPECT_EQ(At(static_cast<int>(card.x) + 4, static_cast<int>(card.Center().y)), (Color32{0x5D, 0x68, 0x78, 255}))
            << "green is for those that the learner had";
        EXPECT_TRUE(HasMark(Answers(false)[0]));
        EXPECT_FALSE(HasMark(Answers(false)[1])) << "nobody has picked it";
        EXPECT_FALSE(IsShownToBeLearnt(Answers(false)[1]));
        EXPECT_NEAR(Answers(false)[1]->GetComponent<CanvasGroup>()->Alpha(), 0.6f, 0.01f);

        // The right answer must not escape the page's own group: at page alpha 0 and 1 its
        // graphics have to report exactly that alpha.
        auto page = panels->GetComponent<CanvasGroup>();
        for (float alpha : {0.0f, 1.0f}) {
            page->SetAlpha(alpha);
            for (auto& part : Answers(true)[0]->Host().FindAllBelow<Graphic>())
                EXPECT_EQ(CanvasGroup::At(part->Host()).alpha, alpha) << part->Host().Path() << " fades with its page";
        }
        Continue();
        EXPECT_EQ(Percents(), std::vector{0.0f});
    }
}

TEST_F(PortraitChoicesTest, TwoPicksCountOneByOne) {
    struct Case {
        bool first, second;
        float percent;
    };
    // The percentage is the share of right picks among two, so one right and one wrong make 50.
    for (auto [first, second, percent] : {Case{true, true, 100}, Case{true, false, 50}, Case{false, false, 0}}) {
        PlaySeries({"mc-fridge-two"});
        Pick(first);
        Run(0.5);
        EXPECT_EQ(scores.size(), 1u);
        EXPECT_TRUE(HasMark(Answers(first)[0]));
        EXPECT_FALSE(HasMark(Answers(!first)[0])) << "the others are still open";
        EXPECT_FALSE(host->IsContinueButtonEnabled());
        Look();
        // If this repeated pick counted, the case of right then wrong would end with 100 instead
        // of 50.
        Pick(first); // a second time
        // Two picks of the same kind need index 1 for the second, as index 0 is already taken.
        Pick(second, first == second);
        EXPECT_EQ(scores.size(), 2u);
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent});
    }
}

TEST_F(PortraitChoicesTest, FewOrManyAnswersMakeAPage) {
    struct Case {
        int right, wrong;
        size_t shownRight, shownWrong;
    };
    // From 3 right and 3 wrong answers two of each are shown. Without a right one, 0 and 5 still
    // give three wrong ones and not four.
    for (auto [right, wrong, shownRight, shownWrong] :
         {Case{1, 5, 1, 3}, Case{3, 3, 2, 2}, Case{0, 5, 0, 3}, Case{2, 0, 2, 0}, Case{1, 0, 1, 0}}) {
        PlayChoice<MultipleChoiceTextMinigameElement>(right, wrong);
        EXPECT_EQ(Answers(true).size(), shownRight);
        EXPECT_EQ(Answers(false).size(), shownWrong);
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
    // A count of 2 leaves one place beside the right answer, while 0 still gives three wrong ones.
    for (auto [answerCount, shownWrong] : {std::pair{2, 1u}, {0, 3u}}) {
        PlayChoice<MultipleChoiceImagesMinigameElement>(1, 5, answerCount);
        Look();
        EXPECT_EQ(Answers(false).size(), shownWrong);
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

TEST_F(PortraitChoicesTest, WithoutAnswersOneGoesOn) {
    PlayChoice<MultipleChoiceTextMinigameElement>(0, 0);
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    PlayChoice<MultipleChoiceImagesMinigameElement>(0, 0);
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EXPECT_TRUE(scores.empty());
    // The log is read once at the end, so these messages cover both plays.
    EXPECT_THAT(TakeLog(), testing::ElementsAre("No elements for multiple choice",
                                                "No answers available for multiple choice, will just complete question",
                                                testing::HasSubstr("no answers")));
}

}

}
