/*
 * Checks where layout components put their children, when sizes are asked for, and what happens if
 * arranging or drawing fails. LayoutTest shows small trees from JSON, runs a frame so that the
 * layout gets done, and turns the resulting rectangles into a string that can be compared at a
 * glance. Probe stands in for content and logs the calls it gets, while Merger rebuilds lines over
 * several frames from a routine. A change to a size or a component generally needs a Step before
 * Places shows it, but mirroring applies at once.
 */
#include "engine/time/Routine.h"
#include "engine/ui/FitAspectRatio.h"
#include "engine/ui/FitToContent.h"
#include "engine/ui/FlowLayout.h"
#include "engine/ui/GridLayout.h"
#include "engine/ui/LayoutComponent.h"
#include "engine/ui/LayoutElement.h"
#include "engine/ui/LineLayout.h"
#include "engine/ui/Text.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

/// Records what the engine asks and tells, and when.
class Probe final : public Component, public ILayoutElement {
    // Implements is declared so that layout groups find the probe as an element whose size counts.
    TYPE(Probe, Component)
    static void Describe(TypeBuilder<Probe>& type) { type.Needs<UiRect>().Implements<ILayoutElement>(); }

public:
    void CalculateSize(Axis axis) override { asked += axis == Axis::Horizontal ? "h" : "v"; }
    float PreferredSize(Axis) const override { return size; }
    // Keeps the width that is set when the component starts, which proves that the layout has been
    // done by then.
    void Started() override { widthAtStart = Host().Rect()->Size().x; }
    void RectChanged() override { resized++; }

    std::string asked;
    float size = 30, widthAtStart = 0;
    int resized = 0;
};

struct LayoutTest : ScreenTest {
    LayoutTest() { Types::Add<Probe>(); }

    /// Left, top, width and height of each child, from the upper left corner of the parent.
    static std::string Places(const Ref<SceneObject>& parent) {
        std::string text;
        auto whole = parent->Rect()->Rect();
        for (auto& child : parent->Children()) {
            auto corners = child->Rect()->LocalCorners();
            // Corner 1 is the upper left one. Since y grows upwards, the distance from the top is
            // the parent's upper edge minus the corner's y.
            Vector3 corner = child->LocalPosition() + corners[1];
            Vector2 size = child->Rect()->Size();
            // Rounded to whole numbers, with halves going away from zero, so a top of 87.5 reads
            // 88. Inactive children are listed as well.
            for (float number : {corner.x - whole.x, whole.Max().y - corner.y, size.x, size.y})
                text += std::to_string(std::lround(number)) + " ";
            text.back() = '|';
        }
        return text;
    }
    // The strings are pasted into the JSON as they are: a bare component name must bring its own
    // quotes, and an empty group gives a parent without components.
    Ref<SceneObject> ShowSized(std::string size, std::string group, std::string children) {
        auto parent = Show(R"({"rect": {"sizeDelta": )" + size + R"(}, "components": [)" + group +
                           R"(], "children": [)" + children + "]}");
        Step();
        return parent;
    }
};

std::string Box(std::string fields) { return R"({"components": [{"type": "LayoutElement", )" + fields + "}]}"; }

class Faulty final : public LayoutComponent {
    TYPE(Faulty, LayoutComponent)
    void ArrangeChildren(Axis) override { throw FormatException("no place"); }
};

class Invisible final : public Graphic {
    TYPE(Invisible, Graphic)
    Ref<Texture> GetTexture() const override { throw FormatException("no picture"); }
};

TEST_F(LayoutTest, WhoFailsToArrangeOrToShowItselfEndsNoFrame) {
    Object("Faulty", Ref<SceneObject>(&canvas->Host()))->AddComponent<Faulty>();
    Object("Invisible", Ref<SceneObject>(&canvas->Host()))->AddComponent<Invisible>();
    ShowImage("Box");
    Look();
    EXPECT_EQ(At(200, 150), Color32(Color::White())) << "the others are seen";
    // Both exceptions are caught and logged, that of the arranging before that of the drawing, and
    // the white box still reaches the screen.
    LogsOnly({"FormatException: no place", "FormatException: no picture"});
}

