/*
 * Turns CSS text into rules and weighs selectors. `Parse` has `ReadSource` clean the text, then
 * cuts it into selectors and blocks with `Find` and `SkipBlock`; `ReadSelector` breaks a selector
 * down into lists, chains and simple parts, and `ReadDeclarations` has `ReadTerm` sort out each
 * value. Until they are stored, the pieces are views into the cleaned text, which must stay in
 * place, because line numbers are worked out from their addresses. `CalculateSpecificity` works on
 * the finished selectors.
 */
#include "ui/styling/StyleSheet.h"

#include <charconv>

#include "engine/core/Exceptions.h"
#include "foundation/extensions/Sequences.h"
#include "foundation/extensions/Strings.h"
#include "ui/styling/HtmlColorUtility.h"

namespace merivo {

namespace {

constexpr bool IsBlank(char c) { return c == ' '; } // control characters are gone by then

/// Where the quoted part that begins at `at` ends; `at` itself when the quote has no partner.
size_t EndOfQuote(std::string_view text, size_t at) {
    size_t end = text.find(text[at], at + 1);
    return end == text.npos ? at : end;
}

struct Source {
    std::string text;               ///< without comments and control characters
    std::vector<size_t> lineStarts; ///< of all lines but the first

    // `part` has to be a view into `text`. With `a{}` and `b{}` on two lines, `text` is `a{}b{}`
    // and `lineStarts` holds 3. `b` stands at 3, so one start is not behind it, and its line is 2.
    int LineOf(std::string_view part) const {
        size_t at = part.data() - text.data();
        return static_cast<int>(std::ranges::upper_bound(lineStarts, at) - lineStarts.begin()) + 1;
    }
};

Source ReadSource(std::string_view css) {
    Source source;
    std::string& text = source.text;
    text.reserve(css.size());
    auto countLines = [&](std::string_view skipped) {
        source.lineStarts.insert(source.lineStarts.end(), std::ranges::count(skipped, '\n'), text.size());
    };
    char quote = 0;
    for (size_t i = 0; i < css.size(); i++) {
        // Plain `char` may be signed, and then bytes from 0x80 up would pass for control
        // characters.
        auto c = static_cast<unsigned char>(css[i]);
        if (c < 0x20 || c == 0x7F) {
            countLines(css.substr(i, 1));
            continue;
        }
        if (c == 0xC2 && i + 1 < css.size() && static_cast<unsigned char>(css[i + 1]) < 0xA0) {
            i++; // U+0080 to U+009F
            continue;
        }
        if (quote) {
            if (css[i] == quote) quote = 0;
        } else if (css.substr(i, 2) == "/*") {
            size_t end = css.find("*/", i + 2);
            // A comment without an end takes the rest of the sheet with it.
            if (end == css.npos) break;
            countLines(css.substr(i, end - i));
            i = end + 1;
            continue;
        } else if ((c == '"' || c == '\'') && css.find(css[i], i + 1) != css.npos) {
            // Comment marks within quotes are plain text. A quote without a partner opens nothing,
            // so a stray apostrophe doesn't hide the comments behind it.
            quote = css[i];
        }
        text += css[i];
    }
    return source;
}

/// The first of the `stops` outside of quotes and, but for closing braces, outside of brackets.
size_t Find(std::string_view text, size_t at, std::string_view stops) {
    // Stops are tested before brackets are counted, so `[` can itself be a stop. A `}` among the
    // stops counts at any depth, which keeps an unclosed bracket from swallowing the rules behind
    // it. In `a(b;c);d` the search for `;` gives 6. Without a hit the result is the length of the
    // text.
    int depth = 0;
    for (; at < text.size(); at++) {
        char c = text[at];
        if (c == '"' || c == '\'') at = EndOfQuote(text, at);
        else if ((depth == 0 || c == '}') && stops.find(c) != stops.npos) return at;
        else if (c == '(' || c == '[') depth++;
        else if ((c == ')' || c == ']') && depth > 0) depth--;
    }
    return text.size();
}

/// From the opening brace to behind the closing one.
size_t SkipBlock(std::string_view text, size_t at) {
    int depth = 0;
    for (; at < text.size(); at++) {
        if (text[at] == '"' || text[at] == '\'') at = EndOfQuote(text, at);
        else if (text[at] == '{') depth++;
        else if (text[at] == '}' && --depth <= 0) return at + 1;
    }
    return at;
}

std::vector<std::string_view> Split(std::string_view text, char separator) {
    std::vector<std::string_view> parts;
    // With `<=` an empty text gives one empty part, and `a,` gives `a` and an empty one, so there
    // is always a first part.
    for (size_t at = 0; at <= text.size();) {
        size_t end = Find(text, at, {&separator, 1});
        parts.push_back(Trim(text.substr(at, end - at)));
        at = end + 1;
    }
    return parts;
}

// Values

std::optional<std::pair<double, std::string_view>> ReadNumber(std::string_view text) {
    if (text.starts_with('+')) text.remove_prefix(1);
    size_t digit = text.find_first_not_of("-.");
    // Leaves room for a minus and a dot before the first digit, as in `-.5`.
    if (digit == text.npos || digit > 2 || text[digit] < '0' || text[digit] > '9') return {}; // neither "inf" nor "nan"
    double number = 0;
    // `fixed` knows no exponents: `2e3` is read as 2, and `e3` is left over as its unit.
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number, std::chars_format::fixed);
    if (error != std::errc()) return {};
    return std::pair(number, text.substr(end - text.data()));
}

/// rgb(), rgba(), hsl() and hsla(), with commas or blanks between their parts.
std::optional<Color> ReadColorFunction(std::string_view text) {
    size_t open = text.find('(');
    if (open == text.npos || !text.ends_with(')')) return {};
    std::string name = ToLower(text.substr(0, open));
    const bool isHsl = name.starts_with("hsl");
    if (!IsAnyOf<std::string_view>(name, "rgb", "rgba", "hsl", "hsla")) return {};
    text = text.substr(open + 1, text.size() - open - 2);
    float parts[4] = {0, 0, 0, 1};
    int count = 0;
    while (!(text = text.substr(std::min(text.find_first_not_of(" ,/"), text.size()))).empty()) {
        auto read = ReadNumber(text);
        if (!read || count == 4) return {};
        auto [number, rest] = *read;
        const bool isPercent = rest.starts_with('%');
        if (rest.starts_with("deg")) rest.remove_prefix(3);
        if (isPercent) rest.remove_prefix(1);
        // What counts as 1 for this part: `rgb(255, 50%, 0, 0.5)` gives 1, 0.5, 0 and 0.5.
        float whole = isPercent ? 100 : count == 3 ? 1 : isHsl ? 360 : 255;
        parts[count++] = static_cast<float>(std::clamp(number / whole, -1000.0, 1000.0));
        text = rest;
    }
    if (count < 3) return {};
    // The hue is left out because it goes round in a circle: `-90deg` is -0.25, and without its
    // floor 0.75, which is 270 degrees.
    for (int i = isHsl ? 1 : 0; i < 4; i++) parts[i] = Clamp01(parts[i]);
    if (!isHsl) return Color{parts[0], parts[1], parts[2], parts[3]};
    auto [hue, saturation, light, alpha] = parts;
    // `k` is the place on a circle of twelve steps. For `hsl(120, 100%, 50%)` the hue adds 4: red
    // has k = 4 and gives 0.5 - 0.5 = 0, green has k = 0 and gives 0.5 + 0.5 = 1, and blue has k =
    // 8 and gives 0.
    auto channel = [&](float offset) {
        float k = std::fmod(offset + (hue - std::floor(hue)) * 12, 12.0f);
        return light - saturation * std::min(light, 1 - light) * std::clamp(std::min(k - 3, 9 - k), -1.0f, 1.0f);
    };
    return Color{channel(0), channel(8), channel(4), alpha};
}

CssUnit UnitOf(std::string_view text) {
    static constexpr std::pair<std::string_view, CssUnit> units[] = {{"", CssUnit::Number},
                                                                     {"%", CssUnit::Percentage},
                                                                     {"em", CssUnit::Ems},
                                                                     {"px", CssUnit::Pixels},
                                                                     {"pt", CssUnit::Points}};
    for (auto& [name, unit] : units)
        if (EqualsIgnoringCase(text, name)) return unit;
    return CssUnit::Other;
}

CssTerm ReadTerm(std::string_view text) {
    // The mark is cut off and nothing of it is noted in the term.
    if (size_t mark = text.rfind('!'); mark != text.npos && ToLower(Trim(text.substr(mark + 1))) == "important")
        text = Trim(text.substr(0, mark));
    CssTerm term;
    if (text.empty()) return term;
    term.text = text;
    term.kind = CssTerm::Kind::Text;
    const bool isName = text.find_first_of("#(") == text.npos;
    term.color = isName || text.front() == '#' ? HtmlColorUtility::TryParse(text) : ReadColorFunction(text);
    // A colour name stays `Text`, so it can still be read as a word; forms with `#` or brackets
    // become `Color`.
    if (term.color) {
        if (!isName) term.kind = CssTerm::Kind::Color;
    } else if (auto number = ReadNumber(text);
               number && number->second.find_first_of(" ,/()") == std::string_view::npos) {
        // The number has to stand alone: `4px` gives 4 in pixels, but `4px 8px` stays `Text`.
        term.kind = CssTerm::Kind::Number;
        term.number = number->first;
        term.unit = UnitOf(number->second);
    }
    return term;
}

// Selectors

CssSelector ReadSimple(std::string_view text) {
    CssSelector simple;
    simple.text = text;
    std::string name = ToLower(text);
    if (name == ":first-child" || name == ":last-child" || name.starts_with(":nth-"))
        simple.kind = CssSelector::Kind::Position;
    return simple;
}

/// ".card:hover" has two parts.
CssSelector ReadCompound(std::string_view text) {
    std::vector<CssSelector> parts;
    for (size_t start = 0; start < text.size();) {
        // The search starts behind the mark that opens the part, or it would stop there at once.
        // `a.card:hover` gives `a`, `.card` and `:hover`. An unclosed `[` runs to the end of the
        // text, where `min` takes back the extra 1.
        size_t end = start + 1;
        if (text.substr(start, 2) == "::") end++;
        end = text[start] == '[' ? std::min(Find(text, end, "]") + 1, text.size()) : Find(text, end, ".#:[*");
        parts.push_back(ReadSimple(text.substr(start, end - start)));
        start = end;
    }
    if (parts.size() == 1) return std::move(parts.front());
    CssSelector compound;
    compound.kind = parts.empty() ? CssSelector::Kind::Simple : CssSelector::Kind::Compound;
    compound.text = text;
    compound.parts = std::move(parts);
    return compound;
}

CssSelector ReadComplex(std::string_view text) {
    constexpr std::string_view combinators = ">+~|";
    CssSelector complex;
    complex.kind = CssSelector::Kind::Complex;
    complex.text = text;
    for (size_t at = 0; at < text.size();) {
        size_t end = Find(text, at, " >+~|");
        complex.parts.push_back(ReadCompound(text.substr(at, end - at)));
        char combinator = ' ';
        for (at = end; at < text.size() && (IsBlank(text[at]) || combinators.find(text[at]) != text.npos); at++) {
            if (IsBlank(text[at])) continue;
            if (combinator != ' ') break; // two in a row: nothing stands between them
            combinator = text[at];
        }
        // Each combinator stands at the index of the part before it. One at the very end is kept,
        // so `a >` has one part and one combinator and isn't unwrapped below.
        if (at < text.size() || combinator != ' ') complex.combinators += combinator;
    }
    if (complex.parts.size() == 1 && complex.combinators.empty()) return std::move(complex.parts.front());
    return complex;
}

CssSelector ReadSelector(std::string_view text) {
    auto members = Split(text, ',');
    if (members.size() == 1) return ReadComplex(members.front());
    CssSelector list;
    list.kind = CssSelector::Kind::List;
    list.text = text;
    for (auto member : members) list.parts.push_back(ReadComplex(member));
    return list;
}

std::vector<CssDeclaration> ReadDeclarations(std::string_view text, const Source& source) {
    std::vector<CssDeclaration> declarations;
    for (auto part : Split(text, ';')) {
        // The first colon divides, since a value may contain more of them. Parts without a colon
        // or a name are dropped, such as the empty one behind the last `;`.
        size_t colon = part.find(':');
        if (colon == part.npos || Trim(part.substr(0, colon)).empty()) continue;
        declarations.push_back(
            {std::string(Trim(part.substr(0, colon))), ReadTerm(Trim(part.substr(colon + 1))), source.LineOf(part)});
    }
    return declarations;
}

}

