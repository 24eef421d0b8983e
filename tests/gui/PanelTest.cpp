/*
 * Sends panels in and out, interrupts them and checks that position, opacity, input and callbacks
 * agree at each point. ShowDrawer builds the usual subject and Listen writes its events into the
 * list that callbacks made by Say also use, so the order of both can be compared; several drawers
 * in one test share that list. Run advances the time, and a linear half-second slide makes the
 * expected values simple fractions. Later tests cover layouts, screen sizes, lookup by name and
 * long random sequences.
 */
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/math/Random.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/LayoutElement.h"
#include "gui/Gui.h"
#include "gui/panels/FullscreenPanel.h"
#include "gui/panels/MultiStatePanel.h"
#include "gui/panels/ObservablePanel.h"
#include "gui/panels/PanelSupervisor.h"
#include "gui/panels/TwoStatePanel.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct PanelTest : ScreenTest {
    PanelTest() { AddGui(); }

    /// A drawer that comes from 100 below its place, in half a second and at constant speed.
    Ref<TwoStatePanel> ShowDrawer(const std::string& settings = {}, const std::string& name = "Drawer") {
        // The settings stand before the last JSON field and so have to end with a comma.
        auto panel =
            Show<TwoStatePanel>(R"({"name": ")" + name + R"(", "components": ["Image", {"type": "TwoStatePanel",
            "transitionDuration": 0.5, "easeType": "Linear", "startRectData":
            {"anchorMin": 0.5, "anchorMax": 0.5, "sizeDelta": 100, "anchoredPosition3D": [0, -100, 0]}, )" +
                                settings + R"("useSyncEnd": false}]})");
        Listen(*panel);
        return panel;
    }
    void Listen(ISupervisedPanel& panel) {
        panel.Events().OnShowStart().AddListener(Say("show"));
        panel.Events().OnShowComplete().AddListener(Say("shown"));
        panel.Events().OnHideStart().AddListener(Say("hide"));
        panel.Events().OnHideComplete().AddListener(Say("hidden"));
    }
    Action<> Say(std::string word) {
        // Captured by value, as the callback outlives the call that made it.
        return [this, word] { said.push_back(word); };
    }
    // Takes the words and leaves the list empty, so the next check sees just what came after this
    // one.
    std::vector<std::string> Said() { return std::exchange(said, {}); }
    // 0 is the drawer's place and -100 where it waits, so after a share p of a show it is at -100
    // + 100p.
    static float Y(const Ref<TwoStatePanel>& panel) { return panel->Host().Rect()->AnchoredPosition().y; }

    std::vector<std::string> said;
};
using Words = std::vector<std::string>;

TEST_F(PanelTest, ARequestRunsOnceAndTellsAllWhoWait) {
    auto panel = ShowDrawer();
    // In its first frame the panel hides itself and switches its object off, without any request.
    Step();
    EXPECT_EQ(panel->State(), TransitionState::Hidden);
    EXPECT_FALSE(panel->Host().IsActive());

    panel->Show(Say("first"));
    EXPECT_TRUE(panel->Host().IsActive());
    EXPECT_EQ(panel->State(), TransitionState::ShowTransition);
    Run(0.25);
    EXPECT_NEAR(Y(panel), -50, 4);
    // This joins the show that is already running. The panel doesn't start over, and "show"
    // appears once while both callbacks are called.
    panel->Show(Say("second"));
    Run(0.3);
    EXPECT_EQ(Said(), (Words{"show", "shown", "first", "second"}));
    EXPECT_EQ(Y(panel), 0);
    // Already there: the callback comes within the call and no event is sent.
    panel->Show(Say("third"));
    EXPECT_EQ(Said(), Words{"third"});

    // The given time replaces the panel's own 0.5 s, so 0.15 s are enough.
    panel->Hide(Say("away"), Transition::Seconds(0.1f));
    Run(0.15);
    EXPECT_EQ(Said(), (Words{"hide", "hidden", "away"}));
    EXPECT_FALSE(panel->Host().IsActive());
    // An instant request does everything before it returns, including events and callback.
    panel->Show(Say("at once"), Transition::Instant());
    EXPECT_EQ(Said(), (Words{"show", "shown", "at once"}));
    EXPECT_EQ(Y(panel), 0);
}

TEST_F(PanelTest, PromisesAndCallbacksComeInTheOrderOfTheirRequests) {
    auto panel = ShowDrawer();
    panel->Show(Say("first"));
    panel->Show(Say("second"));
    // The promise keeps its turn between two plain callbacks, which it would lose if promises were
    // resolved in a separate pass.
    panel->ShowP().Then(Say("promise"));
    panel->Show(Say("last"));
    Run(0.6);
    EXPECT_EQ(Said(), (Words{"show", "shown", "first", "second", "promise", "last"}));
    panel->ShowP();
    panel->Hide();
    auto hidden = panel->HideP();
    panel->Show();
    Step();
    // The later Show cut the hide short. Its promise is resolved all the same, or code waiting for
    // it would hang.
    EXPECT_TRUE(hidden.IsResolved()) << "nobody waits for what was interrupted";
}

