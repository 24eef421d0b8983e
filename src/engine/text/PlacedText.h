#pragma once

#include "engine/text/GlyphRow.h"

namespace merivo {

/// Its numbers count glyphs of the row.
struct TextLine {
    int first = 0, end = 0;
    int contentEnd = 0; ///< without the blanks that hang over the edge
    float width = 0;    ///< of the content
    float ascent = 0, descent = 0;
    uint8_t level = 0; ///< odd in a paragraph from right to left
    bool endsParagraph = false;
    bool endsInWord = false; ///< that was too long for it

    int shownEnd = 0;             ///< before `end` where the text was cut
    std::optional<RowGlyph> mark; ///< behind the last glyph: an ellipsis or a hyphen
    float left = 0, baseline = 0;

    float Height() const { return ascent + descent; }
};

/// A text on its way into a box: read, shaped, broken into lines, placed. Each step runs when what it needs has
/// changed.
struct PlacedText {
    std::string text;
    TextStyle style;
    Rect box;

    MarkedText marked;
    GlyphRow row;
    std::vector<TextLine> lines;
    int shownLines = 0;
    float naturalWidth = 0; ///< without line breaks
    float widestWord = 0;
    float scale = 1;             ///< of all letters, less than 1 for the sake of a long word
    float width = 0, height = 0; ///< of all lines

    bool isShaped = false, isPlaced = false;
    std::optional<float> brokenWidth; ///< that the lines were made for

    /// Sums of widths differ in their last digits: a text has to fit into the width that it asked for.
    float Tolerance() const { return style.size * 0.01f; }
    Rect Inner() const;

    void Shape();
    void Break(float limit);
    void Place();

private:
    void ShapeAt(float newScale);
    void FitWords(float limit);
    int FindCut(int first, int end, float width, float limit) const;
    float LineSpacing() const { return style.lineSpacing * style.size * scale / 100; }
    bool IsAfterSoftHyphen(int glyph) const;
    void AddLine(int first, int end, size_t paragraph);
    void Shorten(TextLine& line, float limit);
    void Align(TextLine& line, const Rect& inner);
    void Arrange(TextLine& line, float x);
};

}
