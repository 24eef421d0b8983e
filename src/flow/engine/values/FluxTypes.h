#pragma once

#include "engine/scene/SceneObject.h"
#include "flow/engine/values/FlowEasing.h"
#include "model/variables/ObservableList.h"

namespace merivo {

/// What a port or a variable can hold: one value of a type that documents name by an alias, or a list of them.
struct FluxType {
    std::string typeAliasName;
    const Type& type; ///< `int`, or `Ref<ObservableList<int>>`
    bool isList;
    Value zero;
    Value (*newList)(); ///< for lists
    Value (*readGameVariable)(const std::string& nameOrResourceId);
    void (*writeGameVariable)(const std::string& nameOrResourceId, const Value& value);

    bool Holds(const Value& value) const {
        return type.Accepts(value.GetType()) || (value.IsNone() && type.GetKind() == Kind::Text);
    }
    /// "int", "ObservableList<int>"
    std::string Name() const { return ReflectionUtility::GetReadableName(type); }
    /// Calls `typeReceiver.template ReceiveType<T>()` with the type of the values.
    template <class TypeReceiver>
    void InvokeWithTypeParameter(TypeReceiver&& typeReceiver) const;
    /// "FluxType ['Int' -> int]"
    std::string ToText() const { return "FluxType ['" + typeAliasName + "' -> " + Name() + "]"; }
};

class FlowElement;
class IDefaultValue;
template <class T>
struct FluxValue;

/// For the defaults that documents write as texts.
struct TypeConverters {
    /// "80FF0000" is a half transparent red. Documents write all eight digits; of fewer, too, the first two go behind.
    static Color ParseArgbColorString(const std::string& argbString);
    static FlowEasing ConvertToFlowEasing(const std::string& enumString);
};

/// The types of values that flows know. They travel as `Value`s and are never converted, but for the defaults that
/// documents write in another type.
///
/// | alias            | in a node                                                      |
/// | "Boolean"        | bool                                                           |
/// | "Int"            | int                                                            |
/// | "Float"          | float                                                          |
/// | "String"         | std::string, or std::optional of it where a missing one counts |
/// | "Resource"       | the same: the id of a piece of content                         |
/// | "Byte"           | uint8_t                                                        |
/// | "Color"          | Color                                                          |
/// | "Easing"         | FlowEasing                                                     |
/// | "Character"      | Ref of any component                                           |
/// | "SceneObject"    | Ref<SceneObject>                                               |
/// | a list of those  | Ref<ObservableList<int>>, or Ref<ObservableList<>> for any     |
class FluxTypes {
public:
    /// One more alias for a type of the table. Throws when it is taken.
    template <class T>
    static void RegisterType(const std::string& typeAliasName);
    /// For defaults of type TIn where a TOut is wanted. Throws when the two have a converter.
    template <class TIn, class TOut>
    static void RegisterConverter(std::function<TOut(const TIn&)> converter) {
        AddConverter(TypeOf<TIn>(), TypeOf<TOut>(), [converter = std::move(converter)](const Value& value) -> Value {
            return converter(FluxValue<TIn>::Read(value));
        });
    }
    /// None unless there is one for exactly these two.
    template <class TIn, class TOut>
    static std::function<TOut(const TIn&)> TryGetConverter() {
        auto* converter = FindConverter(TypeOf<TIn>(), TypeOf<TOut>());
        if (!converter) return {};
        return [converter](const TIn& value) { return FluxValue<TOut>::Read((*converter)(value)); };
    }

    /// None for an alias that nobody knows. They are written exactly like this.
    static const FluxType* TryFind(std::string_view alias, bool isList = false);
    /// Throws in that case; `of` is the id of the element that names it.
    static const FluxType& Find(std::string_view alias, bool isList, const std::string& of);
    /// The type whose values a member of type T takes.
    template <class T>
    static const FluxType& Of() {
        return Find(&FluxValue<T>::Fits);
    }
    /// None for types that no alias stands for.
    static std::string_view TryGetTypeAlias(const Type& type);

