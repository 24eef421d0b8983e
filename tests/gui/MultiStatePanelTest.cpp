/*
 * Moves a panel between numbered places, in from and out over the screen edges, and checks
 * positions, events and callbacks along the way. The fixture writes the start of a move as
 * "from>to" and its end as "from=to", with -1 for hidden, into the same string as the callbacks,
 * so one comparison covers their order. Easing is linear and a transition takes 0.5 s unless a
 * test builds its own panel, which makes positions in between easy to work out.
 */
#include "gui/panels/MultiStatePanel.h"

#include "engine/drawing/Screen.h"
#include "engine/ui/Button.h"
#include "engine/ui/CanvasGroup.h"
#include "gui/Gui.h"
#include "gui/panels/PanelResizer.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Three places from the left to the right, on a screen of 400 x 300.
struct MultiStatePanelTest : ScreenTest {
    MultiStatePanelTest() {
        AddGui();
        Make();
    }

    // The settings go in front of other JSON fields and so have to end with a comma. Offsets count
    // from the middle of the screen at (200, 150), which puts the places at (100, 100), (200, 200)
    // and (300, 100).
    void Make(const std::string& settings = {}) {
        // The constructor has already made a panel, which has to go before another of the same
        // name is built.
        if (panel) DestroyNow(&panel->Host());
        panel = Show<MultiStatePanel>(R"({"name": "Card", "components": ["Image", {"type": "MultiStatePanel", )" +
                                      settings + R"("useMaterialEasing": false, "moveEasing": "Linear",
            "showEasing": "Linear", "hideEasing": "Linear", "transitionDuration": 0.5, "positions": [
            {"positionData": {"anchorMin": 0.5, "anchorMax": 0.5, "sizeDelta": 60, "anchoredPosition3D": [-100, -50, 0]}},
            {"positionData": {"anchorMin": 0.5, "anchorMax": 0.5, "sizeDelta": 80, "anchoredPosition3D": [0, 50, 0]}},
            {"positionData": {"anchorMin": 0.5, "anchorMax": 0.5, "sizeDelta": 60, "anchoredPosition3D": [100, -50, 0]}}
            ]}]})");
        panel->MoveStart().AddListener([this](int from, int to) { Note(from, '>', to); });
        panel->MoveComplete().AddListener([this](int from, int to) { Note(from, '=', to); });
    }
    void Note(int from, char sign, int to) { said += std::to_string(from) + sign + std::to_string(to) + " "; }
    Action<> Say(std::string word) {
        // The word is captured by value, since the callback may run long after the caller's string
        // is gone.
        return [this, word] { said += word + " "; };
    }
    std::string Said() { return std::exchange(said, {}); }
    Vector2 Place() const { return panel->Host().Position().Flat(); }

    Ref<MultiStatePanel> panel;
    std::string said;
};

TEST_F(MultiStatePanelTest, ComesFromAnEdgeMovesAndLeaves) {
    panel->Show(2, ScreenEdge::Left, Say("there"));
    // It starts level with its target and just out of sight: half its width of 60 plus a margin of
    // 10 gives x = -40.
    EXPECT_EQ(Place(), (Vector2{-40, 100}));
    Run(0.55);
    EXPECT_EQ(Place(), (Vector2{300, 100}));
    // The panel is already shown, so it ignores the place and the edge and just calls back.
    panel->Show(0, ScreenEdge::Left, Say("still there"));
    EXPECT_EQ(Said(), "-1>2 -1=2 there still there ");

    // After the last place comes the first, so this goes from 2 to 0.
    panel->NextPosition();
    Run(0.25);
    EXPECT_EQ(panel->MovingToPosition(), 0);
    // The next step counts from the place it is heading for, 0, not from where it left. The move
    // that was cut short reports no end, hence no "2=0".
    panel->NextPosition(Say("moved"));
    Run(0.55);
    EXPECT_EQ(Place(), (Vector2{200, 200}));
    EXPECT_EQ(panel->Host().Rect()->Size(), (Vector2{80, 80}));
    EXPECT_EQ(Said(), "2>0 0>1 0=1 moved ");
    // Already there, it calls back at once and reports no move.
    panel->Move(1, Say("is there"));
    EXPECT_EQ(Said(), "is there ");

    // On its way, it can be called back to where it was.
    panel->Move(0);
    Run(0.2);
    panel->Move(1);
    Run(0.55);
    EXPECT_EQ(Place(), (Vector2{200, 200}));
    Said();

    panel->Hide(ScreenEdge::Top, Say("gone"));
    Run(0.55);
    // The upper edge at 300, half the height of 80 and the margin of 10 add up to 350.
    EXPECT_EQ(Place(), (Vector2{200, 350}));
    EXPECT_FALSE(panel->Host().IsActive());
    EXPECT_EQ(Said(), "1>-1 1=-1 gone ");
    // Without a place given, it returns to the one it had before it was hidden.
    panel->Show(Transition::Instant());
    EXPECT_EQ(panel->CurrentPosition(), 1);
    panel->PreviousPosition({}, MultiStatePanel::AtEnd::WrapAround, Transition::Instant());
    // It stands at the first place, where AtEnd::Hide makes a step back hide it instead of going
    // round to the last.
    panel->PreviousPosition(Say("gone"), MultiStatePanel::AtEnd::Hide, Transition::Instant());
    EXPECT_EQ(Said(), "-1>1 -1=1 1>0 1=0 0>-1 0=-1 gone ");
    // There are places 0 to 2. A wrong index has to throw before anything changes, so the panel
    // stays hidden.
    EXPECT_THROW(panel->Show(3), ArgumentOutOfRangeException);
    EXPECT_EQ(panel->State(), TransitionState::Hidden);
}

