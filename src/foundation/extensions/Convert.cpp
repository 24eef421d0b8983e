/*
 * Converts a value by its kind to bool, int or float. From picks the branch: numbers, truth values
 * and enums go through FromNumber, texts through FromText, and None gives the target's zero value.
 * Only int needs rounding and a range check among numbers, while texts must match in full.
 */
#include "foundation/extensions/Convert.h"

#include <charconv>

#include "engine/types/TypeBuilder.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

template <class To, class From>
static To FromNumber(From number) {
    if constexpr (std::is_same_v<To, int>) {
        // Under the default rounding mode 2.5 becomes 2 and 3.5 becomes 4. Rounding comes before
        // the range check, so 2147483647.4 still fits and 2147483647.5 overflows.
        double whole = std::nearbyint(static_cast<double>(number));
        // Written as a negation so that NaN, for which both comparisons are false, throws as well
        // instead of reaching the cast.
        if (!(whole >= std::numeric_limits<int>::min() && whole <= std::numeric_limits<int>::max()))
            throw OverflowException();
        return static_cast<int>(whole);
    } else return static_cast<To>(number);
}

template <class To>
static To FromText(std::string_view text) {
    text = Trim(text);
    To value{};
    if constexpr (std::is_same_v<To, bool>) {
        value = EqualsIgnoringCase(text, "true");
        if (!value && !EqualsIgnoringCase(text, "false")) throw FormatException("The text is neither true nor false.");
    } else {
        // std::from_chars accepts a minus but no plus. "+5" loses its sign here, while "+-5" keeps
        // it and is refused below.
        if (text.starts_with('+') && !text.starts_with("+-")) text.remove_prefix(1);
        auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
        if (error == std::errc::result_out_of_range) throw OverflowException();
        // Leftover characters are an error, so "12px" throws. For int "2.5" does too: texts are
        // not rounded as numbers are.
        if (error != std::errc() || end != text.data() + text.size()) throw FormatException("The text is no number.");
    }
    return value;
}

template <class To>
static To From(const Value& value) {
    switch (value.GetKind()) {
        case Kind::None:
            return {};
        case Kind::Bool:
            return FromNumber<To>(value.Get<bool>());
        case Kind::Byte:
            return FromNumber<To>(value.Get<uint8_t>());
        case Kind::Int32:
            return FromNumber<To>(value.Get<int32_t>());
        case Kind::Int64:
            return FromNumber<To>(value.Get<int64_t>());
        case Kind::Float:
            return FromNumber<To>(value.Get<float>());
        case Kind::Double:
            return FromNumber<To>(value.Get<double>());
        case Kind::Enum:
            return FromNumber<To>(value.EnumNumber());
        case Kind::Text:
            return FromText<To>(value.Get<std::string>());
        default:
            throw InvalidCastException("Cannot convert from " + value.GetType().FullName() + " to " +
                                       ReflectionUtility::GetReadableName(TypeOf<To>()));
    }
}

bool Convert::ToBool(const Value& value) { return From<bool>(value); }
int Convert::ToInt(const Value& value) { return From<int>(value); }
float Convert::ToFloat(const Value& value) { return From<float>(value); }

}
