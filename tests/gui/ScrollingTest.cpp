/*
 * Builds real widgets from JSON and runs them frame by frame to check how scroll views report
 * their edges, bring elements into view and drive a fading shade, and how Tab and Return move the
 * selection through a form. A fixture's Make shows a scene and keeps its main component; the tests
 * then scroll, select or press keys and usually let frames pass before they look. Listeners append
 * words to the shared string said, so one comparison checks which events came and in what order.
 * TabTest takes its GUI and that string from ScrollingTest but makes its own scene.
 */
#include "engine/input/Focus.h"
#include "engine/ui/Button.h"
#include "engine/ui/ScrollView.h"
#include "gui/Gui.h"
#include "gui/TabNavigationGroup.h"
#include "gui/scrolling/ScrollRectEdgeElementFader.h"
#include "gui/scrolling/ScrollRectEventHelper.h"
#include "gui/scrolling/ScrollRectSnapper.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// A window of 100 on a column of ten buttons, each 50 high.
struct ScrollingTest : ScreenTest {
    ScrollingTest() { AddGui(); }

    // The helper text is pasted into the view's component list after a comma, so it must hold at
    // least one component, as a quoted name or an object. The ten rows make the content 500 high,
    // which leaves 400 to scroll.
    void Make(const std::string& helper) {
        std::string buttons;
        for (int i = 0; i < 10; i++)
            buttons += (i ? "," : "") + std::string(R"({"name": ")") + std::to_string(i) +
                       R"(", "rect": {"sizeDelta": [100, 50]}, "components": ["Image", "Button"]})";
        view = Show<ScrollView>(R"({"name": "View", "rect": {"sizeDelta": 100}, "components": ["Image", "Mask",
            {"type": "ScrollView", "content": "Content", "horizontal": false}, )" +
                                helper + R"(], "children": [{"name": "Content", "rect": {"anchorMin": [0, 1],
            "anchorMax": 1, "pivot": [0.5, 1], "sizeDelta": 0}, "components": ["ColumnLayout", {"type": "FitToContent",
            "width": false}], "children": [)" +
                                buttons + "]}]}");
        Step();
        Step();
    }
    Ref<UiRect> Row(int index) { return view->Content()->Host().Children().at(index)->Rect(); }
    // How far the content is scrolled, from 0 to 400. The content's pivot is its top edge, which
    // at the start lies 50 above the middle of the view, hence the subtraction.
    float Top() { return view->Content()->LocalPosition().y - 50; }

    Ref<ScrollView> view;
    std::string said;
};

TEST_F(ScrollingTest, EdgesTellWhenTheyAreReached) {
    Make(R"("ScrollRectEventHelper")");
    auto helper = view->GetComponent<ScrollRectEventHelper>();
    EXPECT_TRUE(helper->TopEdge().IsAtEdge());
    EXPECT_EQ(helper->NormalizedVerticalPosition(), 1);
    // The view already stands at the top, and these listeners hear only later changes, so the
    // first word has to come from leaving it.
    helper->TopEdge().OnScrolledToEdge().AddListener([this] { said += "top "; });
    helper->TopEdge().OnScrolledFromEdge().AddListener([this] { said += "away "; });
    helper->BottomEdge().OnScrolledToEdgeChanged().AddListener([this](bool isAt) { said += isAt ? "end " : "on "; });
    // An edge has some tolerance: the last move, from 1.0 to 0.97, adds no second "away". Events
    // come on a change, not for each position, so 0.05 and 0.0 together give a single "end".
    for (float position : {0.96f, 0.94f, 0.5f, 0.05f, 0.0f, 0.5f, 1.0f, 0.97f}) {
        view->SetVerticalPosition(position);
        Step();
    }
    EXPECT_EQ(said, "away end on top ");
}

TEST_F(ScrollingTest, AViewThatCannotScrollIsAtBothEnds) {
    Make(R"({"type": "ScrollRectEventHelper", "useScrollbarDetection": true, "debugFilter": "Verbose"})");
    auto helper = view->GetComponent<ScrollRectEventHelper>();
    // The size is the window over the content, 100 / 500 = 0.2, and a vertical position of 1 is
    // the top.
    EXPECT_THAT(TakeLog(true), testing::Contains("Vertical Scrollbar Added => Size: 0.2 Position: (0.00, 1.00) Is at "
                                                 "edges? -> Top: True | Bottom: False"));
    // Moves off both edges first, so that turning vertical scrolling off is a change for each of
    // them and both listeners are called.
    view->SetVerticalPosition(0.5f);
    Step();
    helper->TopEdge().OnScrolledToEdge().AddListener([this] { said += "top "; });
    helper->BottomEdge().OnScrolledToEdge().AddListener([this] { said += "bottom "; });
    view->SetVertical(false);
    Step();
    EXPECT_EQ(said, "top bottom ");
    EXPECT_THAT(TakeLog(true), testing::Contains("Vertical Scrollbar Removed:0.2"));
}