TEST_F(MultiStatePanelTest, TurnsRoundWhereItIs) {
    panel->Show(0, ScreenEdge::Left, {}, Transition::Instant());
    panel->Hide(ScreenEdge::Left, Say("never"));
    Run(0.4);
    Vector2 place = Place();
    EXPECT_LT(place.x, 50);
    panel->Show();
    EXPECT_EQ(Place(), place);
    // The hide had run for 0.4 of its 0.5 s, so the way back takes 0.1 s: not over after 0.06 s,
    // but over after 0.12 s.
    Run(0.06);
    EXPECT_LT(Place().x, 100);
    Run(0.06);
    EXPECT_EQ(Place(), (Vector2{100, 100})) << "what the hide had left of its time";
    EXPECT_EQ(panel->State(), TransitionState::Shown);

    panel->Hide();
    Run(0.2);
    panel->Hide(Say("gone"));
    // A move brings back a panel that is on its way out, and its controls have to work again at
    // the end.
    panel->Move(2, Say("there"));
    Run(0.6);
    EXPECT_EQ(panel->CurrentPosition(), 2);
    EXPECT_TRUE(panel->GetCanvasGroup()->IsInteractable());
}

TEST_F(MultiStatePanelTest, ButtonsSendItToItsPlaces) {
    DestroyNow(&panel->Host());
    // The click handlers are authored in JSON and found by name. "Top" has to become a ScreenEdge
    // and 1 a place.
    auto page = Show(R"({"name": "Page", "children": [
        {"name": "Card", "components": ["Image", {"type": "MultiStatePanel", "positions": [{}, {"positionData": {"pivot": 0}}]}]},
        {"name": "Go", "components": ["Image", {"type": "Button", "clicked": [
            {"target": "Card", "method": "DefaultHideEdge", "argument": "Top"},
            {"target": "Card", "method": "Move", "argument": 1}]}]}]})");
    // The panel is still hidden and its object inactive, so a search without Inactive::Include
    // could miss it.
    panel = page->FindBelow<MultiStatePanel>(Inactive::Include);
    page->FindBelow<Button>()->Clicked().Invoke();
    EXPECT_EQ(panel->MovingToPosition(), 1);
    EXPECT_EQ(panel->DefaultHideEdge(), ScreenEdge::Top);
}

TEST_F(MultiStatePanelTest, CanBePutIntoItsPlaceBeforeItWasEverSeen) {
    auto unseen = Show<MultiStatePanel>(R"({"name": "Note", "active": false, "rect": {"sizeDelta": [60, 40]},
        "components": ["Image", {"type": "MultiStatePanel", "positions": [{"positionData": {"pivot": [0, 0]}}]}]})");
    // The place names just a pivot, so the authored size has to survive.
    unseen->SyncToPosition(0);
    EXPECT_EQ(unseen->RectTransform().Size(), (Vector2{60, 40}));
}

TEST_F(MultiStatePanelTest, AStepInTheOnlyPlaceLetsItCome) {
    panel->SetPositions({panel->Positions()[0]});
    panel->Show(Say("there"));
    Run(0.2);
    // With one place, the next one is where it is already going. The step calls back at once, and
    // the show runs on to its own end.
    panel->NextPosition(Say("still"));
    Run(0.4);
    EXPECT_EQ(Said(), "-1>0 still -1=0 there ");
}

TEST_F(MultiStatePanelTest, CanFadeInItsPlace) {
    Make(R"("disableMoveOnShowAndHide": true, "tweenFadeSettings": {"useTransitionFade": true}, )");
    auto alpha = [&] { return panel->GetCanvasGroup()->Alpha(); };
    auto shown = panel->ShowP();
    Run(0.25);
    EXPECT_EQ(Place(), (Vector2{100, 100}));
    EXPECT_NEAR(alpha(), 0.5, 0.05);
    // The move takes over while the fade is half done. It has to finish the fade and resolve the
    // promise of the show.
    panel->Move(1);
    Run(0.55);
    EXPECT_EQ(alpha(), 1) << "a move doesn't keep it half visible";
    EXPECT_TRUE(shown.IsResolved());
    panel->Hide();
    Run(0.1);
    // An instant show has to stop the fade of the hide, or the panel would go on vanishing during
    // the 0.6 s that follow.
    panel->Show(Transition::Instant());
    Run(0.6);
    EXPECT_EQ(alpha(), 1);

    Make(R"("disableMoveOnShowAndHide": true, )");
    Said();
    panel->Show(Say("there"));
    // With neither a move nor a fade there is nothing to wait for, so it ends well before 0.5 s.
    Run(0.05);
    EXPECT_EQ(Said(), "-1>0 -1=0 there ");
}

