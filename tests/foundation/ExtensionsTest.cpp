/*
 * Pins down exact results of helpers for strings, decorated text, sequences, colours and plane
 * geometry, with edge cases such as empty input, ties and values on a bound. The tests build their
 * own inputs and don't depend on one another. The sequence tests also fix when work happens: a
 * view is kept while its source changes, or is read just as far as its first element.
 */
#include <gmock/gmock.h>

#include "foundation/extensions/Colors.h"
#include "foundation/extensions/DecoratedString.h"
#include "foundation/extensions/Geometry.h"
#include "foundation/extensions/NamedColors.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

using testing::ElementsAre;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

TEST(StringsTest, BracketsGoWithOrWithoutTheirContents) {
    struct Case {
        const char* text;
        BracketType type;
        BracketContents contents;
        const char* result;
    };
    constexpr auto Keep = BracketContents::Keep, Remove = BracketContents::Remove;
    // A pair runs from an opening bracket to the first closing one, so nesting isn't counted: "[a
    // [b]" goes and " c]" stays. Removal also takes a surplus blank and trims the ends, while Keep
    // puts a blank in place of the bracket itself.
    const Case cases[] = {
        {"Hi [smiles] there", BracketType::SquareBrackets, Remove, "Hi there"},
        {"[smiles] Hei på deg [ler]", BracketType::SquareBrackets, Remove, "Hei på deg"},
        {"Hi [a [b] c] d", BracketType::SquareBrackets, Remove, "Hi c] d"},
        {"a ) b ( c ) d", BracketType::Parentheses, Remove, "a ) b d"},
        {"a ) b ( c ) d", BracketType::Parentheses, Keep, "a   b   c   d"},
        {"x(y)", BracketType::Parentheses, Remove, "x"},
        {"a {b", BracketType::CurlyBraces, Remove, "a {b"},
        {"", BracketType::Chevrons, Keep, ""},
    };
    for (auto& [text, type, contents, result] : cases) EXPECT_EQ(RemoveBrackets(text, type, contents), result) << text;
}

TEST(StringsTest, EndsAreTrimmedOnce) {
    // Prefixes ignore case by default, suffixes don't, as the two XML lines show.
    EXPECT_EQ(TrimPrefix("Åse_åse_name", "åSE_"), "åse_name");
    EXPECT_EQ(TrimPrefix("name", "long name"), "name");
    EXPECT_EQ(TrimSuffix("name.XML", ".xml"), "name.XML");
    EXPECT_EQ(TrimSuffix("name.XML", ".xml", StringComparison::OrdinalIgnoreCase), "name");
}

TEST(StringsTest, LettersOfAllLanguagesHaveTheirCaseAndBlanks) {
    EXPECT_EQ(FirstCharToUpper("ærlig talt"), "Ærlig talt");
    EXPECT_THROW(FirstCharToUpper(""), ArgumentNullException);
    EXPECT_TRUE(Contains("Blå Dør", "DØR", StringComparison::OrdinalIgnoreCase));
    EXPECT_FALSE(Contains("Blå Dør", "DØR", StringComparison::Ordinal));
    EXPECT_TRUE(Contains("Blå Dør", "DØR", StringComparison::CurrentCultureIgnoreCase));
    EXPECT_THROW(Contains("a", "a", StringComparison(6)), ArgumentException);
    EXPECT_EQ(RemoveWhiteSpace(" a\u00A0b\tø\u3000"), "abø");
    EXPECT_TRUE(IsNullOrWhiteSpace(" \u2003\n"));
    // The length is given because the text begins with a zero byte, at which a plain C string
    // would end.
    EXPECT_EQ(ToHex({"\0\xAB\xFF", 3}), "00ABFF");
    EXPECT_EQ(Join(", ", std::vector<std::string>{"a", "", "b"}), "a, , b");
}

