/*
 * Writes a number in the learner's culture from a letter with a digit count or from a pattern.
 * FormatNumber turns the value into a Decimal, a string of digits with the place of the point, so
 * that rounding and grouping work on digits. The letters write it through Fixed, General or
 * WithExponent, except for X, which takes the bits of the value; other formats go to ByPattern,
 * which picks a section and lets Pattern round and write. The minus sign is added last, because
 * the text methods of Decimal leave it out.
 */
#include "foundation/extensions/NumberFormat.h"

#include <charconv>
#include <cmath>

#include "engine/core/Exceptions.h"
#include "foundation/extensions/Culture.h"

namespace merivo {

namespace {

constexpr int mostDigits = 99; // formats come from downloaded texts

struct Signs {
    const char *point, *group, *percent, *beforePrice, *behindPrice;
    static Signs OfLearner() {
        if (Culture::Name() == "nb-NO") return {",", "\u00A0", "\u00A0%", "", "\u00A0kr"};
        return {".", ",", "%", "$", ""};
    }
};

/// The digits that people see, which are what has to be rounded: 2.675 is a little less inside the machine.
struct Decimal {
    std::string digits; ///< no zeros at either end
    // 12.5 has the digits "125" and point 2, 1200 has "12" and point 4, and 0.05 has "5" and point
    // -1.
    int point = 0;      ///< how many of them stand before it; may lie outside of them
    bool isNegative = false;

    explicit Decimal(const Value& number) {
        std::string text;
        // Seven significant digits for a float and fifteen for a double hide the binary error:
        // 2.675 arrives as "2675", and two decimals make it 2.68.
        if (number.Is<float>()) text = Scientific(number.Get<float>(), 6);
        else if (number.Is<double>()) text = Scientific(number.Get<double>(), 14);
        else text = number.ToText();
        isNegative = text.starts_with('-');
        size_t exponent = std::min(text.find('e'), text.size());
        for (char c : std::string_view(text).substr(0, exponent))
            if (c >= '0' && c <= '9') digits += c;
        // Scientific text has one digit before its point, so 1.5e+03 gets point 1 + 3 = 4.
        if (exponent < text.size()) point = 1 + std::atoi(text.c_str() + exponent + 1);
        else point = static_cast<int>(digits.size());
        Tidy();
    }

