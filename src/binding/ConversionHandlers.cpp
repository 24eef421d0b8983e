/*
 * Turns a bound value into the type that a target needs, and then adjusts it.
 * `ConvertValueToTargetType` does the first step and `TransformValue` the second, which therefore
 * sees a value of the target type. Truth values accept nearly everything, while colours and
 * pictures turn down what they have no rule for. The custom handler skips both steps and passes
 * the raw value to its component.
 */
#include "binding/ConversionHandlers.h"

#include <cstring>

#include "engine/log/Console.h"
#include "foundation/extensions/CompositeFormat.h"
#include "foundation/extensions/Convert.h"
#include "foundation/extensions/Culture.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

// Truth values

void BoolChangeEventHandler::Describe(TypeBuilder<BoolChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("invertValue", &BoolChangeEventHandler::invertValue)
        .Field("numberToBoolPivot", &BoolChangeEventHandler::numberToBoolPivot)
        .Field("numberToBoolConversionMode", &BoolChangeEventHandler::numberToBoolConversionMode)
        .Field("stringToBoolConversionMode", &BoolChangeEventHandler::stringToBoolConversionMode)
        .Field("stringMatch", &BoolChangeEventHandler::stringMatch);
}

bool BoolChangeEventHandler::SupportsType(const Type& type) const {
    // Objects, lists and maps are welcome here because their mere presence already gives an answer
    // in `ConvertValueToTargetType`.
    Kind kind = type.GetKind();
    return kind == Kind::Reference || kind == Kind::Class || kind == Kind::List || kind == Kind::Map ||
           kind == Kind::Any || TypedChangeEventHandler::SupportsType(type);
}

auto BoolChangeEventHandler::TransformationMode() const -> ValueTransformationMode {
    return invertValue ? ValueTransformationMode::On : ValueTransformationMode::Off;
}

bool BoolChangeEventHandler::ConvertValueToTargetType(const Value& value) const {
    // A missing value is false at this point; with `invertValue` on, `TransformValue` makes it
    // true.
    if (value.IsNone()) return false;
    if (value.Is<bool>()) return value.Get<bool>();
    if (value.Is<int>()) return ConvertNumberToBool(value.Get<int>());
    if (value.Is<float>()) return ConvertNumberToBool(value.Get<float>());
    if (value.Is<std::string>()) return ConvertStringToBool(value.Get<std::string>(), stringToBoolConversionMode);
    return true;
}

template <class Number>
bool BoolChangeEventHandler::ConvertNumberToBool(Number number) const {
    // The pivot is a whole number for both kinds of input. With pivot 2 and `GreaterThan`, the
    // float 2.5 is true and the integer 2 is false.
    auto pivot = static_cast<Number>(numberToBoolPivot);
    switch (numberToBoolConversionMode) {
        case NumberToBoolConversionMode::Default:
            return number != 0;
        case NumberToBoolConversionMode::GreaterThan:
            return number > pivot;
        case NumberToBoolConversionMode::GreaterThanOrEqual:
            return number >= pivot;
        case NumberToBoolConversionMode::LessThanOrEqual:
            return number <= pivot;
        case NumberToBoolConversionMode::LessThan:
            return number < pivot;
        // This is `Equals`, and also takes in values outside the enum. Floats get a small
        // tolerance: 3.000001 equals the pivot 3, but 3.1 doesn't. With pivots above 128
        // neighbouring floats lie further apart than the tolerance, so only an exact match counts.
        default:
            if constexpr (std::is_same_v<Number, int>) return number == pivot;
            else return std::abs(number - pivot) < 0.00001f;
    }
}

bool BoolChangeEventHandler::ConvertStringToBool(const std::string& text, StringToBoolConversionMode mode) const {
    switch (mode) {
        case StringToBoolConversionMode::Default:
            // Empty text is settled as false here and doesn't reach the conversion.
            return !text.empty() && Convert::ToBool(text);
        case StringToBoolConversionMode::NonEmptyTrue:
            return !text.empty();
        case StringToBoolConversionMode::StringMatch:
            return EqualsIgnoringCase(text, stringMatch);
    }
    // Each named mode has returned by now, so only a number outside the enum gets here.
    throw ArgumentOutOfRangeException("conversionMode", "Unhandled enum value.",
                                      std::to_string(static_cast<int>(mode)));
}

// Numbers

template <class T>
ConversionTarget NumericChangeEventHandler<T>::GetConversionTarget() const {
    return std::is_same_v<T, int> ? ConversionTarget::Integer : ConversionTarget::Single;
}

template <class T>
T NumericChangeEventHandler<T>::ConvertValueToTargetType(const Value& value) const {
    // Only the float side passes text through `Culture::ToPlainNumber` first; text for whole
    // numbers goes to `Convert` as it is.
    if constexpr (std::is_same_v<T, int>) return Convert::ToInt(value);
    else return Convert::ToFloat(value.Is<std::string>() ? Culture::ToPlainNumber(value.Get<std::string>()) : value);
}

template <class T>
T NumericChangeEventHandler<T>::TransformValue(T value) const {
    if (valueModification == ValueTransformationMode::Off) return value;
    // Whole numbers that get too large wrap around, which only unsigned ones may.
    using Number = std::conditional_t<std::is_same_v<T, int>, unsigned, T>;
    // Offset 10, multiplier 3 and value 4 give 22. Negative whole numbers survive the detour
    // through unsigned: multiplier -1 and value 5 wrap around and come back as -5.
    return static_cast<T>(Number(offset) + Number(value) * Number(multiplier));
}

// The member templates are defined in this source file, so other files can link only against the
// instantiations named here. Another number type needs its own line.
template class NumericChangeEventHandler<int>;
template class NumericChangeEventHandler<float>;