TEST(StringsTest, SimilarityCountsSharedPairs) {
    EXPECT_EQ(PercentMatchTo("FRANCE", "france"), 1);
    // The result is twice the shared pairs over all pairs: "+47" has "+4" and "47", "+4" has one,
    // so 2 * 1 / (2 + 1).
    EXPECT_FLOAT_EQ(PercentMatchTo("+47", "+4"), 2 / 3.0f);
    EXPECT_FLOAT_EQ(PercentMatchTo("aaa b", "a aa"), 2 / 3.0f) << "pairs end with their word and count once";
    // Single letters form no pairs, which leaves 0 / 0.
    EXPECT_TRUE(std::isnan(PercentMatchTo("a", "b")));
}

TEST(StringsTest, TagsAreWrittenOnlyForDecoratedTexts) {
    using Format = StringFormattingExtensions;
    auto text = [](const DecoratedString& decorated) { return std::string(decorated); };
    EXPECT_EQ(text(Format::F("x", true).B().C(Color::Red())), "<color=#FF0000><b>x</b></color>");
    EXPECT_EQ(text(Format::B("x").C(Color::Red())), "x");
    EXPECT_EQ(text(Format::B("", true)), "");
    // Channels are clamped and rounded: 0.5 * 255 gives 80 in hex, 2 gives FF, and the alpha of 0
    // is left out.
    EXPECT_EQ(text(Format::C("a", Color{0.5f, 2, 0, 0}, true) + Format::F("b")), "<color=#80FF00>a</color>b");
    EXPECT_EQ(text((Format::I("a", true) + Format::B("b")).I()), "<i><i>a</i>b</i>");
}

// A generator for the standard random interface that returns one fixed number, so that a drawing
// can be repeated exactly. Its declared range is all of uint32_t, whatever the number is.
struct Always {
    using result_type = uint32_t;
    static constexpr uint32_t min() { return 0; }
    static constexpr uint32_t max() { return ~0u; }
    uint32_t operator()() const { return number; }
    uint32_t number;
};

TEST(SequencesTest, SubsetsAreDrawnWithoutRepetition) {
    std::vector<std::string> letters{"A", "B", "C", "D"};
    Always lowest{0}, seven{7};
    EXPECT_THAT(RandomSubset(letters, 2, lowest), ElementsAre("D", "A"));
    EXPECT_THAT(Randomized(letters), UnorderedElementsAre("A", "B", "C", "D"));
    EXPECT_THAT(RandomSubset(letters, 0), ElementsAre());
    EXPECT_THAT(Pruned(std::vector{0, 1}), ElementsAre(0, 1)) << "a value is there, whatever it is";
    // The view reads the letters when it is walked but fixes its count when it is made, so the
    // replaced E shows up and the added F doesn't raise the count.
    auto shuffled = Randomized(letters);
    letters.back() = "E";
    EXPECT_THAT(shuffled, UnorderedElementsAre("A", "B", "C", "E")) << "the letters that there are by now";
    letters.push_back("F");
    EXPECT_EQ(std::vector<std::string>(shuffled).size(), 4) << "as many as there were when it was made";
    // Five letters are there by now. Too large a count is noticed when the walk starts, a negative
    // one at the call.
    auto tooMany = RandomSubset(letters, 6);
    EXPECT_THROW(tooMany.begin(), ArgumentOutOfRangeException);
    EXPECT_THROW(RandomSubset(letters, -1), ArgumentOutOfRangeException);

    // 7 % 3 is 1, the index of the 2.
    EXPECT_EQ(RandomElement(std::vector{1, 2, 3}, seven), 2);
    EXPECT_THROW(RandomElement(std::vector<int>()), ArgumentOutOfRangeException);
}

