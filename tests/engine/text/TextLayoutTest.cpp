/*
 * Lays out texts and checks where lines break, how large a text wants to be, where characters,
 * carets and links stand and which glyphs are drawn. Layout sets text, style and box before a test
 * asks anything, and Mesh turns the result into quads on an atlas page. MarkedText is also read on
 * its own, because its places lead from a shown character back to the source. The line break cases
 * take their box widths from sample texts instead of numbers. Fonts and atlas pages outlive a
 * single test, so the tests that depend on them first bring about a known state.
 */
#include <gtest/gtest.h>

#include <fstream>
#include <random>

#include "engine/text/Characters.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/MarkedText.h"
#include "engine/text/TextLayout.h"
#include "engine/text/WordShaper.h"

namespace merivo {

static TextLayout Layout(std::string_view text, TextStyle style = {}, Rect box = {0, 0, 200, 400}) {
    TextLayout layout;
    layout.SetText(text);
    layout.SetStyle(style);
    layout.SetBox(box);
    return layout;
}

static TextMesh Mesh(const TextLayout& layout, const TextLimits& visible = {}) {
    TextMesh mesh;
    layout.BuildMesh(mesh, Color::White(), 2, visible);
    return mesh;
}

// Glyph 0 is what a font draws for a character it lacks, so no shaped glyph may have that number.
// The direction of a whole entry is taken from its first character, so an entry must not mix
// directions.
TEST(TextLayoutTest, EveryLanguageOfTheAppIsShownWithoutBoxes) {
    for (std::u32string_view word :
         {U"ÅåŠťŻółćẾữĦ", U"Ελληνικά", U"Ђорђе", U"مرحباً", U"שָׁלוֹם", U"简体中文", U"お客様、ﾃｽﾄ", U"고객의",
          U"🎉👍🏽👨‍👩‍👧🇳🇴❤️1️⃣", U"→✓°€№"})
        for (bool bold : {false, true})
            for (const ShapedGlyph& glyph :
                 ShapeWord(word, {&FontFamily::Default(), bold, false, IsRightToLeft(word[0]), HanForms::Japanese}))
                EXPECT_NE(glyph.glyph, 0u) << "U+" << std::hex << static_cast<uint32_t>(word[glyph.character]);
}

TEST(TextLayoutDeathTest, LatinTextOpensNoFontOfOtherScripts) {
    GTEST_FLAG_SET(death_test_style, "threadsafe"); // a process of its own, in which no other test has opened any
    auto openedFonts = [] {
        Mesh(Layout("Grüße, <b>\u2068Łukasz\u2069</b>! <i>50 %</i> – «ça va»…"));
        // On Linux this lists the files mapped into the process, so a font counts once it is
        // mapped. One file can fill several lines, one for each mapping, which is why the names go
        // into a set.
        std::ifstream maps("/proc/self/maps");
        std::set<std::string> fonts;
        for (std::string line; std::getline(maps, line);)
            if (line.ends_with(".otf") || line.ends_with(".ttf") || line.ends_with(".ttc"))
                fonts.insert(line.substr(line.rfind('/')));
        return fonts.size();
    };
    // The statement runs in the child process, so the count can only come back as its exit code.
    // Three fonts are expected for a text with plain, bold and italic parts.
    EXPECT_EXIT(std::exit(static_cast<int>(openedFonts())), testing::ExitedWithCode(3), "");
}

/// Lines with "|" between them.
static std::string Lines(const TextLayout& layout, std::string_view text) {
    // Reads the source again with the layout's own style, so that character indices mean the same
    // in both. The text must be the one that the layout was given.
    MarkedText marked;
    marked.Read(text, layout.Style());
    std::string lines;
    for (int i = 0; i < layout.LineCount(); i++) {
        TextRange line = layout.Line(i);
        // Line ranges count characters, while places holds their byte offsets in the source. The
        // last line ends one past the last character, so places needs an entry for that index too.
        size_t first = marked.places[line.first];
        lines += (i > 0 ? "|" : "") + std::string(text.substr(first, marked.places[line.first + line.count] - first));
    }
    return lines;
}

// In "one two |three" two more letters would fit, yet the word moves as a whole; with the width of
// "one two" the space before the break hangs over without needing room. In "あいう|え、|「お」" four
// characters fit, but the comma may not begin a line and takes え down with it. A line feed at the
// end opens one more, empty line.
TEST(TextLayoutTest, LinesEndWhereReadersExpectIt) {
    struct {
        std::string_view lines, asWideAs;
    } cases[] = {
        {"one two |three", "one two th"},
        {"one two |three", "one two"},
        {"one   |two", "one"},
        {"well-|known", "well-kn"},
        {"from |-5 to", "from -"},
        {"and/|or", "and/o"},
        {"10 |km/h", "10 km/"},
        {"fish at |2 °C", "fish at 2"},
        {"Ça |va !", "Ça va"},
        {"(a) |(b)", "(a) (b"},
        {"extraor|dinary", "extraor"},
        {"dis\u00AD|agree", "disagr"},
        {"one\n|two\n|", "one two"},
        {"お客様は神|です。", "お客様は神"},
        {"あいう|え、|「お」", "あいうえ"},
        {"「あい」|「う」", "「あい」「"},
        {"お客様は|OK です", "お客様はO"},
        {"고객의 |말을", "고객의 말"},
        {"👍👍|👍🏽", "👍👍a"},
    };
    for (auto& [lines, asWideAs] : cases) {
        std::string text(lines);
        // The bars only mark the expected breaks and must be gone before the layout sees the text,
        // so a case can't contain a bar of its own.
        std::erase(text, '|');
        EXPECT_EQ(Lines(Layout(text, {}, {0, 0, Layout(asWideAs).PreferredWidth(), 100}), text), lines);
    }
}

TEST(TextLayoutTest, AWordThatIsTooLongGetsSmallerAndThenAHyphen) {
    std::string text = "Mindesthaltbarkeitsdatumskontrolle";
    // Lays out the same word in a box that is just as wide as another text would like to be.
    auto in = [&](std::string_view asWideAs) {
        return Layout(text, {}, {0, 0, Layout(asWideAs).PreferredWidth(), 100});
    };
    TextLayout slightly = in("Mindesthaltbarkeitsdatumskontro"), much = in("Mindesthaltbark"), back = in(text);
    EXPECT_EQ(Lines(slightly, text), text);
    EXPECT_FALSE(slightly.IsOverflowing());
    // Although the width is 20 less than the word asks for, it still stays on one line, at 85
    // percent of its size. The height to compare with comes from a layout whose box is wide enough
    // for the full size.
    EXPECT_NEAR(slightly.PreferredHeight(slightly.PreferredWidth() - 20), 0.85f * back.PreferredHeight(1000), 0.01f);
    // The first line holds 19 letters and a hyphen in the width of its first 15 letters, so the
    // word is made smaller and divided as well.
    EXPECT_EQ(Lines(much, text), "Mindesthaltbarkeits|datumskontrolle");
    // The added hyphen has a quad but no character in the source, hence one quad more than
    // letters.
    EXPECT_EQ(Mesh(much).quads.size(), text.size() + 1);
    // A wider box must undo both measures: the hyphen disappears and the height is that of the
    // full size again.
    much.SetBox({0, 0, 500, 100});
    EXPECT_EQ(Mesh(much).quads.size(), text.size());
    EXPECT_EQ(much.PreferredHeight(500), back.PreferredHeight(500));

    // In an address a reader would take an added hyphen for a part of it, so the number of quads
    // has to stay that of its characters even in this narrow box.
    std::string address = "kari.nordmann@example.com";
    EXPECT_EQ(Mesh(Layout(address, {}, {0, 0, 60, 100})).quads.size(), address.size()) << "nothing is added to it";
}

TEST(TextLayoutTest, ATextFitsIntoTheSizeThatItAskedFor) {
    // The fixed seed gives the same 300 styles and texts in each run, with sizes from 5 to just
    // under 82 and spacings from -3 to 3.
    std::mt19937 random(5);
    for (int i = 0; i < 300; i++) {
        TextStyle style;
        style.size = 5 + static_cast<float>(random() % 1000) / 13;
        style.characterSpacing = static_cast<float>(random() % 7) - 3;
        style.margins = {static_cast<float>(random() % 9) / 7, 0.3f, static_cast<float>(random() % 9) / 11, 0.1f};
        style.overflow = TextOverflow::Ellipsis;
        std::string text = "Well";
        for (size_t words = random() % 12; words > 0; words--) text += " done " + std::to_string(random());
        TextLayout layout = Layout(text, style);
        float width = layout.PreferredWidth();
        // The box gets exactly the size asked for, so that size has to include the margins.
        // Rounding must not make the box a trace too narrow either, or the text would wrap or
        // overflow.
        layout.SetBox({0, 0, width, layout.PreferredHeight(width)});
        EXPECT_EQ(layout.LineCount(), 1) << text << " at " << style.size;
        EXPECT_FALSE(layout.IsOverflowing());
    }
}

TEST(TextLayoutTest, WhatIsTruncatedStaysInItsBox) {
    std::string text =
        "A long answer that nobody can read to its end, and <size=30>large</size> words in it. שלום עולם";
    // With the Hebrew word in front the text runs from right to left, so that it is cut at the
    // other end.
    for (std::string_view start : {"", "שלום "})
        for (auto overflow : {TextOverflow::Truncate, TextOverflow::Ellipsis})
            for (bool wraps : {true, false}) {
                TextStyle style;
                style.overflow = overflow;
                style.wraps = wraps;
                Rect box{10, 20, 150, 40};
                TextLayout layout = Layout(std::string(start) + text, style, box);
                EXPECT_TRUE(layout.IsOverflowing());
                TextMesh mesh = Mesh(layout);
                // Without this an empty mesh would pass, because the loop below would have nothing
                // to check.
                EXPECT_GT(mesh.quads.size(), 10u);
                for (const GlyphQuad& quad : mesh.quads) {
                    // Glyphs may reach a little over their place in the line, so two units beyond
                    // the box are tolerated.
                    EXPECT_GT(quad.place.x, box.x - 2);
                    EXPECT_LT(quad.place.Max().x, box.Max().x + 2);
                    EXPECT_GT(quad.place.y, box.y - 2);
                }
            }
}

TEST(TextLayoutTest, WordsOfBothDirectionsStandInReadingOrder) {
    // In memory: two Hebrew words, a Latin one, a number and a last Hebrew word.
    TextLayout layout = Layout("אב גד ok 12 הו", {}, {0, 0, 300, 20});
    auto x = [&](int word) { return layout.Boxes(layout.Word(word)).at(0).x; };
    EXPECT_NEAR(layout.Boxes(layout.Word(0)).at(0).Max().x, 300, 0.1);
    EXPECT_GT(x(0), x(1));
    EXPECT_GT(x(1), x(2));
    EXPECT_GT(x(3), x(4));
    // Indices follow memory and count spaces: 0 and 1 are the first Hebrew word, 6 and 7 are "ok",
    // 9 and 10 are "12". In the Hebrew word x falls from one character to the next, in the Latin
    // word and the number it rises.
    auto character = [&](int index) { return layout.Boxes({index, 1}).at(0).x; };
    EXPECT_GT(character(0), character(1));
    EXPECT_LT(character(6), character(7));
    EXPECT_LT(character(9), character(10));
}

TEST(TextLayoutTest, AnIsolatedPhoneNumberKeepsItsOrderInArabic) {
    // U+2068 opens a stretch that takes its direction from its own content, and one without
    // letters runs from left to right. Without it the groups of digits would follow the direction
    // of the Arabic sentence and change places. The last two checks make sure that the sentence
    // around the number still runs from the right.
    TextLayout layout = Layout("اتصل \u2068+47 22 12\u2069 اليوم", {}, {0, 0, 300, 20});
    auto x = [&](int character) { return layout.Boxes({character, 1}).at(0).x; };
    for (int character = 6; character < 13; character++) EXPECT_LT(x(character), x(character + 1)) << character;
    EXPECT_GT(x(3), x(13));
    EXPECT_GT(x(6), x(16));
}

TEST(TextLayoutTest, ACaretIsFoundWhereItStands) {
    for (std::string_view text : {"Hello wide world", "e\u0301te\u0301 office 👨‍👩‍👧!", "אב גד ok 12 הו",
                                  "one\n\ntwo\n", "お客様は神です", ""}) {
        TextStyle style;
        // Tags are off so that each byte of the source belongs to the shown text and a caret can
        // walk from 0 to its size.
        style.tags = false;
        TextLayout layout = Layout(text, style, {5, 5, 60, 200});
        // Both walks must stop at the same byte offsets. They end only if every step moves on, so
        // a caret that stays where it is would loop here forever. The empty text has the single
        // stop 0 and still needs a caret box.
        std::vector<size_t> forward{0}, backward{text.size()};
        while (forward.back() < text.size()) forward.push_back(layout.NextCaret(forward.back()));
        while (backward.back() > 0) backward.push_back(layout.PreviousCaret(backward.back()));
        std::ranges::reverse(backward);
        EXPECT_EQ(forward, backward) << text;
        for (size_t position : forward) {
            // Goes from a position to its box, from the middle of that box back to a position, and
            // compares the boxes of the two. The exact comparison of y makes sure that the caret
            // found is on the same line.
            Rect caret = layout.CaretBox(position);
            // Where two directions meet, two positions share a place.
            Rect found = layout.CaretBox(layout.CaretAt(caret.Center()));
            EXPECT_NEAR(found.x, caret.x, 0.1) << text << " at " << position;
            EXPECT_EQ(found.y, caret.y) << text << " at " << position;
        }
    }
}

/// Each stretch with its look before it: "B20#FF0000:text".
static std::string Looks(const MarkedText& marked, std::string_view source) {
    std::string looks;
    for (size_t i = 0; i < marked.spans.size(); i++) {
        const MarkedText::Span& span = marked.spans[i];
        // A span holds only its start; it ends where the next one begins, and the last one ends
        // with the text.
        int end = i + 1 < marked.spans.size() ? marked.spans[i + 1].first : static_cast<int>(marked.characters.size());
        // Tags without text between them leave spans of no length, which would only clutter the
        // expected strings.
        if (end == span.first) continue;
        if (!looks.empty()) looks += '|';
        looks += std::string(span.bold ? "B" : "") + (span.italic ? "I" : "") + (span.underlined ? "U" : "");
        // 14 is the size of the plain style in these cases, so it is left out: "20:a" has a size
        // of its own, ":a" does not.
        if (span.size != 14) looks += std::to_string(static_cast<int>(span.size));
        // Red and green are written in decimal, without blue: #FF8000 becomes "#255,128".
        if (span.color) looks += "#" + std::to_string(span.color->r) + "," + std::to_string(span.color->g);
        looks += ":";
        // Takes one byte for each character, so the sources of the cases have to be ASCII.
        for (int character = span.first; character < end; character++)
            looks += source.substr(marked.places[character], 1);
    }
    return looks;
}

// Closing tags need not be nested: in "a<b>b<i>c</b>d</i>e" the d stays italic after bold has
// ended. Relative sizes start from the size around them, so within 20 the value 50% gives 10 and
// +4 gives 24. Values out of reach such as 1e99 or nan leave the size alone, and -99 ends at 0. A
// closing tag without its opening one vanishes, while unknown or unfinished tags are shown as
// text.
TEST(MarkedTextTest, TagsAreReadAndEverythingElseIsShown) {
    struct {
        std::string_view source, looks;
    } cases[] = {
        {"a<b>b<i>c</b>d</i>e", ":a|B:b|BI:c|I:d|:e"},
        {"<color=#FF8000>a<color=red>b</color>c</color>d", "#255,128:a|#255,0:b|#255,128:c|:d"},
        {"<COLOR=\"lime\"><U>a</U></COLOR>b", "U#0,255:a|:b"},
        {"<size=20>a<size=50%>b</size><size=+4>c</size></size>d", "20:a|10:b|24:c|:d"},
        {"<size=1e99>a</size><size=nan>b</size><size=-99>c</size><size>d", ":a|:b|0:c|:<size>d"},
        {"<color=nothing>a</color>b", ":a|:b"},
        {"</b></size></color></link>a", ":a"},
        {"1 < 2 <br> <bold> <b <i>c</i> </ b> <> <", ":1 < 2 <br> <bold> <b |I:c|: </ b> <> <"},
        {"<b", ":<b"},
        {"<link=\"x", ":<link=\"x"},
    };
    for (auto& [source, looks] : cases) {
        MarkedText marked;
        marked.Read(source, {});
        EXPECT_EQ(Looks(marked, source), looks);
    }
}

TEST(MarkedTextTest, BrokenTextBecomesReplacementCharacters) {
    MarkedText marked;
    // Each byte that is not part of a whole character gives one mark: E2 82 without its third byte
    // gives two, C0 AF two, ED A0 80 three and F4 90 80 80 four. The control character 01 and the
    // carriage return leave nothing behind.
    marked.Read("a\xC3(\xE2\x82\xC0\xAF\xED\xA0\x80\xF4\x90\x80\x80\x01\r\nb\xF0\x9F", {});
    // Makes the expected text readable; the source has no question mark of its own that could be
    // confused with a mark.
    for (char32_t& character : marked.characters)
        if (character == 0xFFFD) character = '?';
    EXPECT_EQ(marked.characters,
              U"a?(???"
              U"?"
              U"???"
              U"????"
              U"\nb??");
}

TEST(TextLayoutTest, ALinkIsFoundOnEachOfItsLines) {
    TextLayout layout = Layout("🎉 see <link=\"https://a.b/ø\">the <b>terms</b> of use</link> or <link=2>more</link>",
                               {}, {0, 0, 80, 100});
    ASSERT_EQ(layout.Links().size(), 2u);
    const TextLink& link = layout.Links()[0];
    EXPECT_EQ(link.id, "https://a.b/ø");
    EXPECT_EQ(link.text, "the terms of use");
    // Counted in UTF-16 units, not in bytes or characters. The emoji takes 2, " see " 5 and the
    // opening of the tag 7, so the id starts at 14; it is 13 long because ø counts once.
    EXPECT_EQ(link.idPlace, (TextRange{14, 13}));

    auto boxes = layout.Boxes(link.characters);
    // The box is narrow enough to divide the link, otherwise the loop would say nothing about
    // several lines.
    EXPECT_GT(boxes.size(), 1u);
    for (const Rect& box : boxes) EXPECT_EQ(layout.FindLink(box.Center()), 0);
    EXPECT_EQ(layout.FindLink(layout.Boxes(layout.Links()[1].characters).at(0).Center()), 1);
    EXPECT_EQ(layout.FindLink(layout.Boxes({0, 1}).at(0).Center()), -1);
    EXPECT_EQ(layout.FindLink({-5, 50}), -1);
}

TEST(TextLayoutTest, LimitsHideFromTheEnd) {
    TextLayout layout = Layout("one two\nthree <u>four</u>");
    EXPECT_EQ(layout.CharacterCount(), 18);
    EXPECT_EQ(layout.WordCount(), 4);
    EXPECT_EQ(layout.LineCount(), 2);
    EXPECT_EQ(Mesh(layout).quads.size(), 16u) << "15 letters and a line";
    // The space counts as a character but has no quad: five characters are "one t", which leaves
    // four letters. Three words have 3 + 3 + 5 letters, and the line under "four" goes away with
    // its word.
    EXPECT_EQ(Mesh(layout, {.characters = 5}).quads.size(), 4u);
    EXPECT_EQ(Mesh(layout, {.words = 3}).quads.size(), 11u);
    EXPECT_EQ(Mesh(layout, {.lines = 1}).quads.size(), 6u);
    EXPECT_EQ(Mesh(layout, {.characters = 0}).page, nullptr);
}

/// What a text looks like, row by row.
static std::vector<uint8_t> Pixels(const TextMesh& mesh) {
    // Collects the alpha of the part of the page that each quad shows. Since it starts from the
    // quads, the result doesn't depend on where a glyph lies on its page, and meshes from
    // different pages can be compared.
    std::vector<uint8_t> pixels;
    int size = mesh.page->Size();
    for (const GlyphQuad& quad : mesh.quads)
        for (int y = 0; y < static_cast<int>(std::round(quad.texture.height * size)); y++)
            for (int x = 0; x < static_cast<int>(std::round(quad.texture.width * size)); x++) {
                int row = static_cast<int>(std::round(quad.texture.y * size)) + y,
                    column = static_cast<int>(std::round(quad.texture.x * size)) + x;
                pixels.push_back(mesh.page->Pixels()[row * size + column].a);
            }
    return pixels;
}

TEST(GlyphPageTest, ATextOutlivesThePageThatItWasDrawnFrom) {
    // Starts a page of known size, so that glyphs from earlier tests don't influence when it is
    // full.
    GlyphAtlas::Shared().TurnPage(1024);
    TextLayout layout = Layout("Still here");
    TextMesh before = Mesh(layout);
    std::vector<uint8_t> pixels = Pixels(before);
    // Makes sure that there is something to see, as two empty pictures would be equal too.
    EXPECT_GT(std::ranges::count(pixels, 255), 20);

    std::string everything;
    // Writes 2048 Chinese characters as UTF-8, three bytes each: U+4E00 becomes E4 B8 80. So many
    // different glyphs don't fit beside the first text.
    for (char32_t character = 0x4E00; character < 0x5600; character++)
        everything += {static_cast<char>(0xE0 | character >> 12), static_cast<char>(0x80 | (character >> 6 & 63)),
                       static_cast<char>(0x80 | (character & 63))};
    TextStyle large;
    large.size = 20;
    TextMesh huge = Mesh(Layout(everything, large));
    EXPECT_EQ(huge.quads.size(), everything.size() / 3);

    // The page has been replaced, yet the old mesh still holds it with unchanged pixels. A new
    // mesh of the same layout draws from another page and has to look the same.
    EXPECT_GT(before.page->Successors(), 0);
    EXPECT_EQ(Pixels(before), pixels);
    TextMesh after = Mesh(layout);
    EXPECT_NE(after.page, before.page);
    EXPECT_EQ(Pixels(after), pixels);
}

TEST(TextLayoutTest, NoDownloadedTextMakesItFailOrHang) {
    std::mt19937 random(1);
    // Each piece leaves something open or is extreme, such as half a tag, a joiner without a
    // partner or a huge size. Repeated up to 100000 bytes, it would make any work that grows with
    // the square of the length show up as a hang.
    std::vector<std::string> pieces{
        "<", "<b>", "<link=\"", "<color=", "</",      "\u0301",         "👨‍",        "🇳",      "(", "א(", "ا",
        "x", "中",  "\n",       "\u202E",  "\u2067a", "<size=999999>g", "<size=999999>﷽", "\u00AD", "\t"};
    std::vector<std::string> texts;
    for (auto& piece : pieces) {
        texts.emplace_back();
        while (texts.back().size() < 100000) texts.back() += piece;
    }
    texts.emplace_back();
    while (texts.back().size() < 100000) texts.back() += pieces[random() % pieces.size()];
    texts.emplace_back();
    while (texts.back().size() < 100000) texts.back() += static_cast<char>(random());

    for (auto& text : texts)
        for (auto overflow : {TextOverflow::Show, TextOverflow::Ellipsis}) {
            TextStyle style;
            style.overflow = overflow;
            TextLayout layout = Layout(text, style);
            // The result doesn't matter here; the call only has to come to an end.
            layout.PreferredHeight(layout.PreferredWidth());
            TextMesh mesh = Mesh(layout);
            // One infinite or undefined value makes the whole sum so, which lets a single check
            // cover all four.
            for (const GlyphQuad& quad : mesh.quads)
                ASSERT_TRUE(std::isfinite(quad.place.x + quad.place.y + quad.place.width + quad.place.height));
            EXPECT_LE(layout.CaretAt({50, 50}), text.size());
            EXPECT_LE(layout.PreviousCaret(text.size()), text.size());
        }
}

}
