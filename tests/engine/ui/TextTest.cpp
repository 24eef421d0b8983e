/*
 * Tests how texts on the screen are measured, built into meshes and drawn. The tests show small
 * JSON scenes, then let the engine step or lay the text out at once, and read the result from the
 * layout, the mesh corners or the pixels. A drawn letter has four corners, so corner counts stand
 * for letters. The tests step before they read a mesh, so that changed texts and limits have
 * reached it.
 */
#include "engine/text/GlyphAtlas.h"
#include "engine/ui/RichTextUi.h"
#include "engine/ui/Text.h"
#include "support/ScreenTest.h"

namespace merivo {

namespace {

struct TextTest : ScreenTest {};

TEST_F(TextTest, TheSizeThatATextPrefersHoldsIt) {
    for (std::string type : {"Text", "RichTextUi"}) {
        auto text = Show(R"({"components": [{"type": ")" + type + R"(", "text": "Pick the <b>freshest</b> fish"}]})")
                        ->GetComponent<TextGraphic>();
        auto& rect = text->Rect();
        rect.SetSize(Axis::Horizontal, text->PreferredSize(Axis::Horizontal));
        EXPECT_EQ(text->GetLayout().LineCount(), 1);
        // The width still fits the old font size, so the larger letters have to wrap.
        text->SetFontSize(28);
        EXPECT_GT(text->GetLayout().LineCount(), 1);
        rect.SetSize(Axis::Vertical, text->PreferredSize(Axis::Vertical));
        EXPECT_FALSE(text->GetLayout().IsOverflowing());
        // One unit less must already overflow, which shows that the preferred height is tight and
        // not merely big enough.
        rect.SetSize(Axis::Vertical, text->PreferredSize(Axis::Vertical) - 1);
        EXPECT_TRUE(text->GetLayout().IsOverflowing());
    }
}

TEST_F(TextTest, ATextInPartKeepsItsPlaceAndItsCounts) {
    auto text =
        Show<RichTextUi>(R"({"components": [{"type": "RichTextUi", "text": "One two\nthree", "wraps": false}]})");
    Step();
    // A copy, since the mesh changes with each limit while the places of the full text are still
    // needed for comparison.
    auto all = text->Mesh().corners;
    // Three, three and five letters are drawn. The space and the line break count among the 13
    // characters but get no corners.
    EXPECT_EQ(all.size(), 4u * 11);
    auto shows = [&](size_t letters) {
        Step();
        auto& part = text->Mesh().corners;
        EXPECT_EQ(part.size(), 4 * letters);
        for (size_t i = 0; i < part.size(); i++) EXPECT_EQ(part[i].position, all[i].position);
        EXPECT_EQ(text->CharacterCount(), 13);
        EXPECT_EQ(text->WordCount(), 3);
        EXPECT_EQ(text->LineCount(), 2);
    };
    text->SetMaxVisibleCharacters(5);
    // Five characters are "One t", of which the space isn't drawn.
    shows(4);
    text->SetMaxVisibleCharacters(99999);
    text->SetMaxVisibleLines(1);
    shows(6);
    // Lifted first, so that the three letters below are due to the limit on words alone.
    text->SetMaxVisibleLines(99999);
    text->SetMaxVisibleWords(1);
    shows(3);
    text->SetMaxVisibleWords(0);
    shows(0);
}

TEST_F(TextTest, ALinkIsFoundUnderAPointOfTheScreen) {
    canvas->SetScaleFactor(2);
    auto text = Show<RichTextUi>(R"({"components": [
        {"type": "RichTextUi", "text": "<b>See</b> <link=\"https://example.com/a\">this page</link> now", "wraps": false}]})");
    Step();
    // Goes from the middle of a character's box through the text's object to a point of the
    // screen. With the canvas scaled by 2, a search that forgot the scale would look in the wrong
    // place.
    auto at = [&](int character) {
        Rect box = text->GetLayout().Boxes({character, 1}).at(0);
        return text->FindLink(text->Host().ToWorld(Vector3(box.Center())).Flat());
    };
    EXPECT_EQ(at(2), -1);
    // Tags take no index: "See" is 0 to 2, the space is 3 and the link runs from 4 to 12, hence
    // the range of start 4 and length 9 below.
    EXPECT_EQ(at(4), 0);
    EXPECT_EQ(at(12), 0);
    EXPECT_EQ(at(14), -1);
    EXPECT_EQ(text->FindLink({0, 0}), -1);

