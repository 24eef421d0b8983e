/*
 * Builds one whole page from a JSON description and checks its look at two densities, the one the
 * fixture starts with and then 2. Stretching, stacking, wrapping, clipping, fading and turning
 * meet in one tree, so a mistake in how they work together can show here even when each works by
 * itself. The page is shown once and kept, so the second picture also depends on the same objects
 * being drawn anew after the density has changed.
 */
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct PageTest : ScreenTest {
    PageTest() : ScreenTest(360, 480) {}
};

/// Order of drawing, blending, clipping, layout and type at once.
TEST_F(PageTest, APageLooksAsItWasDrawn) {
    // The page's anchors run from 0 to 1 without a size delta, so it fills its parent. Portrait is
    // a mask 56 units high whose dark child, just as high, lies 30 lower, which leaves 26 units of
    // it in view. Cod differs from its neighbours by a group alpha of 0.4, which has to reach its
    // shape and its text alike. Carried ignores the layout, so it takes no room in the column, and
    // as the last child it lies over what was drawn before it.
    Show(R"({
        "name": "Page",
        "rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0},
        "components": [{"type": "Image", "color": "#F4F6FA"}, {"type": "ColumnLayout", "padding": [16, 20, 16, 16], "spacing": 12}],
        "children": [
            {"components": [{"type": "Text", "text": "Fresh fish", "fontSize": 28, "style": "Bold", "color": "#14213D"}]},
            {"components": [{"type": "RichTextUi", "fontSize": 15, "lineSpacing": 15, "color": "#4A5568",
                "text": "Ask what the customer wants to <b>cook</b>, then <i>suggest</i> a fish. <color=#1D6FE0><u><link=\"fish\">Which fish is in season?</link></u></color>"}]},
            {"name": "Card", "components": [{"type": "CornerImage", "corners": "Uniform", "radius": 12},
                                            {"type": "RowLayout", "padding": 12, "spacing": 12}],
             "children": [
                {"name": "Portrait", "rect": {"sizeDelta": 56}, "components": [{"type": "CornerImage", "color": "#FCA311"}, "Mask"], "children": [
                    {"rect": {"sizeDelta": 56, "position": [0, -30, 0]}, "components": [{"type": "Image", "color": "#14213D"}]}]},
                {"components": [{"type": "ColumnLayout", "spacing": 2}, {"type": "LayoutElement", "flexibleWidth": 1}], "children": [
                    {"components": [{"type": "Text", "text": "Ingrid", "fontSize": 17, "style": "Bold", "color": "#14213D"}]},
                    {"components": [{"type": "Text", "text": "Wants something for four people", "color": "#4A5568"}]}]},
                {"rect": {"sizeDelta": 36}, "components": [{"type": "Image", "color": "#2A9D8F", "filled": true, "fillAmount": 0.7}]}]},
            {"components": [{"type": "FlowLayout", "spacing": 8}], "children": [
                {"name": "Salmon", "components": [{"type": "CornerImage", "color": "#1D6FE0"}, {"type": "RowLayout", "padding": [12, 6, 12, 6]}],
                 "children": [{"components": [{"type": "Text", "text": "Salmon", "color": "white"}]}]},
                {"name": "Mackerel", "components": [{"type": "CornerImage", "color": "#1D6FE0"}, {"type": "RowLayout", "padding": [12, 6, 12, 6]}],
                 "children": [{"components": [{"type": "Text", "text": "Mackerel, smoked", "color": "white"}]}]},
                {"name": "Cod", "components": [{"type": "CornerImage", "color": "#1D6FE0"}, {"type": "RowLayout", "padding": [12, 6, 12, 6]}, {"type": "CanvasGroup", "alpha": 0.4}],
                 "children": [{"components": [{"type": "Text", "text": "Cod", "color": "white"}]}]},
                {"name": "Herring", "components": [{"type": "CornerImage", "color": "#1D6FE0"}, {"type": "RowLayout", "padding": [12, 6, 12, 6]}],
                 "children": [{"components": [{"type": "Text", "text": "Herring", "color": "white"}]}]}]},
            {"name": "Carried", "rotation": [0, 0, 8], "components": [{"type": "LayoutElement", "ignoresLayout": true}, {"type": "CornerImage", "color": "#E63946", "corners": "Uniform", "radius": 8}],
             "rect": {"position": [90, -10, 0], "sizeDelta": [110, 36]},
             "children": [{"rect": {"anchorMin": 0, "anchorMax": 1, "sizeDelta": 0}, "components": [{"type": "Text", "text": "On its way", "anchor": "MiddleCenter", "color": "white"}]}]}
        ]})");
    ExpectPicture("page");
    // Changes the page that already stands instead of showing it again. The second picture has a
    // name of its own because the same layout now covers more pixels.
    SetDensity(2);
    ExpectPicture("page-dense");
}

}

}
