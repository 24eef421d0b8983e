/*
 * Pops answer bubbles with simulated fingers and checks when they appear, how they are held, how
 * many may be popped and what that scores. One fixture plays whole pages: it waits until the
 * bubbles have come, then picks them by whether they are right. The other builds a single bubble
 * without a page and checks how its text is broken into lines inside the circle. Many tests also
 * read the log, because some taps and some content leave a message there that has to be accounted
 * for.
 */
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Rects.h"
#include "minigames/LongTexts.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/bubbles/BubbleTextAnswerButton.h"
#include "minigames/kinds/bubbles/BubblesMinigameElementControl.h"

namespace merivo::portrait {

namespace {

struct BubblesPageTest : PortraitTest {
    void Play(const std::string& name) {
        PlaySeries({name});
        page = PageAs<BubblesMinigameElementControl>();
        ASSERT_TRUE(page);
        Run(untilTheyCome);
    }
    // Skips bubbles that are already selected, so two calls of Pop(true) in a row pop two
    // different ones. When none is left the test fails.
    Ref<QuizBubblesButton> Bubble(bool isCorrect) {
        for (auto& bubble : page->Buttons())
            if (!bubble->IsSelected() && bubble->IsAnswerCorrect() == isCorrect) return bubble;
        ADD_FAILURE() << "no such bubble";
        return {};
    }
    void Pop(bool isCorrect) {
        Click(Bubble(isCorrect));
        Run(0.1);
    }

