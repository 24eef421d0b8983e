/*
 * Plays whole series of pages through the host, with taps and clicks like those of a learner, and
 * checks how it moves between pages. The next page is preloaded while the current one is shown,
 * and much here is about that overlap: hasty taps, late results, broken off series and pages that
 * can't be built. The usual order is to play, tap an answer, let time run and continue, after
 * which the percentages tell what each page has earned. The last test repeats complete series to
 * see whether objects or memory pile up.
 */
#include <malloc.h>

#include "engine/audio/AudioSource.h"
#include "engine/drawing/Screen.h"
#include "engine/particles/Particles.h"
#include "engine/records/XmlConverter.h"
#include "engine/ui/Text.h"
#include "foundation/events/EventBus.h"
#include "foundation/execution/Execute.h"
#include "minigames/PageFinger.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/info/InfoMinigameElementControl.h"
#include "minigames/kinds/truefalse/TrueFalseMinigameElementControl.h"
#include "ui/feedback/FloatyNotification.h"
#include "ui/feedback/FloatyNotificationHandler.h"

namespace merivo::portrait {

namespace {

// The given name becomes an optional flag with the value true, and an empty one leaves the
// optional data out altogether. The card asks nothing, so Continue alone completes it with 100.
Ref<MinigameElementBase> Card(const std::string& marks = "") {
    std::string data;
    if (!marks.empty())
        data = "<OptionalData><OptionalDataBool><Name>" + marks +
               "</Name><Value>true</Value></OptionalDataBool></OptionalData>";
    return XmlConverter::Deserialize<InfoMinigameElement>(
        "<InfoMinigameElement><ResourceId>card</ResourceId>" + data +
        "<Info><Text><Elements><Element><Value>Look up, smile, say hello.</Value></Element></Elements></Text></Info>"
        "</InfoMinigameElement>");
}

TEST_F(PortraitTest, ASeriesGoesFromPageToPage) {
    PlaySeries({"tf-fish-week", "in-allergens", "tf-unknown"});
    Look();
    EXPECT_TRUE(PageAs<TrueFalseMinigameElementControl>());
    EXPECT_FALSE(host->IsContinueButtonEnabled());
    ASSERT_TRUE(host->PreloadedPanel()) << "the next page lies ready";
    // Held so that the test can show below that this very page comes up and not one built a second
    // time.
    auto next = host->PreloadedPanel();

    Tap("Answers/False");
    Tap("Answers/True");
    EXPECT_EQ(scores.size(), 1u) << "one answer counts";
    Run(0.5);
    Look();
    Continue();
    EXPECT_EQ(Page(), next);
    Look();
    Continue();
    Tap("Answers/False");
    Run(0.5);
    Look();
    Continue();
    EXPECT_EQ(Percents(), (std::vector<float>{100, 100, 0}));
    EXPECT_FALSE(panels->IsActive());
    EXPECT_FALSE(Page()) << "nothing of it is left";
}

TEST_F(PortraitTest, PointsStayWithThePageThatGaveThem) {
    // The prototype Text is inactive, so the searches below find only a notification that was made
    // from it.
    auto points = Show<FloatyNotificationHandler>(R"({"name": "Points", "components": [
        {"type": "FloatyNotificationHandler", "defaultPrototype": "Text"}], "children": [
        {"name": "Text", "active": false, "rect": {"sizeDelta": [80, 20]}, "components": ["Text"]}]})");
    points->Initialize();
    PlaySeries({"tf-fish-week", "in-allergens"});
    Tap("Answers/False");
    Run(1); // or the next tap would be one on what was there before
    EventBus::Publish(New<FloatyNotification>("Correct! +25", std::nullopt));
    Run(0.2);
    EXPECT_TRUE(points->Host().FindBelow<Text>());
    Click("Foot/Next");
    Run(0.2);
    EXPECT_FALSE(points->Host().FindBelow<Text>());
}

TEST_F(PortraitTest, AnImpatientThumbAnswersNothingUnseen) {
    PlaySeries({"tf-fish-week", "rk-broken"});
    Tap("Answers/False");
    Run(1);
    // Five clicks at 0.3 second intervals fall before, during and after the change of page. None
    // of them may reach an answer on the page that follows.
    for (int i = 0; i < 5; i++) {
        Click("Foot/Next");
        Run(0.3);
    }
    EXPECT_EQ(scores.size(), 1u);
}

TEST_F(PortraitTest, APageThatWasLeftHasNoSayAnyMore) {
    PlaySeries({"tf-fish-week", "tf-unknown", "tf-best-before"});
    auto first = Page();
    Tap("Answers/False");
    Run(0.4);
    Click("Foot/Next");
    Click("Foot/Next"); // twice by mistake
    Run(0.1);
    // The page already left reports once more, with 0 percent. If the host still listened, the
    // button would be enabled for a page without an answer and the second result would be 0
    // instead of 100.
    first->QuestionComplete().Invoke(New<MinigameElementResult>(nullptr, first->Minigame(), 0.0f, false));
    EXPECT_FALSE(host->IsContinueButtonEnabled());
    Run(1);
    // Had the second click counted too, the series would have skipped this page.
    EXPECT_EQ(Page()->Minigame(), Minigame::Elements::Get("tf-unknown"));
    Tap("Answers/True");
    Continue();
    Tap("Answers/True");
    Continue();
    EXPECT_EQ(Percents(), (std::vector<float>{100, 100, 0}));
}