TEST(SequencesTest, PicksByKey) {
    std::vector<std::string> texts{"a1", "b1", "a2", "a3"};
    std::string repeated;
    auto letter = [](auto& text) { return text[0]; };
    EXPECT_THAT(DistinctBy(texts, letter, [&](char key) { repeated += key; }), ElementsAre("a1", "b1"));
    EXPECT_EQ(repeated, "aa");
    // begin() may go no further than the first element; reading on to a2 would call the lambda.
    EXPECT_EQ(*DistinctBy(texts, letter, [&](char) { FAIL() << "before anybody asks for more"; }).begin(), "a1");
    // Both a1 and b1 get 5; of equal keys the first element wins.
    EXPECT_EQ(MaxBy(texts, [](auto& text) { return text[1] == '1' ? 5 : 3; }), "a1");
    EXPECT_THROW(MaxBy(std::vector<int>(), std::identity()), InvalidOperationException);
    // Excluding a value drops repeats as well, while the predicate below keeps them.
    EXPECT_THAT(Exclude(std::vector{1, 2, 2, 3, 1}, 3), ElementsAre(1, 2));
    EXPECT_THAT(Exclude(std::vector{1, 2, 2, 3, 1}, [](int i) { return i > 2; }), ElementsAre(1, 2, 2, 1));
    EXPECT_EQ(MaxBy(texts, letter, std::greater()), "a1");
    auto inAnyCase = [](char a, char b) { return std::tolower(a) == std::tolower(b); };
    EXPECT_THAT(DistinctBy(std::vector<std::string>{"a", "A", "b"}, letter, inAnyCase, [](char) {}),
                ElementsAre("a", "b"));
    EXPECT_EQ(FirstOr(std::vector{1, 2, 3}, [](int i) { return i > 1; }, 9), 2);
    EXPECT_EQ(FirstOr(std::vector<int>(), 9), 9);
    EXPECT_TRUE(IsAnyOf(3, 1, 3));
    EXPECT_FALSE(IsAnyOf(3));
}

TEST(ColorsTest, ContentWritesAlphaFirst) {
    Color red{1, 0, 0, 128 / 255.0f};
    EXPECT_EQ(TryParseArgbHexString("#80FF0000"), red);
    EXPECT_EQ(TryParseArgbHexString("80FF0000"), red);
    // Four digits are doubled one by one, 8F00 to 88FF0000, so alpha is 0x88 or 136. Three or six
    // digits carry no alpha and are refused.
    EXPECT_EQ(TryParseArgbHexString("#8F00"), red.WithAlpha(136 / 255.0f));
    for (const char* text : {"", " ", "#", "#FFF", "#FF0000", "ZZFF0000"})
        EXPECT_FALSE(TryParseArgbHexString(text)) << text;
    EXPECT_EQ(C::Gray, (Color{0.75f, 0.75f, 0.75f, 1}));
    EXPECT_EQ(C::WebGray, (Color{0.5f, 0.5f, 0.5f, 1}));
}

TEST(GeometryTest, SegmentsMeetOnlyWithinTheirEnds) {
    Line line{{0, 0}, {6, 4}};
    // The lines cross at (3, 2); the result lies half a unit further on both axes, as it does for
    // the rectangle below.
    EXPECT_EQ(line.IntersectWith({{0, 4}, {6, 0}}), (Vector2{3.5f, 2.5f}));
    EXPECT_TRUE(line.IntersectWith({{6, 4}, {6, 0}})) << "at an end";
    EXPECT_FALSE(line.IntersectWith({{7, 0}, {7, 9}}));
    EXPECT_FALSE(line.IntersectWith({{0, 1}, {6, 5}})) << "parallel";

    Rect rect{-10, -10, 20, 20};
    EXPECT_THAT((Line{{0, 0}, {30, 0}}).GetIntersections(rect), ElementsAre(Vector2{10.5f, 0.5f}));
    EXPECT_THAT((Line{{0, 0}, {5, 5}}).GetIntersections(rect), IsEmpty());
}

TEST(GeometryTest, RangesAreReadInEitherOrder) {
    EXPECT_TRUE(IsBetween(5, 10, 0));
    EXPECT_FALSE(IsBetween(0, 0, 10));
    // 0 means inside, 1 on a bound and -1 outside on either side: 9 is above the range 5 to 5 and
    // still gives -1.
    EXPECT_EQ(IsBetweenCompare(5, 10, 0), 0);
    EXPECT_EQ(IsBetweenCompare(-1, 10, 0), -1);
    EXPECT_EQ(IsBetweenCompare(0, 10, 0), 1);
    EXPECT_EQ(IsBetweenCompare(9, 5, 5), -1);
}

}