// Free width goes to flexible children by weight: in 300 units, 40 for the fixed child and 20 for
// the gaps leave 240, split as 80 and 160 for weights 1 and 2. When space is short, a child
// shrinks from its preferred width towards its minimum: next to 40 fixed units in 100, the soft
// one gets 60 of its 110. In 40 units it stops at 10 and the row overflows.
TEST_F(LayoutTest, GroupsGiveEachChildItsPlace) {
    const std::string small = Box(R"("preferredWidth": 40, "preferredHeight": 20)"),
                      large = Box(R"("preferredWidth": 80, "preferredHeight": 30)"),
                      own = R"({"rect": {"sizeDelta": [50, 60]}})",
                      soft = Box(R"("minWidth": 10, "preferredWidth": 110, "preferredHeight": 20)"),
                      rest = Box(R"("flexibleWidth": 1, "flexibleHeight": 1)"),
                      twice = Box(R"("flexibleWidth": 2, "preferredHeight": 20)"),
                      ignored = Box(R"("ignoresLayout": true)"), inactive = R"({"active": false, "rect": {}})";
    // Children that ignore the layout or are inactive take neither room nor spacing: in the
    // column, the child after them starts at 20 + 5 = 25, and they keep their own centred 100 by
    // 100. Padding counts from the left first, so the padded row starts at 5 and goes on at 5 + 40
    // + 7 = 52.
    struct Case {
        std::string size, group, children, places;
    };
    // A grid that is too narrow shrinks its cells in proportion: 34 less a gap of 4 leaves 15 for
    // each of two columns, half of 30, so the height halves to 10 too. Without a column count, as
    // many cells as fit go in a row, three of 30 in 100. The flow starts a new line when the next
    // child does not fit: 40 + 5 + 50 leaves no room for 80, so it goes to 60 + 3 = 63.
    for (auto& [size, group, children, places] : std::vector<Case>{
             {"[300, 100]", R"({"type": "RowLayout", "padding": [5, 10, 0, 0], "spacing": 7})",
              small + "," + own + "," + large, "5 45 40 20|52 25 50 60|109 40 80 30|"},
             {"[300, 100]", R"({"type": "RowLayout", "alignment": "LowerRight"})", small + "," + large,
              "180 80 40 20|220 70 80 30|"},
             {"[300, 100]", R"({"type": "RowLayout", "spacing": 10})", rest + "," + small + "," + twice,
              "0 0 80 100|90 40 40 20|140 40 160 20|"},
             {"[100, 100]", R"({"type": "RowLayout"})", soft + "," + small, "0 40 60 20|60 40 40 20|"},
             {"[40, 100]", R"({"type": "RowLayout"})", soft + "," + small, "0 40 10 20|10 40 40 20|"},
             {"[100, 200]", R"({"type": "ColumnLayout", "spacing": 5})",
              small + "," + ignored + "," + inactive + "," + own + "," + rest,
              "0 0 100 20|0 50 100 100|0 50 100 100|0 25 100 60|0 90 100 110|"},
             {"[100, 200]", R"({"type": "ColumnLayout", "stretches": false, "alignment": "UpperCenter"})",
              small + "," + own, "30 0 40 20|25 20 50 60|"},
             {"[100, 100]", R"({"type": "GridLayout", "columns": 2, "cellSize": [30, 20], "spacing": [4, 6]})",
              small + "," + own + "," + large, "0 0 30 20|34 0 30 20|0 26 30 20|"},
             {"[34, 100]", R"({"type": "GridLayout", "columns": 2, "cellSize": [30, 20], "spacing": [4, 6]})",
              small + "," + own + "," + large, "0 0 15 10|19 0 15 10|0 16 15 10|"},
             {"[100, 100]", R"({"type": "GridLayout", "cellSize": [30, 20], "alignment": "MiddleCenter"})",
              small + "," + own + "," + large + "," + rest, "5 30 30 20|35 30 30 20|65 30 30 20|5 50 30 20|"},
             {"[100, 100]", R"({"type": "FlowLayout", "spacing": [5, 3]})",
              small + "," + own + "," + large + "," + small, "0 0 40 20|45 0 50 60|0 63 80 30|0 96 40 20|"},
         }) {
        EXPECT_EQ(Places(ShowSized(size, group, children)), places) << group;
    }
}

