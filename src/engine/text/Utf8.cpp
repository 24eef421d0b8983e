/*
 * Converts between UTF-8 and 32-bit characters. The two whole-string functions only loop over the
 * single-character ones, so the decoding rules stand in TakeCharacter alone. It always moves the
 * position on by at least one byte, which is what ends the loop in ToCharacters.
 */
#include "engine/text/Utf8.h"

namespace merivo {

char32_t TakeCharacter(std::string_view text, size_t& at) {
    auto byte = [&](size_t i) { return at + i < text.size() ? static_cast<uint8_t>(text[at + i]) : 0u; };
    unsigned first = byte(0);
    size_t length = first < 0x80 ? 1 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    char32_t character = length == 1 ? first : first & (0x7F >> length);
    bool isValid = length == 1 || (first >= 0xC2 && first < 0xF5);
    for (size_t i = 1; i < length; i++) {
        isValid &= (byte(i) & 0xC0) == 0x80;
        character = character << 6 | (byte(i) & 0x3F);
    }
    static constexpr char32_t smallest[] = {0, 0x80, 0x800, 0x10000};
    isValid &= character >= smallest[length - 1] && character < 0x110000 && (character < 0xD800 || character >= 0xE000);
    // After an error only one byte is skipped, so a good character behind a broken start is still
    // read: C3 41 gives U+FFFD, then "A".
    at += isValid ? length : 1;
    return isValid ? character : 0xFFFD;
}

void AppendCharacter(std::string& text, char32_t character) {
    if (character < 0x80) {
        text += static_cast<char>(character);
        return;
    }
    // Counts the continuation bytes. U+20AC has two: E0 | 2 gives E2, then 82 and AC follow.
    int rest = character < 0x800 ? 1 : character < 0x10000 ? 2 : 3;
    static constexpr int marks[] = {0, 0xC0, 0xE0, 0xF0};
    text += static_cast<char>(marks[rest] | character >> (6 * rest));
    while (rest-- > 0) text += static_cast<char>(0x80 | (character >> (6 * rest) & 0x3F));
}

std::u32string ToCharacters(std::string_view text) {
    std::u32string characters;
    characters.reserve(text.size());
    for (size_t at = 0; at < text.size();) characters += TakeCharacter(text, at);
    return characters;
}

std::string ToUtf8(std::u32string_view characters) {
    std::string text;
    text.reserve(characters.size());
    for (char32_t character : characters) AppendCharacter(text, character);
    return text;
}

}
