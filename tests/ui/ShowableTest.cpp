/*
 * Checks panels that show, hide and move, and the slide shows built from them. Requests such as
 * Show, Hide and MoveTo return a promise, while listeners, State and the rectangle tell how far
 * the panel has come. Most tests interrupt one request with another, so the length of each Run
 * decides which transition is still under way. Further tests cover messages shown for a time,
 * turning the screen and finding panels by name.
 */
#include "engine/drawing/Screen.h"
#include "engine/ui/CanvasGroup.h"
#include "foundation/events/EventBus.h"
#include "gui/Gui.h"
#include "gui/panels/TwoStatePanel.h"
#include "support/ScreenTest.h"
#include "ui/Ui.h"
#include "ui/components/Registry.h"
#include "ui/components/XuiBindingMessageReceiver.h"
#include "ui/components/XuiMovable.h"

namespace merivo {

namespace {

using Edge = XuiMovable::ExpandedPosition;

struct ShowableTest : ScreenTest {
    ShowableTest() { AddUi(); }
    // The fields are pasted in after a comma, so at least one is needed.
    Ref<XuiMovable> Panel(const std::string& fields) {
        return Show<XuiMovable>(
            R"({"name": "Panel", "rect": {"sizeDelta": [100, 50]}, "components": [{"type": "XuiMovable", )" + fields +
            "}]}");
    }
    // Collects the notes of all listeners in one string, which shows their order as well as their
    // number.
    std::string told;
    Action<> Note(const char* text) {
        return [this, text] { told += text; };
    }
};

TEST_F(ShowableTest, TheOppositeRequestEndsTheRunningOneFirst) {
    auto panel = Show<XuiShowable>(
        R"({"name": "Panel", "components": [{"type": "XuiShowable", "showOnStart": false, "deactivateOnHide": true}]})");
    EXPECT_FALSE(panel->Host().IsActive());
    panel->OnShowStart().AddListener(Note("show "));
    panel->OnShowComplete().AddListener(Note("shown "));
    panel->OnHideStart().AddListener(Note("hide "));
    panel->OnHideComplete().AddListener(Note("hidden "));
    auto shown = panel->Show();
    Run(0.1);
    // A request for what is already on its way resolves at once, while the first promise stays
    // open until the transition ends.
    EXPECT_TRUE(panel->Show().IsResolved());
    EXPECT_TRUE(shown.IsPending());
    auto hidden = panel->Hide();
    // Hide completes the running show before it starts, so whoever waits for the show is not left
    // hanging, and "shown" comes before "hide".
    EXPECT_TRUE(shown.IsResolved());
    EXPECT_EQ(told, "show shown hide ");
    Run(0.3);
    EXPECT_TRUE(hidden.IsResolved());
    EXPECT_FALSE(panel->Host().IsActive());
    panel->ShowMe(true);
    panel->ImmediateVisibility(true);
    // No time has passed since the request, so the alpha must have jumped to 1.
    EXPECT_EQ(panel->GetComponent<CanvasGroup>()->Alpha(), 1);
}

TEST_F(ShowableTest, AHideThatWasTakenBackLeavesThePanelThere) {
    auto panel = Show<XuiShowable>(R"({"name": "Panel", "components": [
        {"type": "XuiShowable", "deactivateOnHide": true, "useTransitionFade": false}]})");
    auto hidden = panel->Hide();
    Run(0.1);
    panel->Show();
    // The hide began at 0 and the show at 0.1 s. At 0.3 s the hide has run out but the show has
    // not, so the state reads Hidden for a moment. The object must stay active even so, or the
    // show could not finish.
    Run(0.2);
    EXPECT_TRUE(hidden.IsResolved());
    EXPECT_EQ(panel->State(), TransitionState::Hidden) << "until the show has its end";
    EXPECT_TRUE(panel->Host().IsActive());
    Run(0.1);
    EXPECT_EQ(panel->State(), TransitionState::Shown);
    EXPECT_TRUE(panel->GetComponent<CanvasGroup>()->BlocksRays());
    panel->Hide();
    // The instant show is over before the earlier hide is. When that hide reaches its end, it must
    // not switch the rays off again.
    panel->Show(true, Transition::Instant());
    Run(0.3);
    EXPECT_TRUE(panel->GetComponent<CanvasGroup>()->BlocksRays()) << "the end of the hide comes too late";
    // With false as its first argument, Show hides the panel.
    panel->Show(false, Transition::Instant());
    Run(0.2);
    EXPECT_EQ(panel->State(), TransitionState::Hidden);
}

