/*
 * Plays code, text and carousel pages of the portrait quiz and checks how input is taken, when it
 * counts as an answer and what the page shows afterwards. The fixture's helpers wrap the input for
 * each kind: Press uses the keys on the page, Write the keyboard, and Carousel gives access to the
 * strip. Timing matters throughout, since a page shows the right answer only some time after it
 * was answered, and taps that follow too quickly are ignored.
 */
#include "engine/records/XmlConverter.h"
#include "engine/ui/InputField.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/carousel/ImageCarousel.h"
#include "minigames/kinds/carousel/ImageCarouselMinigameElement.h"
#include "minigames/kinds/code/CodeBox.h"
#include "minigames/kinds/code/CodeInputMinigameElement.h"
#include "minigames/kinds/text/UserInputMinigameElement.h"

namespace merivo::portrait {

namespace {

/// Pages that are answered in a step of their own: codes, texts and carousels.
struct PortraitAnswerStepTest : PortraitTest {
    // Gives the answer with the foot button and checks that the quiz doesn't end with the same
    // tap. A failed ASSERT leaves only this helper, the test itself runs on.
    void Answer() {
        ASSERT_TRUE(host->IsContinueButtonEnabled());
        Run(0.3);
        Click("Foot/Next");
        Run(0.3);
        EXPECT_FALSE(IsOver()) << "the answer can be seen";
    }
    Vector2 Center() { return Middle(PartOfPage("Words")->Rect()); }

    // Codes
    void Press(std::string_view keys) {
        // Keys are found by name on the page. '<' stands for "Delete", any other character for the
        // key of that name.
        for (char key : keys)
            Click(Util::FindDeepChild(Page()->Host(), key == '<' ? "Delete" : std::string(1, key))->Rect());
    }
    std::string Shown() {
        std::string text;
        for (auto& box : Page()->Host().FindAllBelow<CodeBox>()) text += box->GetText();
        return text;
    }
    void PlayCode(const std::string& answer) {
        PlayElements({XmlConverter::Deserialize<CodeInputMinigameElement>(
            "<CodeInputMinigameElement>" + longtexts::Media("Question", "How much?") +
            longtexts::Text("Answer", answer) + "</CodeInputMinigameElement>")});
    }

    // Texts
    Ref<InputField> Field() { return Page()->Host().FindBelow<InputField>(); }
    // The click gives the field the focus before the keys are typed. Text is added to what is
    // there: "sal" and then "mon" make "salmon".
    void Write(const std::string& text) {
        Click(Field());
        keys.Type(text);
        Step();
    }

    // Carousels
    Ref<ImageCarousel> Carousel() { return Page()->Host().FindBelow<ImageCarousel>(); }
    float DistanceFromMiddle() {
        // Measured against the current screen width, so it still holds after a resize.
        return std::abs(Middle(Carousel()->SelectedImage()->Host().Rect()).x - Screen::Size().x / 2);
    }
};

TEST_F(PortraitAnswerStepTest, ACodeIsTypedDigitByDigit) {
    struct Case {
        // `shown` is what the boxes hold before and right after the answer, `after` what they hold
        // a second later.
        const char *answer, *typed, *shown, *after;
        float percent;
    };
    for (auto [answer, typed, shown, after, percent] :
         {Case{"12,50", "13<250", "12,50", "12,50", 100}, Case{"0042", "42", "42", "0042", 0},
          Case{"24.90", "<<24911", "24.91", "24.90", 0}, Case{"٢٤", "24", "24", "24", 100},
          Case{"", "", "", "", 100}}) {
        PlayCode(answer);
        Press(typed);
        Look();
        EXPECT_EQ(Shown(), shown);
        Answer();
        // Neither deleting nor typing may change the boxes once the answer is given.
        Press("<7");
        EXPECT_EQ(Shown(), shown) << "it is answered";
        Run(1);
        Look();
        EXPECT_EQ(Shown(), after) << "the right one";
        EXPECT_EQ(scores.size(), 1u);
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent});
    }
    LogsOnly({"Creating a ScoringDefinition '"}); // scores that nobody has defined
}

TEST_F(PortraitAnswerStepTest, WhatIsTypedElsewhereStaysOutOfTheCode) {
    PlayCode("12");
    // While something covers the screen, the 7 is dropped and not kept for later, so only the 1
    // shows in the end.
    auto above = CoverScreen();
    keys.Type("7");
    Run(0.1);
    EXPECT_EQ(Shown(), "");
    DestroyNow(above);
    keys.Type("1");
    Run(0.1);
    EXPECT_EQ(Shown(), "1");
}