TEST_F(MultiStatePanelTest, KnowsItsWayRoundTheScreen) {
    Screen::Resize(1920, 1080);
    Step();
    auto beyond = [&](Vector2 place, ScreenEdge edge) {
        // Half the size is (200, 100) and the margin 10. Beyond the left edge that gives -210, and
        // beyond the right one 1920 + 210 = 2130.
        panel->Host().Rect()->SetSizeDelta({400, 200});
        panel->Host().SetPosition(place);
        return panel->GetWorldPositionBeyondScreenEdge(edge, 10).Flat();
    };
    EXPECT_EQ(beyond({960, 540}, ScreenEdge::Left), (Vector2{-210, 540}));
    // Upper and lower edge are equally far away here, and the upper one wins: 1080 + 100 + 10 =
    // 1190.
    EXPECT_EQ(beyond({960, 540}, ScreenEdge::Closest), (Vector2{960, 1190}));
    EXPECT_EQ(beyond({100, 540}, ScreenEdge::Closest), (Vector2{-210, 540}));
    EXPECT_EQ(beyond({1800, 500}, ScreenEdge::Closest), (Vector2{2130, 500}));
    EXPECT_EQ(beyond({960, 100}, ScreenEdge::Closest), (Vector2{960, -110}));

    panel->Host().SetPosition({100, 100, 0});
    // The control point is a corner between the two ends, with the depth halfway. The way back
    // gets the same corner, so both ways follow one arc.
    EXPECT_EQ(panel->GetBezierControlPoint({500, 800, 10}), (Vector3{500, 100, 5}));
    panel->Host().SetPosition({500, 800, 0});
    EXPECT_EQ(panel->GetBezierControlPoint({100, 100, 0}), (Vector3{500, 100, 0}));
    // Halfway, the weights are 1/4, 1/2 and 1/4: x = 0 + 2 + 1 and y = 0 + 0 + 2. Beyond 1 the
    // curve stays at its end.
    EXPECT_EQ(MultiStatePanel::GetPoint({}, {4, 0, 0}, {4, 8, 0}, 0.5f), (Vector3{3, 2, 0}));
    EXPECT_EQ(MultiStatePanel::GetPoint({}, {4, 0, 0}, {4, 8, 0}, 1.2f), (Vector3{4, 8, 0}));
}

TEST_F(MultiStatePanelTest, MovesCanFollowAnArc) {
    Make(R"("arcingMoves": true, )");
    panel->Show(0, ScreenEdge::Left, {}, Transition::Instant());
    panel->Move(1);
    Run(0.25);
    Vector2 place = Place();
    // From (100, 100) to (200, 200) by the corner (200, 100), the middle is x = 25 + 100 + 50 and
    // y = 25 + 50 + 50.
    EXPECT_NEAR(place.x, 175, 3) << "sideways first";
    EXPECT_NEAR(place.y, 125, 3);
    Run(0.3);
    EXPECT_NEAR(Distance(Place(), {200, 200}), 0, 0.01);

    panel->Move(2);
    Run(0.2);
    // The middle moves to (150, 200) during the move. The end is 100 to the right of it and 50
    // below, so it has to be worked out anew.
    Screen::Resize(300, 400); // turned on the way
    Run(0.35);
    EXPECT_NEAR(Distance(Place(), {250, 150}), 0, 0.01);
}

TEST_F(MultiStatePanelTest, AHandleResizesItsPanel) {
    auto window = ShowImage("Window", {}, {}, {100, 80});
    auto handle = ShowImage("Handle", &window->Host(), {50, 0}, {20, 20});
    auto resizer = scene.Load<PanelResizer>(R"({"name": "Grip", "rect": {"sizeDelta": 20, "position": [50, 0, 0]},
        "components": ["Image", {"type": "PanelResizer", "resizeEdge": "Right"}]})");
    resizer->Host().SetParent(&window->Host(), Keep::LocalPlacement);
    // Switching it off and on must neither lose the drag nor count it twice: the width has to grow
    // by exactly 30 + 20.
    resizer->SetEnabled(false);
    resizer->SetEnabled(true);
    pointer.Press(resizer);
    Step();
    pointer.MoveBy(30, 5);
    Step();
    pointer.MoveBy(20, 0);
    Step();
    EXPECT_EQ(window->Rect().Size(), (Vector2{150, 80}));
    // The left edge stays where it was, and the 5 upwards don't count for a handle on the right.
    // The pivot is in the middle again at the end.
    EXPECT_EQ(window->Rect().WorldCorners()[0], (Vector3{150, 110, 0}));
    EXPECT_EQ(window->Rect().Pivot(), (Vector2{0.5f, 0.5f}));
}

}

}