TEST_F(PanelTest, AnInterruptedPanelTurnsRoundWhereItIs) {
    auto panel = ShowDrawer(R"("tweenFadeSettings": {"useTransitionFade": true}, )");
    auto shown = panel->ShowP();
    Run(0.3);
    float y = Y(panel), alpha = panel->GetCanvasGroup()->Alpha();
    // After 0.3 of 0.5 s, 60 % are done: y = -100 + 60 = -40, and the opacity is 0.6.
    EXPECT_NEAR(y, -40, 4);
    EXPECT_NEAR(alpha, 0.6, 0.04);

    panel->Hide(Say("away"));
    // The interruption itself resolves the promise, without waiting for another frame.
    EXPECT_TRUE(shown.IsResolved());
    EXPECT_EQ(Y(panel), y);
    Step();
    EXPECT_NEAR(Y(panel), y, 4);
    Run(0.13);
    // The way back takes the 0.3 s that the way out had taken. About half of it is over, and
    // halfway from -40 to -100 is -70.
    EXPECT_NEAR(Y(panel), -70, 4);
    panel->Show(Say("back"));
    Run(0.2);
    EXPECT_EQ(panel->State(), TransitionState::ShowTransition) << "half of the 0.3 s back were over: half of 0.5 s";
    Run(0.07);
    EXPECT_EQ(panel->State(), TransitionState::Shown);
    EXPECT_EQ(panel->GetCanvasGroup()->Alpha(), 1);
    // "away" is missing, since the hide it belonged to never finished. Neither the first show nor
    // that hide reports an end.
    EXPECT_EQ(Said(), (Words{"show", "hide", "show", "shown", "back"}));

    // In one frame, and from a listener that fails.
    panel->Events().OnHideStart().AddListener([] { throw InvalidOperationException("no"); });
    panel->Hide(Transition::Instant());
    panel->Show();
    panel->Hide();
    panel->Show();
    panel->Hide();
    Run(0.6);
    EXPECT_EQ(panel->State(), TransitionState::Hidden);
    EXPECT_FALSE(panel->Host().IsActive());
    EXPECT_EQ(TakeLog(), Words(2, "InvalidOperationException: no"));
}

TEST_F(PanelTest, WhatCannotBeSeenTakesNoInput) {
    // Covers the whole screen, so the search for the topmost object finds something even where the
    // panel lets the pointer through.
    auto behind = ShowImage("Behind", {}, {}, {400, 300});
    auto panel = ShowDrawer(R"("deactivateOnHide": false, "tweenFadeSettings": {"useTransitionFade": true}, )");
    auto top = [&] {
        Step();
        return EventSystem::Current()->FindTopmost({200, 150}).object->Name();
    };
    panel->SetDeactivateOnHide(false);
    panel->SetStartRectData(panel->EndRectData()); // fades where it is
    // The panel is active and lies right above this point, but it is invisible, so the pointer has
    // to reach what is behind it.
    EXPECT_EQ(top(), "Behind");
    panel->Show();
    Run(0.6);
    EXPECT_EQ(top(), "Drawer");
    panel->Hide();
    EXPECT_EQ(top(), "Drawer") << "it can still be seen";
    Run(0.6);
    EXPECT_TRUE(panel->Host().IsActive());
    EXPECT_EQ(top(), "Behind");
}

TEST_F(PanelTest, ControlsAreOutOfUseFromTheHideOnUntilThePanelIsThereAgain) {
    auto behind = ShowImage("Behind", {}, {}, {400, 300});
    auto panel = ShowDrawer();
    auto isUsable = [&] { return panel->GetCanvasGroup()->IsInteractable(); };
    panel->Show();
    // The lock is set by hiding. A panel on its first way in has not been hidden by a request, so
    // its controls work already.
    EXPECT_TRUE(isUsable()) << "nobody has hidden it yet";
    Run(0.6);
    panel->Hide();
    EXPECT_FALSE(isUsable());
    Run(0.6);
    panel->Show();
    Run(0.4);
    // Coming back takes 0.5 s, and after 0.4 s the controls are still locked.
    EXPECT_FALSE(isUsable());
    // At this moment the drawer reaches from about y = 80 to 180, so the point lies on it. Locked
    // controls must not let the pointer through to what is behind.
    EXPECT_EQ(EventSystem::Current()->FindTopmost({200, 140}).object->Name(), "Drawer") << "what it covers is covered";
    Run(0.2);
    EXPECT_TRUE(isUsable());
}