// Texts

void StringChangeEventHandler::Describe(TypeBuilder<StringChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("formatString", &StringChangeEventHandler::formatString)
        .Field("valueModification", &StringChangeEventHandler::valueModification);
}

std::string StringChangeEventHandler::ReplaceLinebreakTokens(std::string text) {
    // The longest token comes first: if `\n` were replaced before `\n\r`, the written `\r` would
    // remain in the text. Each token is spelled out as a backslash and a letter and shrinks to one
    // character, and the search goes on behind it.
    for (auto [token, character] : {std::pair("\\n\\r", '\n'), {"\\n", '\n'}, {"\\t", '\t'}})
        for (size_t at = 0; (at = text.find(token, at)) != std::string::npos; at++)
            text.replace(at, std::strlen(token), 1, character);
    return text;
}

std::string StringChangeEventHandler::ConvertValueToTargetType(const Value& value) const {
    return Culture::ToText(value);
}

std::string StringChangeEventHandler::TransformValue(std::string text) const {
    // Without a format the text is returned untouched, so tokens written in it stay as they are.
    if (formatString.empty()) return text;
    bool hasPlace = formatString.find('{') != std::string::npos;
    // Value 5 with "Score {0}" gives "Score 5", and with " points" the format becomes "{0} points"
    // and gives "5 points". Tokens are replaced after formatting, so those that came in with the
    // value are turned into line breaks and tabs too.
    return ReplaceLinebreakTokens(CompositeFormat(hasPlace ? formatString : "{0}" + formatString, {std::move(text)}));
}

// Colours

void ColorChangeEventHandler::Describe(TypeBuilder<ColorChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("trueColor", &ColorChangeEventHandler::trueColor)
        .Field("falseColor", &ColorChangeEventHandler::falseColor)
        .Field("useDefaultColors", &ColorChangeEventHandler::useDefaultColors)
        .Field("overrideAlpha", &ColorChangeEventHandler::overrideAlpha)
        .Field("alphaOverride", &ColorChangeEventHandler::alphaOverride)
        .Field("valueModification", &ColorChangeEventHandler::valueModification);
}

Color ColorChangeEventHandler::ConvertValueToTargetType(const Value& value) const {
    if (value.Is<Color>()) return value.Get<Color>();
    // Colours have already been returned, so a truth value is the only other kind that has a
    // meaning here.
    if (!value.Is<bool>()) ThrowNotSupported(value, TypeOf<Color>());
    return value.Get<bool>() ? TrueColor() : FalseColor();
}

// Pictures

void SpriteChangeEventHandler::Describe(TypeBuilder<SpriteChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("trueSprite", &SpriteChangeEventHandler::trueSprite)
        .Field("falseSprite", &SpriteChangeEventHandler::falseSprite);
}

void TextureChangeEventHandler::Describe(TypeBuilder<TextureChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("trueTexture", &TextureChangeEventHandler::trueTexture)
        .Field("falseTexture", &TextureChangeEventHandler::falseTexture);
}

template <class Asset>
Ref<Asset> AssetChangeEventHandler<Asset>::ConvertValueToTargetType(const Value& value) const {
    const std::string& name = TypeOf<Asset>().Name();
    if (value.Is<bool>()) {
        auto &trueAsset = AssetFor(true), &falseAsset = AssetFor(false);
        // Warns when either picture is missing, even if the one needed now is there.
        if (!trueAsset || !falseAsset)
            Console::Warning("Trying to convert from boolean to " + name + ", but \"True " + name + "\" or \"False " +
                             name + "\" is null.");
        // The fallback works in one direction. True without a true picture shows the false one,
        // but false without a false picture shows nothing, even if the true one is set.
        return value.Get<bool>() && trueAsset ? trueAsset : falseAsset ? falseAsset : nullptr;
    }
    auto object = value.Object();
    // The second test catches a reference that still has its pointer but no longer counts as
    // valid. It is treated like no value instead of being passed on.
    if (value.IsNone() || (object.Get() && !object)) return nullptr;
    if (!value.Is<Ref<Asset>>()) this->ThrowNotSupported(value, TypeOf<Asset>());
    return value.Get<Ref<Asset>>();
}

template class AssetChangeEventHandler<Sprite>;
template class AssetChangeEventHandler<Texture>;

// Vectors

template <class T>
ConversionTarget VectorChangeEventHandler<T>::GetConversionTarget() const {
    return std::is_same_v<T, Vector2> ? ConversionTarget::Vector2 : ConversionTarget::Vector3;
}

template <class T>
T VectorChangeEventHandler<T>::ConvertValueToTargetType(const Value& value) const {
    // A vector with three parts is reduced by `Flat` for a target with two. The other way round,
    // the vector with two parts is converted implicitly.
    if constexpr (std::is_same_v<T, Vector2>)
        return value.Is<Vector3>() ? value.Get<Vector3>().Flat() : value.Get<Vector2>();
    else return value.Is<Vector2>() ? value.Get<Vector2>() : value.Get<Vector3>();
}

template class VectorChangeEventHandler<Vector2>;
template class VectorChangeEventHandler<Vector3>;

// Anything else

void CustomChangeEventHandler::Describe(TypeBuilder<CustomChangeEventHandler>& type) {
    DescribeBase(type);
    type.Field("customHandler", &CustomChangeEventHandler::customHandler);
}

void CustomChangeEventHandler::SetValue(const Value& value, bool) {
    // Without a component the value is simply dropped. The flag for forced updates is ignored, as
    // the component gets the value either way.
    if (customHandler) customHandler->SetValue(value);
}

}