TEST_F(LayoutTest, SizesFollowFromTheContentUpToTheTopmostFitter) {
    auto bubble =
        Show(R"({"components": [{"type": "ColumnLayout", "padding": [10, 10, 10, 10]}, "FitToContent"], "children": [
        {"name": "Line", "components": [{"type": "RowLayout", "spacing": 4}], "children": [
            {"components": [{"type": "Text", "text": "Well"}]},
            {"components": [{"type": "Text", "text": "done"}]}]},
        {"name": "Picture", "components": [{"type": "LayoutElement", "preferredWidth": 20}, {"type": "FitAspectRatio", "ratio": 2}]}
    ]})");
    Step();
    auto texts = bubble->FindAllBelow<Text>();
    // The column makes the picture as wide as the line of text, and the ratio of 2 gives it half
    // of that as height. Heights therefore depend on widths that are already settled, and the
    // padding adds 20 in either direction.
    float width = texts[0]->PreferredSize(Axis::Horizontal) + 4 + texts[1]->PreferredSize(Axis::Horizontal);
    float height = texts[0]->PreferredSize(Axis::Vertical);
    EXPECT_NEAR(bubble->Rect()->Size().x, width + 20, 0.01);
    EXPECT_NEAR(bubble->Rect()->Size().y, height + width / 2 + 20, 0.01);

    texts[0]->SetText("Exceptionally well");
    float before = bubble->Rect()->Size().x;
    // Lays out at once instead of in the next frame. The size read just before is still the one
    // for the shorter text.
    Layout::RebuildNow(*bubble->Rect());
    EXPECT_GT(bubble->Rect()->Size().x, before + 50);
    EXPECT_EQ(Layout::PreferredSize(*bubble->Rect(), Axis::Horizontal), bubble->Rect()->Size().x);
}

TEST_F(LayoutTest, ATextInAColumnGetsTheHeightThatItNeedsAtItsWidth) {
    auto column = ShowSized("[100, 300]", R"("ColumnLayout")",
                            R"({"components": [{"type": "Text", "text": "A sentence that needs a few lines"}]},
                               {"components": [{"type": "Text", "text": "Below"}]})");
    auto texts = column->FindAllBelow<Text>();
    // At a width of 100 the sentence wraps, and the column must give it the height of the wrapped
    // lines. At 400 it fits on one line and is as high as its neighbour.
    EXPECT_GT(texts[0]->GetLayout().LineCount(), 1);
    EXPECT_FALSE(texts[0]->GetLayout().IsOverflowing());
    column->Rect()->SetSizeDelta({400, 300});
    Step();
    EXPECT_EQ(texts[0]->GetLayout().LineCount(), 1);
    EXPECT_EQ(texts[0]->Rect().Size().y, texts[1]->Rect().Size().y);
}

TEST_F(LayoutTest, OnlyWhatIsStaleIsAskedHorizontallyFirst) {
    auto column = ShowSized("[200, 200]", R"("ColumnLayout")", R"({"name": "A", "components": ["Probe"]},
        {"name": "B", "components": ["Probe"]})");
    auto probes = column->FindAllBelow<Probe>();
    EXPECT_EQ(probes[0]->asked, "hv");
    EXPECT_EQ(probes[0]->widthAtStart, 200);
    EXPECT_EQ(probes[0]->resized, 1);
    Step();
    // Another frame without a change asks nothing, so the log stays as it was.
    EXPECT_EQ(probes[0]->asked, "hv");

    probes[0]->size = 50;
    Layout::MarkForRebuild(*probes[0]->Host().Rect());
    EXPECT_EQ(Places(column), "0 0 200 30|0 30 200 30|") << "sizes read in between are the old ones";
    Step();
    EXPECT_EQ(Places(column), "0 0 200 50|0 50 200 30|");
    EXPECT_EQ(probes[0]->asked, "hvhv");
    // The second probe has been moved down by the growth of the first, but its own size is not
    // asked for again.
    EXPECT_EQ(probes[1]->asked, "hv");
}