TEST_F(PanelTest, PanelsStartAsAuthored) {
    auto shown = ShowDrawer(R"("showOnStart": true, "instantShowOnStart": true, )", "Shown");
    // "transitionTime" is read as another name for the duration and wins here over the 0.5 that
    // ShowDrawer writes before it.
    auto sliding = ShowDrawer(R"("showOnStart": true, "transitionTime": 1, )", "Sliding");
    auto kept = ShowDrawer(R"("deactivateOnHide": false, )", "Kept");
    Step();
    EXPECT_EQ(shown->State(), TransitionState::Shown);
    EXPECT_EQ(sliding->State(), TransitionState::ShowTransition);
    EXPECT_EQ(sliding->TransitionDuration(), 1);
    EXPECT_EQ(kept->State(), TransitionState::Hidden);
    EXPECT_TRUE(kept->Host().IsActive());
}

TEST_F(PanelTest, TimeStandsStillOnlyForPanelsThatFollowIt) {
    auto panel = ShowDrawer(), other = ShowDrawer(R"("ignoreTimeScale": true, )", "Other");
    // With a scale of 0 the usual clock stands still, while a panel with "ignoreTimeScale" goes
    // on.
    Clock::SetTimeScale(0);
    panel->Show();
    other->Show();
    Run(0.6);
    EXPECT_EQ(panel->State(), TransitionState::ShowTransition);
    EXPECT_EQ(other->State(), TransitionState::Shown);
    // The delay follows the scaled clock even for this panel. Nothing happens for 0.2 s, and once
    // the clock runs again the delay ends after 0.1 s and the hide begins.
    other->HideDelayed(0.1f);
    Run(0.2);
    EXPECT_EQ(other->State(), TransitionState::Shown);
    Clock::SetTimeScale(1);
    Run(0.2);
    EXPECT_EQ(other->State(), TransitionState::HideTransition);
}

TEST_F(PanelTest, ALayoutCanFollowARectangleElsewhere) {
    // The target sits inside another object than the panel. Its corners have to be carried over
    // from one parent to the other, as the anchors alone mean something else there.
    auto corner = ShowImage("Corner", {}, {100, 50}, {200, 100});
    auto mark = ShowImage("Mark", &corner->Host(), {20, 10}, {40, 30});
    auto panel = ShowDrawer();
    panel->SetEndRectTransformTarget(&mark->Rect());
    // ShowDrawer switches this off. It keeps the panel on its target after the show has ended,
    // which the move of the parent below tests.
    panel->SetUseSyncEnd(true);
    panel->Show(Transition::Instant());
    EXPECT_EQ(panel->Host().Rect()->WorldCorners(), mark->Rect().WorldCorners());
    corner->Rect().SetAnchoredPosition({-60, 0, 0});
    Step();
    EXPECT_EQ(panel->Host().Rect()->WorldCorners(), mark->Rect().WorldCorners());
}

TEST_F(PanelTest, ASheetIsAsHighAsItsContent) {
    // The sheet stands on the lower edge of the screen. Its start pivot is at the top, so it waits
    // just below that edge, whatever its height.
    auto sheet =
        Show<TwoStatePanel>(R"({"name": "Sheet", "rect": {"anchorMin": 0, "anchorMax": [1, 0], "pivot": [0.5, 0],
        "sizeDelta": [0, 10]}, "components": ["ColumnLayout", {"type": "FitToContent", "width": false}, {"type":
        "TwoStatePanel", "startRectData": {"pivot": [0.5, 1]}, "transitionDuration": 0.4, "hideDuration": 0.2}],
        "children": [{"name": "Row", "rect": {"sizeDelta": [100, 80]}}]})");
    auto top = [&] { return sheet->Host().Rect()->WorldCorners()[1].y; };
    sheet->Show();
    Run(0.1);
    EXPECT_GT(top(), 20);
    EXPECT_LT(top(), 60);
    // The height comes from the content, 80, and not from the authored 10, already while the sheet
    // is moving.
    EXPECT_EQ(sheet->Host().Rect()->Size().y, 80);
    Run(0.35);
    EXPECT_EQ(top(), 80);
    sheet->Host().Find("Row")->Rect()->SetSizeDelta({100, 120});
    Step();
    // The content has grown to 120 since the show. The hide uses its own duration of 0.2 s and has
    // to start from the new height.
    sheet->Hide();
    Run(0.1);
    EXPECT_LT(top(), 80);
    Run(0.15);
    EXPECT_EQ(sheet->State(), TransitionState::Hidden);
}

TEST_F(PanelTest, AuthoredSizesHoldWhateverSizeThePanelHas) {
    auto panel = Show<TwoStatePanel>(R"({"name": "Card", "rect": {"sizeDelta": 10}, "components": [
        {"type": "TwoStatePanel", "startRectData": {"sizeDelta": 80}, "endRectData": {"sizeDelta": 80}}]})");
    // The object was authored with 10, but both ends of the transition say 80, and those count.
    panel->Show();
    Run(0.4);
    EXPECT_EQ(panel->RectTransform().Size(), (Vector2{80, 80}));
}

