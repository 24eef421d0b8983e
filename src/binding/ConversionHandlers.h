/*
 * Declares the handlers that convert a bound value for one kind of target each. A concrete handler
 * names its target, may widen the source types it accepts, converts the value and can then
 * transform it. The types it says it accepts and those its conversion handles have to be kept in
 * step. Numbers, pictures and vectors share a template per family, and authored fields are
 * registered in `Describe`, so a new one has to be added there as well.
 */
#pragma once

#include "binding/CustomChangeHandlers.h"
#include "binding/TypedChangeEventHandler.h"
#include "engine/drawing/Sprite.h"

namespace merivo {

// One handler for each conversion target. Their public members are authored with the binding.

class BoolChangeEventHandler : public TypedChangeEventHandler<bool> {
public:
    // `Default` asks whether the number differs from zero; the other modes compare it with
    // `numberToBoolPivot`.
    enum class NumberToBoolConversionMode {
        Default,
        GreaterThan,
        GreaterThanOrEqual,
        Equals,
        LessThanOrEqual,
        LessThan
    };
    // `Default` reads the text as a truth value, while `NonEmptyTrue` only asks whether there is
    // some, so "false" counts as true there. `StringMatch` compares it with `stringMatch`.
    enum class StringToBoolConversionMode { Default, NonEmptyTrue, StringMatch };

    // Also decides the transformation mode, which this handler doesn't have as a field of its own.
    bool invertValue = false;
    // Ignored in the `Default` mode. It is whole even where floats are compared, so a threshold
    // such as 0.5 can't be set.
    int numberToBoolPivot = 0;
    NumberToBoolConversionMode numberToBoolConversionMode = NumberToBoolConversionMode::Default;
    StringToBoolConversionMode stringToBoolConversionMode = StringToBoolConversionMode::Default;
    std::string stringMatch; ///< the text that counts as true, in any case

    static void Describe(TypeBuilder<BoolChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Boolean; }
    bool SupportsType(const Type& type) const override;
    // Values of unknown kinds have an answer too, so none is refused beforehand.
    bool CanConvert(const Value&) const { return true; }
    bool ConvertStringToBool(const std::string& text, StringToBoolConversionMode mode) const;

protected:
    ValueTransformationMode TransformationMode() const override;
    /// Whatever has no rule of its own is true because it is there.
    bool ConvertValueToTargetType(const Value& value) const override;
    // Comparing inverts only on demand: true stays true while `invertValue` is off, and true !=
    // true gives false once it is on.
    bool TransformValue(bool value) const override { return value != invertValue; }

private:
    template <class Number>
    bool ConvertNumberToBool(Number number) const;
};

/// Transformed into offset + value × multiplier.
template <class T>
class NumericChangeEventHandler : public TypedChangeEventHandler<T> {
public:
    using typename TypedChangeEventHandler<T>::ValueTransformationMode;
    // These defaults change nothing: 0 + value × 1 is the value, even when the modification is on.
    T offset = 0, multiplier = 1;
    ValueTransformationMode valueModification = ValueTransformationMode::Off;

    // `Self` is the type being described, so the member pointers and the builder agree for both
    // number types.
    template <class Self>
    static void Describe(TypeBuilder<Self>& type) {
        TypedChangeEventHandler<T>::DescribeBase(type);
        type.Field("offset", &Self::offset)
            .Field("multiplier", &Self::multiplier)
            .Field("valueModification", &Self::valueModification);
    }
    ConversionTarget GetConversionTarget() const override;

protected:
    ValueTransformationMode TransformationMode() const override { return valueModification; }
    T ConvertValueToTargetType(const Value& value) const override;
    T TransformValue(T value) const override;
};

using IntChangeEventHandler = NumericChangeEventHandler<int>;
using FloatChangeEventHandler = NumericChangeEventHandler<float>;

class StringChangeEventHandler : public TypedChangeEventHandler<std::string> {
public:
    std::string formatString; ///< "Score {0}"; one without a place for the value stands behind it
    // `TransformValue` doesn't look at this itself, unlike the one for numbers; the mode is just
    // reported through `TransformationMode`.
    ValueTransformationMode valueModification = ValueTransformationMode::Off;

    static void Describe(TypeBuilder<StringChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::String; }
    /// Authors write line breaks and tabs as \n and \t.
    static std::string ReplaceLinebreakTokens(std::string text);

protected:
    ValueTransformationMode TransformationMode() const override { return valueModification; }
    std::string ConvertValueToTargetType(const Value& value) const override;
    std::string TransformValue(std::string text) const override;
};

/// Also shows a truth value, as one of two colours.
class ColorChangeEventHandler : public TypedChangeEventHandler<Color> {
public:
    // Shown as authored when `useDefaultColors` is off or no search is installed. Otherwise they
    // go to the search as the fallback.
    Color trueColor = Color::Green(), falseColor = Color::Red();
    bool useDefaultColors = true; ///< the product's own colours for good and bad, where it has such
    bool overrideAlpha = false;
    // Has an effect only with `overrideAlpha`, and then replaces the alpha of converted truth
    // values and of given colours alike.
    float alphaOverride = 1;
    ValueTransformationMode valueModification = ValueTransformationMode::Off;

