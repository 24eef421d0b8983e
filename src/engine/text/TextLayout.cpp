/*
 * Answers questions about a text in a box and builds the mesh that draws it. Setters only note
 * what has changed; a question first runs the step that it needs, Shape, Break or Place, so even
 * const methods may change the content. Carets are byte positions in the source, ranges count
 * characters without tags, and lines count glyphs, with helpers to get from one to the other.
 * Glyph images come from a shared atlas, and when its page is full the mesh is begun again on a
 * new one.
 */
#include "engine/text/TextLayout.h"

#include "engine/text/Characters.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/PlacedText.h"

namespace merivo {

struct TextLayout::Content : PlacedText {};

namespace {

/// Glyphs that stand for the same characters: a letter with its accents, a ligature.
struct Cluster {
    int end; ///< the next cluster's first glyph
    // From `character` up to, but without, `characterEnd`. A ligature has several characters, a
    // letter with a separate accent several glyphs.
    int character, characterEnd;
    float left, right;
    bool isRightToLeft;

    /// Where a caret before a character stands.
    float Edge(int at) const {
        // The characters share the width evenly. In a ligature of three that is 30 wide, the
        // second begins at 10, or at 20 if the text runs from right to left.
        float share = static_cast<float>(at - character) / static_cast<float>(characterEnd - character);
        return isRightToLeft ? right + (left - right) * share : left + (right - left) * share;
    }
};

/// Behind the last glyph, the text's end.
int CharacterOf(const PlacedText& text, int glyph) {
    auto& glyphs = text.row.glyphs;
    return glyph < static_cast<int>(glyphs.size()) ? glyphs[glyph].character
                                                   : static_cast<int>(text.marked.characters.size());
}

// The glyph has to be the first of its cluster, and placed. Room that a justified line leaves
// after a glyph counts as part of it, so there is no hole between clusters.
Cluster ClusterAt(const PlacedText& text, int glyph) {
    const RowGlyph& first = text.row.glyphs[glyph];
    Cluster cluster{glyph, first.character, 0, first.pen, first.pen, (first.level & 1) != 0};
    for (; CharacterOf(text, cluster.end) == first.character; cluster.end++) {
        const RowGlyph& part = text.row.glyphs[cluster.end];
        cluster.left = std::min(cluster.left, part.pen);
        cluster.right = std::max(cluster.right, part.pen + part.advance + part.room);
    }
    cluster.characterEnd = CharacterOf(text, cluster.end);
    return cluster;
}

/// The first glyph that stands for a character.
int GlyphOf(const PlacedText& text, int character) {
    // A character inside a ligature has no glyph of its own, so this looks for the last glyph at
    // or before it and then for the first of that cluster. If the glyphs stand for the characters
    // 0, 1, 1 and 4, character 3 leads to glyph 1. Both searches need the glyphs in reading order.
    auto& glyphs = text.row.glyphs;
    auto after = std::ranges::upper_bound(glyphs, character, {}, &RowGlyph::character);
    if (after != glyphs.begin()) character = (after - 1)->character;
    return static_cast<int>(std::ranges::lower_bound(glyphs, character, {}, &RowGlyph::character) - glyphs.begin());
}

// A position within a tag, or between the bytes of a character, leads to the next character. With
// a tag of 3 bytes before an "é" of 2, the positions 0 to 3 give character 0, and 4 gives 1.
int CharacterAt(const PlacedText& text, size_t position) {
    return static_cast<int>(std::ranges::lower_bound(text.marked.places, position) - text.marked.places.begin());
}

/// Turns placed glyphs into quads for one page.
class MeshWriter {
public:
    // Empties the mesh and takes the atlas's current page, so each attempt after a turned page
    // needs a new writer.
    MeshWriter(const PlacedText& text, TextMesh& mesh, Color color, float resolution, float sharpness)
        : text(text), mesh(mesh), color(color), resolution(resolution), sharpness(sharpness) {
        mesh.quads.clear();
        mesh.page = atlas.Page();
    }

    /// Returns false when the page is full.
    bool Write(const TextLimits& visible) {
        // Counted over all lines. With a limit of 2, writing stops at the glyph that starts the
        // third word.
        int words = 0;
        for (int i = 0; i < std::min(text.shownLines, visible.lines); i++) {
            const TextLine& line = text.lines[i];
            int end = line.first;
            for (; end < line.shownEnd; end++) {
                const RowGlyph& glyph = text.row.glyphs[end];
                words += glyph.Is(RowGlyph::StartsWord);
                // A ligature goes by its first character: it is shown whole or not at all.
                if (glyph.character >= visible.characters || words > visible.words) break;
                if (!AddGlyph(glyph, line.baseline)) return false;
            }
            AddUnderlines(line, std::min(end, line.contentEnd));
            // A limit was reached inside this line, so neither its mark nor the next lines follow.
            if (end < line.shownEnd) break;
            if (line.mark && !AddGlyph(*line.mark, line.baseline)) return false;
        }
        return true;
    }

private:
    Color ColorOf(const MarkedText::Span& span) const {
        // A span's own color takes just the alpha of the text's color, so that the whole text
        // fades together.
        return span.color ? Color(*span.color) * Color{1, 1, 1, color.a} : color;
    }

