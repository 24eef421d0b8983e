/*
 * Taps places on a picture and checks where they lie, which taps count, what is shown for a miss
 * and when the page goes on. Some tests play prepared quizzes, while others build an element from
 * shapes to reach odd cases such as overlapping, endless or absent places. Taps are worked out as
 * fractions of the picture's rectangle on the screen, where y grows upwards, whereas the content
 * measures from the top. Places still to be found are read from the page, and that list gets
 * shorter as they are found.
 */
#include "engine/ui/RichTextUi.h"
#include "foundation/extensions/Rects.h"
#include "minigames/PortraitTest.h"
#include "minigames/kinds/hotspot/HotspotFeedback.h"
#include "minigames/kinds/hotspot/HotspotPage.h"

namespace merivo::portrait {

namespace {

struct HotspotPageTest : PortraitTest {
    HotspotPageTest() { LoadQuizzes(); }

    /// Taps the first places that are still hidden, or beside them all.
    void Find(int count = 1) {
        // Index 0 is right in each round, since a found place leaves the list and the next one
        // moves up. at() throws if more are asked for than are left.
        for (int i = 0; i < count; i++) Click(PageAs<HotspotPage>()->CorrectHotspots().at(0).graphic);
    }
    void Miss() {
        const Rect picture = GetScreenRect(*PartOfPage("Spots/Picture")->Rect());
        // Taps near the upper left corner, 5 percent from the left and 95 percent up. That is a
        // miss only if no place of the element lies there.
        Click(picture.Min() + picture.Size() * Vector2{0.05f, 0.95f});
    }
    template <class Feedback>
    size_t Count() {
        return Page()->Host().FindAllBelow<Feedback>().size();
    }

