#pragma once

#include <optional>
#include <vector>

#include "engine/text/TextLayout.h"

namespace merivo {

/// A text after its tags were read: what is shown, and how.
struct MarkedText {
    static constexpr float MaxSize = 10000;

    /// How the characters look from `first` up to the next span.
    struct Span {
        int first = 0;
        float size = 0;
        bool bold = false, italic = false, underlined = false;
        std::optional<Color32> color;
    };

    std::u32string characters;
    std::vector<uint32_t> places; ///< of each character in the source, in bytes, and of its end
    std::vector<Span> spans;      ///< at least one
    std::vector<TextLink> links;

    void Read(std::string_view source, const TextStyle& style);
};

}
