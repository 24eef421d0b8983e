/*
 * Compares, trims and rebuilds UTF-8 texts. What depends on characters takes the text apart into
 * code points first, so that a character of several bytes is never cut in two. Comparisons that
 * ignore case mostly go through Folded, which turns both sides into upper case. What is cut out
 * afterwards comes from the text as it was given, with its own case.
 */
#include "foundation/extensions/Strings.h"

#include "engine/core/Exceptions.h"
#include "engine/records/Scalars.h"
#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"

namespace merivo {

// Blanks beyond ASCII count too, such as the no-break space 0xA0. The zero-width space 0x200B is
// not among them.
static bool IsWhiteSpace(char32_t character) {
    return (character >= 9 && character <= 13) || character == ' ' || character == 0x85 || character == 0xA0 ||
           character == 0x1680 || (character >= 0x2000 && character <= 0x200A) || character == 0x2028 ||
           character == 0x2029 || character == 0x202F || character == 0x205F || character == 0x3000;
}

// An empty text counts as well, since nothing is left of it either way.
bool IsNullOrWhiteSpace(std::string_view text) { return Trim(text).empty(); }

std::string FirstCharToUpper(std::string_view source) {
    if (source.empty()) throw ArgumentNullException("source");
    size_t rest = 0;
    // Moves `rest` behind the first character, which may have several bytes: in "état" it becomes
    // 2, and the bytes from there on are appended unchanged.
    char32_t first = TakeCharacter(source, rest);
    return ToUtf8({&(first = ToUpper(first)), 1}).append(source.substr(rest));
}

std::string RemoveWhiteSpace(std::string_view text) {
    std::string rest;
    // `start` is where the current character begins and `at` where the next one does, so the bytes
    // between them are copied as they are.
    for (size_t at = 0, start = 0; at < text.size(); start = at)
        if (!IsWhiteSpace(TakeCharacter(text, at))) rest += text.substr(start, at - start);
    return rest;
}

// Each code point is replaced by exactly one other, but the number of bytes may change.
static std::string Changed(std::string_view text, char32_t (*change)(char32_t)) {
    std::string changed;
    for (size_t at = 0; at < text.size();) AppendCharacter(changed, change(TakeCharacter(text, at)));
    return changed;
}

// The parameter type of Changed picks the overload for single characters, so this doesn't call
// itself.
std::string ToLower(std::string_view text) { return Changed(text, ToLower); }
std::string ToUpper(std::string_view text) { return Changed(text, ToUpper); }

std::string_view Trim(std::string_view text) {
    // For "  hi " they become 2 and 4. If there are only blanks, `end` stays 0 and the result is
    // empty. The result is a view into `text`, which has to outlive it.
    size_t first = text.size(), end = 0;
    for (size_t at = 0, start = 0; at < text.size(); start = at)
        if (!IsWhiteSpace(TakeCharacter(text, at))) {
            first = std::min(first, start);
            end = at;
        }
    return end > first ? text.substr(first, end - first) : std::string_view();
}

static bool IgnoresCase(StringComparison comparison) {
    switch (comparison) {
        case StringComparison::CurrentCulture:
        case StringComparison::InvariantCulture:
        case StringComparison::Ordinal:
            return false;
        case StringComparison::CurrentCultureIgnoreCase:
        case StringComparison::InvariantCultureIgnoreCase:
        case StringComparison::OrdinalIgnoreCase:
            return true;
    }
    // Reached only with a number cast to the enum that none of its members has.
    throw ArgumentException("comp is not a member of StringComparison", "comp");
}

// One character stays one character, so positions and lengths found in the result also hold for
// the unfolded characters. TrimPrefix and TrimSuffix count on that.
static std::u32string Folded(std::string_view text, StringComparison comparison = StringComparison::OrdinalIgnoreCase) {
    std::u32string characters = ToCharacters(text);
    if (IgnoresCase(comparison))
        for (char32_t& character : characters) character = ToUpper(character);
    return characters;
}

bool Equals(std::string_view a, std::string_view b, StringComparison comparison) {
    return IgnoresCase(comparison) ? EqualsIgnoringCase(a, b) : a == b;
}

bool Contains(std::string_view source, std::string_view substring, StringComparison comparison) {
    // An empty substring is found in every text.
    return Folded(source, comparison).find(Folded(substring, comparison)) != std::u32string::npos;
}

std::string TrimPrefix(std::string_view input, std::string_view prefix, StringComparison comparison) {
    std::u32string folded = Folded(prefix, comparison);
    if (!Folded(input, comparison).starts_with(folded)) return std::string(input);
    // Cuts by characters, not bytes: taking "état-" from "ÉTAT-x" drops five characters and leaves
    // "x".
    return ToUtf8(ToCharacters(input).substr(folded.size()));
}

std::string TrimSuffix(std::string_view input, std::string_view suffix, StringComparison comparison) {
    std::u32string folded = Folded(suffix, comparison), whole = ToCharacters(input);
    if (!Folded(input, comparison).ends_with(folded)) return std::string(input);
    // Ignoring case, ".txt" is taken from "file.TXT" by keeping 8 - 4 characters, which gives
    // "file".
    return ToUtf8(whole.substr(0, whole.size() - folded.size()));
}

std::string ToHex(std::string_view bytes) {
    static constexpr std::string_view digits = "0123456789ABCDEF";
    std::string text;
    // The byte has to be unsigned, as a negative one would index outside of the digits. 0xAB gives
    // "A" from its upper half and "B" from its lower one.
    for (unsigned char byte : bytes) (text += digits[byte >> 4]) += digits[byte & 15];
    return text;
}

std::string Join(std::string_view separator, std::span<const std::string> texts) {
    std::string joined;
    for (auto& text : texts) {
        // Goes by position and not by whether `joined` is empty, so an empty first text still gets
        // its separator: "" and "a" become ",a".
        if (&text != texts.data()) joined += separator;
        joined += text;
    }
    return joined;
}

std::string RemoveBrackets(std::string_view source, BracketType type, BracketContents contents) {
    static constexpr std::string_view pairs[] = {"()", "[]", "{}", "<>"};
    // The cast makes negative values huge, so one comparison catches both ends.
    if (static_cast<size_t>(type) >= std::size(pairs))
        throw KeyNotFoundException("There are no brackets of type " + std::to_string(static_cast<int>(type)) + ".");
    std::string_view pair = pairs[static_cast<int>(type)];
    std::string text(source);
    // Each bracket becomes a blank, which keeps words apart: "a(b)c" turns into "a b c".
    if (contents == BracketContents::Keep)
        for (size_t at = 0; (at = text.find_first_of(pair, at)) != text.npos;) text[at] = ' ';
    else
        for (size_t open, close;
             (open = text.find(pair[0])) != text.npos && (close = text.find(pair[1], open)) != text.npos;) {
            // With a blank on both sides, one of them goes too, or two would be left in a row. The
            // flag counts as 1 in the length to erase. An opening bracket without a closing one
            // after it ends the loop and stays.
            bool stoodApart = open > 0 && close + 1 < text.size() && text[open - 1] == ' ' && text[close + 1] == ' ';
            text.erase(open, close + 1 - open + stoodApart);
        }
    return std::string(Trim(text));
}

// Pairs don't reach across blanks: "to be" gives TO and BE, but not OB.
static std::vector<std::pair<char32_t, char32_t>> LetterPairs(std::string_view text) {
    std::u32string letters = Folded(text);
    std::vector<std::pair<char32_t, char32_t>> pairs;
    for (size_t i = 1; i < letters.size(); i++)
        if (!IsWhiteSpace(letters[i - 1]) && !IsWhiteSpace(letters[i])) pairs.emplace_back(letters[i - 1], letters[i]);
    return pairs;
}

float PercentMatchTo(std::string_view text, std::string_view other) {
    auto mine = LetterPairs(text), others = LetterPairs(other);
    // Has to be counted before the shared pairs are taken out of `others`.
    size_t total = mine.size() + others.size();
    // Leaves the shared pairs in `mine`. Each match uses up its partner, so repeated pairs count
    // only as often as both texts have them. "night" and "nacht" have four pairs each and share
    // HT, which gives 2 * 1 / 8 = 0.25.
    std::erase_if(mine, [&](auto& pair) {
        auto found = std::ranges::find(others, pair);
        if (found == others.end()) return true;
        others.erase(found);
        return false;
    });
    return 2.0f * static_cast<float>(mine.size()) / static_cast<float>(total);
}

std::string WrapWithTag(std::string_view text, std::string_view tag) {
    return std::string("<").append(tag).append(">").append(text).append("</").append(tag).append(">");
}

// The parameter goes into the opening tag only: "<color=red>text</color>".
std::string WrapWithTagParam(std::string_view text, std::string_view tag, std::string_view parameter) {
    return std::string("<")
        .append(tag)
        .append("=")
        .append(parameter)
        .append(">")
        .append(text)
        .append("</")
        .append(tag)
        .append(">");
}

}
