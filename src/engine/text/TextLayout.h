#pragma once

#include <cstddef>
#include <limits>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/text/GlyphPage.h"
#include "engine/text/TextStyle.h"

namespace merivo {

/// Characters of a text as it is shown, without its tags.
struct TextRange {
    int first = 0, count = 0;
    bool operator==(const TextRange&) const = default;
};

struct TextLink {
    std::string id;
    std::string text;
    TextRange characters;
    TextRange idPlace; ///< in the given text, tags included, counted in 16-bit units
};

/// How much of a text is shown; the rest keeps its place.
struct TextLimits {
    int characters = std::numeric_limits<int>::max();
    int words = std::numeric_limits<int>::max();
    int lines = std::numeric_limits<int>::max();
    bool operator==(const TextLimits&) const = default;
};

/// Sets a text into a box. Everything is worked out when it is asked for, and only after a change.
class TextLayout {
public:
    TextLayout();
    TextLayout(TextLayout&&) noexcept;
    TextLayout& operator=(TextLayout&&) noexcept;
    ~TextLayout();

    /// UTF-8; what isn't is shown as a replacement character.
    void SetText(std::string_view text);
    void SetStyle(const TextStyle& style);
    /// Places that are given and taken below are in the coordinates of this box; y grows upwards.
    void SetBox(const Rect& box);

    const std::string& Text() const;
    const TextStyle& Style() const;

    /// The size that holds the whole text, margins included: unwrapped, and wrapped to a width.
    float PreferredWidth() const;
    float PreferredHeight(float width) const;
    bool IsOverflowing() const;

    int CharacterCount() const;
    int WordCount() const;
    int LineCount() const;
    TextRange Word(int index) const;
    TextRange Line(int index) const;
    /// One box for each stretch that stands together: for selections, links and words.
    std::vector<Rect> Boxes(TextRange characters) const;

    const std::vector<TextLink>& Links() const;
    /// The index of the link at a point, or -1.
    int FindLink(Vector2 point) const;

    /// Caret positions are byte positions in the text.
    size_t CaretAt(Vector2 point) const;
    /// Without width, as high as its line.
    Rect CaretBox(size_t position) const;
    size_t NextCaret(size_t position) const;
    size_t PreviousCaret(size_t position) const;

    /// Glyphs are drawn for the pixels that they will cover. They are sharp when the origin of the box's coordinates
    /// lies on a whole pixel, so whoever draws rounds it; moving a text then needs no new mesh.
    void BuildMesh(TextMesh& mesh, Color color, float pixelsPerUnit, const TextLimits& visible = {}) const;

private:
    struct Content;
    std::unique_ptr<Content> content;
};

}
