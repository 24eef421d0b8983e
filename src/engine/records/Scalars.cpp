/*
 * Turns single plain values into text and back, choosing the form by the kind in the type's
 * description. ReadScalar and WriteScalar cast an untyped pointer by that kind, so the caller must
 * pass a value that really has the described type. The readers report a wrong form by returning
 * false and store a result only once the whole text is accepted, so a failed read leaves the old
 * value in place. Enumerations pass through EnumNumber and SetEnumNumber, which go by the size in
 * bytes alone.
 */
#include "engine/records/Scalars.h"

#include <algorithm>
#include <charconv>
#include <chrono>
#include <cstring>

#include "engine/core/Exceptions.h"
#include "engine/math/Color.h"
#include "engine/text/Characters.h"
#include "engine/text/NumberText.h"
#include "engine/text/Utf8.h"

namespace merivo {

using Time = std::chrono::system_clock::time_point;

// The result is a view into the caller's text and must not outlive it. Blanks alone give an empty
// view.
static std::string_view Trim(std::string_view text) {
    constexpr std::string_view blanks = " \t\r\n";
    size_t start = text.find_first_not_of(blanks);
    return start == text.npos ? std::string_view() : text.substr(start, text.find_last_not_of(blanks) - start + 1);
}

bool EqualsIgnoringCase(std::string_view left, std::string_view right) {
    // The two indexes run separately, because the cases of one letter can take different numbers
    // of bytes in UTF-8.
    for (size_t i = 0, j = 0;;) {
        // Both texts must end in the same step: "Calm" against "Calmer" stops here with false.
        if (i == left.size() || j == right.size()) return i == left.size() && j == right.size();
        // Equal ASCII bytes need no decoding. A byte with the high bit set is part of a longer
        // character, which has to be taken whole below.
        if (left[i] == right[j] && !(left[i] & 0x80)) {
            i++, j++;
            continue;
        }
        if (ToUpper(TakeCharacter(left, i)) != ToUpper(TakeCharacter(right, j))) return false;
    }
}

// std::from_chars ignores the locale, but accepts neither leading blanks nor a plus, so both are
// removed first. A number out of range is refused rather than cut, such as "256" for a byte.
template <class Number>
static bool ReadNumber(std::string_view text, void* value) {
    text = Trim(text);
    if (text.starts_with('+')) text.remove_prefix(1);
    Number number{};
    const char* textEnd = text.data() + text.size();
    auto [end, error] = std::from_chars(text.data(), textEnd, number);
    // Zeros behind the point don't change a whole number. For "3.0" the end moves past the zero
    // and 3 is accepted; for "3.5" it stops at the 5, and the test below refuses the text.
    if constexpr (std::is_integral_v<Number>)
        if (error == std::errc() && end != textEnd &&
            *end == '.') // "3.0", as tools write them that know one number only
            end = std::find_if(end + 1, textEnd, [](char digit) { return digit != '0'; });
    if (error != std::errc() || end != textEnd) return false;
    *static_cast<Number*>(value) = number;
    return true;
}

// Case matters here: "True" is refused.
static bool ReadBool(std::string_view text, void* value) {
    text = Trim(text);
    bool isTrue = text == "true" || text == "1";
    if (!isTrue && text != "false" && text != "0") return false;
    *static_cast<bool*>(value) = isTrue;
    return true;
}

// A text that reads as a number is looked up by number alone, and gives null if no member has it.
// The exact name goes before the loose search, so that members differing only in case stay
// distinct.
static const EnumMember* FindMember(std::string_view text, const Type& type) {
    int64_t number = 0;
    if (ReadNumber<int64_t>(text, &number)) return type.FindMember(number);
    if (auto* member = type.FindMember(text)) return member;
    auto found = std::ranges::find_if(type.Members(), [&](auto& each) { return EqualsIgnoringCase(each.name, text); });
    return found != type.Members().end() ? &*found : nullptr;
}

static bool ReadEnum(std::string_view text, const Type& type, void* value) {
    auto* member = FindMember(Trim(text), type);
    if (member) SetEnumNumber(type, value, member->value);
    return member != nullptr;
}

/// Takes numbers and marks off the front of a time.
struct TimeText {
    std::string_view rest;
    // Once false it stays false, so ReadTime can take all parts in a row and ask once at the end.
    bool isGood = true;