    LinkInfo link = text->Link(0);
    EXPECT_EQ(link.component, text);
    EXPECT_EQ(link.id, "https://example.com/a");
    EXPECT_EQ(link.text, "this page");
    EXPECT_EQ(link.characters, (TextRange{4, 9}));
    EXPECT_THROW(text->Link(1), ArgumentOutOfRangeException);
}

/// Underlines links whenever their text was built.
class LinkStyler : public Component {
    TYPE(LinkStyler, Component)
public:
    void Enabled() override { RichTextUi::TextRebuilt().AddListener(Bind<&LinkStyler::Style>(this)); }
    void Style(const Ref<RichTextUi>& text) {
        calls++;
        std::string styled = text->GetText();
        // The text set here is built and announced in its turn, so without the search for <u> each
        // call would add another tag.
        if (size_t link = styled.find("<link"); link != styled.npos && styled.find("<u>") == styled.npos)
            styled.insert(link, "<u>");
        text->SetText(styled);
        text->LayoutNow();
    }
    int calls = 0;
};

TEST_F(TextTest, WhoHearsThatATextWasBuiltMayChangeIt) {
    auto text = Show<RichTextUi>(R"({"components": [{"type": "RichTextUi", "text": "A <link=b>link</link>"}]})");
    auto styler = text->Host().AddComponent<LinkStyler>();
    Step();
    EXPECT_EQ(text->GetText(), "A <u><link=b>link</link>");
    EXPECT_EQ(text->Mesh().corners.size(), 4u * 6) << "five letters and a line";
    int calls = styler->calls;
    Step();
    EXPECT_EQ(styler->calls, calls) << "once it is right, it rests";

    text->SetText("<link=b>Another</link>");
    // The listener has run by the time this returns, so no Step is needed before the text is read.
    text->LayoutNow();
    EXPECT_EQ(text->GetText(), "<u><link=b>Another</link>");
}

TEST_F(TextTest, TextsDoNotKeepOldGlyphPagesForEver) {
    auto text = Show<Text>(R"({"components": [{"type": "Text", "text": "Still here"}]})");
    Step();
    // A weak pointer, because a shared one would itself keep the page alive.
    std::weak_ptr<GlyphPage> first = text->Mesh().glyphs;
    for (int i = 0; i < 4; i++) GlyphAtlas::Shared().TurnPage(1024);
    Show(R"({"components": [{"type": "Text", "text": "New"}]})");
    Step();
    EXPECT_TRUE(first.expired());
    EXPECT_EQ(text->Mesh().glyphs, GlyphAtlas::Shared().Page());
}

TEST_F(TextTest, LettersAreAsSharpBetweenTwoPixelsAsOnOne) {
    auto text = Show<Text>(R"({"components": [{"type": "Text", "text": "Hill", "color": "white"}]})");
    Look();
    auto pixels = [&](int shift) {
        std::vector<uint8_t> values;
        for (int y = 100; y < 220; y++)
            for (int x = 100; x < 300; x++) values.push_back(At(x + shift, y).r);
        return values;
    };
    auto before = pixels(0);
    // Without a bright pixel both areas could be empty and would still compare equal.
    EXPECT_GT(std::ranges::max(before), 200);
    // Letters land on whole pixels: 2.4 across is drawn as 2 and 0.3 in height as 0, so the area
    // read two pixels further on holds the same values.
    text->Rect().SetAnchoredPosition({2.4f, 0.3f});
    Look();
    EXPECT_EQ(pixels(2), before);
}

}

}