TEST_F(ShowableTest, APanelThatWasAuthoredSwitchedOffComesWhenItIsAskedFor) {
    auto object = Show(R"({"name": "Panel", "active": false, "components": ["XuiShowable"]})");
    auto panel = object->GetComponent<XuiShowable>();
    // Asked of a panel that has never been active. It must not spoil the Show that follows, which
    // has to activate the object itself.
    panel->Hide();
    panel->OnShowComplete().AddListener(Note("shown"));
    panel->Show();
    EXPECT_TRUE(object->IsActive());
    Run(0.3);
    EXPECT_EQ(told, "shown");
}

TEST_F(ShowableTest, TheLastMessageIsTheOneThatShows) {
    auto panel =
        Show<XuiBindingMessageReceiver>(R"({"name": "Toast", "components": [{"type": "XuiBindingMessageReceiver"}]})");
    panel->Initialize();
    auto send = [](const char* receiver, const char* body) {
        auto message = New<XuiBindingMessage>(receiver, DisplayTimeLogic::Calculated);
        message->body = body;
        EventBus::Publish(message);
    };
    send("Toast", "first");
    Run(0.1);
    send("Toast", "second");
    // The receiver is compared with the panel's name, so this one is passed over and "second"
    // stays.
    send("Other", "not for it");
    EXPECT_EQ(panel->BindableBody(), "second");
    EXPECT_TRUE(panel->IsShown());
    // Names no receiver and is still shown by the panel.
    auto feedback = New<FeedbackEventMessage>();
    feedback->body = "a body of twenty-eight signs";
    EventBus::Publish(feedback);
    Run(0.26);
    EXPECT_EQ(panel->BindableBody(), feedback->body);
    // Counted from the last message, the panel is there at 3.11 s and gone at 3.21 s. The time is
    // worked out for its 28 signs, and a timer from an earlier message would hide it too soon.
    Run(2.85);
    EXPECT_TRUE(panel->IsShown());
    Run(0.1);
    EXPECT_FALSE(panel->IsShown());
}

TEST_F(ShowableTest, AMovablePanelComesAndLeavesByItsPlaces) {
    auto panel =
        Panel(R"("twoStatePresets": [{"name": "Show", "positionData": {"sizeDelta": [100, 50]}}, {"name": "Hide",
        "positionData": {"anchoredPosition3D": [300, 0, 0]}}])");
    panel->PositionAt("Hide");
    EXPECT_EQ(panel->RectTransform().AnchoredPosition().x, 300);
    // "Hide" gives no size, so taking that place sets the size to zero and does not keep the one
    // before.
    EXPECT_EQ(panel->RectTransform().SizeDelta(), Vector2()) << "a place is stored whole";
    panel->ShowAndMoveTo("Show");
    Run(0.3);
    EXPECT_EQ(panel->RectTransform().AnchoredPosition().x, 0);
    EXPECT_EQ(panel->RectTransform().SizeDelta(), Vector2(100, 50));
    auto left = panel->Hide();
    Run(0.3);
    EXPECT_TRUE(left.IsResolved());
    // The promise resolves before the hide is complete: after 0.3 s the panel is still in
    // transition, and only the next 0.3 s bring Hidden. Code that needs the final state has to
    // look at State.
    EXPECT_EQ(panel->State(), TransitionState::HideTransition);
    Run(0.3);
    EXPECT_EQ(panel->State(), TransitionState::Hidden);
    panel->ShowAt("Show");
    // All three requests are made before the loop body runs. An unknown index or name rejects the
    // promise, and the panel stays shown where it is.
    for (auto& missing : {panel->MoveTo(7), panel->MoveTo("Nowhere"), panel->ShowAt("Nowhere")}) {
        missing.MarkHandled();
        EXPECT_TRUE(missing.IsRejected());
    }
    EXPECT_TRUE(panel->IsShown());
}

TEST_F(ShowableTest, APanelWithoutPlacesReturnsToWhereItWasAuthored) {
    auto panel = Panel(R"("showOnStart": false)");
    // Moved before the first Show, yet Show returns it to 0, so the authored place is remembered
    // from earlier on.
    panel->RectTransform().SetAnchoredPosition({70, 0, 0});
    panel->Show();
    Run(0.3);
    EXPECT_EQ(panel->RectTransform().AnchoredPosition().x, 0);
    auto nameless = panel->MoveTo("");
    nameless.MarkHandled();
    EXPECT_TRUE(nameless.IsRejected()) << "that place has no name at all";
    auto hidden = panel->Hide();
    hidden.MarkHandled();
    EXPECT_TRUE(hidden.IsRejected()) << "there is no second place to leave to";
}