    // In seconds. WordsComeOnceTheQuestionWasRead finds bubbles in sight after 0.8 + 0.5 + 0.6 =
    // 1.9 seconds, so two are enough.
    static constexpr double untilTheyCome = 2;
    Ref<BubblesMinigameElementControl> page;
};

// Three pops are allowed on both pages. Two of them are right here, and 2 / 3 is reported as 66,
// without the fraction.
TEST_F(BubblesPageTest, AsManyArePoppedAsThereAreRightOnes) {
    for (std::string name : {"bt-milk", "picture-cold"}) {
        Play(name);
        Pop(true);
        Pop(false);
        EXPECT_FALSE(host->IsContinueButtonEnabled()) << name;
        Pop(true);
        EXPECT_EQ(scores.size(), 3u) << name;
        // Three bubbles are selected by now, and all the others have to be disabled.
        const int left = static_cast<int>(page->Buttons().size()) - 3;
        EXPECT_EQ(std::ranges::count_if(page->Buttons(), &QuizButton::IsDisabled), left) << "and no more";
        // Only the page with pictures puts markers on its bubbles, one for each of the two right
        // ones that were popped.
        EXPECT_EQ(page->Host().FindAllBelow<BubblesImageSolutionMarker>().size(), name == "bt-milk" ? 0u : 2u)
            << "those that were found";
        Look();
        // A tap on a disabled bubble must change neither the selection nor the answers. It only
        // leaves the log line that is expected at the end.
        Click(*std::ranges::find_if(page->Buttons(), &QuizButton::IsDisabled));
        EXPECT_EQ(page->NumberOfSelected(), 3) << name;
        EXPECT_EQ(page->GetAnsweredAlternatives().size(), 3u) << name;
        Continue();
        EXPECT_EQ(Percents(), std::vector{66.0f}) << name;
    }
    LogsOnly({"No ActiveBobble"}); // for the press that came too late
}

TEST_F(BubblesPageTest, WordsThatWereFoundStay) {
    auto [question, answer] = longtexts::Longest[0];
    PlayElements({XmlConverter::Deserialize<BubblesMinigameElement>(
        longtexts::Element("BubblesMinigameElement", question, answer))});
    page = PageAs<BubblesMinigameElementControl>();
    Run(untilTheyCome);
    for (int i = 0; i < 4; i++) Pop(true);
    Run(3);
    Look();
    const Rect tray = GetScreenRect(*PartOfPage("Found")->Rect()), pool = GetScreenRect(*PartOfPage("Pool")->Rect());
    // y grows upwards, so the tray with the found words lies above the pool and doesn't overlap
    // it.
    EXPECT_GE(tray.Min().y, pool.Max().y);
    const auto found = PartOfPage("Found")->FindAllBelow<TextGraphic>();
    EXPECT_EQ(found.size(), 4u);
    for (auto& text : found) {
        // The longest texts are used here, so each must fit its own box as well as lie inside the
        // tray.
        EXPECT_FALSE(text->GetLayout().IsOverflowing());
        const Rect place = GetScreenRect(text->Rect());
        EXPECT_TRUE(tray.Contains(place.Min()) && tray.Contains(place.Max()));
    }
    TakeLog(); // such answers have no score
}

TEST_F(BubblesPageTest, WordsComeOnceTheQuestionWasRead) {
    PlaySeries({"bt-milk"});
    page = PageAs<BubblesMinigameElementControl>();
    auto areInSight = [&] {
        // y is 0 at the lower edge of the screen, so a bubble counts as in sight once its middle
        // has risen above that edge.
        return std::ranges::any_of(page->Buttons(), [](auto& bubble) { return Middle(bubble).y > 0; });
    };
    Run(0.8);
    // The game has no start time yet after 0.8 seconds. It has one at 1.3, and the bubbles follow
    // after that.
    EXPECT_FALSE(page->GameStartTime());
    EXPECT_FALSE(areInSight());
    Look();
    Run(0.5);
    EXPECT_TRUE(page->GameStartTime());
    Look();
    Run(0.6);
    EXPECT_TRUE(areInSight());
}

TEST_F(BubblesPageTest, OneBubbleIsHeldAtATime) {
    Play("bt-milk");
    auto first = ScriptedPointer::Finger(0), second = ScriptedPointer::Finger(1);
    auto held = Bubble(true), other = Bubble(false);
    // The first finger keeps its bubble pressed while the second presses and releases another one.
    // A release normally selects, so a count of 0 shows that the second finger had no effect.
    first.Press(held);
    Step();
    second.Press(other);
    Step();
    second.Release();
    Step();
    EXPECT_EQ(page->NumberOfSelected(), 0);
    LogsOnly({"ActiveBobble IS set", "ActiveBobble NOT this"});
    const Vector2 place{270, 400};
    first.MoveTo(place);
    Run(0.3);
    EXPECT_LT(Distance(Middle(held), place), 2) << "it follows the finger";
    // Cancel() ends the touch without a release, so the bubble must not be selected. The press and
    // release that follow show that it can still be popped.
    first.Cancel();
    Run(0.1);
    EXPECT_EQ(page->NumberOfSelected(), 0) << "the system took the finger away";
    first.Press(held);
    Step();
    first.Release();
    Step();
    EXPECT_TRUE(held->IsSelected());
}

TEST_F(BubblesPageTest, BubblesStayInTheirPool) {
    Play("bt-milk");
    // Twenty seconds let the bubbles drift for a while before the screen becomes lower. The pool
    // is measured only after that, at its new size.
    Run(20);
    Screen::Resize(540, 760, 1.5f); // a keyboard, or another window beside it
    Run(0.1);
    // Bubbles may overlap the edge of the pool by up to 3 units, so each corner is moved inwards
    // by that much before it is tested.
    constexpr float touch = 3;
    const Rect pool = GetScreenRect(*PartOfPage("Pool")->Rect());
    for (auto& bubble : page->Buttons()) {
        const Rect place = GetScreenRect(*bubble->Host().Rect());
        EXPECT_TRUE(pool.Contains(place.Min() + Vector2{touch, touch})) << bubble->Name();
        EXPECT_TRUE(pool.Contains(place.Max() - Vector2{touch, touch})) << bubble->Name();
    }
}

TEST_F(BubblesPageTest, NoOneGetsStuck) {
    // `more` is put before the answers and holds further XML for the element, such as the kind of
    // answers or the number required.
    auto element = [](const std::string& answers, const std::string& more) {
        return XmlConverter::Deserialize<BubblesMinigameElement>("<BubblesMinigameElement><ResourceId>b</ResourceId>" +
                                                                 more + "<Answers>" + answers +
                                                                 "</Answers></BubblesMinigameElement>");
    };
    const std::string right = "<MultipleChoiceAnswer>" + longtexts::Media("Alternative", "Milk") +
                              "<IsCorrect>true</IsCorrect></MultipleChoiceAnswer>";
    PlayElements({element("", "")});
    EXPECT_EQ(TakeLog().size(), 1u) << "nothing to pop";
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});