TEST_F(PortraitAnswerStepTest, EnterDoesNotAnswerATextThatSomethingLiesOver) {
    PlaySeries({"tx-salmon"});
    Write("sal");
    // The field had the focus before it was covered. Neither the "t" nor Return may reach it,
    // otherwise the text would be "salt" or a score would appear.
    auto above = CoverScreen();
    keys.Type("t");
    Step();
    keys.Tap(Key::Return);
    Run(0.5);
    EXPECT_EQ(Field()->GetText(), "sal");
    EXPECT_TRUE(scores.empty());
    DestroyNow(above);
    Write("mon");
    keys.Tap(Key::Return);
    Run(0.5);
    EXPECT_EQ(Field()->GetText(), "salmon");
    EXPECT_EQ(scores.size(), 1u);
}

TEST_F(PortraitAnswerStepTest, WhoHasSeenTheirResultGoesOn) {
    PlaySeries({"co-oranges", "tf-fish-week"});
    Press("2490");
    Click("Foot/Next");
    // Only 0.2 after the answer the second tap is ignored. After a further 0.4 the same tap goes
    // on.
    Run(0.2);
    Click("Foot/Next");
    EXPECT_EQ(Page()->Minigame()->resourceId, "co-oranges") << "the second tap of two";
    Run(0.4);
    Click("Foot/Next");
    EXPECT_EQ(Page()->Minigame()->resourceId, "tf-fish-week");
}

TEST_F(PortraitAnswerStepTest, WhoGoesOnWithEnterDoesntAnswerATextWithNothing) {
    PlaySeries({"tf-fish-week", "tx-salmon"});
    Tap("Answers/False");
    Run(1.3);
    // With the foot button selected, Return presses it as a tap would.
    host->Host().Find("Foot/Next")->FindBelow<Selectable>()->Select();
    // The first Return leads to the text page. The other two must not submit its empty field, so
    // the score of 25 stays the only one.
    for (int i = 0; i < 3; i++) {
        keys.Tap(Key::Return);
        Run(0.8);
    }
    EXPECT_EQ(Page()->Minigame()->resourceId, "tx-salmon");
    EXPECT_EQ(scores, std::vector{25});
    Write("salmon");
    keys.Tap(Key::Return);
    Run(0.5);
    EXPECT_EQ(scores, (std::vector{25, 25}));
}

TEST_F(PortraitAnswerStepTest, NothingIsAWrongAnswer) {
    for (const char* name : {"co-oranges", "tx-salmon"}) {
        PlaySeries({name, "tf-fish-week"});
        if (auto text = As<UserInputMinigameElement>(Page()->Minigame()))
            text->alternatives.push_back(LocalizedString{{{"en", " "}}});
        // A code page can be confirmed with nothing typed, while a text page keeps the foot button
        // disabled and has its own submit button.
        const bool isText = !host->IsContinueButtonEnabled();
        isText ? Tap("Words/View/All/Entry/Submit") : Click("Foot/Next");
        EXPECT_EQ(scores, std::vector{-5});
        Continue(); // also before the right answer was shown
        Run(1);
        EXPECT_EQ(Page()->Minigame()->resourceId, "tf-fish-week");
        // The second page is still open, so the series is ended before the next one starts.
        EventBus::Publish(New<MinigameQuitMessage>());
        Run(0.5);
    }
}

TEST_F(PortraitAnswerStepTest, AWrongTextMakesRoomForTheRightOne) {
    PlaySeries({"tx-salmon"});
    Write("Cod");
    Look();
    Tap("Words/View/All/Entry/Submit");
    EXPECT_TRUE(host->IsContinueButtonEnabled()) << "nobody has to wait for that";
    // The wrong text is taken away letter by letter before the right one is written. At 0.52
    // exactly one letter of "Cod" is gone, so a change of pace shows up here.
    Run(0.52);
    EXPECT_EQ(Field()->GetText(), "Co");
    Run(2);
    EXPECT_EQ(Field()->GetText(), "Salmon");
    Look();
    // The field shows the solution now and takes no more keys.
    keys.Type("x");
    Step();
    EXPECT_EQ(Field()->GetText(), "Salmon");
    Continue();
    EXPECT_EQ(Percents(), std::vector{0.0f});
}

