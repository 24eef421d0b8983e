/*
 * Fills numbered places in a text and prepares values for sentences of either direction. FillAll
 * copies the plain text, resolves doubled braces and passes what stands between single ones to
 * Fill, which reads index, width and specifier. The text for a place comes from a callback, and
 * that is where CompositeFormat and FormatValue differ: the first ignores the specifier, the
 * second applies it to numbers.
 */
#include "foundation/extensions/CompositeFormat.h"

#include <charconv>

#include "engine/core/Exceptions.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"
#include "foundation/extensions/NumberFormat.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

constexpr int widest = 1'000'000; // formats come from downloaded texts

/// "0", "0,8" or "0:F2", from between the braces.
template <class Write>
static std::string Fill(std::string_view place, size_t count, Write write) {
    // The colon is split off before the comma is looked for, so a comma in the specifier is not
    // taken for a width. Without a colon the specifier is empty.
    size_t colon = std::min(place.find(':'), place.size());
    std::string_view specifier = place.substr(std::min(colon + 1, place.size()));
    place = place.substr(0, colon);
    size_t comma = std::min(place.find(','), place.size());
    auto read = [](std::string_view digits) {
        digits = Trim(digits); // people write "{0, 8}"
        int number = 0;
        auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
        // The whole piece must be a number: "{}", "{0,}" and "{0x}" all throw.
        if (error != std::errc() || end != digits.data() + digits.size()) throw FormatException();
        return number;
    };
    int index = read(place.substr(0, comma));
    int width = comma < place.size() ? read(place.substr(comma + 1)) : 0;
    // Checked before the callback runs, which may therefore use the index unchecked. The width
    // limits also keep std::abs within the range of int.
    if (index < 0 || index >= static_cast<int>(count) || width < -widest || width > widest) throw FormatException();

    std::string text = write(static_cast<size_t>(index), specifier);
    // Bytes that continue a UTF-8 character are left out: "é" has two bytes but counts as one, so
    // a width of 4 adds three blanks.
    auto length = std::ranges::count_if(text, [](char byte) { return (byte & 0xC0) != 0x80; }); // of its characters
    if (length < std::abs(width)) text.insert(width > 0 ? 0 : text.size(), std::abs(width) - length, ' ');
    return text;
}

template <class Write>
static std::string FillAll(std::string_view format, size_t count, Write write) {
    std::string text;
    for (size_t i = 0; i < format.size(); i++) {
        char c = format[i];
        if (c != '{' && c != '}') {
            text += c;
        } else if (i + 1 < format.size() && format[i + 1] == c) {
            text += c;
            i++;
        } else {
            size_t end = format.find('}', i);
            // A closing brace without a partner is as much an error as an opening one that is
            // never closed.
            if (c == '}' || end == std::string_view::npos) throw FormatException();
            text += Fill(format.substr(i + 1, end - i - 1), count, write);
            i = end;
        }
    }
    return text;
}

std::string CompositeFormat(std::string_view format, const std::vector<std::string>& arguments) {
    // What stands behind a colon is for numbers, and these are texts.
    return FillAll(format, arguments.size(), [&](size_t index, std::string_view) { return arguments[index]; });
}

std::string FormatValue(std::string_view format, const Value& value) {
    return FillAll(format, 1, [&](size_t, std::string_view specifier) {
        bool isNumber =
            value.Is<int>() || value.Is<uint8_t>() || value.Is<float>() || value.Is<int64_t>() || value.Is<double>();
        return isNumber ? FormatNumber(value, specifier) : value.ToText();
    });
}

std::string Isolated(std::string_view value, std::string_view sentence) {
    // Only the digits 0 to 9 count, so a phone number with a plus or blanks is still isolated. An
    // empty value passes as a number and stays empty.
    const bool isNumber = std::ranges::all_of(value, [](char digit) { return digit >= '0' && digit <= '9'; });
    if (isNumber || std::ranges::none_of(ToCharacters(sentence), &IsRightToLeft)) return std::string(value);
    // U+2068 opens an isolate that takes its direction from its first strong character, and U+2069
    // closes it, so value and sentence don't reorder each other.
    return "\u2068" + std::string(value) + "\u2069";
}

}
