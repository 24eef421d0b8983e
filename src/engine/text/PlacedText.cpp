/*
 * Takes a text from its source to glyphs with a place in the box. Place calls Break, and Break
 * calls Shape; each returns early while its result still holds. Shaping anew drops the width that
 * the lines were made for, and new lines drop their placing, so a change works its way down. Lines
 * are ranges of glyph indices in reading order, and only the last step finds the order from left
 * to right. Y grows upward.
 */
#include "engine/text/PlacedText.h"

#include "engine/text/Characters.h"
#include "engine/text/FontFace.h"

namespace merivo {

Rect PlacedText::Inner() const { return style.margins.In(box); }

void PlacedText::Shape() {
    if (isShaped) return;
    isShaped = true;
    ShapeAt(1);

    // Measured at full scale, before FitWords may shrink the letters. Blanks move the pen but
    // aren't measured, so the ones at a line's end don't count.
    naturalWidth = widestWord = 0;
    float pen = 0, word = 0;
    for (const RowGlyph& glyph : row.glyphs) {
        pen = glyph.Is(RowGlyph::NewLine) ? 0 : pen + glyph.advance;
        if (glyph.traits & (RowGlyph::Blank | RowGlyph::NewLine | RowGlyph::CanStartLine)) word = 0;
        if (glyph.Is(RowGlyph::Blank)) continue;
        naturalWidth = std::max(naturalWidth, pen);
        widestWord = std::max(widestWord, word += glyph.advance);
    }
}

// Reading the text again brings back the sizes at full scale, so that two scales never multiply.
// The style keeps its own size, which is why LineSpacing applies the scale itself.
void PlacedText::ShapeAt(float newScale) {
    scale = newScale;
    brokenWidth.reset();
    marked.Read(text, style);
    for (auto& span : marked.spans) span.size *= scale;
    row.Shape(marked, style);
}

/// A word that is wider than a line makes all letters smaller, but only by so much that they can still be read.
void PlacedText::FitWords(float limit) {
    // widestWord is from scale 1, so a wider box brings the full size back. A word of 100 gets
    // 0.85 for a limit of 90. For 80 it gets 0.7225, as 85 is still too wide. If even that isn't
    // enough, Break cuts the word.
    float wanted = 1;
    for (float smaller : {0.85f, 0.85f * 0.85f})
        if (widestWord * wanted > limit + Tolerance()) wanted = smaller;
    if (wanted != scale) ShapeAt(wanted);
}

/// Where a word is cut that still doesn't fit: between syllables, or else between any two characters.
int PlacedText::FindCut(int first, int end, float width, float limit) const {
    // Walks back from the glyph that didn't fit. `wide` is the width of what comes before glyph i,
    // and half the letter size is set aside for the hyphen.
    auto& glyphs = row.glyphs;
    float wide = width;
    for (int i = end; i > first; wide -= glyphs[--i].advance)
        if (glyphs[i].Is(RowGlyph::StartsCharacter) && wide + glyphs[i].size / 2 <= limit + Tolerance() &&
            CanHyphenateBefore(marked.characters, static_cast<size_t>(glyphs[i].character)))
            return i;
    while (end > first && !glyphs[end].Is(RowGlyph::StartsCharacter)) end--;
    // This is `first` itself when not even one character fits; Break has to check for that.
    return end;
}

// The index must be that of an existing glyph, so not the end of the last line.
bool PlacedText::IsAfterSoftHyphen(int glyph) const {
    int character = row.glyphs[glyph].character;
    return character > 0 && marked.characters[character - 1] == 0xAD;
}

void PlacedText::Break(float limit) {
    Shape();
    if (!style.wraps || limit <= 0) limit = std::numeric_limits<float>::infinity();
    if (brokenWidth == limit) return;
    FitWords(limit);
    // Set after FitWords, because shaping at another scale clears it.
    brokenWidth = limit;
    isPlaced = false;
    lines.clear();
    width = height = 0;

    auto& glyphs = row.glyphs;
    int count = static_cast<int>(glyphs.size());
    size_t paragraph = 0;
    float pen = 0;
    int first = 0, lastBreak = 0;
    // Notes the last glyph that could begin the next line, judged by the pen of the current one.
    auto consider = [&](int i) {
        if (!glyphs[i].Is(RowGlyph::CanStartLine)) return;
        // The blank before it may stand out, a hyphen may not.
        if (!IsAfterSoftHyphen(i) || pen + glyphs[i].size / 2 <= limit + Tolerance()) lastBreak = i;
    };
    for (int i = 0; i < count; i++) {
        const RowGlyph& glyph = glyphs[i];
        if (glyph.Is(RowGlyph::NewLine)) {
            // The line break belongs to the line that it ends.
            AddLine(first, i + 1, paragraph++);
            first = lastBreak = i + 1;
            pen = 0;
            continue;
        }
        consider(i);
        // Blanks may run over the limit. With glyphs 3 wide and a limit of 10, the fourth glyph of
        // "ab cd" would reach 12, so the line ends before the c and its content measures 6.
        while (pen + glyph.advance > limit + Tolerance() && !glyph.Is(RowGlyph::Blank)) {
            int end = lastBreak > first ? lastBreak : FindCut(first, i, pen, limit);
            // A single character that is wider than the line stays on it, or else this loop would
            // not end.
            if (end == first) break;
            AddLine(first, end, paragraph);
            lines.back().endsInWord = end != lastBreak && CanHyphenateBefore(marked.characters, glyphs[end].character);
            first = lastBreak = end;
            pen = 0;
            // The glyphs that moved down are measured from the new line's start, and their breaks
            // are judged again. They can still be too wide together with this glyph, hence the
            // loop.
            for (int moved = first; moved < i; moved++) {
                consider(moved);
                pen += glyphs[moved].advance;
            }
            consider(i);
        }
        pen += glyph.advance;
    }
    // An empty text, or one that ends with a line break, gets an empty line where the caret can
    // stand. There is at least one line after this.
    if (first < count || count == 0 || glyphs.back().Is(RowGlyph::NewLine)) AddLine(first, count, paragraph);
    if (count == 0) height = 0;
}

void PlacedText::AddLine(int first, int end, size_t paragraph) {
    auto& glyphs = row.glyphs;
    TextLine line;
    line.first = first;
    line.end = line.contentEnd = end;
    line.level = paragraph < row.paragraphLevels.size() ? row.paragraphLevels[paragraph] : 0;
    // The first test also covers the empty text, where there is no glyph before the end.
    line.endsParagraph = end == static_cast<int>(glyphs.size()) || glyphs[end - 1].Is(RowGlyph::NewLine);
    while (line.contentEnd > first && glyphs[line.contentEnd - 1].traits & (RowGlyph::Blank | RowGlyph::NewLine))
        line.contentEnd--;
    for (int i = first; i < line.contentEnd; i++) line.width += glyphs[i].advance;

    // Other scripts have no say in the height: a foreign word must not push lines apart.
    auto& metrics = style.font->Face(false, false).Lengths();
    // A line without glyphs takes the size that is in force at the text's end.
    float size = first < end ? 0 : marked.spans.back().size;
    for (int i = first; i < end; i++) size = std::max(size, glyphs[i].size);
    line.ascent = metrics.ascent * size;
    line.descent = metrics.descent * size;

    width = std::max(width, line.width);
    height += line.Height() + (lines.empty() ? 0 : LineSpacing());
    lines.push_back(std::move(line));
}

void PlacedText::Place() {
    Rect inner = Inner();
    Break(inner.width);
    if (isPlaced) return;
    isPlaced = true;

    bool cuts = style.overflow != TextOverflow::Show;
    float shownHeight = 0;
    shownLines = 0;
    for (TextLine& line : lines) {
        float bottom = shownHeight + line.Height() + (shownLines > 0 ? LineSpacing() : 0);
        // One line is always shown: an empty box tells nobody anything.
        if (cuts && shownLines > 0 && bottom > inner.height + Tolerance()) break;
        shownHeight = bottom;
        shownLines++;
    }

    // Only shown lines count for the alignment. If they take 40 of a height of 100, they start 40
    // above the lower edge at the bottom, and 70 above it in the middle.
    float top = inner.y + inner.height;
    if (style.vertical == VerticalAlignment::Bottom) top -= inner.height - shownHeight;
    else if (style.vertical != VerticalAlignment::Top) top -= (inner.height - shownHeight) / 2;
    // Lines that aren't shown are placed too, since a caret can be asked for in them.
    for (int i = 0; i < static_cast<int>(lines.size()); i++) {
        TextLine& line = lines[i];
        line.baseline = top - line.ascent;
        top -= line.Height() + LineSpacing();
        // The lines outlive a change of the box that leaves its width alone, so an earlier cut has
        // to be undone.
        line.shownEnd = line.end;
        line.mark.reset();
        // The last shown line gets its ellipsis even if it fits, because of the lines behind it.
        bool isFollowed = i + 1 == shownLines && shownLines < static_cast<int>(lines.size());
        if ((cuts && line.width > inner.width + Tolerance()) ||
            (isFollowed && style.overflow == TextOverflow::Ellipsis))
            Shorten(line, inner.width);
        else if (!line.endsParagraph && (line.endsInWord || IsAfterSoftHyphen(line.end)))
            line.mark = GlyphRow::Mark(U'-', row.glyphs[line.end - 1], marked, style);
        Align(line, inner);
    }
}

void PlacedText::Shorten(TextLine& line, float limit) {
    auto& glyphs = row.glyphs;
    if (line.first == line.end) return;
    if (style.overflow == TextOverflow::Ellipsis) {
        line.mark = GlyphRow::Mark(U'…', glyphs[std::max(line.first, line.contentEnd - 1)], marked, style);
        limit -= line.mark->advance;
    }
    // Cuts only where a character starts, so that a letter keeps its accents. With glyphs 10 wide,
    // a limit of 45 and an ellipsis of 8, three glyphs stay: 30 is within 37, 40 is not.
    limit += Tolerance();
    float pen = 0;
    line.shownEnd = line.first;
    for (int i = line.first; i < line.contentEnd && pen <= limit; i++) {
        if (glyphs[i].Is(RowGlyph::StartsCharacter)) line.shownEnd = i;
        pen += glyphs[i].advance;
    }
    // Nothing has to go if the line is only marked for the ones that follow.
    if (pen <= limit) line.shownEnd = line.contentEnd;
    while (line.shownEnd > line.first && glyphs[line.shownEnd - 1].Is(RowGlyph::Blank)) line.shownEnd--;
}

void PlacedText::Align(TextLine& line, const Rect& inner) {
    auto& glyphs = row.glyphs;
    int contentEnd = std::min(line.contentEnd, line.shownEnd);
    float room = inner.width - (line.mark ? line.mark->advance : 0);
    int gaps = 0;
    for (int i = line.first; i < contentEnd; i++) {
        room -= glyphs[i].advance;
        // The last glyph has no gap, or the line would end before the edge.
        gaps += i + 1 < contentEnd && glyphs[i].Is(RowGlyph::CanStretch);
    }

    float x = inner.x, gap = 0;
    bool isStretched = style.horizontal == HorizontalAlignment::Flush ||
                       (style.horizontal == HorizontalAlignment::Justified && !line.endsParagraph);
    // A room of 12 with 3 gaps gives 4 to each. A line with nothing to stretch goes to the side
    // where its paragraph begins. When centered, one that is too wide has negative room and stands
    // out evenly.
    if (isStretched && room > 0 && gaps > 0) gap = room / static_cast<float>(gaps);
    else if (style.horizontal == HorizontalAlignment::Center || style.horizontal == HorizontalAlignment::Geometry)
        x += room / 2;
    // What is at the left elsewhere begins at the right in Arabic and Hebrew.
    else if (style.horizontal == HorizontalAlignment::Right || line.level & 1) x += room;
    // Glyphs without a gap are set to 0, as an earlier box may have left room there.
    for (int i = line.first; i < line.end; i++)
        glyphs[i].room = i + 1 < contentEnd && glyphs[i].Is(RowGlyph::CanStretch) ? gap : 0;
    Arrange(line, x);
}

/// Puts the glyphs beside each other, each stretch of text in its own direction.
void PlacedText::Arrange(TextLine& line, float x) {
    auto& glyphs = row.glyphs;
    auto place = [&](RowGlyph& glyph) {
        glyph.pen = x;
        x += glyph.advance + glyph.room;
    };
    line.left = x;
    // Without levels, reading order is already the order from left to right.
    if (row.paragraphLevels.empty()) {
        for (int i = line.first; i < line.shownEnd; i++) place(glyphs[i]);
        if (line.mark) place(*line.mark);
        for (int i = line.shownEnd; i < line.end; i++) place(glyphs[i]);
        return;
    }

    struct Stretch {
        int first, end;
        uint8_t level;
    };
    std::vector<Stretch> stretches;
    uint8_t highest = 0;
    for (int i = line.first; i < line.shownEnd; i++) {
        // Blanks at the end go with the paragraph, whatever the direction of the text before them.
        uint8_t level = i < line.contentEnd ? glyphs[i].level : line.level;
        if (stretches.empty() || stretches.back().level != level) stretches.push_back({i, i, level});
        stretches.back().end = i + 1;
        highest = std::max(highest, level);
    }
    // From the highest level down, each run of stretches at that level or above is reversed. A B C
    // D with the levels 0 1 2 1 become A D C B. Glyphs within an odd stretch are turned around
    // below, when they are placed.
    for (uint8_t level = highest; level > 0; level--) {
        auto isInside = [&](const Stretch& stretch) { return stretch.level >= level; };
        for (auto from = stretches.begin(), to = from; from != stretches.end(); from = to) {
            from = std::find_if(from, stretches.end(), isInside);
            to = std::find_if_not(from, stretches.end(), isInside);
            std::reverse(from, to);
        }
    }

    bool isRightToLeft = line.level & 1;
    if (isRightToLeft) {
        // The line ends at its left here, so the mark is placed first.
        if (line.mark) place(*line.mark);
        // The blanks at the end hang over the left edge.
        for (int i = line.contentEnd; i < line.shownEnd; i++) x -= glyphs[i].advance;
    }
    for (const Stretch& stretch : stretches) {
        if (stretch.level & 1)
            for (int i = stretch.end; i-- > stretch.first;) place(glyphs[i]);
        else
            for (int i = stretch.first; i < stretch.end; i++) place(glyphs[i]);
    }
    if (line.mark && !isRightToLeft) place(*line.mark);
    // Glyphs that were cut off gather where the line ends.
    for (int i = line.shownEnd; i < line.end; i++) glyphs[i].pen = isRightToLeft ? line.left : x;
}

}