    // Takes exactly this many digits: with two, "05" is good and "5" alone is not. After a failure
    // the result means nothing and the rest stays where it was.
    int Number(size_t digits) {
        int number = 0;
        isGood = isGood && rest.size() >= digits;
        for (size_t i = 0; isGood && i < digits; i++) {
            isGood = rest[i] >= '0' && rest[i] <= '9';
            number = number * 10 + rest[i] - '0';
        }
        if (isGood) rest.remove_prefix(digits);
        return number;
    }
    // For marks that may be absent. A missing one leaves isGood alone, unlike in Expect.
    bool Skip(char mark) {
        if (!isGood || !rest.starts_with(mark)) return false;
        rest.remove_prefix(1);
        return true;
    }
    void Expect(char mark) { isGood = Skip(mark); }
};

// Only the date is required. "2024-05-01" is midnight, and a time without a zone counts as UTC.
static bool ReadTime(std::string_view text, void* value) {
    using namespace std::chrono;
    TimeText from{Trim(text)};
    year year{from.Number(4)};
    from.Expect('-');
    month month(from.Number(2));
    from.Expect('-');
    day day(from.Number(2));
    nanoseconds time{};
    minutes offset{};
    if (from.Skip('T') || from.Skip(' ')) {
        time += hours(from.Number(2));
        from.Expect(':');
        time += minutes(from.Number(2));
        if (from.Skip(':')) time += seconds(from.Number(2));
        // The first decimal is worth 100,000,000 nanoseconds, so ".5" adds half a second. After
        // nine digits the unit is 0, and further digits are consumed without effect.
        if (from.Skip('.'))
            for (int64_t unit = 100'000'000; !from.rest.empty() && isdigit(from.rest[0]); unit /= 10)
                time += nanoseconds(unit * from.Number(1));
        bool isEast = from.rest.starts_with('+');
        // The offset tells how far the local time is ahead of UTC and is subtracted below:
        // 10:20+02:00 becomes 08:20.
        if (from.Skip('+') || from.Skip('-')) {
            offset = hours(from.Number(2));
            from.Skip(':');
            offset += minutes(from.Number(2));
            if (!isEast) offset = -offset;
        } else from.Skip('Z');
    }
    // The calendar check refuses days such as 30 February. Exactly 24:00 passes and becomes the
    // start of the next day.
    if (!from.isGood || !from.rest.empty() || !(year / month / day).ok() || time > hours(24)) return false;

    // The system's clock counts nanoseconds and ends long before the year 9999, which stands for "never".
    auto seconds = duration_cast<std::chrono::seconds>(time) + sys_days(year / month / day).time_since_epoch() - offset;
    // The sum is held in whole seconds, and is turned into the clock's finer unit only when the
    // year is known to fit. The fraction is added last, since the seconds have lost it.
    Time& result = *static_cast<Time*>(value);
    if (year < 1700y) result = {};
    else if (year > 2200y) result = Time::max();
    else result = Time(seconds) + time % 1s;
    return true;
}

static std::string WriteTime(Time time) {
    using namespace std::chrono;
    // ReadTime turns this year back into the unset time, as it lies before 1700.
    if (time == Time()) return "0001-01-01T00:00:00";
    // Before 1970 the count is negative. Rounding toward zero would give the following day and a
    // negative time of day.
    auto day = floor<days>(time);
    year_month_day date(day);
    hh_mm_ss clock(floor<duration<int64_t, std::ratio<1, 10'000'000>>>(time - day));
    char text[40];
    int size =
        std::snprintf(text, sizeof text, "%04d-%02u-%02uT%02d:%02d:%02d.%07d", int(date.year()), unsigned(date.month()),
                      unsigned(date.day()), int(clock.hours().count()), int(clock.minutes().count()),
                      int(clock.seconds().count()), int(clock.subseconds().count()));
    std::string result(text, size);
    // "30.5000000" becomes "30.5". With "00.0000000" the erasing stops at the point, which
    // protects the zeros of the seconds, and then the point goes too.
    result.erase(result.find_last_not_of('0') + 1);
    if (result.ends_with('.')) result.pop_back();
    return result + "Z";
}

// The number is widened with its sign, so -1 in one byte stays -1.
int64_t EnumNumber(const Type& type, const void* value) {
    switch (type.Size()) {
        case 1:
            return *static_cast<const int8_t*>(value);
        case 2:
            return *static_cast<const int16_t*>(value);
        case 4:
            return *static_cast<const int32_t*>(value);
        default:
            return *static_cast<const int64_t*>(value);
    }
}

void SetEnumNumber(const Type& type, void* value, int64_t number) {
    // The low bytes come first in this byte order, so copying only the first bytes keeps a number
    // that fits: 5 in two bytes is 05 00.
    static_assert(std::endian::native == std::endian::little);
    std::memcpy(value, &number, type.Size());
}

bool ReadScalar(std::string_view text, const Type& type, void* value) {
    switch (type.GetKind()) {
        // Text is taken as it stands, including blanks at its ends.
        case Kind::Text:
            static_cast<std::string*>(value)->assign(text);
            return true;
        case Kind::Bool:
            return ReadBool(text, value);
        case Kind::Byte:
            return ReadNumber<uint8_t>(text, value);
        case Kind::Int32:
            return ReadNumber<int32_t>(text, value);
        case Kind::Int64:
            return ReadNumber<int64_t>(text, value);
        case Kind::Float:
            return ReadNumber<float>(text, value);
        case Kind::Double:
            return ReadNumber<double>(text, value);
        case Kind::Enum:
            return ReadEnum(text, type, value);
        case Kind::Time:
            return ReadTime(text, value);
        case Kind::Color: {
            auto color = Color::Parse(text);
            if (color) *static_cast<Color*>(value) = *color;
            return color.has_value();
        }
        default:
            return false;
    }
}

std::string WriteScalar(const Type& type, const void* value) {
    switch (type.GetKind()) {
        case Kind::Text:
            return *static_cast<const std::string*>(value);
        case Kind::Bool:
            return *static_cast<const bool*>(value) ? "true" : "false";
        case Kind::Byte:
            return std::to_string(*static_cast<const uint8_t*>(value));
        case Kind::Int32:
            return std::to_string(*static_cast<const int32_t*>(value));
        case Kind::Int64:
            return std::to_string(*static_cast<const int64_t*>(value));
        case Kind::Float:
            return NumberText(*static_cast<const float*>(value));
        case Kind::Double:
            return NumberText(*static_cast<const double*>(value));
        case Kind::Time:
            return WriteTime(*static_cast<const Time*>(value));
        case Kind::Color: {
            Color32 color = *static_cast<const Color*>(value);
            // Room for the mark, eight hexadecimal digits and the closing zero.
            char text[10];
            std::snprintf(text, sizeof text, "#%02X%02X%02X%02X", color.r, color.g, color.b, color.a);
            return text;
        }
        case Kind::Enum: {
            auto* member = type.FindMember(EnumNumber(type, value));
            return member ? std::string(member->name) : std::to_string(EnumNumber(type, value));
        }
        // ReadScalar answers such kinds with false; here there is no result to return, so it
        // throws.
        default:
            throw NotSupportedException("Documents can't hold a " + ReflectionUtility::GetReadableName(type) + ".");
    }
}

std::string DescribeWanted(const Type& type) {
    std::string names;
    // The colon goes before the first name only. A type without members gives just its own name.
    for (auto& member : type.Members()) names += (names.empty() ? ": " : ", ") + std::string(member.name);
    return ReflectionUtility::GetReadableName(type) + names;
}

}