    /// The same with the type that an alias stands for.
    template <class TypeReceiver>
    static void InvokeWithType(std::string_view inputType, TypeReceiver&& typeReceiver) {
        auto* type = TryFind(inputType);
        if (!type) throw KeyNotFoundException("There is no type '" + std::string(inputType) + "'.");
        type->InvokeWithTypeParameter(typeReceiver);
    }
    /// What `constructorProxy.template Construct<T>(prototype)` makes with that type.
    template <class ConstructorProxy, class Prototype>
    static auto InvokeConstructor(const ConstructorProxy& constructorProxy, std::string_view fluxType,
                                  const Prototype& prototype) {
        return With(Find(fluxType, false, prototype.resourceId),
                    [&]<class T>() { return constructorProxy.template Construct<T>(prototype); });
    }

private:
    friend struct FluxType;
    template <class Visit>
    static auto With(const FluxType& single, Visit&& visit) {
        const Type& type = single.type;
        if (&type == &TypeOf<bool>()) return visit.template operator()<bool>();
        if (&type == &TypeOf<int>()) return visit.template operator()<int>();
        if (&type == &TypeOf<float>()) return visit.template operator()<float>();
        if (&type == &TypeOf<std::string>()) return visit.template operator()<std::string>();
        if (&type == &TypeOf<uint8_t>()) return visit.template operator()<uint8_t>();
        if (&type == &TypeOf<Color>()) return visit.template operator()<Color>();
        if (&type == &TypeOf<FlowEasing>()) return visit.template operator()<FlowEasing>();
        if (&type == &TypeOf<Ref<Component>>()) return visit.template operator()<Ref<Component>>();
        return visit.template operator()<Ref<SceneObject>>();
    }

    friend class DefaultValueResolver;
    using Converter = std::function<Value(const Value&)>;
    static void AddConverter(const Type& from, const Type& to, Converter converter);
    static const Converter* FindConverter(const Type& from, const Type& to);
    static const FluxType& Find(bool (*fits)(const FluxType&));
};

template <class TypeReceiver>
void FluxType::InvokeWithTypeParameter(TypeReceiver&& typeReceiver) const {
    FluxTypes::With(*FluxTypes::TryFind(typeAliasName), [&]<class T>() {
        if (isList) typeReceiver.template ReceiveType<Ref<ObservableList<T>>>();
        else typeReceiver.template ReceiveType<T>();
    });
}

/// What the default that a document writes means for a port or variable of some type.
class DefaultValueResolver {
public:
    /// A default of another type goes through the converter for the two, which may throw. False, with the type's zero,
    /// when there is none.
    static bool TryResolve(const IDefaultValue& defaultValue, const FluxType& type, Value& resolved);
    template <class T>
    static bool TryResolve(const IDefaultValue& defaultValue, T& outValue) {
        Value resolved;
        const bool success = TryResolve(defaultValue, FluxTypes::Of<T>(), resolved);
        outValue = FluxValue<T>::Read(resolved);
        return success;
    }
    /// The type's zero also for records that don't say.
    static Value Resolve(const FlowElement& record, const FluxType& type);
};

/// How a member of type T takes part in a flow, where ports and variables hold the type `Held`.
template <class T>
struct FluxValue {
    using Held = T;
    static bool Fits(const FluxType& port) { return &port.type == &TypeOf<T>(); }
    static T Read(const Value& value) { return value.Get<T>(); }
    static std::string Name() { return ReflectionUtility::GetReadableName(TypeOf<T>()); }
};
template <>
struct FluxValue<std::string> {
    using Held = std::string;
    static bool Fits(const FluxType& port) { return &port.type == &TypeOf<std::string>(); }
    static std::string Read(const Value& value) { return value.IsNone() ? std::string() : value.Get<std::string>(); }
    static std::string Name() { return "String"; }
};
template <>
struct FluxValue<std::optional<std::string>> : FluxValue<std::string> {
    static std::optional<std::string> Read(const Value& value) {
        if (value.IsNone()) return {};
        return value.Get<std::string>();
    }
};
template <std::derived_from<Component> T>
struct FluxValue<Ref<T>> {
    using Held = Ref<Component>;
    static bool Fits(const FluxType& port) { return &port.type == &TypeOf<Ref<Component>>(); }
    static Ref<T> Read(const Value& value) { return value.Get<Ref<T>>(); }
    static std::string Name() { return ReflectionUtility::GetReadableName(TypeOf<T>()); }
};
template <>
struct FluxValue<Ref<ObservableList<>>> {
    using Held = void; // any list
    static bool Fits(const FluxType& port) { return port.isList; }
    static Ref<ObservableList<>> Read(const Value& value) { return value.Get<Ref<ObservableList<>>>(); }
    static std::string Name() { return "ObservableList"; }
};
/// For members that take whatever a document gives them.
template <>
struct FluxValue<Value> {
    using Held = void;
    static bool Fits(const FluxType&) { return true; }
    static const Value& Read(const Value& value) { return value; }
    static std::string Name() { return "Object"; }
};

template <class T>
Value ToFluxValue(const T& value) {
    if constexpr (std::is_same_v<T, std::optional<std::string>>) return value ? Value(*value) : Value();
    else return value;
}

/// The same as an assignment. Plain values are written where they will be read: copying one that was only just written
/// makes the processor wait.
template <class T>
void SetFluxValue(Value& to, const T& value) {
    if constexpr (std::is_scalar_v<T>) {
        std::destroy_at(&to);
        std::construct_at(&to, value);
    } else to = ToFluxValue(value);
}

}