TEST_F(PanelTest, AnElementGoesToAnotherParentWhereTheScreenIsWideAlsoOutOfSight) {
    auto page = Show(R"({"rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "children": [
        {"name": "Side", "active": false},
        {"name": "Tab", "children": [{"name": "First"}, {"name": "Me", "rect": {"sizeDelta": 20}, "components": [
            {"type": "OtherPlace", "parent": "Side", "rect": {"sizeDelta": 40}}]}, {"name": "Last"}]}]})");
    // The element is inactive when the screen changes. It has to notice the new width all the
    // same, or it would stay in a tab that nobody can see.
    page->Find("Tab")->SetActive(false);
    Screen::Resize(800, 300);
    Step();
    ASSERT_TRUE(page->Find("Side/Me"));
    // Its new parent was authored inactive and has to be switched on with it. When the element
    // leaves again, the parent goes back to inactive.
    EXPECT_TRUE(page->Find("Side/Me")->IsActiveInHierarchy());
    EXPECT_EQ(page->Find("Side/Me")->Rect()->Size().x, 40);
    Screen::Resize(400, 300);
    Step();
    EXPECT_FALSE(page->Find("Side")->IsActive());
    ASSERT_TRUE(page->Find("Tab/Me"));
    // It returns between "First" and "Last" and not to the end, and takes its own size of 20 back.
    EXPECT_EQ(page->Find("Tab/Me")->SiblingIndex(), 1);
    EXPECT_EQ(page->Find("Tab/Me")->Rect()->Size().x, 20);
}

TEST_F(PanelTest, AnswersWithShortLabelsStandSideBySideWhereThereIsRoom) {
    auto layout = Show(R"({"rect": {"sizeDelta": [352, 200]}, "components": ["AnswerLayout"], "children": [
        {"name": "Main", "components": [{"type": "LayoutElement", "preferredHeight": 48}]},
        {"name": "Other", "components": [{"type": "LayoutElement", "preferredHeight": 48}]}]})");
    // Positions count from the upper left corner, so y gets more negative further down.
    auto place = [&](const char* name) { return layout->Find(name)->Rect()->AnchoredPosition().Flat(); };
    struct Case {
        float width;
        float labelWidth;
        Vector2 main, other;
    };
    for (auto& [width, labelWidth, main, other] :
         {Case{352, 170, {267, -24}, {85, -24}}, Case{352, 171, {176, -24}, {176, -84}},
          Case{300, 100, {150, -24}, {150, -84}}}) {
        layout->Rect()->SetSizeDelta({width, 200});
        for (auto& button : layout->Children())
            button->GetComponent<LayoutElement>()->SetPreferredSize(Axis::Horizontal, labelWidth);
        Step();
        EXPECT_EQ(place("Main"), main) << width << ", " << labelWidth;
        EXPECT_EQ(place("Other"), other) << width << ", " << labelWidth;
    }
}

TEST_F(PanelTest, GroundsGoToTheGlassAndTheirContentKeepsClearOfNotchesAndBars) {
    Screen::SetSafeArea({0, 40, 400, 240}); // 40 below, 20 above
    auto drawer = Show(R"({"rect": {"anchorMin": [1, 0], "anchorMax": 1, "pivot": [1, 0.5], "sizeDelta": [200, 0]},
        "components": [{"type": "ColumnLayout", "padding": 10}, "SafePadding"], "children": [
        {"name": "Top", "rect": {"sizeDelta": [50, 50]}},
        {"name": "Rest", "components": [{"type": "LayoutElement", "flexibleHeight": 1}]}]})");
    auto area =
        Show(R"({"rect": {"anchorMin": [0, 0.1333333], "anchorMax": [1, 0.9333333], "sizeDelta": 0}, "children": [
        {"name": "Veil", "rect": {"sizeDelta": 0}, "components": ["ScreenFiller"]}]})");
    Step();
    EXPECT_EQ(drawer->Rect()->Size().y, 300);
    // The upper 20 and the padding of 10 bring the content down to 300 - 30 = 270. Below, 40 + 10
    // = 50. The drawer's own ground still covers the full 300.
    EXPECT_EQ(drawer->Find("Top")->Rect()->WorldCorners()[1].y, 270);
    EXPECT_EQ(drawer->Find("Rest")->Rect()->WorldCorners()[0].y, 50);
    // Its parent reaches from 40 to 280, so the veil has to extend beyond it to both edges of the
    // screen.
    EXPECT_NEAR(area->Find("Veil")->Rect()->WorldCorners()[0].y, 0, 0.01);
    EXPECT_NEAR(area->Find("Veil")->Rect()->WorldCorners()[1].y, 300, 0.01);
}