    bool IsZero() const { return digits.empty(); }
    /// How many digits stand behind the point; negative when there are zeros before it.
    int Decimals() const { return static_cast<int>(digits.size()) - point; }
    /// The one that counts 10 to this power.
    char At(int power) const {
        // In 12.5, power 1 is place 0 and power -1 is place 2. Places outside the digits read as
        // zeros, which the callers rely on for padding.
        int place = point - 1 - power;
        return place >= 0 && place < static_cast<int>(digits.size()) ? digits[static_cast<size_t>(place)] : '0';
    }
    /// To so many digits behind the point.
    void Round(int decimals) {
        int kept = point + decimals;
        if (kept >= static_cast<int>(digits.size())) return;
        // If no digit is kept, the first one still decides: 0.006 to two decimals becomes 0.01. A
        // negative count means less than half of the last place, which goes to zero.
        bool isUp = kept >= 0 && digits[static_cast<size_t>(kept)] >= '5';
        digits.resize(static_cast<size_t>(std::max(kept, 0)));
        if (isUp) {
            while (!digits.empty() && digits.back() == '9') digits.pop_back();
            if (!digits.empty()) {
                digits.back()++;
            } else {
                // Nothing is left to count up when the kept digits were all nines: 9.96 to one
                // decimal becomes "1" with the point moved from 1 to 2, which is 10.
                digits = "1";
                point++;
            }
        }
        Tidy();
    }
    /// Without a sign.
    std::string Fixed(int decimals, const Signs& signs, bool isGrouped) const {
        std::string text;
        // Starts at the ones at least, so 0.5 gets its leading zero. Digits beyond `decimals` are
        // cut, not rounded, so Round has to come first.
        for (int power = std::max(point, 1) - 1; power >= 0; power--) {
            text += At(power);
            if (isGrouped && power > 0 && power % 3 == 0) text += signs.group;
        }
        if (decimals > 0) text += signs.point;
        for (int power = -1; power >= -decimals; power--) text += At(power);
        return text;
    }

private:
    static std::string Scientific(double number, int decimals) {
        char text[64];
        return {text, std::to_chars(text, text + sizeof text, number, std::chars_format::scientific, decimals).ptr};
    }
    void Tidy() {
        size_t zeros = std::min(digits.find_first_not_of('0'), digits.size());
        digits.erase(0, zeros);
        point -= static_cast<int>(zeros);
        while (digits.ends_with('0')) digits.pop_back();
        if (digits.empty()) {
            point = 0;
            // Zero has no sign, so -0.001 to two decimals shows as "0.00".
            isNegative = false;
        }
    }
};

std::string WithExponent(const Decimal& number, int decimals, size_t exponentDigits, const Signs& signs) {
    std::string text(1, number.IsZero() ? '0' : number.digits[0]);
    if (decimals > 0) text += signs.point;
    // The first digit counts 10 to the power point - 1, and the others follow it. 1234.5 has point
    // 4, hence the exponent 3.
    for (int i = 1; i <= decimals; i++) text += number.At(number.point - 1 - i);
    int exponent = number.IsZero() ? 0 : number.point - 1;
    std::string power = std::to_string(std::abs(exponent));
    if (power.size() < exponentDigits) power.insert(0, exponentDigits - power.size(), '0');
    return text + (exponent < 0 ? "E-" : "E+") + power;
}

/// How many digits of it mean something.
int Precision(const Value& number) { return number.Is<float>() ? 7 : number.Is<double>() ? 15 : 19; }

/// As short as it gets.
std::string General(Decimal number, int precision, const Signs& signs) {
    // Turns significant digits into decimals, which may be negative: 12345 to three digits is
    // rounded to -2 decimals and comes out as 1.23E+04.
    number.Round(precision - number.point);
    int count = static_cast<int>(number.digits.size());
    // 0.0001 has point -3 and is written out, while 0.00001 has point -4 and becomes 1E-05.
    if (!number.IsZero() && (number.point > precision || number.point < -3))
        return WithExponent(number, count - 1, 2, signs);
    return number.Fixed(std::max(count - number.point, 0), signs, false);
}

std::string Hexadecimal(const Value& number, char letter, int digits) {
    // A negative number shows the bits of its own width. The step through uint32_t keeps an int of
    // -1 at eight digits instead of sixteen.
    uint64_t bits = number.Is<int64_t>()   ? static_cast<uint64_t>(number.Get<int64_t>())
                    : number.Is<uint8_t>() ? number.Get<uint8_t>()
                                           : static_cast<uint32_t>(number.Get<int>());
    char text[16];
    std::string hex(text, std::to_chars(text, text + sizeof text, bits, 16).ptr);
    if (letter == 'X') std::ranges::transform(hex, hex.begin(), [](char c) { return c >= 'a' ? c - 'a' + 'A' : c; });
    if (static_cast<int>(hex.size()) < digits) hex.insert(0, static_cast<size_t>(digits) - hex.size(), '0');
    return hex;
}

/// "0.00", "#,##0 kr": a place for each digit, with everything else as it stands.
class Pattern {
public:
    explicit Pattern(std::string_view pattern) {
        bool isBehindPoint = false;
        for (size_t i = 0; i < pattern.size(); i++) {
            char c = pattern[i];
            if (c == '0' || c == '#') {
                (isBehindPoint ? decimals : places)++;
                if (c == '0' && isBehindPoint) leastDecimals = decimals;
                // Once a '0' has come, each later place before the point is compulsory too, so
                // "0##" demands three digits.
                if (!isBehindPoint && (c == '0' || leastWhole > 0)) leastWhole++;
                parts.push_back({isBehindPoint ? Part::Decimal : Part::Whole, {}, -decimals});
            } else if (c == '.' && !isBehindPoint) {
                isBehindPoint = true;
                parts.push_back({Part::Point, {}});
            } else if (c == ',') {
                // A comma switches grouping on for the whole number if a digit place came before
                // it; elsewhere it is dropped. It is not written as text.
                isGrouped = isGrouped || (places > 0 && !isBehindPoint);
            } else if (c == '%') {
                percents++;
                parts.push_back({Part::Text, "%"});
            } else if (c == '\'' || c == '"') {
                // A quote that is not closed runs to the end of the pattern.
                size_t end = std::min(pattern.find(c, i + 1), pattern.size());
                parts.push_back({Part::Text, std::string(pattern.substr(i + 1, end - i - 1))});
                i = end;
            } else {
                if (c == '\\' && i + 1 < pattern.size()) c = pattern[++i];
                parts.push_back({Part::Text, std::string(1, c)});
            }
        }
        // Powers of the whole places are known only when all have been counted: "##0" gets 2, 1
        // and 0.
        for (int power = places; auto& part : parts)
            if (part.kind == Part::Whole) part.power = --power;
    }

