/*
 * Drives a scroll view with scripted fingers and a wheel and checks where its content ends up. The
 * fixture hangs a long content by its top edge, and Place turns its position into the distance
 * scrolled from the top. Input takes effect in the frames that follow it, so the tests step
 * between pointer actions. Moves made by code apply at once, while listeners hear of them in a
 * later frame.
 */
#include "engine/ui/ScrollView.h"

#include "engine/ui/ScrollBar.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// A list of 2000 units, of which 400 are in view.
struct ScrollViewTest : ScreenTest {
    // The view is 400 high and centred on its parent, so content with its pivot at the top rests
    // at y = 200. The start position is set before the listener is added, and the tests begin with
    // no event counted.
    ScrollViewTest() : ScreenTest(1000, 500) {
        view = ShowImage("List", {}, {}, {200, 400})->Host().AddComponent<ScrollView>();
        content = &ShowImage("Content", &view->Host(), {}, {200, 2000})->Rect();
        content->SetPivot({0.5f, 1});
        view->SetContent(content);
        view->SetHorizontal(false);
        view->SetVerticalPosition(1);
        view->Changed().AddListener([this](Vector2 position) {
            events++;
            told = position.y;
        });
        Step();
    }
    float Place() const { return content->AnchoredPosition().y - 200; } // 0 at the top, 1600 at the bottom
    // The reverse of Place. MoveTo(800) sets y to 1000 and is half of the 1600 that can be
    // scrolled, so the vertical position, which counts down from 1 at the top, becomes 0.5.
    void MoveTo(float place) { content->SetAnchoredPosition({0, place + 200}); }
    /// Sixty pixels a frame, upwards.
    void Flick(double frame = 1.0 / 60, float speed = 3600) {
        pointer.Press(500, 150);
        Step(frame);
        // Runs for a span of time instead of a number of frames, so the finger covers about the
        // same distance at any frame rate.
        for (double time = 0; time < 0.05; time += frame) {
            pointer.MoveBy(0, speed * static_cast<float>(frame));
            Step(frame);
        }
        pointer.Release();
        Step(frame);
    }

    Ref<ScrollView> view;
    Ref<UiRect> content;
    int events = 0;
    float told = -1;
};

TEST_F(ScrollViewTest, CodeMovesTheContentAtOnceAndInertiaDoesNotUndoIt) {
    EXPECT_EQ(events, 0) << "nothing has moved yet";
    MoveTo(800);
    EXPECT_EQ(view->VerticalPosition(), 0.5f);
    MoveTo(1200);
    EXPECT_EQ(events, 0) << "never inside of the call";
    Step();
    // Two moves within one frame give one event, which tells the final place: 1 - 1200 / 1600 =
    // 0.25.
    EXPECT_EQ(events, 1);
    EXPECT_EQ(told, 0.25f);
    Run(0.5);
    EXPECT_EQ(events, 1);

    MoveTo(0);
    Flick();
    EXPECT_GT(view->Velocity().y, 1000);
    MoveTo(400);
    // Moving the content leaves the speed of the flick alone. Stop ends it, or the content would
    // glide on from 400.
    view->Stop();
    Run(0.5);
    EXPECT_EQ(Place(), 400);

    Flick();
    view->SetEnabled(false);
    float place = Place();
    events = 0;
    Run(0.2);
    pointer.Scroll(-1);
    Flick();
    EXPECT_EQ(Place(), place) << "neither inertia nor input";
    // A disabled view still obeys code, but its event waits until the view is enabled again.
    view->SetVerticalPosition(1);
    EXPECT_NEAR(Place(), 0, 1e-3);
    Step();
    EXPECT_EQ(events, 0);
    view->SetEnabled(true);
    Step();
    EXPECT_EQ(events, 1) << "what moved meanwhile is told";
}

TEST_F(ScrollViewTest, TheWheelOverASidewaysRowMovesThePage) {
    auto row = ShowImage("Row", &content->Host(), {0, -100}, {200, 100})->Host().AddComponent<ScrollView>();
    auto cards = &ShowImage("Cards", &row->Host(), {}, {600, 100})->Rect();
    row->SetContent(cards);
    row->SetVertical(false);
    row->SetHorizontalPosition(0);
    content->SetSizeDelta({200, 2000});
    view->SetVerticalPosition(0.5f);
    row->Host().SetPosition({500, 250, 0});
    float before = cards->AnchoredPosition().x;
    pointer.MoveTo(500, 250);
    Step();
    pointer.Scroll(-1);
    Step();
    // Half of 1600 is 800, and one notch of the wheel adds 60. The row scrolls sideways and leaves
    // the wheel to the list around it.
    EXPECT_EQ(Place(), 860);
    EXPECT_EQ(cards->AnchoredPosition().x, before);

    content->SetSizeDelta({200, 400}); // nothing to scroll: the only wheel is for the row
    Step();
    // The row hangs on the content, whose new size moved it, so it is put under the pointer again.
    row->Host().SetPosition({500, 250, 0});
    Step();
    pointer.Scroll(-1);
    Step();
    EXPECT_EQ(cards->AnchoredPosition().x, before - 60);
}

TEST_F(ScrollViewTest, AFlickGlidesAsFarAtEveryFrameRate) {
    std::vector<float> ends;
    for (double rate : {30, 60, 120}) {
        view->SetVerticalPosition(1);
        Flick(1 / rate, 1500);
        // Five seconds are enough for the glide to end with a speed of exactly zero. The distance
        // of about 800 stays well short of 1600, so the lower end does not hide a difference
        // between the rates.
        for (int i = 0; i < 5 * rate; i++) Step(1 / rate);
        EXPECT_EQ(view->Velocity(), Vector2());
        ends.push_back(Place());
    }
    EXPECT_NEAR(ends[0], 800, 100);
    EXPECT_NEAR(ends[1], ends[0], 40);
    EXPECT_NEAR(ends[2], ends[0], 40);
}