TEST_F(PanelTest, APanelInAColumnComesWhereTheColumnHasRoomForIt) {
    auto column =
        Show(R"({"name": "Column", "rect": {"sizeDelta": [200, 200]}, "components": ["ColumnLayout"], "children": [
        {"name": "First", "active": false, "rect": {"sizeDelta": [200, 30]}},
        {"name": "Panel", "rect": {"sizeDelta": [200, 40]}, "components": [{"type": "TwoStatePanel",
         "transitionDuration": 0.2, "startRectData": {"pivot": [0.5, 1]}}]}]})");
    auto panel = column->FindBelow<TwoStatePanel>();
    auto top = [&] { return panel->Host().Rect()->WorldCorners()[1].y; };
    Step();
    // In the second round the row above is switched on while the panel is hidden. The panel has to
    // work out its place at each show instead of keeping the first.
    for (bool isMoved : {false, true}) {
        column->Find("First")->SetActive(isMoved);
        for (auto transition : {Transition(), Transition::Instant()}) {
            panel->Show(transition);
            Run(0.3);
            // The column's top is at 150 + 100 = 250. The row of 30 above pushes the panel down to
            // 220.
            EXPECT_NEAR(top(), isMoved ? 220 : 250, 0.1);
            panel->Hide();
            Run(0.3);
        }
    }
}

TEST_F(PanelTest, FullScreenPanelsComeFromTheirSide) {
    // "before" is where the panel stands when a show begins, and "after" where a hide leaves it.
    // Without a target, it leaves to the side it came from.
    struct Case {
        const char *origin, *target;
        Vector2 before, after;
    };
    Screen::SetSafeArea({0, 40, 400, 240}); // 40 below, 20 above
    for (auto& [origin, target, before, after] :
         {Case{"Right", "None", {400, 0}, {400, 0}}, Case{"Left", "Top", {-400, 0}, {0, 320}},
          Case{"Bottom", "None", {0, -340}, {0, -340}}, Case{"None", "Left", {0, 0}, {-400, 0}}}) {
        auto panel = Show<FullscreenPanel>(
            R"({"name": "Page", "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [
            {"type": "FullscreenPanel", "flipDirection": "Horizontal", "offScreenOrigin": ")" +
            std::string(origin) + R"(", "offScreenTarget": ")" + target + R"("}]})");
        auto place = [&] { return panel->Host().Rect()->AnchoredPosition().Flat(); };
        // A freshly loaded panel keeps its authored place. The move to its origin belongs to the
        // first show.
        EXPECT_EQ(place(), Vector2()) << "until it has come once";
        // The second round starts from where the hide left the panel. With different sides for
        // coming and leaving, it first has to go back to its origin.
        for (int i = 0; i < 2; i++) {
            panel->Show();
            EXPECT_EQ(place(), before) << origin;
            EXPECT_NEAR(panel->Host().LocalEulerAngles().x, 90, 0.1);
            Run(0.4);
            EXPECT_EQ(place(), Vector2()) << origin;
            EXPECT_EQ(panel->State(), TransitionState::Shown);
            panel->Hide();
            Run(0.4);
            EXPECT_EQ(place(), after) << origin;
        }
        // Shown again while it leaves, it comes back from where it is.
        panel->Show(Transition::Instant());
        panel->Hide();
        Run(0.1);
        Vector2 on = place();
        EXPECT_NE(on, Vector2()) << origin;
        panel->Show();
        EXPECT_EQ(place(), on) << origin;
        Run(0.4);
        EXPECT_EQ(place(), Vector2()) << origin;

        // Sent away while it comes, it is gone as fast as it came, to whichever side.
        panel->Hide(Transition::Instant());
        panel->Show();
        Run(0.1);
        panel->Hide();
        // It had been coming for 0.1 s, so it needs about as long to leave, much less than a full
        // hide.
        Run(0.15);
        EXPECT_EQ(panel->State(), TransitionState::Hidden) << origin;
        EXPECT_EQ(place(), after) << origin;
        DestroyNow(&panel->Host());
    }
}