    /// As the pattern shows it.
    void Round(Decimal& number) const {
        // Each percent sign multiplies by 100. Zero must keep its point at 0, or "0%" would write
        // it as "00%".
        if (!number.IsZero()) number.point += 2 * percents;
        number.Round(decimals);
    }
    std::string Write(const Decimal& number, const Signs& signs) const {
        // Expects a number that has been rounded. In "0.00#", 1.5 shows two decimals and 1.234
        // three; in "0.#", 5 shows none and loses the point as well.
        const int shownDecimals = std::max(leastDecimals, number.Decimals());
        std::string text;
        for (auto& part : parts) {
            if (part.kind == Part::Text) text += part.text;
            else if (part.kind == Part::Whole) text += WriteWhole(number, part.power, signs);
            else if (part.kind == Part::Point && shownDecimals > 0) text += signs.point;
            else if (part.kind == Part::Decimal && -part.power <= shownDecimals) text += number.At(part.power);
        }
        return text;
    }

private:
    struct Part {
        enum Kind { Text, Whole, Point, Decimal } kind;
        std::string text = {};
        int power = 0; ///< the digit there counts 10 to this power
    };
    /// What stands in one place before the point. The first place takes all digits that have none.
    std::string WriteWhole(const Decimal& number, int power, const Signs& signs) const {
        // With "#,##0", 12345 has highest 4, so the first place writes "12," and the others "3",
        // "4" and "5". For 7, highest is 0, and the places above it stay blank.
        const int highest = std::max(leastWhole, number.point) - 1, first = power == places - 1 ? highest : power;
        std::string text;
        for (int at = std::min(first, highest); at >= power; at--) {
            text += number.At(at);
            if (isGrouped && at > 0 && at % 3 == 0) text += signs.group;
        }
        return text;
    }

    std::vector<Part> parts;
    int places = 0, leastWhole = 0, decimals = 0, leastDecimals = 0, percents = 0;
    bool isGrouped = false;
};

std::string ByPattern(Decimal number, std::string_view format, const Signs& signs) {
    std::vector<std::string_view> sections;
    // The <= keeps an empty section after a last semicolon and ensures that there is at least one
    // section to use.
    for (size_t start = 0; start <= format.size();) {
        size_t end = std::min(format.find(';', start), format.size());
        sections.push_back(format.substr(start, end - start));
        start = end + 1;
    }
    bool hasOwnForm = number.isNegative && sections.size() > 1 && !sections[1].empty();
    Pattern pattern(sections[hasOwnForm ? 1 : 0]);
    // Rounding precedes the test for zero, so 0.001 in "0.00;-0.00;none" is written as "none".
    pattern.Round(number);
    if (number.IsZero() && sections.size() > 2 && !sections[2].empty())
        return Pattern(sections[2]).Write(number, signs);
    return (number.isNegative && !hasOwnForm ? "-" : "") + pattern.Write(number, signs);
}

}

std::string FormatNumber(const Value& number, std::string_view format) {
    bool isFraction = number.Is<float>() || number.Is<double>();
    // Infinity and NaN have no digits that a Decimal could hold.
    if (isFraction && !std::isfinite(number.Is<float>() ? number.Get<float>() : number.Get<double>()))
        return Culture::ToText(number);
    Signs signs = Signs::OfLearner();
    Decimal decimal(number);

    char letter = format.empty() ? 'G' : format[0];
    int digits = -1;
    bool isLetter = (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z');
    if (format.size() > 1) {
        auto [end, error] = std::from_chars(format.data() + 1, format.data() + format.size(), digits);
        // A letter with anything but a count from 0 to 99 behind it is read as a pattern: "F2" is
        // a letter format, "kr 0" is not.
        if (error != std::errc() || end != format.data() + format.size() || digits < 0 || digits > mostDigits)
            isLetter = false;
    }
    if (!isLetter) return ByPattern(decimal, format, signs);

    // Reads `decimal` when called, so a value that a case has rounded to zero gets no minus sign.
    auto signedText = [&](const std::string& text) { return (decimal.isNegative ? "-" : "") + text; };
    const char kind = static_cast<char>(letter & ~0x20); // in upper case
    switch (kind) {
        case 'D':
            if (isFraction) break;
            // Zero has point 0 but is written with one digit, hence the inner max. "D5" puts three
            // zeros before 42.
            return signedText(std::string(static_cast<size_t>(std::max(digits - std::max(decimal.point, 1), 0)), '0') +
                              decimal.Fixed(0, signs, false));
        case 'X':
            if (isFraction) break;
            return Hexadecimal(number, letter, digits);
        case 'G':
            return signedText(General(decimal, digits > 0 ? digits : Precision(number), signs));
        case 'E':
            if (digits < 0) digits = 6;
            // One digit stands before the point, so "E2" keeps three significant digits.
            decimal.Round(digits + 1 - decimal.point);
            return signedText(WithExponent(decimal, digits, 3, signs));
        case 'C':
        case 'F':
        case 'N':
        case 'P': {
            if (digits < 0) digits = 2;
            if (kind == 'P' && !decimal.IsZero()) decimal.point += 2;
            decimal.Round(digits);
            const std::string text = decimal.Fixed(digits, signs, kind != 'F');
            if (kind == 'C') return signedText(signs.beforePrice + text + signs.behindPrice);
            return signedText(kind == 'P' ? text + signs.percent : text);
        }
    }
    // Fractions with D or X break out of the switch and end here like unknown letters.
    throw FormatException();
}

}