TEST_F(ScrollViewTest, AnEndGivesWayAndSpringsBackWithoutASwing) {
    MoveTo(1500);
    Flick();
    float farthest = 0, before = 0;
    bool isReturning = false;
    for (int i = 0; i < 90; i++) {
        Step();
        farthest = std::max(farthest, Place());
        // Once the content has turned back, it may not move outwards again. The check comes before
        // the flag is updated, and each frame is compared with the one before.
        EXPECT_TRUE(!isReturning || Place() <= before);
        isReturning |= Place() < before;
        before = Place();
    }
    EXPECT_GT(farthest, 1640);
    EXPECT_LT(farthest, 1900);
    EXPECT_EQ(Place(), 1600);

    pointer.Press(500, 150);
    Step();
    // The first 8 units go into recognising the drag, so 300 count. The content gives way by 50 to
    // 150 of them, and moving back by 300 lands on the end again.
    pointer.MoveBy(0, 308);
    Step();
    EXPECT_GT(Place(), 1650);
    EXPECT_LT(Place(), 1750) << "it follows less than the finger";
    float place = Place();
    Run(0.5);
    EXPECT_EQ(Place(), place) << "it is held";
    pointer.MoveBy(0, -300);
    Step();
    EXPECT_NEAR(Place(), 1600, 1e-3) << "and is back when the finger is";
}

TEST_F(ScrollViewTest, TheFingerThatMovedLastLeads) {
    auto first = ScriptedPointer::Finger(1), second = ScriptedPointer::Finger(2);
    first.Press(500, 150);
    Step();
    first.MoveBy(0, 108);
    Step();
    second.Press(500, 150);
    Step();
    first.MoveBy(0, 50);
    Step();
    // Of the 158 units moved, 8 were spent on starting the drag.
    EXPECT_EQ(Place(), 150);
    second.MoveBy(0, 108);
    Step();
    first.Release();
    Step();
    second.MoveBy(0, 50);
    Step();
    // The second finger adds 108 - 8 + 50 = 150. Lifting the first in between changes nothing, as
    // it no longer leads.
    EXPECT_EQ(Place(), 300);
    // Holding still before letting go takes the speed away, so no glide follows.
    Run(0.2);
    second.Release();
    Run(0.2);
    EXPECT_EQ(Place(), 300);
}

TEST_F(ScrollViewTest, ABarShowsHowMuchIsInViewAndMovesIt) {
    auto list = Show<ScrollView>(R"({"name": "News", "rect": {"sizeDelta": [200, 400], "position": [300, 0, 0]},
        "components": ["Image", {"type": "ScrollView", "horizontal": false, "content": "Content", "verticalBar": "Bar"}],
        "children": [
            {"name": "Content", "rect": {"sizeDelta": [200, 800]}},
            {"name": "Bar", "rect": {"anchorMin": [1, 0], "anchorMax": [1, 1], "sizeDelta": [20, 0]},
             "components": ["Image", {"type": "ScrollBar", "handle": "Handle"}],
             "children": [{"name": "Handle", "rect": {"sizeDelta": 0}, "components": ["Image"]}]}]})");
    list->SetVerticalPosition(1);
    Step();
    auto bar = list->VerticalBar();
    EXPECT_EQ(bar->Size(), 0.5f);
    EXPECT_EQ(bar->Value(), 1);
    pointer.Press(900, 400);
    Step();
    pointer.MoveBy(0, -100);
    Step();
    // The handle fills half of the 400 high bar and has 200 left to travel, so 100 downwards is
    // half the way.
    EXPECT_EQ(list->VerticalPosition(), 0.5f);
    pointer.Release();
    list->Content()->SetSizeDelta({200, 300});
    Step();
    // Content of 300 fits into the view of 400, so the bar hides and its handle counts as full.
    EXPECT_FALSE(bar->Host().IsActive());
    EXPECT_EQ(bar->Size(), 1);
    EXPECT_EQ(list->VerticalPosition(), 0);
}

TEST_F(ScrollViewTest, ARowInAMirrorBeginsAtTheRightAndFollowsTheFinger) {
    auto row = ShowImage("Row", {}, {0, 0}, {400, 100})->Host().AddComponent<ScrollView>();
    const Ref<UiRect> cards = &ShowImage("Cards", &row->Host(), {}, {1000, 100})->Rect();
    // Pins the content by its left middle. In the mirror this becomes the right side, where the
    // row has to begin.
    for (auto set : {&UiRect::SetPivot, &UiRect::SetAnchorMin, &UiRect::SetAnchorMax}) (cards.Get()->*set)({0, 0.5f});
    row->SetContent(cards);
    row->Host().Rect()->SetMirrorsContent(true);
    Step();
    auto end = [&] { return cards->WorldCorners()[2].x; };
    const float start = end();
    EXPECT_EQ(start, row->Host().Rect()->WorldCorners()[2].x);
    pointer.Press(450, 250);
    Step();
    for (int i = 0; i < 10; i++) {
        pointer.MoveBy(20, 0);
        Step();
    }
    // Ten moves of 20 make 200 to the right, well within the 600 that can be scrolled. The
    // tolerance of 15 covers what the start of the drag uses up.
    EXPECT_NEAR(end(), start + 200, 15) << "the drag begins a little later";
}

}

}