TEST_F(PanelTest, WhatStillComesTakesNoTap) {
    // Whoever taps twice would press what nobody has read yet.
    int pressed = 0;
    // Worth 100 a press, so that a tap falling through the panel can't be mistaken for one on its
    // own button.
    ShowImage("Behind", {}, {}, {400, 300})->Host().AddComponent<Button>()->Clicked().AddListener([&] {
        pressed += 100;
    });
    for (
        std::string type :
        {R"("TwoStatePanel")", R"("FullscreenPanel")",
         R"({"type": "MultiStatePanel", "disableMoveOnShowAndHide": true, "tweenFadeSettings": {"useTransitionFade": true}})"}) {
        auto panel =
            Show<SupervisedPanelBase>(R"({"name": "Card", "rect": {"sizeDelta": 100}, "components": [)" + type +
                                      R"(], "children": [{"name": "Yes", "components": ["Image", "Button"]}]})");
        auto button = panel->Host().FindBelow<Button>(Inactive::Include);
        button->Clicked().AddListener([&] { pressed++; });
        // Tries the button by pointer and by key, so a usable one gives 2. The count goes back to
        // 0 for the next try.
        auto use = [&] {
            pointer.Press(button);
            pointer.Release();
            Step();
            button->Select();
            keys.Tap(Key::Return);
            Step();
            return std::exchange(pressed, 0);
        };
        panel->Show();
        Run(0.2);
        // The result has to be 0 and not 100: a panel on its way in keeps the tap from its button
        // and from what lies behind.
        EXPECT_EQ(use(), 0) << type;
        Run(1.2); // or they would still mean what was there before
        EXPECT_EQ(use(), 2) << type;
        DestroyNow(&panel->Host());
    }
}

TEST_F(PanelTest, APanelThatIsShownAgainAsItHidesStays) {
    auto panel = Show<FullscreenPanel>(R"({"name": "Page", "components": ["FullscreenPanel"]})");
    panel->Show(Transition::Instant());
    // The callback runs inside Hide and shows the panel again. Hide must have switched the object
    // off before that, or it would switch off a panel that is now shown.
    panel->Hide([panel] { panel->Show(Transition::Instant()); }, Transition::Instant());
    EXPECT_EQ(panel->State(), TransitionState::Shown);
    EXPECT_TRUE(panel->Host().IsActive());
}

TEST_F(PanelTest, ListenersMaySendAPanelElsewhere) {
    for (std::string type : {"TwoStatePanel", "FullscreenPanel", "MultiStatePanel"})
        for (bool isInstant : {false, true}) {
            SCOPED_TRACE(type + (isInstant ? ", at once" : ""));
            // One test body serves three kinds of panel through their common base, which promises
            // the same behaviour.
            auto panel = Show<SupervisedPanelBase>(R"({"name": "Fickle", "components": ["Image", ")" + type + R"("]})");
            Step();
            auto* asked = panel.Get();
            // The opposite request arrives while Show is still announcing its start. It is
            // listened to once, so that the Show further down isn't turned round too.
            panel->Events().OnShowStart().AddOneTimeListener([=] { asked->Hide(); });
            panel->Show(Say("shown"), Transition::InstantIf(isInstant));
            Run(0.5);
            EXPECT_EQ(panel->State(), TransitionState::Hidden);
            EXPECT_FALSE(panel->Host().IsActive());

            panel->Show(Transition::Instant());
            panel->Events().OnHideStart().AddOneTimeListener([=] { asked->Show(); });
            panel->Hide(Say("hidden"), Transition::InstantIf(isInstant));
            Run(0.5);
            EXPECT_EQ(panel->State(), TransitionState::Shown);
            EXPECT_TRUE(panel->Host().IsActive());
            // A request that was overtaken from a listener never calls back, whether it was
            // instant or not.
            EXPECT_EQ(Said(), Words()) << "both were overtaken";
            DestroyNow(&panel->Host());
        }
}

TEST_F(PanelTest, TheSupervisorKnowsPanelsByName) {
    auto menu = ShowDrawer({}, "Menu"), mobile = ShowDrawer({}, "MenuMobile"), only = ShowDrawer({}, "OnlyMobile");
    auto shown = PanelSupervisor::ShowPanel("Menu");
    // The supervisor chose "MenuMobile" for the name "Menu", so the plain panel stays hidden
    // although "Menu" counts as showing.
    EXPECT_EQ(menu->State(), TransitionState::Hidden);
    EXPECT_TRUE(PanelSupervisor::IsPanelShowing("Menu"));
    // Joins the running show, hence one "show" and one "shown" in the list.
    PanelSupervisor::ShowPanel("Menu", Say("done"));
    Run(0.6);
    EXPECT_TRUE(shown.IsResolved());
    EXPECT_EQ(Said(), (Words{"show", "shown", "done"}));
    EXPECT_TRUE(PanelSupervisor::ShowPanel("Menu").IsResolved());
    // "OnlyMobile" exists, but it isn't found by its short name as long as no "Only" is
    // registered. The callback is dropped, the promise is rejected, and either way two lines are
    // logged.
    PanelSupervisor::HidePanel("Only", Say("never"));
    EXPECT_TRUE(PanelSupervisor::HidePanel("Only").IsRejected());
    EXPECT_EQ(TakeLog(), (Words{"PanelSupervisor => Panel with name: Only not found",
                                "PanelSupervisor => Can't hide Only panel, because it can't be found!",
                                "PanelSupervisor => Panel with name: Only not found",
                                "PanelSupervisor => Can't hide Only panel, because it can't be found!"}));

    // A second panel of a name works, and takes nothing with it when it goes.
    auto second = ShowDrawer({}, "Menu");
    EXPECT_EQ(TakeLog(), Words{"Already have panel with name: Menu"});
    DestroyNow(&second->Host());
    // The name still belongs to the first panel. Removing the second must not clear its entry.
    EXPECT_TRUE(PanelSupervisor::PanelExists("Menu"));
    DestroyNow(&mobile->Host());
    // With the mobile panel gone, the same name leads to the plain one.
    EXPECT_EQ(PanelSupervisor::GetPanel("Menu"), menu);
}

