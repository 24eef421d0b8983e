/*
 * Turns marked text into a flat list of scaled glyphs that carry what line breaking needs. Shape()
 * goes through the text paragraph by paragraph, finds directions where needed, cuts out blanks and
 * words of one look and direction, and has each shaped by ShapeWord(). Every glyph records its
 * character, span and level, and the first of each character also its traits; a newline becomes an
 * entry of its own. Mark() makes a single extra glyph in the look of an existing one.
 */
#include "engine/text/GlyphRow.h"

#include <fribidi.h>

#include "engine/text/Characters.h"
#include "engine/text/WordShaper.h"

namespace merivo {

static constexpr size_t LongestWord = 64; ///< longer ones are shaped in parts

// Kana anywhere decides for Japanese at once, even after Hangul; Hangul counts only without kana.
// Ideographs alone don't tell, and a text without either gets the Chinese forms.
static HanForms FindHanForms(std::u32string_view text) {
    bool hasHangul = false;
    for (char32_t character : text) {
        if (character >= 0x3040 && character < 0x3100) return HanForms::Japanese;
        hasHangul |= character >= 0xAC00 && character < 0xD7A4;
    }
    return hasHangul ? HanForms::Korean : HanForms::Chinese;
}

/// The direction of each character, as nested levels; returns that of the whole paragraph.
static uint8_t FindLevels(std::u32string_view paragraph, std::vector<FriBidiLevel>& levels) {
    auto length = static_cast<FriBidiStrIndex>(paragraph.size());
    auto* characters = reinterpret_cast<const FriBidiChar*>(paragraph.data());
    std::vector<FriBidiCharType> types(paragraph.size());
    std::vector<FriBidiBracketType> brackets(paragraph.size());
    levels.assign(paragraph.size(), 0);
    fribidi_get_bidi_types(characters, length, types.data());
    fribidi_get_bracket_types(characters, length, types.data(), brackets.data());
    // Starting out neutral lets the first character with a strong direction decide; the call
    // writes the result back here.
    FriBidiParType direction = FRIBIDI_PAR_ON;
    if (!fribidi_get_par_embedding_levels_ex(types.data(), brackets.data(), length, &direction, levels.data()))
        return 0;
    return FRIBIDI_IS_RTL(direction) ? 1 : 0;
}

/// The end of what is shaped together: a blank, or a word in one look and one direction.
static size_t WordEnd(std::u32string_view paragraph, size_t first, size_t limit,
                      const std::vector<FriBidiLevel>& levels) {
    // At least one character is taken, so the caller's loop moves on. A blank stands alone, which
    // gives each its own traits and spacing.
    size_t end = first + 1;
    if (IsBlank(paragraph[first])) return end;
    size_t longest = std::min(limit, first + LongestWord);
    while (end < longest && !IsBlank(paragraph[end]) && (levels.empty() || levels[end] == levels[first])) end++;
    if (end == limit || end < longest) return end;
    // Too long: the last character may go on behind the cut, so it is left to the next part.
    size_t cut = end;
    // With 100 plain letters the end is at 64 and the cut at 63, so the 64th begins the next part.
    // If a single character fills the whole length, the cut would be at `first`, and the end is
    // used to keep going.
    for (size_t next = first; next < end; next = CharacterEnd(paragraph.substr(0, end), next)) cut = next;
    return cut > first ? cut : end;
}

// Shaped lengths are in font sizes, so the same shaped word serves any size.
static RowGlyph Scale(const ShapedGlyph& shaped, float size) {
    RowGlyph glyph;
    glyph.glyph = shaped.glyph;
    glyph.face = shaped.face;
    glyph.size = size;
    glyph.advance = shaped.advance * size;
    glyph.x = shaped.x * size;
    glyph.y = shaped.y * size;
    return glyph;
}

/// What line breaks and counts need to know of a character.
static uint8_t TraitsAt(std::u32string_view paragraph, size_t index) {
    if (IsBlank(paragraph[index])) return RowGlyph::StartsCharacter | RowGlyph::Blank | RowGlyph::CanStretch;
    // The first character begins a line anyway and needs no trait for it; returning here also
    // keeps the lines below from reading before the start.
    if (index == 0) return RowGlyph::StartsCharacter | RowGlyph::StartsWord;
    uint8_t traits = RowGlyph::StartsCharacter;
    bool isIdeographic = IsIdeographic(paragraph[index]) || IsIdeographic(paragraph[index - 1]);
    // Next to an ideograph, a place where a line can begin also begins a word, as no blank marks
    // it.
    if (CanBreakBefore(paragraph, index)) traits |= RowGlyph::CanStartLine | (isIdeographic ? RowGlyph::StartsWord : 0);
    return traits | (IsBlank(paragraph[index - 1]) ? RowGlyph::StartsWord : 0);
}

// Replaces whatever the row held before. The spans must be ordered by their first character, and
// there must be at least one if there is any text.
void GlyphRow::Shape(const MarkedText& text, const TextStyle& style) {
    glyphs.clear();
    glyphs.reserve(text.characters.size());
    paragraphLevels.clear();

    std::u32string_view characters = text.characters;
    HanForms han = FindHanForms(characters);
    // Without such characters the levels stay empty, which WordEnd() takes as a single direction,
    // and paragraphLevels stays empty too.
    bool isMixed = std::ranges::any_of(characters, IsRightToLeft);
    std::vector<FriBidiLevel> levels;

    size_t span = 0;
    for (size_t start = 0; start < characters.size();) {
        size_t length = std::min(characters.find(U'\n', start), characters.size()) - start;
        std::u32string_view paragraph = characters.substr(start, length);
        if (isMixed) paragraphLevels.push_back(FindLevels(paragraph, levels));

        for (size_t first = 0, end; first < length; first = end) {
            // The span only moves forward and carries over from one paragraph to the next; of
            // several that begin at the same place, the last counts.
            while (span + 1 < text.spans.size() && text.spans[span + 1].first <= static_cast<int>(start + first))
                span++;
            // Counted from the paragraph's start like `first`. It may lie beyond the paragraph, so
            // the smaller of the two limits the word.
            size_t spanEnd = span + 1 < text.spans.size() ? text.spans[span + 1].first - start : length;
            end = WordEnd(paragraph, first, std::min(length, spanEnd), levels);

            const MarkedText::Span& look = text.spans[span];
            uint8_t level = isMixed ? levels[first] : 0;
            bool isRightToLeft = level & 1, isTab = paragraph[first] == '\t';
            // Spacing is in hundredths of the font size: 5 at size 40 adds 2.
            float spacing = style.characterSpacing * look.size / 100;
            std::u32string_view word = isTab ? U" " : paragraph.substr(first, end - first);
            auto shaped = ShapeWord(word, {style.font, look.bold, look.italic, isRightToLeft, han});
            for (size_t i = 0; i < shaped.size(); i++) {
                size_t index = first + shaped[i].character;
                // Several glyphs in a row may belong to one character. Only the first gets traits,
                // so that the character counts once.
                bool starts = i == 0 || shaped[i].character != shaped[i - 1].character;
                bool ends = i + 1 == shaped.size() || shaped[i].character != shaped[i + 1].character;
                RowGlyph glyph = Scale(shaped[i], look.size);
                glyph.level = level;
                glyph.character = static_cast<int>(start + index);
                glyph.span = static_cast<int>(span);
                if (starts) glyph.traits = TraitsAt(paragraph, index);
                // Room can then be added after the ideograph, though no blank follows. The
                // previous glyph exists, since a paragraph's first character never has
                // CanStartLine.
                if (glyph.Is(RowGlyph::CanStartLine) && IsIdeographic(paragraph[index - 1]))
                    glyphs.back().traits |= RowGlyph::CanStretch;
                // A tab was shaped as a space and is four of them wide; word spacing comes
                // afterwards and so is added once.
                if (isTab) glyph.advance *= 4;
                if (glyph.Is(RowGlyph::Blank)) glyph.advance += style.wordSpacing * look.size / 100;
                // Marks are placed from the pen behind their letter, so the room comes after the last of them.
                if ((isRightToLeft ? starts : ends) && !IsCursive(paragraph[index]))
                    glyph.advance = std::max(0.0f, glyph.advance + spacing);
                glyphs.push_back(glyph);
            }
        }

        start += length;
        // The loop ends with the text, so a newline at the very end adds its entry but no level
        // for the empty line behind it.
        if (start < characters.size()) {
            RowGlyph newLine;
            newLine.traits = RowGlyph::NewLine | RowGlyph::StartsCharacter;
            newLine.face = style.font->Face(false, false).Id();
            newLine.level = isMixed ? paragraphLevels.back() : 0;
            newLine.character = static_cast<int>(start++);
            newLine.span = static_cast<int>(span);
            newLine.size = text.spans[span].size;
            glyphs.push_back(newLine);
        }
    }
}

// `before` must come from the same text, as its span is looked up there. The mark is shaped from
// left to right and only its first glyph is used; it is returned without being added to the row.
RowGlyph GlyphRow::Mark(char32_t mark, const RowGlyph& before, const MarkedText& text, const TextStyle& style) {
    const MarkedText::Span& look = text.spans[before.span];
    auto shaped = ShapeWord({&mark, 1}, {style.font, look.bold, look.italic, false, HanForms::Chinese});
    RowGlyph glyph = Scale(shaped[0], look.size);
    glyph.character = before.character;
    glyph.span = before.span;
    glyph.level = before.level;
    return glyph;
}

}