TEST_F(PortraitTest, ASeriesThatIsBrokenOffMakesRoomForTheNext) {
    PlaySeries({"tf-fish-week", "tf-unknown"});
    Tap("Answers/False");
    bool wasForced = false;
    // The next series begins inside the rejection of the old one. The host must therefore finish
    // clearing up the old series without taking the new page along.
    played.Catch([&](const std::exception_ptr&) {
        wasForced = true;
        PlaySeries({"tf-best-before"}); // at once, while the other one still goes
    });
    ASSERT_TRUE(host->PreloadedPanel());
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(1);
    EXPECT_TRUE(wasForced);
    // The new series has a single page, so whatever is still preloaded would belong to the old
    // one.
    EXPECT_FALSE(host->PreloadedPanel());
    ASSERT_TRUE(Page());
    Tap("Answers/False");
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(1);
    EXPECT_FALSE(Page());
}

TEST_F(PortraitTest, WhatLiesReadyStaysWhenASeriesIsBrokenOff) {
    PlaySeries({"tf-fish-week", "tf-unknown"});
    Run(1);
    // A Ref turns false once its object is destroyed, so the last check shows that the preloaded
    // page survives the quit while the shown one goes.
    auto ready = host->PreloadedPanel();
    ASSERT_TRUE(ready);
    EventBus::Publish(New<MinigameQuitMessage>());
    Run(1);
    EXPECT_FALSE(Page());
    EXPECT_TRUE(ready);
}

TEST_F(PortraitTest, PagesCanGoOnByThemselves) {
    // Only the two cards in the middle go on by themselves. The first and the last need a Continue
    // each, so the series must still be open after the 2 seconds.
    PlayElements({Card(), Card("ShouldAutoContinue"), Card("ShouldAutoContinue"), Card()});
    Continue();
    Run(2);
    EXPECT_FALSE(IsOver());
    Continue();
    EXPECT_EQ(Percents(), (std::vector<float>{100, 100, 100, 100}));
}

TEST_F(PortraitTest, NoButtonFlashesUpWherePagesGoOnByThemselves) {
    auto played = Minigamer::PlayMany({Card("ShouldAutoContinue"), Card()},
                                      [](auto&) { return Execute::Promise::Wait(1); }); // as in scenarios
    // Looks after every single step, since a button enabled for just one frame would go unnoticed
    // after a longer run.
    for (int i = 0; i < 60; i++) {
        Step();
        EXPECT_FALSE(host->IsContinueButtonEnabled());
    }
    // By now the second card is up, which has no flag and therefore needs the button.
    Run(2);
    EXPECT_TRUE(host->IsContinueButtonEnabled());
    played.MarkHandled();
}

TEST_F(PortraitTest, WhereAPageHasTwoColumnsTheButtonComesBelowTheAnswers) {
    // Wider than high, which gives the page two columns. The button must then share its middle
    // with the answers, to within 1, and not with the screen.
    Screen::Resize(844, 390, 1);
    PlaySeries({"tf-lactose-free"});
    Tap("Answers/True");
    Run(0.1); // it is still fading in
    auto middle = [](const SceneObject& part) { return GetScreenRect(*part.Rect()).Center().x; };
    EXPECT_NEAR(middle(*Part("Foot/Next")), middle(*PartOfPage("Answers")), 1);
}

TEST_F(PortraitTest, ATurnedScreenKeepsThePage) {
    PlaySeries({"tf-fish-week", "tf-unknown"});
    auto page = Page();
    // Turning the screen may lay out the page anew but must not replace it. Later it is turned
    // back on the second page, and both answers still have to count.
    Screen::Resize(960, 540, 1.5f);
    Run(0.5);
    Look();
    EXPECT_EQ(Page(), page);
    Tap("Answers/False");
    Continue();
    Look();
    Screen::Resize(540, 960, 1.5f);
    Run(0.5);
    Tap("Answers/True");
    Continue();
    EXPECT_EQ(Percents(), (std::vector<float>{100, 100}));
}

// An element whose page name has no template, so that its panel can't be found.
struct PagelessMinigameElement final : MinigameElementBase {
    TYPE(PagelessMinigameElement, MinigameElementBase)
public:
    int GetNumAnswers() const override { return 1; }
    std::string PageName() const override { return "none"; }
};