/// Turns the screen while a panel is on its way, and back while it rests.
TEST_F(ShowableTest, PanelsFollowTheShapeOfTheScreenAtAnyMoment) {
    AddGui();
    // Pairs a panel's JSON with the call that shows or hides it, so that both panel types go
    // through the same steps.
    struct Kind {
        std::string panel;
        std::function<void(SceneObject&, bool)> show;
    };
    const Kind kinds[] = {
        {R"("type": "TwoStatePanel", "deactivateOnHide": false, "startRectData": {"pivot": [0.5, 1]})",
         [](SceneObject& sheet, bool shows) {
             auto panel = sheet.GetComponent<TwoStatePanel>();
             shows ? panel->Show() : panel->Hide();
         }},
        {R"("type": "XuiMovable", "showOnStart": false, "resizeToPreset": false, "startPreset": 1, "presets": [
                               {"trackTransform": true, "targetPosition": "Up"},
                               {"trackTransform": true, "targetPosition": "Down"}])",
         [](SceneObject& sheet, bool shows) {
             auto panel = sheet.GetComponent<XuiMovable>();
             shows ? panel->Show() : panel->Hide();
         }}};
    for (auto& kind : kinds) {
        Screen::Resize(400, 300);
        // At a width of 400 the authored rectangles apply, at 800 those of OtherPlace. "Up" and
        // "Down" differ in their pivot, which puts a panel above or below the bottom edge.
        auto page = Show(R"({"rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "children": [
            {"name": "Up", "rect": {"anchorMin": 0, "anchorMax": [1, 0], "pivot": [0.5, 0]}, "components": [
                {"type": "OtherPlace", "rect": {"anchorMin": [0, 0.5], "anchorMax": [1, 0.5], "pivot": 0.5}}]},
            {"name": "Down", "rect": {"anchorMin": 0, "anchorMax": [1, 0], "pivot": [0.5, 1]}, "components": [
                {"type": "OtherPlace", "rect": {"anchorMin": [0, 0.5], "anchorMax": [1, 0.5]}}]},
            {"name": "Sheet", "rect": {"anchorMin": 0, "anchorMax": [1, 0], "pivot": [0.5, 0], "sizeDelta": [0, 80],
             "maximumSize": [480, 0]}, "components": [{)" +
                         kind.panel + R"(, "transitionDuration": 0.2},
                {"type": "OtherPlace", "rect": {"anchorMin": [0, 0.5], "anchorMax": [1, 0.5], "pivot": 0.5}}]}]})");
        const Ref<SceneObject> sheet = page->Find("Sheet");
        // Corner 0 is the lower left and corner 2 the upper right, which together fix place and
        // size.
        auto corners = [&] {
            auto all = sheet->Rect()->WorldCorners();
            return std::pair(all[0].Flat(), all[2].Flat());
        };
        // Narrow, the sheet fills the width of 400 at the bottom, 80 high. Wide, its width is
        // capped at 480, so it reaches from (800 - 480) / 2 = 160 to 640, and its 80 lie around
        // the middle of 300, from 110 to 190.
        const std::pair below(Vector2{0, 0}, Vector2{400, 80}), inTheMiddle(Vector2{160, 110}, Vector2{640, 190});
        auto turn = [&](int width) {
            Screen::Resize(width, 300);
            // The panels follow a new size in the next frame, not within Resize.
            Step();
        };
        Step();
        // The upper edge lies at 0, so the hidden sheet is just below the screen.
        EXPECT_EQ(corners().second.y, 0) << "it comes from there";
        turn(800);
        kind.show(*sheet, true);
        Run(0.1);
        turn(400);
        // Only about half of the 0.2 s has passed, yet the sheet is at its goal: a turn ends the
        // movement at once.
        EXPECT_EQ(corners(), below) << "turned while it came";
        turn(800);
        EXPECT_EQ(corners(), inTheMiddle) << "turned while it was there";
        kind.show(*sheet, false);
        Run(0.1);
        turn(400);
        Run(0.5);
        EXPECT_EQ(corners().second.y, 0) << "turned while it left";
        kind.show(*sheet, true);
        Run(0.1);
        // After all the turns a show still has to glide, so halfway the upper edge lies between
        // hidden and shown.
        EXPECT_GT(corners().second.y, 0);
        EXPECT_LT(corners().second.y, 80);
        Run(0.3);
        EXPECT_EQ(corners(), below);
    }
}