TEST_F(ScrollingTest, TheSelectedElementComesIntoView) {
    Make(R"({"type": "ScrollRectSnapper", "trackSelectedItem": true})");
    // Row 4 reaches from 200 to 250, so it is fully in view once the content has moved 250 - 100 =
    // 150. The snapper goes just that far and takes several frames: after 0.05 it is on its way,
    // after 0.3 it has arrived.
    Focus::Select(&Row(4)->Host());
    Run(0.05);
    EXPECT_GT(Top(), 20);
    EXPECT_LT(Top(), 150);
    Run(0.25);
    EXPECT_NEAR(Top(), 150, 0.1);
    view->SetVerticalPosition(1);
    Run(0.3);
    EXPECT_EQ(Top(), 0) << "the same one doesn't scroll twice";
    Focus::Select(nullptr);
    // A frame with nothing selected has to pass here, so that choosing the same row again counts
    // as a new selection.
    Step();
    Focus::Select(&Row(4)->Host());
    Run(0.3);
    EXPECT_NEAR(Top(), 150, 0.1);

    auto snapper = view->GetComponent<ScrollRectSnapper>();
    // Centred, row 8 would need 425 - 50 = 375. The next request comes while this one is still
    // moving, and ending at 0 shows that the earlier target was dropped.
    snapper->ScrollToElementCentered(Row(8));
    Run(0.05);
    snapper->ScrollToElement(Row(0)); // takes over
    Run(0.5);
    EXPECT_NEAR(Top(), 0, 0.1);
    // Without a duration one frame is enough. Row 9 ends at 500, so the goal is 500 - 100 = 400,
    // the very end of the range.
    snapper->SetAnimationDuration(0);
    snapper->ScrollToElement(Row(9));
    Step();
    EXPECT_NEAR(Top(), 400, 0.1);
    snapper->ScrollToElement(Row(0));
    // The target disappears after the request but before the next frame. Nothing is compared
    // afterwards; the frames just have to run through without it.
    DestroyNow(&Row(0)->Host());
    Run(0.1);
}

TEST_F(ScrollingTest, AShadeFadesNearTheEnd) {
    Make(R"("Button")");
    auto shade = ShowImage("Shade");
    auto fader = Show<ScrollRectEdgeElementFader>(R"({"name": "Shade", "components": ["Image", {"type":
        "ScrollRectEdgeElementFader", "scrollRect": "View", "scrollOffset": [0, 0.2], "edge": "BottomEdge"}]})");
    // The view is outside of that document.
    LogsOnly({"test: Shade#ScrollRectEdgeElementFader.scrollRect names",
              "NullReferenceException: A reference to a ScrollView is empty"});
    // Alpha falls evenly from 1 at the bottom to 0 at the offset of 0.2, for example 1 - 0.1 / 0.2
    // = 0.5, and stays 0 above that. The fader has no view to listen to, so the positions are
    // handed to it directly.
    for (auto [position, alpha] : {std::pair{0.0f, 1.0f}, {0.1f, 0.5f}, {0.2f, 0.0f}, {0.9f, 0.0f}}) {
        fader->OnScrolled({0, position});
        EXPECT_NEAR(fader->GetComponent<Image>()->TintAlpha(), alpha, 1e-4) << position;
    }
}