TEST_F(PanelTest, HoweverOneTapsAPanelEndsWhereItWasSentLast) {
    const std::string fade = R"("tweenFadeSettings": {"useTransitionFade": true, "fadeDelayFactorIn": 0.5}, )";
    // The panels differ in what could go wrong: one stays active when hidden, one leaves by
    // another side than it came from, and the delayed fade doesn't keep step with the move.
    std::vector<Ref<SupervisedPanelBase>> panels{
        ShowDrawer(fade), ShowDrawer(fade + R"("deactivateOnHide": false, )", "Kept"),
        Show<FullscreenPanel>(R"({"name": "Page", "rect": {"anchorMin": 0, "anchorMax": 1}, "components": [{"type":
            "FullscreenPanel", "useTransitionFade": true, "offScreenOrigin": "Left", "offScreenTarget": "Top"}]})"),
        Show<MultiStatePanel>(R"({"name": "Note", "components": [{"type": "MultiStatePanel", )" + fade +
                              R"("defaultShowEdge": "Left"}]})")};
    // The corners at rest, taken before the random requests begin, are what later rounds are
    // measured against.
    std::vector<std::array<Vector3, 4>> places;
    for (auto& panel : panels) {
        panel->Show(Transition::Instant());
        places.push_back(panel->Host().Rect()->WorldCorners());
    }
    for (int round = 0; round < 200; round++) {
        for (auto& panel : panels)
            for (int taps = Random::Range(1, 5); taps > 0; taps--) {
                const auto transition = Random::Range(0, 4) == 0   ? Transition::Instant()
                                        : Random::Range(0, 4) == 0 ? Transition::Seconds(Random::Range(0.0f, 0.5f))
                                                                   : Transition();
                if (Random::Range(0, 2)) panel->Show(transition);
                else panel->Hide(transition);
                // The pause may be shorter than a transition, so many requests meet a panel that
                // is still on its way.
                Run(Random::Range(0.0f, 0.3f));
            }
        // The last request of a round is known: even rounds hide and odd ones show.
        const bool shows = round % 2;
        for (auto& panel : panels) shows ? panel->Show() : panel->Hide();
        Run(1);
        for (size_t i = 0; i < panels.size(); i++) {
            auto& panel = *panels[i];
            auto group = panel.GetCanvasGroup();
            const std::string name = panel.Name() + " in round " + std::to_string(round);
            ASSERT_EQ(panel.State(), shows ? TransitionState::Shown : TransitionState::Hidden) << name;
            ASSERT_EQ(panel.Host().IsActive(), shows || !panel.DeactivateOnHide()) << name;
            ASSERT_NEAR(group->Alpha(), shows ? 1 : 0, 1e-5) << name;
            // A hidden panel that stays active must not block the pointer.
            ASSERT_EQ(group->BlocksRays() && panel.Host().IsActive(), shows) << name;
            if (!shows) continue;
            ASSERT_TRUE(group->IsInteractable()) << name;
            // Two opposite corners fix both place and size. Small errors that add up over the 200
            // rounds would show here.
            const auto corners = panel.Host().Rect()->WorldCorners();
            ASSERT_LT(Distance(corners[0], places[i][0]) + Distance(corners[2], places[i][2]), 0.1f) << name;
        }
    }
    // One kind of message is expected from such requests. Anything else in the log fails the test.
    for (auto& line : TakeLog()) EXPECT_THAT(line, testing::HasSubstr("will wait for the transition")) << line;
}

// Writes down what it is told, so a test can tell a request from its effect.
struct Settings final : ObservablePanel {
    TYPE(Settings, ObservablePanel)
public:
    std::string state;

protected:
    void OnBecameShown() override { state += "shown "; }
    void OnBecameHidden() override { state += "hidden "; }
};

