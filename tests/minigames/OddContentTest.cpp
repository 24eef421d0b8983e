/*
 * Plays quiz elements whose content is inconsistent or extreme on the portrait page and checks
 * that they still end in a sensible result. Choice builds an element from a list of flags,
 * PlayElements brings it to the page, and clicks, taps and Continue answer it. The outcome is read
 * from Percents, scores or the page itself. Tests that provoke log lines collect them at their end
 * with LogsOnly or TakeLog.
 */
#include "engine/ui/InputField.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/bubbles/BubblesMinigameElement.h"
#include "minigames/kinds/bubbles/QuizBubblesButton.h"
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElement.h"
#include "minigames/kinds/choice/MultipleChoiceMinigameElements.h"
#include "minigames/kinds/text/UserInputMinigameElement.h"

namespace merivo::portrait {

namespace {

LocalizedString English(const std::string& value) { return {{{"english", value}}}; }

/// Questions with the mistakes that authors make.
struct OddContentTest : PortraitTest {
    template <class T>
    static Ref<T> Choice(std::initializer_list<bool> answers, const std::string& text = "Milk") {
        auto element = New<T>();
        element->resourceId = "odd";
        // The list starts with an empty entry, so {true, false} gives three entries: null, right,
        // wrong. Pages have to cope with that gap in each of these tests.
        element->answers = {nullptr};
        for (bool isCorrect : answers) {
            auto answer = New<MultipleChoiceAnswer>();
            answer->alternative.text = English(text);
            answer->isCorrect = isCorrect;
            element->answers.push_back(answer);
        }
        return element;
    }
};

TEST_F(OddContentTest, WhereNothingIsRightAnyAnswerIsWrong) {
    auto pictures = Choice<MultipleChoiceImagesMinigameElement>({false, false});
    pictures->answerCount = 2;
    const std::vector<Ref<MinigameElementBase>> elements = {
        Choice<MultipleChoiceTextMinigameElement>({false, false}), pictures,
        Choice<ImageCarouselMinigameElement>({false, false}), New<UserInputMinigameElement>()};
    for (auto& element : elements) {
        PlayElements({element});
        // What the page contains decides how it is answered. A page with neither a button nor a
        // field goes straight to Continue.
        if (auto answer = Page()->Host().FindBelow<QuizButton>()) Click(answer);
        if (auto field = Page()->Host().FindBelow<InputField>()) {
            field->SetText("Something");
            Tap("Words/View/All/Entry/Submit");
        }
        // Two presses at most, one to answer and one to go on. The check of IsOver keeps a press
        // from landing after the end.
        for (int press = 0; press < 2 && !IsOver(); press++) Continue();
        EXPECT_EQ(Percents(), std::vector{0.0f}) << element->PageName();
        EXPECT_EQ(scores.size(), 1u) << element->PageName();
    }
    LogsOnly({"Creating a ScoringDefinition '"});
}

TEST_F(OddContentTest, FewerPopsThanNoneAreAsManyAsThereAreRightAnswers) {
    auto element = Choice<BubblesMinigameElement>({true});
    // With one right answer and -1 required, a single pop has to be enough for 100 percent.
    element->numCorrectRequired = -1;
    PlayElements({element});
    Run(2);
    Click(Page()->Host().FindBelow<QuizBubblesButton>());
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    TakeLog();
}

TEST_F(OddContentTest, EachOfSeveralRightPicturesIsRight) {
    // The carousel with one right picture is the yardstick: three right ones must not raise the
    // full score.
    const int worth = Choice<ImageCarouselMinigameElement>({true})->FullScore();
    EXPECT_EQ(Choice<ImageCarouselMinigameElement>({true, true, true})->FullScore(), worth) << "one is asked for";
    PlayElements({Choice<ImageCarouselMinigameElement>({true, true, true})});
    auto carousel = Page()->Host().FindBelow<ImageCarousel>();
    for (int i = 0; i < 3; i++) {
        if (i > 0) PlayElements({Choice<ImageCarouselMinigameElement>({true, true, true})});
        carousel = Page()->Host().FindBelow<ImageCarousel>();
        // Round i confirms the picture i steps to the right of the first one, so three different
        // places are chosen.
        for (int step = 0; step < i; step++) {
            carousel->GoRight();
            Run(1);
        }
        auto chosen = carousel->SelectedImage();
        Continue();
        Run(1);
        EXPECT_EQ(carousel->SelectedImage(), chosen) << "no other one is shown as the right one";
        Continue();
        EXPECT_EQ(Percents(), std::vector{100.0f});
    }
    TakeLog();
}

TEST_F(OddContentTest, LongWordsInBubblesCanBeRead) {
    PlayElements({Choice<BubblesMinigameElement>({true, true, true, true}, "Lebensmittelunverträglichkeitsberatung")});
    Look();
    for (auto& bubble : Page()->Host().FindAllBelow<QuizBubblesButton>())
        EXPECT_GT(bubble->Host().LocalScale().x, 0.7f);
}

}

}