    bool AddGlyph(const RowGlyph& glyph, float baseline) {
        // What needs no quad counts as written, because false makes the caller turn the page.
        if (glyph.traits & (RowGlyph::Blank | RowGlyph::NewLine) || glyph.size <= 0) return true;
        // A glyph too large for the atlas is drawn in fewer pixels. The quad is divided by the
        // same scale, so it keeps its size in the box and only loses sharpness.
        float scale = std::min(resolution, GlyphAtlas::LargestSize / glyph.size) * sharpness;
        float x = (glyph.pen + glyph.x) * scale, y = std::round((baseline + glyph.y) * scale);
        // The sum isn't finite if either of them isn't.
        if (!std::isfinite(x + y)) return true;
        const GlyphAtlas::Glyph* drawn = atlas.Find(glyph.face, glyph.glyph, glyph.size * scale, x);
        if (!drawn) return false;
        if (drawn->place.width == 0) return true;
        const Rect& place = drawn->place;
        // A glyph with colors of its own is tinted white and takes only the alpha from this one.
        Color own = ColorOf(text.marked.spans[glyph.span]);
        mesh.quads.push_back({{(x + place.x) / scale, (y + place.y) / scale, place.width / scale, place.height / scale},
                              drawn->texture,
                              drawn->isColored ? Color::White().WithAlpha(own.a) : own});
        return true;
    }

    /// One for each stretch of glyphs that look alike and stand side by side.
    void AddUnderlines(const TextLine& line, int end) {
        auto& glyphs = text.row.glyphs;
        for (int first = line.first, next; first < end; first = next) {
            const MarkedText::Span& span = text.marked.spans[glyphs[first].span];
            // Needs both minimum and maximum, since pens go down where text runs from right to
            // left. Room is included, so the line doesn't break off in the gaps of justified text.
            float left = glyphs[first].pen, right = left;
            for (next = first;
                 next < end && glyphs[next].span == glyphs[first].span && glyphs[next].level == glyphs[first].level;
                 next++) {
                left = std::min(left, glyphs[next].pen);
                right = std::max(right, glyphs[next].pen + glyphs[next].advance + glyphs[next].room);
            }
            if (!span.underlined) continue;
            auto& metrics = text.style.font->Face(span.bold, span.italic).Lengths();
            // Whole pixels, and at least one, keep thin lines visible and equally thick: 0.05 at
            // size 24 and 2 pixels for each unit is 2.4, drawn as 2.
            float thickness = std::max(1.0f, std::round(metrics.underlineThickness * span.size * resolution));
            float middle = (line.baseline - metrics.underlineOffset * span.size) * resolution;
            float bottom = std::round(middle - thickness / 2);
            // The texture place has no size, so all corners read the same point.
            Vector2 white = atlas.White();
            Rect place = Rect::Between({std::round(left * resolution), bottom},
                                       {std::round(right * resolution), bottom + thickness});
            mesh.quads.push_back(
                {{place.x / resolution, place.y / resolution, place.width / resolution, place.height / resolution},
                 {white.x, white.y, 0, 0},
                 ColorOf(span)});
        }
    }