Ref<StyleSheet> StyleSheet::Parse(std::string_view css) {
    auto sheet = New<StyleSheet>();
    const Source source = ReadSource(css);
    const std::string_view text = source.text;
    bool hasJunk = false;
    for (size_t at = 0; (at = text.find_first_not_of(" ;}", at)) != text.npos;) {
        // An at-rule ends with `;`, as `@import` does, or has a block; it is passed over either
        // way and isn't junk.
        size_t open = Find(text, at, text[at] == '@' ? "{;" : "{;}");
        if (open == text.size() || text[open] != '{') {
            hasJunk |= text[at] != '@';
            at = open;
        } else if (text[at] == '@') {
            at = SkipBlock(text, open);
        } else {
            size_t close = Find(text, open + 1, "{}");
            if (close < text.size() && text[close] == '{') { // a block within the block: neither counts
                at = SkipBlock(text, open);
                continue;
            }
            const std::string_view selector = Trim(text.substr(at, open - at));
            sheet->rules.push_back({ReadSelector(selector),
                                    ReadDeclarations(text.substr(open + 1, close - open - 1), source),
                                    source.LineOf(selector)});
            // The loop skips the brace itself. If it is missing, `close` is the end of the text,
            // and the last rule still counts.
            at = close;
        }
    }
    // Null takes both stray text and a lack of rules, as with `hello`. An empty text gives a sheet
    // without rules.
    return hasJunk && sheet->rules.empty() ? nullptr : sheet;
}

// Weights are added up in one number: `#menu .card a` gives 100 + 10 + 1 = 111, and eleven classes
// outweigh an id. Members of a list are summed as well.
int CssUtil::CalculateSpecificity(const CssSelector& selector) {
    const std::string& text = selector.text;
    int sum = 0;
    switch (selector.kind) {
        case CssSelector::Kind::Simple:
            if (text.empty() || text == "*") return 0;
            if (text.front() == '#') return 100;
            if (text.front() == '.') return 10;
            // Marks inside brackets count too: `:not(.card)` gives 1 + 10 = 11.
            return static_cast<int>(1 + 100 * std::ranges::count(text, '#') + 10 * std::ranges::count(text, '.'));
        case CssSelector::Kind::Position:
            // One such part at any depth makes the whole selector fail.
            throw ArgumentOutOfRangeException("selector", "Unknown selector type " + text);
        default:
            for (auto& part : selector.parts) sum += CalculateSpecificity(part);
            return sum;
    }
}

}