    // A shape may be null, which gives an answer without a place. With `required` at 0 the page
    // takes as many taps as it has answers.
    static Ref<HotspotMinigameElement> Element(std::vector<Ref<HotspotShape>> shapes, int required = 0,
                                               const std::string& picture = "hazard") {
        auto element = New<HotspotMinigameElement>();
        element->question.image = picture;
        element->numCorrectRequired = required;
        for (auto& shape : shapes) {
            element->answers.push_back(New<HotspotAnswer>());
            element->answers.back()->hotspot = shape;
        }
        return element;
    }
    // The four numbers are distances from the picture's edges as fractions of its size, not
    // coordinates. Left 0.1 and right 0.6 leave a width of 0.3, and a negative number reaches
    // beyond the edge.
    static Ref<HotspotShape> Rectangle(double left, double right, double top, double bottom) {
        auto shape = New<HotspotRectangle>();
        shape->left = left, shape->right = right, shape->top = top, shape->bottom = bottom;
        return shape;
    }
};

TEST_F(HotspotPageTest, PlacesAreFoundOneByOne) {
    PlaySeries({"hs-hazards"});
    auto first = PageAs<HotspotPage>()->CorrectHotspots().at(0).graphic;
    Click(first);
    Look();
    EXPECT_EQ(scores.size(), 1u);
    const Rect place = GetScreenRect(first->Rect());
    EXPECT_NEAR(places[0].x, place.Center().x, 1);
    // The score appears 20 units above the upper edge of the place and is centred on it.
    EXPECT_NEAR(places[0].y, place.Max().y + 20, 1);
    Run(0.7);
    Look();
    Click(first);
    EXPECT_EQ(scores.size(), 1u) << "a place that was found takes no tap";
    Find(2);
    Run(1);
    Look();
    EXPECT_EQ(Count<HotspotIncorrectAnswerFeedback>(), 0u);
    Click(first);
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    EXPECT_EQ(scores.size(), 3u);
}

TEST_F(HotspotPageTest, WhatWasMissedIsShown) {
    PlaySeries({"hs-hazards"});
    Find(2);
    Miss();
    EXPECT_EQ(Count<HotspotIncorrectAnswerFeedback>(), 1u);
    EXPECT_EQ(PartOfPage("More/Line")->GetComponent<RichTextUi>()->GetText(), "Choose 0 more");
    ASSERT_EQ(scores.size(), 3u);
    // The miss uses up the third tap and has a score of its own, below zero. Two of three gives 66
    // percent.
    EXPECT_LT(scores[2], 0);
    Run(1);
    Look();
    Continue();
    EXPECT_EQ(Percents(), std::vector{66.0f});
}

TEST_F(HotspotPageTest, StepsGoOnByThemselves) {
    PlaySeries({"ps-sign", "ps-bucket", "ps-puddle"});
    auto first = Page();
    Find();
    Run(0.9);
    Look();
    // After a right tap the page is still there at 0.9 seconds and has changed by 1.9. After a
    // miss it stays beyond 2.8 seconds and is gone by 3.8.
    EXPECT_EQ(Page(), first);
    Run(1);
    EXPECT_NE(Page(), first);
    Miss();
    Find(0);
    auto second = Page();
    Run(2.8);
    Look();
    EXPECT_EQ(Page(), second) << "there is time to see what was missed";
    Run(1);
    Find();
    Run(2);
    EXPECT_EQ(Percents(), (std::vector<float>{100, 0, 100}));
}

TEST_F(HotspotPageTest, PlacesLieWhereTheContentSays) {
    auto circle = New<HotspotCircle>();
    circle->centerX = 0.5, circle->centerY = 0.25, circle->radius = 0.1;
    auto endless = New<HotspotCircle>();
    // An infinite radius has to be cut to something usable. The last expected rectangle is 0.4
    // wide and high, which is a radius of 0.2.
    endless->centerX = endless->centerY = 0.5, endless->radius = std::numeric_limits<double>::infinity();
    PlayElements({Element({Rectangle(0.1, 0.6, 0.2, 0.5), circle, endless, nullptr})});
    auto& spots = PageAs<HotspotPage>()->CorrectHotspots();
    ASSERT_EQ(spots.size(), 3u);
    const Rect picture = GetScreenRect(*PartOfPage("Spots/Picture")->Rect());
    EXPECT_NEAR(picture.width / picture.height, 492.0 / 645, 0.01);
    // These are measured from the bottom. The circle's centre is 0.25 from the top and so 0.75
    // from the bottom, and with a radius of 0.1 its rectangle begins at 0.65 and is 0.2 high.
    const Rect expected[] = {{0.1f, 0.5f, 0.3f, 0.3f}, {0.4f, 0.65f, 0.2f, 0.2f}, {0.3f, 0.3f, 0.4f, 0.4f}};
    for (int i = 0; i < 3; i++) {
        const Rect place = GetScreenRect(spots[i].graphic->Rect());
        EXPECT_NEAR((place.x - picture.x) / picture.width, expected[i].x, 0.001);
        EXPECT_NEAR((place.y - picture.y) / picture.height, expected[i].y, 0.001);
        EXPECT_NEAR(place.width / picture.width, expected[i].width, 0.001);
        EXPECT_NEAR(place.height / picture.height, expected[i].height, 0.001);
    }
}

TEST_F(HotspotPageTest, EachPlaceCanBeFoundWhereverTheContentPutsIt) {
    // `whole` covers the entire picture and is used twice. `corner` shows only its last tenth, at
    // the lower left. `beside` starts at 1.2 and so lies outside, which is why only three places
    // are left and one line is logged.
    const Ref<HotspotShape> whole = Rectangle(0, 0, 0, 0), corner = Rectangle(-0.5, 0.9, 0.9, -0.5),
                            beside = Rectangle(1.2, -0.5, 0.2, 0.2);
    PlayElements({Element({corner, whole, whole, beside})});
    LogsOnly({"A place of"});
    const Rect picture = GetScreenRect(*PartOfPage("Spots/Picture")->Rect());
    ASSERT_EQ(PageAs<HotspotPage>()->CorrectHotspots().size(), 3u);
    for (Vector2 place : {Vector2{0.5f, 0.5f}, {0.5f, 0.5f}, {0.05f, 0.05f}})
        Click(picture.Min() + picture.Size() * place);
    EXPECT_EQ(scores.size(), 3u);
    EXPECT_FALSE(host->IsContinueButtonEnabled());
    // Four answers allow four taps, so this one, which finds nothing new, ends the page with three
    // of four.
    Click(picture.Center());
    Continue();
    EXPECT_EQ(Percents(), std::vector{75.0f}) << "nobody is stuck with the one beside the picture";
    TakeLog(); // the element has no scores of its own
}

TEST_F(HotspotPageTest, AFoundPlaceTakesTheTapsWhereItLiesOverAnother) {
    // The places reach from 0.2 to 0.6 and from 0.4 to 0.8, so 0.5 lies in both and 0.3 only in
    // the first. The first tap has to find the later place, and the second tap on that spot must
    // not go through to the one below.
    PlayElements({Element({Rectangle(0.2, 0.4, 0.4, 0.4), Rectangle(0.4, 0.2, 0.4, 0.4)})});
    const Rect picture = GetScreenRect(*PartOfPage("Spots/Picture")->Rect());
    auto click = [&](float x) { Click(picture.Min() + picture.Size() * Vector2{x, 0.5f}); };
    click(0.5f);
    click(0.5f);
    EXPECT_EQ(scores.size(), 1u);
    click(0.3f);
    Continue();
    EXPECT_EQ(Percents(), std::vector{100.0f});
    TakeLog(); // the element has no scores of its own
}

TEST_F(HotspotPageTest, NobodyIsStuckWithBadContent) {
    const Ref<HotspotShape> place = Rectangle(0.4, 0.4, 0.4, 0.4);
    // In turn: nothing to find counts as right, a picture that doesn't exist and an answer without
    // a place give 0, and one place where four are required gives 1 / 4, or 25 percent.
    const std::pair<Ref<HotspotMinigameElement>, float> cases[] = {
        {Element({}), 100}, {Element({place}, 0, "gone"), 0}, {Element({nullptr}), 0}, {Element({place}, 4), 25}};
    for (auto& [element, percent] : cases) {
        PlayElements({element});
        if (!PageAs<HotspotPage>()->CorrectHotspots().empty()) {
            const auto place = PageAs<HotspotPage>()->CorrectHotspots().front().graphic;
            Find();
            for (int i = 0; i < 4; i++) Click(place);
            EXPECT_FALSE(host->IsContinueButtonEnabled()) << "a place that was found uses no taps";
        }
        // Misses use up the taps that are left. The limit of four is enough for these cases and
        // keeps the loop finite.
        for (int i = 0; i < 4 && !host->IsContinueButtonEnabled(); i++) Miss();
        Look();
        Continue();
        EXPECT_EQ(Percents(), std::vector{percent});
    }
    TakeLog();
}

TEST_F(HotspotPageTest, APageThatIsLeftInTheMiddleEndsQuietly) {
    PlaySeries({"ps-sign"});
    Find();
    EventBus::Publish(New<MinigameQuitMessage>());
    // Four seconds is longer than the page would take to go on by itself, so anything still
    // waiting to happen would show up here.
    Run(4);
    EXPECT_TRUE(IsOver());
    EXPECT_FALSE(Page());
}

}

}