    GlyphAtlas& atlas = GlyphAtlas::Shared();
    const PlacedText& text;
    TextMesh& mesh;
    Color color;
    float resolution; ///< pixels for each unit
    float sharpness;
};

}

// These are defined here because Content is complete only in this file.
TextLayout::TextLayout() : content(std::make_unique<Content>()) {}
TextLayout::TextLayout(TextLayout&&) noexcept = default;
TextLayout& TextLayout::operator=(TextLayout&&) noexcept = default;
TextLayout::~TextLayout() = default;

void TextLayout::SetText(std::string_view text) {
    if (content->text == text) return;
    content->text = text;
    content->isShaped = false;
}

void TextLayout::SetStyle(const TextStyle& style) {
    if (content->style == style) return;
    content->style = style;
    // A size that isn't finite would spread into all widths, so it counts as 0.
    content->style.size = std::isfinite(style.size) ? std::clamp(style.size, 0.0f, MarkedText::MaxSize) : 0;
    content->isShaped = false;
}

// The width needs no check here: Place hands it to Break, which compares it with the one that the
// lines were made for.
void TextLayout::SetBox(const Rect& box) {
    if (content->box == box) return;
    content->box = box;
    content->isPlaced = false;
}

const std::string& TextLayout::Text() const { return content->text; }
const TextStyle& TextLayout::Style() const { return content->style; }

// Holds for letters at full size, even while the box makes them smaller.
float TextLayout::PreferredWidth() const {
    content->Shape();
    return content->naturalWidth + content->style.margins.left + content->style.margins.right;
}

// Breaks the very lines that the box uses. A width other than the box's discards their places, and
// the next Place has to break them again, so asking for both in turn is slow. A width that the
// margins use up counts as no limit.
float TextLayout::PreferredHeight(float width) const {
    auto& margins = content->style.margins;
    content->Break(width - margins.left - margins.right);
    return content->height + margins.top + margins.bottom;
}

// Goes by all lines, including those that were cut off.
bool TextLayout::IsOverflowing() const {
    content->Place();
    Rect inner = content->Inner();
    return content->width > inner.width + content->Tolerance() || content->height > inner.height + content->Tolerance();
}

int TextLayout::CharacterCount() const {
    content->Shape();
    return static_cast<int>(content->marked.characters.size());
}

int TextLayout::WordCount() const {
    content->Shape();
    return static_cast<int>(
        std::ranges::count_if(content->row.glyphs, [](auto& glyph) { return glyph.Is(RowGlyph::StartsWord); }));
}

// The line that an empty text has for its caret isn't counted.
int TextLayout::LineCount() const {
    content->Place();
    return content->row.glyphs.empty() ? 0 : static_cast<int>(content->lines.size());
}

TextRange TextLayout::Word(int index) const {
    content->Shape();
    auto& glyphs = content->row.glyphs;
    int first = -1;
    for (const RowGlyph& glyph : glyphs) {
        bool ends = glyph.traits & (RowGlyph::StartsWord | RowGlyph::Blank | RowGlyph::NewLine);
        // Comes before the test for a start, so that a word right behind another one ends it. In
        // "ab cd", index 1 starts at 3 and runs to the text's end, which gives a count of 2.
        if (first >= 0 && ends) return {first, glyph.character - first};
        if (glyph.Is(RowGlyph::StartsWord) && index-- == 0) first = glyph.character;
    }
    return first >= 0 ? TextRange{first, CharacterCount() - first} : TextRange{};
}

TextRange TextLayout::Line(int index) const {
    content->Place();
    if (index < 0 || index >= LineCount()) return {};
    int first = CharacterOf(*content, content->lines[index].first);
    // The end is where the next line begins, so blanks and the line break at the end are included.
    return {first, CharacterOf(*content, content->lines[index].end) - first};
}

std::vector<Rect> TextLayout::Boxes(TextRange characters) const {
    content->Place();
    std::vector<Rect> boxes;
    auto& glyphs = content->row.glyphs;
    int end = characters.first + characters.count;
    for (const TextLine& line : content->lines) {
        if (line.first == line.end || glyphs[line.end - 1].character < characters.first) continue;
        if (glyphs[line.first].character >= end) break;
        bool isNew = true;
        for (int glyph = line.first; glyph < line.shownEnd;) {
            Cluster cluster = ClusterAt(*content, glyph);
            glyph = cluster.end;
            // The range may cover only part of a ligature.
            int from = std::max(cluster.character, characters.first), to = std::min(cluster.characterEnd, end);
            if (from >= to) continue;
            // The edge of the later character is the left one where text runs from right to left.
            auto [left, right] = std::minmax({cluster.Edge(from), cluster.Edge(to)});
            Rect box{left, line.baseline - line.descent, right - left, line.Height()};
            // Neighbours on a line are joined into one box. Where both directions meet, a range
            // can be in pieces, and each piece gets its own.
            bool touches = !isNew && left <= boxes.back().Max().x + content->Tolerance() &&
                           right >= boxes.back().x - content->Tolerance();
            if (touches)
                boxes.back() = Rect::Between({std::min(left, boxes.back().x), box.y},
                                             {std::max(right, boxes.back().Max().x), box.Max().y});
            else boxes.push_back(box);
            isNew = false;
        }
    }
    return boxes;
}

const std::vector<TextLink>& TextLayout::Links() const {
    content->Shape();
    return content->marked.links;
}

int TextLayout::FindLink(Vector2 point) const {
    if (Links().empty()) return -1;
    content->Place();
    for (const TextLine& line : content->lines) {
        // The lower edge belongs to the line, the upper one doesn't: on a border between two
        // lines, a point hits one of them.
        if (point.y < line.baseline - line.descent || point.y >= line.baseline + line.ascent) continue;
        for (int glyph = line.first; glyph < line.shownEnd;) {
            Cluster cluster = ClusterAt(*content, glyph);
            glyph = cluster.end;
            if (point.x < cluster.left || point.x >= cluster.right) continue;
            for (size_t i = 0; i < Links().size(); i++) {
                // A cluster belongs to the link that holds its first character.
                int after = cluster.character - Links()[i].characters.first;
                if (after >= 0 && after < Links()[i].characters.count) return static_cast<int>(i);
            }
        }
    }
    return -1;
}

size_t TextLayout::CaretAt(Vector2 point) const {
    content->Place();
    auto& lines = content->lines;
    // Lines go downward, so this is the first whose lower edge isn't above the point. The space
    // between two lines counts for the lower one, and a point below them all goes to the last.
    auto line = std::ranges::find_if(lines, [&](auto& line) { return point.y >= line.baseline - line.descent; });
    if (line == lines.end()) --line;

    // Stays the answer for a line without glyphs.
    int nearest = CharacterOf(*content, line->first);
    float distance = std::numeric_limits<float>::infinity();
    for (int glyph = line->first; glyph < line->end;) {
        Cluster cluster = ClusterAt(*content, glyph);
        glyph = cluster.end;
        // Behind the last character of a line that goes on, the caret would stand in the next one.
        int last = cluster.characterEnd - (glyph == line->end && &*line != &lines.back());
        auto characters = std::u32string_view(content->marked.characters).substr(0, cluster.characterEnd);
        // Steps from one whole character to the next: the caret can stand inside a ligature, but
        // not between a letter and its accent.
        for (int at = cluster.character; at <= last; at = static_cast<int>(CharacterEnd(characters, at))) {
            // At equal distance the earlier one stays.
            if (std::abs(cluster.Edge(at) - point.x) >= distance) continue;
            distance = std::abs(cluster.Edge(at) - point.x);
            nearest = at;
        }
    }
    return content->marked.places[nearest];
}

Rect TextLayout::CaretBox(size_t position) const {
    content->Place();
    auto& glyphs = content->row.glyphs;
    int character = CharacterAt(*content, position);
    bool isAtEnd = character >= CharacterCount();
    // In both cases the last line is empty, and the caret stands where it would begin.
    if (glyphs.empty() || (isAtEnd && glyphs.back().Is(RowGlyph::NewLine))) {
        const TextLine& line = content->lines.back();
        return {line.left, line.baseline - line.descent, 0, line.Height()};
    }
    // At the text's end this finds the last cluster, and Edge gives the side where it ends.
    int glyph = GlyphOf(*content, character);
    // The last line that begins at or before the glyph.
    const TextLine& line = *(std::ranges::upper_bound(content->lines, glyph, {}, &TextLine::first) - 1);
    return {ClusterAt(*content, glyph).Edge(character), line.baseline - line.descent, 0, line.Height()};
}

size_t TextLayout::NextCaret(size_t position) const {
    content->Shape();
    int character = CharacterAt(*content, position);
    if (character >= CharacterCount()) return content->text.size();
    // This is where the next character begins, behind any tags between them. In an "a", a tag of 3
    // bytes and a "b", the caret goes from 0 to 4.
    return content->marked.places[CharacterEnd(content->marked.characters, character)];
}

size_t TextLayout::PreviousCaret(size_t position) const {
    content->Shape();
    const std::u32string& characters = content->marked.characters;
    auto end = static_cast<size_t>(CharacterAt(*content, position));
    if (end == 0) return 0;
    // Only from a plain character on is it known where the ones behind it begin.
    size_t first = end - 1;
    while (first > 0 && characters[first] >= 0x300) first--;
    while (CharacterEnd(characters, first) < end) first = CharacterEnd(characters, first);
    // From behind an "e" with a separate accent, the way back leads over the accent to the "e",
    // whose character ends at the caret, so this is the place of the "e".
    return content->marked.places[first];
}

void TextLayout::BuildMesh(TextMesh& mesh, Color color, float pixelsPerUnit, const TextLimits& visible) const {
    content->Place();
    // A page that is full is followed by an empty one, which is larger when that took less than a minute. A text that
    // needs more gets a larger one to itself, and what doesn't fit even there is drawn less sharply.
    constexpr int usual = 2048, largest = 4096;
    auto& atlas = GlyphAtlas::Shared();
    float sharpness = 1;
    // On a page of 512 that is half a minute old, the attempts after the first get 1024, 2048 and
    // 4096, then 4096 at half the sharpness, a quarter and so on. Each attempt makes a new writer,
    // which drops the quads of the one before.
    for (int tried = 0; !MeshWriter(*content, mesh, color, pixelsPerUnit, sharpness).Write(visible);) {
        if (tried == largest) sharpness /= 2;
        tried = tried ? std::min(tried * 2, largest)
                      : std::min(atlas.Page()->Size() * (atlas.PageAge() < 60 ? 2 : 1), usual);
        atlas.TurnPage(tried);
    }
    if (mesh.quads.empty()) mesh.page = nullptr;
}

}
