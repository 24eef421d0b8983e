#pragma once

#include <string>
#include <string_view>

namespace merivo {

/// Reads the character at `at` and moves on to the next one; U+FFFD for every byte that belongs to none.
char32_t TakeCharacter(std::string_view text, size_t& at);
void AppendCharacter(std::string& text, char32_t character);

/// Each character as one number.
std::u32string ToCharacters(std::string_view text);
std::string ToUtf8(std::u32string_view characters);

}