TEST_F(PortraitTest, ASeriesEndsWithWhatCantBeShown) {
    LoadQuizzes();
    // The element without a page stands second, so its preloading fails while the first page is
    // still open. That page can be answered as usual, and the series is rejected only on going on.
    PlayElements({Minigame::Elements::Get("tf-fish-week"), New<PagelessMinigameElement>(),
                  Minigame::Elements::Get("tf-unknown")});
    // Authors read it before they have answered.
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("Could not find QuestionPanel for ")));
    Tap("Answers/False");
    Continue();
    EXPECT_TRUE(RunUntil([this] { return played.IsRejected(); }));
    EXPECT_FALSE(Minigamer::HasActiveGame());
    EXPECT_THAT(TakeLog(), testing::Contains(testing::EndsWith(" can't be shown.")));
}

TEST_F(PortraitTest, APictureThatNeverComesKeepsNobody) {
    PlayElements({XmlConverter::Deserialize<TrueFalseMinigameElement>(
        "<TrueFalseMinigameElement><Question><Text><Elements><Element><Value>Is it there?</Value></Element></Elements>"
        "</Text><Image>gone</Image></Question></TrueFalseMinigameElement>")});
    Look();
    EXPECT_FALSE(PartOfPage("Media/Picture")->IsActive());
    Tap("Answers/False");
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    // A single message for the missing picture, although the page is shown, answered and left.
    EXPECT_EQ(TakeLog().size(), 1u);
}

/// An element of a kind that nobody else knows, with a page of its own.
struct OddElement final : MinigameElementBase {
    TYPE(OddElement, MinigameElementBase)
public:
    int GetNumAnswers() const override { return 1; }
    std::string PageName() const override { return page; }
    // The name of the template file, so Odd leads to Odd.json. The test below sets another one for
    // its second element.
    std::string page = "Odd";
};

// Its template can be built but fails as soon as it is to begin, unlike Empty, whose template has
// no panel component at all.
struct OddPage final : QuestionPanel {
    TYPE(OddPage, QuestionPanel)
public:
    void BeginShowMinigameInternal() override { throw InvalidOperationException("It can't begin."); }
};

TEST_F(PortraitTest, APageThatFailsCanBeLeft) {
    // Odd.json names this type as its component, so it has to be known before the page is loaded.
    Types::Add<OddPage>();
    const std::string folder = Files::DataFolder() + "/package/Templates/Minigames/";
    Files::Write(folder + "Odd.json", R"({"name": "Page", "rect": {}, "components": ["OddPage"]})");
    Files::Write(folder + "Empty.json", R"({"name": "Page", "rect": {}})");
    auto odd = New<OddElement>(), empty = New<OddElement>();
    empty->page = "Empty";
    empty->resourceId = "nothing";
    PlayElements({odd, empty});
    EXPECT_TRUE(PageAs<OddPage>());
    // Leaving the failed page leads to the empty one, which can't be shown, and that rejects the
    // whole series.
    Continue();
    EXPECT_TRUE(played.IsRejected()) << "nobody waits for a page that can't come";
    EXPECT_THAT(TakeLog(), testing::Contains(testing::HasSubstr("'nothing' can't be shown")));
}

TEST_F(PortraitTest, AHundredPagesLeaveNothingBehind) {
    struct Count {
        size_t objects, sources, memory;
    };
    auto now = [] {
        // The bytes in use are those of the heap plus those of large blocks mapped separately, as
        // a leak could hide in either.
        return Count{Scenes::FindAllActive<Component>(Inactive::Include).size(),
                     Scenes::FindAllActive<AudioSource>(Inactive::Include).size(),
                     mallinfo2().uordblks + mallinfo2().hblkhd};
    };
    const std::vector<std::string> kinds = {
        "tf-fish-week", "in-allergens", "mc-fridge-two", "mc-fish-video", "mp-date-first", "ca-no-milk", "co-oranges",
        "tx-salmon",    "bl-fish",      "hs-hazards",    "ps-sign",       "ch-age",        "sw-return"};
    PortraitHand hand{*this};
    auto play = [&] {
        PlaySeries(kinds);
        while (!IsOver()) {
            PageFinger(hand, true).Play(*host);
            Run(0.3);
        }
        EXPECT_GE(std::ranges::count(Percents(), 100.0f), std::ssize(kinds) - 1) << "only the carousel is left to luck";
        // Particles still flying would count as leftovers, so the round ends only when none are
        // left. The log is emptied as well, since its messages take up memory.
        EXPECT_TRUE(RunUntil([] {
            return std::ranges::none_of(Scenes::FindAllActive<Particles>(), [](auto& stars) { return stars->Count(); });
        }));
        Run(0.1);
        TakeLog(true);
    };
    // Two rounds come before the first count, so that what is loaded once and then kept isn't
    // taken for a leak.
    play();
    play();
    const Count before = now();
    // Eight rounds of 13 kinds make 104 pages.
    for (int i = 0; i < 8; i++) play();
    EXPECT_EQ(now().objects, before.objects);
    EXPECT_EQ(now().sources, before.sources);
    // Memory may also shrink. Unsigned numbers would then wrap round to a huge difference, hence
    // the casts. The growth allowed is 80 * 500 = 40000 bytes over all eight rounds.
    EXPECT_LT(static_cast<int64_t>(now().memory) - static_cast<int64_t>(before.memory), 80 * 500);
}

}

}
