#pragma once

#include "binding/SameValue.h"
#include "binding/ValueEventPlugin.h"

namespace merivo {

/// The kinds of value that a binding can produce.
enum class ConversionTarget {
    Object,
    Boolean,
    Integer,
    Single,
    String,
    Sprite,
    Color,
    Texture,
    Vector3,
    Vector2,
    Custom
};

/// What takes the values of a binding, as those see it who choose one.
class IEventValueConverterInfo {
public:
    virtual ~IEventValueConverterInfo() = default;
    virtual ConversionTarget GetConversionTarget() const = 0;
    virtual const Type& ConversionTargetType() const = 0;
    /// Whether it makes sense for values of this type.
    virtual bool SupportsType(const Type& type) const = 0;
};

class ITypedPropertyChangedEventHandler : public IEventValueConverterInfo {
public:
    /// Converts the value and announces it. The binder is who the change is for: log lines name it, and a plugin that
    /// is not done yet ends with it. The incoming type can be none.
    virtual void HandleChange(const Value& value, const Ref<Component>& binder, const Type* incomingType,
                              bool isForced) = 0;
};

/// What a mapper needs to know of its handlers.
class TypedChangeEventHandlerBase : public ITypedPropertyChangedEventHandler {
public:
    enum class ValueTransformationMode {
        Off,         ///< convert only
        On,          ///< convert, then transform
        OnWithPlugin ///< the same, and let the plugin bring the value to the screen
    };
    class ValueConversionNotSupportedException : public Exception {
    public:
        explicit ValueConversionNotSupportedException(std::string message) : Exception(std::move(message)) {}
    };

    /// The kinds of value for which there are handlers.
    static const std::vector<const Type*>& RegisteredConversionTypes();
    /// Each kind once: another handler for it is an error.
    static void RegisterConversionTargetType(const Type& type);

    /// Those that bring the value to the screen.
    virtual AuthoredListeners& Listeners() = 0;
    /// Only authored ones count.
    virtual bool HasListeners() { return !Listeners().empty(); }
    /// Authored ones stay.
    virtual void RemoveAllListeners() = 0;
    virtual void OnReset() {}
    void Reset() {
        RemoveAllListeners();
        OnReset();
    }

protected:
    template <class... T>
    static std::span<const Type* const> TypesOf() {
        static const Type* const types[]{&TypeOf<T>()...};
        return types;
    }
    static bool IsConvertible(const Type& type);
    [[noreturn]] static void ThrowNotSupported(const Value& value, const Type& target);
    /// The plugin, if it can and shall deliver this value; logs why it can't.
    static IValueEventPlugin* UsablePlugin(const Ref<ValueEventPlugin>& plugin, const Type& target,
                                           const Type* incomingType, const Ref<Component>& binder);
    static void LogUnknownMode(ValueTransformationMode mode, const Ref<Component>& binder);
};

/// Turns the values of a binding into a T and raises an event with it, whose authored listeners set what is on the
/// screen. What was raised last is not repeated unless the change is forced.
template <class T>
class TypedChangeEventHandler : public TypedChangeEventHandlerBase {
public:
    Event<T> onChanged;
    Ref<ValueEventPlugin> valueEventPlugin;

    TypedChangeEventHandler() {
        [[maybe_unused]] static const bool isRegistered = (RegisterConversionTargetType(TypeOf<T>()), true);
    }

    const Type& ConversionTargetType() const override { return TypeOf<T>(); }
    bool SupportsType(const Type& type) const override {
        return TypeOf<T>().Accepts(type) || (IsConvertible(TypeOf<T>()) && IsConvertible(type)) ||
               std::ranges::any_of(AdditionalSupportedConversionTypes(), [&](auto* known) { return known == &type; });
    }
    AuthoredListeners& Listeners() override { return onChanged.Authored(); }
    void RemoveAllListeners() override { onChanged.RemoveAllListeners(); }

    void HandleChange(const Value& value, const Ref<Component>& binder, const Type* incomingType,
                      bool isForced) override {
        ValueTransformationMode mode = TransformationMode();
        switch (mode) {
            case ValueTransformationMode::OnWithPlugin:
                if (DoCustomValueModification(value, binder, incomingType)) return;
                [[fallthrough]];
            case ValueTransformationMode::On:
                return SetValue(TransformValue(ConvertValueToTargetType(value)), isForced);
            default:
                LogUnknownMode(mode, binder);
                [[fallthrough]];
            case ValueTransformationMode::Off:
                return SetValue(ConvertValueToTargetType(value), isForced);
        }
    }

protected:
    /// Those that it can convert although they are of quite another kind.
    virtual std::span<const Type* const> AdditionalSupportedConversionTypes() const { return {}; }
    virtual ValueTransformationMode TransformationMode() const { return ValueTransformationMode::Off; }
    /// Throws when there is no sense in it.
    virtual T ConvertValueToTargetType(const Value& value) const = 0;
    virtual T TransformValue(T value) const { return value; }

    virtual void SetValue(const T& value, bool isForced) {
        if (!isForced && lastKnownValue && IsSameValue(*lastKnownValue, value)) return;
        if (IsRepeatNoNews(value)) lastKnownValue = value;
        else lastKnownValue.reset();
        onChanged.Invoke(value);
    }

    /// Passes the filter of repeats.
    void SetValueForced(const T& value) { SetValue(value, true); }

    template <class Self>
    static void DescribeBase(TypeBuilder<Self>& type) {
        type.Field("onChanged", &Self::onChanged).Field("valueEventPlugin", &Self::valueEventPlugin);
    }

private:
    // Objects may have changed inside.
    static bool IsRepeatNoNews(const T& value) {
        if constexpr (std::is_same_v<T, Value>) return value.template Is<std::string>();
        else return TypeOf<T>().GetKind() != Kind::Reference;
    }

    /// Lets the plugin deliver the value; false when there is none that can. One that doesn't know T can still count up
    /// the number that came in; each step is then converted.
    bool DoCustomValueModification(const Value& value, const Ref<Component>& binder, const Type* incomingType) {
        IValueEventPlugin* plugin = UsablePlugin(valueEventPlugin, TypeOf<T>(), incomingType, binder);
        if (!plugin) return false;
        if (plugin->IsTypeSupported(TypeOf<T>())) {
            plugin->Receive(TransformValue(ConvertValueToTargetType(value)),
                            {binder, [this](const Value& step) { SetValueForced(step.Get<T>()); }});
            return true;
        }
        Value number = value.Is<double>() ? Value(static_cast<float>(value.Get<double>())) : value;
        if (!number.Is<int>() && !number.Is<float>()) throw NotImplementedException();
        plugin->Receive(number, {binder, [this](const Value& step) {
                                     SetValueForced(TransformValue(ConvertValueToTargetType(step)));
                                 }});
        return true;
    }

    std::optional<T> lastKnownValue;
};

}