TEST_F(ShowableTest, ASlideShowPushesOneOutWithTheNext) {
    auto root = Show(R"({"name": "Slides", "rect": {"sizeDelta": [200, 100]}, "components": [
        {"type": "XuiMovableSlideShow", "slides": ["A", "B", "C"], "startIndex": 0, "instantShowOnStart": true}],
        "children": [{"name": "A", "components": ["XuiMovable"]}, {"name": "B", "components": ["XuiMovable"]},
                     {"name": "C", "components": ["XuiMovable"]}]})");
    auto slides = root->GetComponent<XuiMovableSlideShow>();
    auto first = root->Find("A")->GetComponent<XuiMovable>(), second = root->Find("B")->GetComponent<XuiMovable>();
    Step();
    EXPECT_TRUE(first->IsShown());
    slides->NextSlide();
    EXPECT_EQ(second->Host().LocalPosition().x, 100); // its pivot lies on the right edge
    Run(0.15);
    EXPECT_LT(first->Host().LocalPosition().x, 0);
    Run(0.3);
    EXPECT_FALSE(first->IsShown());
    // The slides are authored without a size and are stretched to that of the slide show.
    EXPECT_EQ(second->RectTransform().Size(), Vector2(200, 100));
    slides->JumpToSlideInstant(2);
    Run(0.1);
    // Already at the last of three slides, so the index stays at 2 and does not wrap round to 0.
    slides->NextSlide();
    EXPECT_EQ(slides->Index(), 2);
    EXPECT_FALSE(second->IsShown());
    for (int missing : {3, -1}) slides->JumpToSlide(missing);
    EXPECT_EQ(slides->Index(), 2);
    Show<XuiMovableSlideShow>(R"({"components": ["XuiMovableSlideShow"]})")->JumpToSlide(0);
    // The three entries match the three jumps without a target: 3, -1, and 0 in a show that has no
    // slides.
    EXPECT_EQ(TakeLog().size(), 3u);
}

TEST_F(ShowableTest, ListenersMayAddSlidesWhileOneLeaves) {
    auto root = Show(R"({"name": "Slides", "rect": {"sizeDelta": [200, 100]}, "components": [
        {"type": "XuiMovableSlideShow", "slides": ["A", "B"], "startIndex": 1, "instantShowOnStart": true}],
        "children": [{"name": "A", "components": ["XuiMovable"]}, {"name": "B", "components": ["XuiMovable"]}]})");
    auto slides = root->GetComponent<XuiMovableSlideShow>();
    auto first = root->Find("A")->GetComponent<XuiMovable>(), last = root->Find("B")->GetComponent<XuiMovable>();
    Step();
    ASSERT_TRUE(last->IsShown());
    last->OnHideStart().AddOneTimeListener([&] {
        // Twenty additions force a growing array to move its elements. A reference into the slide
        // list that is held while listeners run would dangle here.
        for (int i = 0; i < 20; i++) slides->AddSlide(Object("New", root)->AddComponent<XuiMovable>());
    });
    slides->PreviousSlide();
    Run(0.5);
    EXPECT_TRUE(first->IsShown());
}

TEST_F(ShowableTest, ASlideThatIsWantedBackWhileItLeavesStays) {
    auto root = Show(R"({"name": "Slides", "rect": {"sizeDelta": [200, 100]}, "components": [
        {"type": "XuiMovableSlideShow", "slides": ["A", "B"], "startIndex": 0, "instantShowOnStart": true}],
        "children": [{"name": "A", "components": ["XuiMovable"]}, {"name": "B", "components": ["XuiMovable"]}]})");
    auto slides = root->GetComponent<XuiMovableSlideShow>();
    auto first = root->Find("A")->GetComponent<XuiMovable>();
    Step();
    // Both ways back are tried, gliding and instant. The first round ends on slide A, which is
    // where the second has to start.
    for (bool isInstant : {false, true}) {
        slides->NextSlide();
        Run(0.1);
        if (isInstant) slides->JumpToSlideInstant(0);
        else slides->PreviousSlide();
        // Long enough for the interrupted leaving to run out; its end must not hide the slide that
        // was called back.
        Run(0.5);
        EXPECT_TRUE(first->IsShown());
        EXPECT_NEAR(first->Host().LocalPosition().x, 0, 0.1);
    }
}

TEST_F(ShowableTest, PanelsAreFoundByNameWhileTheyLive) {
    auto panel = Panel(R"("trackInRegister": true)");
    EXPECT_THROW(Registry::UI().Get<XuiMovable>("Panel"), KeyNotFoundException);
    panel->Initialize();
    // Found through its base type too, so the lookup accepts each type that the panel can be cast
    // to.
    EXPECT_EQ(Registry::UI().Get<XuiShowable>("Panel"), panel);
    // A known name with the wrong type throws a different exception from an unknown name, so
    // callers can tell the two apart.
    EXPECT_THROW(Registry::UI().Get<CanvasGroup>("Panel"), InvalidCastException);
    // The entry goes together with the panel and without another frame, so the register never
    // hands out a destroyed one here.
    DestroyNow(panel);
    EXPECT_THROW(Registry::UI().Get<XuiMovable>("Panel"), KeyNotFoundException);
}

}

}