    /// Finds a colour among the product's settings. The app's configuration puts the real search here.
    static inline std::function<Color(std::string_view key, Color fallback)> findSetting;

    static void Describe(TypeBuilder<ColorChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Color; }
    Color TrueColor() const { return Find("PositiveColor", trueColor); }
    Color FalseColor() const { return Find("NegativeColor", falseColor); }

protected:
    // Has to agree with `ConvertValueToTargetType`, which knows truth values besides colours.
    std::span<const Type* const> AdditionalSupportedConversionTypes() const override { return TypesOf<bool>(); }
    ValueTransformationMode TransformationMode() const override { return valueModification; }
    Color ConvertValueToTargetType(const Value& value) const override;
    Color TransformValue(Color color) const override { return overrideAlpha ? color.WithAlpha(alphaOverride) : color; }

private:
    Color Find(std::string_view key, Color authored) const {
        // The search is tested before the call because calling an empty `std::function` throws.
        return useDefaultColors && findSetting ? findSetting(key, authored) : authored;
    }
};

/// Also shows a truth value, as one of two pictures.
template <class Asset>
class AssetChangeEventHandler : public TypedChangeEventHandler<Ref<Asset>> {
public:
    // Returned by reference, so an implementation has to hand out a member and not a temporary.
    virtual const Ref<Asset>& AssetFor(bool value) const = 0;

protected:
    std::span<const Type* const> AdditionalSupportedConversionTypes() const override {
        return this->template TypesOf<bool>();
    }
    Ref<Asset> ConvertValueToTargetType(const Value& value) const override;
};

class SpriteChangeEventHandler : public AssetChangeEventHandler<Sprite> {
public:
    // Both should be set where truth values are bound, since the conversion warns if one is
    // missing.
    Ref<Sprite> trueSprite, falseSprite;

    static void Describe(TypeBuilder<SpriteChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Sprite; }
    const Ref<Sprite>& AssetFor(bool value) const override { return value ? trueSprite : falseSprite; }
    void OnReset() override { trueSprite = falseSprite = nullptr; }
};

class TextureChangeEventHandler : public AssetChangeEventHandler<Texture> {
public:
    Ref<Texture> trueTexture, falseTexture;

    static void Describe(TypeBuilder<TextureChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Texture; }
    const Ref<Texture>& AssetFor(bool value) const override { return value ? trueTexture : falseTexture; }
};

/// Takes vectors with two and with three parts.
template <class T>
class VectorChangeEventHandler : public TypedChangeEventHandler<T> {
public:
    template <class Self>
    static void Describe(TypeBuilder<Self>& type) {
        TypedChangeEventHandler<T>::DescribeBase(type);
    }
    ConversionTarget GetConversionTarget() const override;

protected:
    // Names the vector type that isn't the target: `Vector3` for the handler of `Vector2`, and the
    // reverse.
    std::span<const Type* const> AdditionalSupportedConversionTypes() const override {
        return this->template TypesOf<std::conditional_t<std::is_same_v<T, Vector2>, Vector3, Vector2>>();
    }
    T ConvertValueToTargetType(const Value& value) const override;
};

using Vector2ChangeEventHandler = VectorChangeEventHandler<Vector2>;
using Vector3ChangeEventHandler = VectorChangeEventHandler<Vector3>;

// Passes values on unchanged, for targets that take whatever comes.
class ObjectChangeEventHandler : public TypedChangeEventHandler<Value> {
public:
    static void Describe(TypeBuilder<ObjectChangeEventHandler>& type) { DescribeBase(type); }
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Object; }

protected:
    Value ConvertValueToTargetType(const Value& value) const override { return value; }
};

/// Leaves everything to a component of the scene, repeats included.
class CustomChangeEventHandler : public TypedChangeEventHandler<Value> {
public:
    // May be empty, in which case `SetValue` does nothing.
    Ref<CustomChangeHandlerBase> customHandler;

    // The same component, seen through its converter interface.
    Ref<ICustomEventValueConverter> Handler() const { return customHandler; }
    static void Describe(TypeBuilder<CustomChangeEventHandler>& type);
    ConversionTarget GetConversionTarget() const override { return ConversionTarget::Custom; }
    // True even without a component, because values go to `customHandler` and not to listeners of
    // this handler.
    bool HasListeners() override { return true; }

protected:
    // Only fulfils the base class: `SetValue` below hands the raw value over without calling it.
    Value ConvertValueToTargetType(const Value& value) const override { return value; }
    void SetValue(const Value& value, bool isForced) override;
};

}
