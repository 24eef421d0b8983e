#pragma once

#include <cstddef>
#include <string>
#include <string_view>

namespace merivo {

/// Blanks stretch, and hang over the end of a line.
constexpr bool IsBlank(char32_t character) { return character == ' ' || character == '\t' || character == 0x3000; }

/// Written without blanks, so that a line can end at any of them: ideographs, kana, full-width forms, emoji.
constexpr bool IsIdeographic(char32_t character) {
    return (character >= 0x2E80 && character < 0xA000) || (character >= 0xF900 && character < 0xFB00) ||
           (character >= 0xFF00 && character < 0xFFE0) || (character >= 0x1F000 && character < 0x40000);
}

/// Written from right to left, or able to turn the text after it.
constexpr bool IsRightToLeft(char32_t character) {
    return (character >= 0x590 && character < 0x900) || (character >= 0xFB1D && character < 0xFE00) ||
           (character >= 0xFE70 && character < 0xFF00) || (character >= 0x10800 && character < 0x11000) ||
           (character >= 0x1E800 && character < 0x1F000) || character == 0x200F || character == 0x202B ||
           character == 0x202E || character == 0x2067;
}

/// Letters that hang together, so that nothing may be put between them.
constexpr bool IsCursive(char32_t character) {
    return (character >= 0x600 && character < 0x780) || (character >= 0x8A0 && character < 0x900) ||
           (character >= 0xFB50 && character < 0xFE00) || (character >= 0xFE70 && character < 0xFF00);
}

/// Where the character that begins at `first` ends: its accents, joined emoji and the like belong to it.
size_t CharacterEnd(std::u32string_view text, size_t first);

/// Whether a new line can begin at `index`, which is neither the text's start nor inside a character.
bool CanBreakBefore(std::u32string_view text, size_t index);

/// Whether a word that is too long for a line may go on with this letter in the next one, after a hyphen: where a
/// syllable begins, as far as that shows without a dictionary.
bool CanHyphenateBefore(std::u32string_view text, size_t index);

// Of any script.
bool IsLetter(char32_t character);
bool IsDigit(char32_t character);
char32_t ToUpper(char32_t character);
char32_t ToLower(char32_t character);

/// With accents apart from their letters, and in one order: texts that look alike are alike then, however they were
/// written.
std::u32string Decomposed(std::u32string_view text);

}