TEST_F(LayoutTest, AGroupThatIsOffLeavesItsChildrenWhereTheyWerePut) {
    auto column =
        ShowSized("[200, 200]", R"("ColumnLayout")", R"({"rect": {"sizeDelta": [50, 60]}}, {"components": ["Probe"]})");
    auto group = column->GetComponent<ColumnLayout>();
    auto& first = *column->Children()[0]->Rect();
    group->SetEnabled(false);
    first.SetSizeDelta({30, 90});
    first.SetAnchoredPosition({100, -100});
    Step();
    // The group has left the anchor at the upper left corner, so a centre at (100, -100) puts a
    // box of 30 by 90 at 100 - 15 = 85 and 100 - 45 = 55. The second child stays where the group
    // last put it.
    EXPECT_EQ(Places(column), "85 55 30 90|0 60 200 30|");
    group->SetEnabled(true);
    Step();
    EXPECT_EQ(Places(column), "0 0 200 90|0 90 200 30|");

    auto element = first.Host().AddComponent<LayoutElement>();
    element->SetIgnoresLayout(true);
    Step();
    EXPECT_EQ(Places(column), "0 0 200 90|0 0 200 30|");
    // An element that is switched off no longer has a say, so the child takes part in the column
    // again.
    element->SetEnabled(false);
    Step();
    EXPECT_EQ(Places(column), "0 0 200 90|0 90 200 30|");
}

TEST_F(LayoutTest, ProportionsHoldInEveryMode) {
    // The box starts at 100 by 100 in a parent of 200 and keeps its centre. Following the width,
    // the height becomes 25. Following the height, the width becomes 400 and sticks out by 100 on
    // either side. Inside the parent, the widest box with a ratio of 4 is 200 by 50.
    for (auto& [mode, places] :
         std::vector<std::pair<std::string, std::string>>{{"HeightFollowsWidth", "50 88 100 25|"},
                                                          {"WidthFollowsHeight", "-100 50 400 100|"},
                                                          {"InsideParent", "0 75 200 50|"}}) {
        auto parent = ShowSized("[200, 200]", "",
                                R"({"components": [{"type": "FitAspectRatio", "ratio": 4, "mode": ")" + mode +
                                    R"("}], "children": [{"rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0},
                                                      "components": ["RowLayout"], "children": [
                                                          {"components": [{"type": "LayoutElement", "flexibleWidth": 1}]}]}]})");
        EXPECT_EQ(Places(parent), places) << mode;
        auto row = parent->Children()[0]->Children()[0];
        EXPECT_EQ(row->Children()[0]->Rect()->Size().x, row->Rect()->Size().x)
            << "what is below follows in the same frame";
    }
}

/// A bubble's text as the app sets it: first each word on a line of its own, then the first lines merged one by one, by
/// the widths that the layout has measured.
class Merger : public Component {
    TYPE(Merger, Component)
public:
    Routine Merge() {
        for (std::string word : {"all", "good", "things"})
            AddWord(*SceneObject::Create("Line", &Host())->AddComponent<RowLayout>(), word);
        // The lines have no width before the layout has run, so the first measurement waits for
        // the end of the frame.
        co_await Wait::EndOfFrame();
        while (Host().Children().size() > 1) {
            Ref<SceneObject> first = Host().Children()[0], second = Host().Children()[1];
            widths.push_back(first->Rect()->Size().x);
            auto words = first->FindAllBelow<Text>(), more = second->FindAllBelow<Text>();
            words.insert(words.end(), more.begin(), more.end());
            std::vector<std::string> texts;
            // The texts are copied out before their objects are destroyed, because the words are
            // then created anew, those of the first line included.
            for (auto& word : words) {
                texts.push_back(word->GetText());
                Destroy(Ref<SceneObject>(&word->Host()));
            }
            // Its words were destroyed one by one above, and the emptied line goes too, so that
            // the count of children falls and the loop ends.
            Destroy(second);
            for (auto& text : texts) AddWord(*first->GetComponent<RowLayout>(), text);
            // Lets the layout measure the merged line before its width is read. Old and new words
            // share the line in this frame, and the old ones must not add to that width.
            co_await Wait::NextFrame();
        }
        widths.push_back(Host().Children()[0]->Rect()->Size().x);
    }
    void AddWord(RowLayout& line, const std::string& word) {
        SceneObject::Create(word, &line.Host())->AddComponent<Text>()->SetText(word);
    }
    std::vector<float> widths;
};