TEST_F(PortraitAnswerStepTest, ATextIsRightHoweverItIsSpelled) {
    for (auto& [name, text] : std::initializer_list<std::pair<const char*, const char*>>{
             {"tx-salmon", " sALMON  "}, {"tx-salmon", "Salmon fillets."}, {"tx-use-by", "The use-by date"}}) {
        PlaySeries({name});
        Write(text);
        // Return is held for a whole step and released afterwards, unlike the short taps in the
        // other tests.
        keys.Press(Key::Return);
        Step();
        keys.Release(Key::Return);
        Run(0.5);
        Look();
        EXPECT_TRUE(PartOfPage("Words/View/All/Entry/Submit/Right")->IsActive());
        Continue();
        EXPECT_EQ(Percents(), std::vector{100.0f});
    }
}

TEST_F(PortraitAnswerStepTest, AnAccentCanBeWrittenInTwoWays) {
    auto text = [](const char* value) { return LocalizedString{{{"en", value}}}; };
    auto element = New<UserInputMinigameElement>();
    // An e followed by a combining accent, five code points in all. The first text written below
    // has the accented letter as one, four in all, and must count as the same word. Without the
    // accent, or with a full stop added, it is wrong.
    element->answer = text("Cafe\u0301");
    for (auto [written, percent] : {std::pair{"caf\u00E9", 100.0f}, {"cafe", 0.0f}, {"Caf\u00E9.", 0.0f}}) {
        PlayElements({element});
        Write(written);
        Tap("Words/View/All/Entry/Submit");
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent}) << written;
    }
    LogsOnly({"Creating a ScoringDefinition '"});
}

TEST_F(PortraitAnswerStepTest, ACarouselTurnsWithoutEnd) {
    PlaySeries({"ca-no-milk"});
    std::set<int> seen;
    for (int i = 0; i < 3; i++) {
        seen.insert(Carousel()->SelectedIndex());
        EXPECT_NEAR(DistanceFromMiddle(), 0, 1);
        // Each drag of 200 to the left has to bring up another picture. Three rounds must show
        // three different ones.
        QuizTest::Drag(Carousel(), Center() - Vector2{200, 0});
        Run(1.5);
        Look();
    }
    EXPECT_EQ(seen.size(), 3u);
    const int before = Carousel()->SelectedIndex();
    Tap("Words/View/All/Arrows/Left");
    Run(1.5);
    EXPECT_NE(Carousel()->SelectedIndex(), before);
    Tap("Words/View/All/Arrows/Right");
    Run(1.5);
    EXPECT_EQ(Carousel()->SelectedIndex(), before);
    EXPECT_NEAR(DistanceFromMiddle(), 0, 1);
    // A resize with the page open must keep the selection and centre it again.
    Screen::Resize(960, 540, 1.5f);
    Run(0.2);
    EXPECT_EQ(Carousel()->SelectedIndex(), before);
    EXPECT_NEAR(DistanceFromMiddle(), 0, 1);
}

TEST_F(PortraitAnswerStepTest, ACarouselShowsWhatWasRight) {
    int right = 0, wrong = 0;
    // The picture in the middle at the start is confirmed as it is, and it isn't the same in every
    // round. Rounds are repeated, 20 at most, until both a right and a wrong one have come up.
    for (int i = 0; i < 20 && (right == 0 || wrong == 0); i++) {
        PlaySeries({"ca-no-milk"});
        const int chosen = Carousel()->SelectedIndex();
        Answer();
        const bool isRight = scores.at(0) > 0;
        (isRight ? right : wrong)++;
        Run(1);
        Look();
        // A right picture stays where it is. After a wrong one the strip moves on to another.
        EXPECT_EQ(Carousel()->SelectedIndex() == chosen, isRight) << "the right one is in the middle";
        Continue();
        EXPECT_EQ(Percents(), std::vector{isRight ? 100.0f : 0.0f});
        EXPECT_EQ(scores.size(), 1u);
    }
    EXPECT_TRUE(right > 0 && wrong > 0);
}

TEST_F(PortraitAnswerStepTest, ACarouselWithoutPicturesCanBeAnswered) {
    auto element = New<ImageCarouselMinigameElement>();
    PlayElements({element});
    // With no answers at all there is nothing to get wrong, so the result is 100 percent.
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    for (bool isCorrect : {true, false}) {
        element->answers.push_back(New<MultipleChoiceAnswer>());
        element->answers.back()->isCorrect = isCorrect;
        // These answers exist, but their picture can't be found. The page still has to take an
        // answer and score it once.
        element->answers.back()->alternative.image = "gone";
    }
    PlayElements({element});
    Answer();
    EXPECT_EQ(scores.size(), 1u);
    EventBus::Publish(New<MinigameQuitMessage>()); // while it still glides
    Run(1);
    // Quitting during the movement must still remove the page.
    EXPECT_FALSE(Page());
    LogsOnly({"There is nothing to answer in '", "Creating a ScoringDefinition '"});
}

}

}