    // There is no IsCorrect here, and such an answer counts as wrong.
    const std::string wrong =
        "<MultipleChoiceAnswer>" + longtexts::Media("Alternative", "Ham") + "</MultipleChoiceAnswer>";
    // Runs once with words and once with pictures. With no right answer, a single wrong pop is
    // enough to end the page.
    for (std::string kind : {"", "<IsImageAnswers>true</IsImageAnswers>"}) {
        PlayElements({element(wrong + wrong, kind)});
        page = PageAs<BubblesMinigameElementControl>();
        Run(untilTheyCome);
        Pop(false);
        EXPECT_EQ(scores.size(), 1u);
        Continue();
        EXPECT_EQ(Percents(), std::vector{0.0f}) << "nothing is right";
        EXPECT_THAT(TakeLog(), testing::Contains("There is no right answer in 'b'"));
    }

    // Five are required but only two exist, so the page has to end after two and count them as
    // everything.
    PlayElements({element(right + right, "<NumCorrectRequired>5</NumCorrectRequired>")});
    page = PageAs<BubblesMinigameElementControl>();
    Run(untilTheyCome);
    Pop(true);
    Pop(true);
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f}) << "more are asked for than there are";
    TakeLog(); // such answers have no score

    Play("picture-cold");
    Pop(true);
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(1);
    EXPECT_TRUE(IsOver());
}

struct DynamicTextTest : PortraitTest {
    // Returns the lines of a bubble with "/" between them. The layout reports its end through the
    // callback, so the test waits until that has come once before it reads them.
    std::string Lines(const std::string& text) {
        auto bubble =
            Instantiate(Resources::Load<SceneObject>("Templates/Minigames/bubbles/TextBubble"), &canvas->Host());
        auto controller = bubble->GetComponent<BubblesDynamicTextController>();
        int ends = 0;
        controller->Init(text, [&] { ends++; });
        EXPECT_TRUE(RunUntil([&] { return ends == 1; }));
        std::string lines;
        for (auto& line : controller->Lines()) {
            if (!lines.empty()) lines += "/";
            // Compares the word objects and not their texts, so a word that occurs twice in a line
            // still gets its space.
            for (auto& word : line->Words()) lines += (word == line->Words().front() ? "" : " ") + word->Word();
        }
        Vector2 block;
        // The block is as wide as its widest line and as high as all lines together. It fits into
        // a circle if its diagonal isn't longer than the diameter: 60 by 80 has a diagonal of 100
        // and needs a bubble 100 wide.
        for (auto& line : controller->Lines()) block = {std::max(block.x, line->Width()), block.y + line->Height()};
        EXPECT_LE(block.Length(), bubble->Rect()->Size().x) << "all of it lies in the circle: " << text;
        EXPECT_FLOAT_EQ(bubble->GetComponent<CircleShape2D>()->Radius(), bubble->Rect()->Size().x / 2);
        return lines;
    }
};

TEST_F(DynamicTextTest, TextsFormABlockAsHighAsWide) {
    EXPECT_EQ(Lines("Butter"), "Butter");
    // Even an empty text has to report its end, or Lines() would wait in vain.
    EXPECT_EQ(Lines(""), "");
    EXPECT_EQ(Lines("Ice cream"), "Ice/cream");
    EXPECT_EQ(Lines("Lay it on top of the ice in the cold counter"), "Lay/it on top/of the ice in/the cold/counter");
}

// Arabic letters join and change shape with their neighbours, so a joined run stays one key. A
// combining accent stays with the letter before it.
TEST_F(DynamicTextTest, CursiveLettersStayTogether) {
    EXPECT_EQ(DynamicTextWord::SplitIntoKeys("Kå"), (std::vector<std::string>{"K", "å"}));
    EXPECT_EQ(DynamicTextWord::SplitIntoKeys("e\u0301t"), (std::vector<std::string>{"e\u0301", "t"}));
    EXPECT_EQ(DynamicTextWord::SplitIntoKeys("ثلج 2"), (std::vector<std::string>{"ثلج", " ", "2"}));
}

}

}