TEST_F(LayoutTest, LinesThatAreMergedFrameByFrameAreMeasuredWithEachWordOnce) {
    auto merger =
        Show(R"({"rect": {"sizeDelta": [300, 100]}, "components": [{"type": "ColumnLayout", "stretches": false}]})")
            ->AddComponent<Merger>();
    merger->StartRoutine(merger->Merge());
    auto width = [&](const char* word) {
        Text* text = merger->Host().AddComponent<Text>().Get();
        text->SetText(word);
        float width = text->PreferredSize(Axis::Horizontal);
        // The text is removed at once rather than later, so it neither takes part in the layout
        // nor lingers beside the next one that is measured.
        DestroyNow(Ref<Text>(text));
        return width;
    };
    float all = width("all"), good = width("good"), things = width("things");
    // Three words give three widths, one per frame: "all", then with "good", then with "things".
    // Five frames leave some to spare.
    for (int frame = 0; frame < 5; frame++) Step();
    ASSERT_EQ(merger->widths.size(), 3u);
    EXPECT_NEAR(merger->widths[0], all, 0.01);
    EXPECT_NEAR(merger->widths[1], all + good, 0.01);
    EXPECT_NEAR(merger->widths[2], all + good + things, 0.01);
}

TEST_F(LayoutTest, AMirrorPutsAllOnTheOtherSideAndOneWithinItBack) {
    auto row = ShowSized("[200, 40]", R"({"type": "RowLayout", "padding": [10, 0, 0, 0], "spacing": 5})",
                         R"({"rect": {"sizeDelta": [50, 40]}, "children": [
                             {"rect": {"anchorMin": 1, "anchorMax": 1, "pivot": 1, "position": [-4, 0, 0], "sizeDelta": 10}}]},
                            {"rect": {"sizeDelta": [30, 40]}})");
    auto& first = row->Children().front();
    EXPECT_EQ(Places(row), "10 0 50 40|65 0 30 40|");
    EXPECT_EQ(Places(first), "36 0 10 10|");
    row->Rect()->SetMirrorsContent(true);
    // Mirrored within 200 units, the first child starts at 200 - 10 - 50 = 140 and the second at
    // 200 - 65 - 30 = 105. The badge inside goes from 36 to 50 - 36 - 10 = 4. No frame is needed
    // for this.
    EXPECT_EQ(Places(row), "140 0 50 40|105 0 30 40|");
    EXPECT_EQ(Places(first), "4 0 10 10|");
    // A second mirror inside the first cancels it for what is below, so the badge is back at 36
    // while the row stays mirrored.
    first->Rect()->SetMirrorsContent(true); // a number that is read from the left everywhere
    EXPECT_EQ(Places(first), "36 0 10 10|");

    auto& badge = *first->Children().front();
    const Vector3 place = badge.LocalPosition();
    // A position set by code is taken as it is on the screen and read back unchanged, even under a
    // mirror.
    badge.SetLocalPosition(place + Vector3{3, 0, 0});
    EXPECT_EQ(badge.LocalPosition(), (place + Vector3{3, 0, 0})) << "what code says of the screen is true there";
}

}

}