TEST_F(PanelTest, AViewModelIsShownByThePanelBesideIt) {
    // With no panel beside it, the view model switches its own object off and on, and both calls
    // are told at once.
    auto plain = Object("Plain")->AddComponent<Settings>();
    plain->Hide();
    EXPECT_FALSE(plain->Host().IsActive());
    plain->Show();
    EXPECT_TRUE(plain->Host().IsActive());
    EXPECT_EQ(plain->state, "hidden shown ");

    auto drawer = ShowDrawer();
    auto settings = drawer->Host().AddComponent<Settings>();
    settings->Show();
    Run(0.2);
    settings->Hide();
    // The show was cut short after 0.2 s, so it never became shown, and the hide has only begun.
    // Both words come with the end of a transition.
    EXPECT_EQ(settings->state, "");
    Run(0.6);
    settings->Show(Transition::Instant());
    EXPECT_EQ(settings->state, "hidden shown ");
    DestroyNow(&settings->Host());
    // The object is gone but the reference remains. Requests through it have to do nothing.
    settings->Hide();
    settings->Show();
    EXPECT_EQ(settings->state, "hidden shown ");
}

TEST_F(PanelTest, ASheetGlidesToItsNewHeightAndStaysThere) {
    auto sheet = Show(R"({"components": ["ColumnLayout", "GlidingHeight", "FitToContent"], "children": [
        {"components": [{"type": "LayoutElement", "preferredHeight": 100}]},
        {"name": "More", "active": false, "components": [{"type": "LayoutElement", "preferredHeight": 60}]}]})");
    auto height = [&] { return sheet->Rect()->Size().y; };
    Step();
    EXPECT_EQ(height(), 100);
    sheet->Find("More")->SetActive(true);
    Run(0.1);
    // The row of 60 raises the goal from 100 to 160, and after 0.1 s the height is on its way
    // between them.
    EXPECT_GT(height(), 100);
    EXPECT_LT(height(), 160);
    // The goal changes back during the glide, which has to turn round and end at 100 exactly.
    sheet->Find("More")->SetActive(false);
    Run(0.5);
    EXPECT_EQ(height(), 100);
    sheet->Rect()->SetSize(Axis::Vertical, 130); // by a panel that moved it meanwhile
    Step();
    // The content hasn't changed, so there is no glide: the height set from outside is corrected
    // in the next frame.
    EXPECT_EQ(height(), 100);
}

TEST_F(PanelTest, ASheetThatTakesThePlaceOfAnotherGlidesFromItsHeight) {
    auto sheet = [](const std::string& name, int height) {
        return R"({"name": ")" + name +
               R"(", "components": ["ColumnLayout", "GlidingHeight", "FitToContent", "TwoStatePanel"],
            "children": [{"components": [{"type": "LayoutElement", "preferredHeight": )" +
               std::to_string(height) + "}]}]}";
    };
    auto page = Show(R"({"name": "Page", "children": [)" + sheet("High", 200) + "," + sheet("Low", 100) + "]}");
    auto high = page->Find("High")->GetComponent<TwoStatePanel>(),
         low = page->Find("Low")->GetComponent<TwoStatePanel>();
    high->Show(Transition::Instant());
    Run(0.5);
    // Hide and show fall into one frame. The low sheet takes over the height of 200 that the high
    // one just had and glides down to its own 100.
    high->Hide(Transition::Instant());
    low->Show(Transition::Instant());
    Step();
    EXPECT_GT(low->RectTransform().Size().y, 190);
    Run(0.15);
    // About halfway in time it is near the middle, (200 + 100) / 2 = 150.
    EXPECT_NEAR(low->RectTransform().Size().y, 150, 10);
    Run(0.3);
    EXPECT_EQ(low->RectTransform().Size().y, 100);
}

TEST_F(PanelTest, ALogoIsSeenWholeOrNotAtAll) {
    auto page = Show(R"({"name": "Page", "children": [
        {"name": "Logo", "rect": {"position": [0, 60, 0], "sizeDelta": [100, 40]},
         "components": ["Image", {"type": "GivesWay", "panels": "Sheets"}]},
        {"name": "Sheets", "rect": {"sizeDelta": 300}, "children": [
            {"name": "Sheet", "rect": {"sizeDelta": [100, 70]}, "components": ["Image", {"type": "TwoStatePanel", "showOnStart": true}]}]}]})");
    auto alpha = [&] {
        // Gives both the sheet and the fade of the logo time to end, so the opacity is read at
        // rest.
        Run(1);
        return page->Find("Logo")->GetComponent<CanvasGroup>()->Alpha();
    };
    auto sheet = page->Find("Sheets/Sheet");
    // Seen from the middle of the page, the logo begins at 60 - 20 = 40 and the sheet ends at 35.
    // The parent "Sheets" is far larger but doesn't count.
    EXPECT_EQ(alpha(), 1);
    // With a height of 90 the sheet ends at 45 and covers the lowest 5 of the logo, which is
    // enough to make it vanish altogether.
    sheet->Rect()->SetSizeDelta({100, 90});
    EXPECT_EQ(alpha(), 0);
    sheet->GetComponent<TwoStatePanel>()->Hide();
    EXPECT_EQ(alpha(), 1);
}

}

}
