/*
 * Drives a slideshow of full-screen panels through its public calls and checks which slides can be
 * seen and on which side they stand. Make builds the show and its slides from JSON; Seen turns the
 * active slides into a short string, and After lets time pass first, so a test can look into the
 * middle of a transition as well as at its end. Where a test passes an instant transition, it can
 * mostly look at once, without running frames.
 */
#include "gui/Gui.h"
#include "gui/panels/FullscreenPanelSlideshow.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct SlideshowTest : ScreenTest {
    SlideshowTest() { AddGui(); }

    // The slides are named "0", "1" and so on, and the show finds them by these names. The
    // settings stand before another key, so they must be empty or end with a comma; the slide text
    // follows a name, so it must begin with one.
    void Make(const std::string& settings, int count = 3, const std::string& slide = "") {
        std::string names, pages;
        for (int i = 0; i < count; i++) {
            const std::string comma = i ? ", " : "", name = "\"" + std::to_string(i) + "\"";
            names += comma + name;
            pages += comma + R"({"name": )" + name + slide +
                     R"(, "rect": {"anchorMin": 0, "anchorMax": 1}, "components": ["Image", "FullscreenPanel"]})";
        }
        show = Show<FullscreenPanelSlideshow>(
            R"({"name": "Slides", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [
            {"type": "FullscreenPanelSlideshow", )" +
            settings + R"("slides": [)" + names + R"(]}], "children": [)" + pages + "]}");
        Step();
    }
    /// Which slides are to be seen, and where they are: "0<" leaves to the left, "1>" is still at the right.
    std::string Seen() {
        std::string seen;
        // Goes by the order of the list, not by the place on the screen: a slide 0 coming in from
        // the right while 2 leaves gives "0>2<".
        for (auto& slide : show->Slides()) {
            if (!slide->Host().IsActive()) continue;
            float x = slide->Host().Rect()->AnchoredPosition().x;
            seen += slide->Name() + (x < 0 ? "<" : x > 0 ? ">" : "");
        }
        return seen;
    }
    std::string After(float seconds) {
        Run(seconds);
        return Seen();
    }

    Ref<FullscreenPanelSlideshow> show;
};

TEST_F(SlideshowTest, SlidesPushEachOtherOut) {
    Make(R"("startAutomatically": true, "instantShowOnStart": true, )");
    EXPECT_EQ(Seen(), "0");
    show->NextSlide();
    EXPECT_EQ(After(0.1f), "0<1>");
    EXPECT_EQ(After(0.4f), "1");
    // Halfway this reads the same as going forward, but now 0 comes back in from the left and 1
    // leaves to the right.
    show->PreviousSlide();
    EXPECT_EQ(After(0.1f), "0<1>");
    EXPECT_EQ(After(0.4f), "0");
    show->GoToSlide(2);
    EXPECT_EQ(After(0.1f), "0<2>");
    // Back before it has arrived: all turns round.
    show->GoToSlide(0);
    EXPECT_EQ(After(0.05f), "0<2>");
    EXPECT_EQ(After(0.2f), "0");
    int called = 0;
    // There is nothing before slide 0, and slide 0 is also the current one, so neither call moves
    // anything. Both callbacks still run, and before the call returns, as no frame passes before
    // the count.
    show->PreviousSlide([&] { called++; });
    show->GoToSlide(0, {}, [&] { called++; });
    EXPECT_EQ(called, 2);
    EXPECT_THROW(show->GoToSlide(3), ArgumentOutOfRangeException);
    EXPECT_THROW(show->GoToSlide(-1), ArgumentOutOfRangeException);
}

TEST_F(SlideshowTest, BeginsAlsoWithASlideThatWasAuthoredInactive) {
    // Both slides are inactive in the JSON, so whatever is seen was activated by the show.
    Make(R"("startAutomatically": true, "instantShowOnStart": true, )", 2, R"(, "active": false)");
    EXPECT_EQ(Seen(), "0");
    show->NextSlide({}, Transition::Instant());
    EXPECT_EQ(Seen(), "1");
}

TEST_F(SlideshowTest, TheEndsWrapOrAreEmpty) {
    // The start index lies beyond the three slides, and the show isn't started by itself, so
    // nothing is seen until the first NextSlide.
    Make(R"("startIndex": 7, "loopAround": true, )");
    EXPECT_EQ(Seen(), "");
    show->NextSlide();
    EXPECT_EQ(After(0.4f), "2");
    // Wrapping keeps the direction: 0 comes in from the right as a next slide would, although its
    // index is lower.
    show->NextSlide();
    EXPECT_EQ(After(0.1f), "0>2<");
    show->PreviousSlide({}, Transition::Instant());
    EXPECT_EQ(After(0.4f), "2");

    show->EnableEmptyEndSlides();
    // The empty end takes precedence over loopAround, which is still on. A second NextSlide stays
    // there instead of wrapping to 0.
    for (int i = 0; i < 2; i++) {
        show->NextSlide({}, Transition::Instant());
        EXPECT_EQ(Seen(), "");
        EXPECT_TRUE(show->IsPastLastSlide());
    }
    // Slide 2 had left to the left and returns from there, with no other slide to push out.
    show->PreviousSlide();
    EXPECT_EQ(After(0.1f), "2<");
    EXPECT_EQ(After(0.4f), "2");
}

TEST_F(SlideshowTest, ASlideForPhonesTakesThePlaceOfTheOtherOne) {
    // The twin has the slide's name with "Mobile" added and lives outside the show. It is shown in
    // place of slide 1, while the show's list still holds the original, which stays hidden.
    auto twin = Show<FullscreenPanel>(R"({"name": "1Mobile", "components": ["Image", "FullscreenPanel"]})");
    Make(R"("startAutomatically": true, )");
    show->NextSlide({}, Transition::Instant());
    EXPECT_EQ(twin->State(), TransitionState::Shown);
    EXPECT_EQ(show->Slides()[1]->State(), TransitionState::Hidden);
}

TEST_F(SlideshowTest, WithoutMovementOneSlideStandsInThePlaceOfTheOtherAtOnce) {
    Make(R"("startAutomatically": true, "noMovement": true, )");
    // No instant transition is asked for, yet one frame is enough, and slide 1 stands in the
    // middle without an arrow.
    show->NextSlide();
    Step();
    EXPECT_EQ(Seen(), "1");
}

TEST_F(SlideshowTest, CanBeStoppedAndStartedAgain) {
    Make(R"("startIndex": 1, "addEmptyEndSlides": true, )", 2);
    bool isDone = false;
    // Stopping a show that was never started still calls back, and does so at once.
    show->Stop({}, [&] { isDone = true; });
    EXPECT_TRUE(isDone);
    show->NextSlide({}, Transition::Instant());
    show->NextSlide({}, Transition::Instant());
    EXPECT_TRUE(show->IsPastLastSlide());
    show->GoToSlide(1, Transition::Instant());
    EXPECT_EQ(Seen(), "") << "that is the slide already";
    show->GoToSlide(0, Transition::Instant());
    EXPECT_EQ(Seen(), "0");
    show->Stop(Transition::Instant());
    show->NextSlide({}, Transition::Instant());
    EXPECT_EQ(Seen(), "1");
    show->GoToSlide(0, Transition::Instant());
    // Slide 0 was showing, so seeing 1 means that a restart goes back to the start index.
    show->Restart(Transition::Instant());
    EXPECT_EQ(Seen(), "1");
    EXPECT_TRUE(show->IsStarted());
}

}

}