TEST_F(ScrollingTest, AShadeHintsAtMoreFromTheStart) {
    auto page = Show(R"({"name": "Page", "children": [
        {"name": "View", "rect": {"sizeDelta": 100}, "components": [{"type": "ScrollView", "content": "Rows"}],
         "children": [{"name": "Rows", "rect": {"anchorMin": [0, 1], "anchorMax": 1, "pivot": [0.5, 1], "sizeDelta": 0},
             "components": ["ColumnLayout", {"type": "FitToContent", "width": false}],
             "children": [{"name": "Row", "rect": {"sizeDelta": [100, 500]}}]}]},
        {"name": "Shade", "components": ["Image", {"type": "ScrollRectEdgeElementFader", "scrollRect": "View",
            "scrollOffset": [0, 0.1], "edge": "BottomEdge", "fadeBehavior": "FadeOutAtEdges"}]}]})");
    // Nothing is scrolled, so the shade has to take its alpha from the starting state. The view
    // begins at the top, far from the bottom edge, and there this fade behaviour gives full alpha
    // where the default one gives 0.
    Run(0.1);
    EXPECT_EQ(page->Find("Shade")->GetComponent<Image>()->TintAlpha(), 1);
}

struct TabTest : ScrollingTest {
    // The settings follow the type directly and so must begin with a comma. "high" and "right"
    // share a height and differ only sideways.
    void Make(const std::string& settings) {
        group = Show<TabNavigationGroup>(R"({"name": "Form", "components": [{"type": "TabNavigationGroup")" + settings +
                                         R"(}], "children": [
            {"name": "low", "rect": {"position": [0, -50, 0]}, "components": ["Image", "Button"]},
            {"name": "high", "rect": {"position": [-10, 50, 0]}, "components": ["Image", "Button"]},
            {"name": "right", "rect": {"position": [10, 50, 0]}, "components": ["Image", "Button"]}]})");
        // The listener keeps its own copy of child, as it runs long after the loop has ended.
        for (auto& child : group->Host().Children())
            child->GetComponent<Button>()->Clicked().AddListener([this, child] { said += "!" + child->Name() + " "; });
        Step();
    }
    std::string Press(Key key) {
        keys.Tap(key);
        Step();
        Step();
        return Focus::Selected() ? Focus::Selected()->Name() : "nothing";
    }
    void Select(const char* name) { Focus::Select(group->Host().Find(name)); }
    Ref<TabNavigationGroup> group;
};

TEST_F(TabTest, TabGoesRoundTheForm) {
    Make(R"(, "selectables": ["low", "high", "right"])");
    // By the list, "low" would follow "right". That "high" comes instead shows that the places on
    // the screen decide, not the list.
    Select("right");
    EXPECT_EQ(Press(Key::Tab), "high");
    EXPECT_EQ(Press(Key::Tab), "low");
    EXPECT_EQ(Press(Key::Tab), "right");
    // Shift stays down to the end of the test, so each Tab from here on goes backwards.
    keys.Press(Key::LeftShift);
    EXPECT_EQ(Press(Key::Tab), "low");
    // Going back from "low" leads to "high". While that can't be interacted with, the selection
    // stays where it is; once it is destroyed, it is passed over and "right" is reached.
    group->Host().Find("high")->GetComponent<Button>()->SetInteractable(false);
    EXPECT_EQ(Press(Key::Tab), "low");
    DestroyNow(group->Host().Find("high"));
    EXPECT_EQ(Press(Key::Tab), "right");
}

TEST_F(TabTest, TheOrderCanBeGivenAndReturnCanPress) {
    Make(R"(, "navigationFlow": "Explicit", "selectables": ["right", "low", "high"], "overrideEnterKey": true)");
    Select("right");
    EXPECT_EQ(Press(Key::Tab), "low");
    said.clear();
    // Starting on "low", Enter moves on to "high" and clicks that, not "low". Pressed again on
    // "high", the last in the list, it clicks it once more and doesn't wrap round to "right".
    EXPECT_EQ(Press(Key::KeypadEnter), "high");
    EXPECT_EQ(said, "!high ");
    said.clear();
    EXPECT_EQ(Press(Key::Return), "high");
    EXPECT_EQ(said, "!high ");
}

TEST_F(TabTest, ReturnLeadsFromFieldToField) {
    // Make can't be used here, since it expects a Button on every child and these are input
    // fields.
    group = Show<TabNavigationGroup>(R"({"name": "Form", "components": [{"type": "TabNavigationGroup",
        "navigationFlow": "Explicit", "selectables": ["1", "2", "3"], "overrideEnterKey": true}], "children": [
        {"name": "1", "components": ["Image", "InputField"]}, {"name": "2", "components": ["Image", "InputField"]},
        {"name": "3", "components": ["Image", "InputField"]}]})");
    Select("1");
    EXPECT_EQ(Press(Key::Return), "2");
    EXPECT_EQ(Press(Key::Return), "3");
}

}

}
