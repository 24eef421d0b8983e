#pragma once

#include <string>
#include <variant>

#include "engine/core/Exceptions.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/types/Type.h"

namespace merivo {

struct EnumValue {
    const Type* type = nullptr;
    int64_t number = 0;
    bool operator==(const EnumValue&) const = default;
};

/// A value that nobody but its reader needs to look into, shared by all who hold it.
template <class T>
class Boxed : public Shared {
public:
    explicit Boxed(T value) : value(std::move(value)) {}
    const Type& GetType() const override { return TypeOf<T>(); }
    const T value;
};

/// One value of any type, for what is looked up by name: properties, arguments, variables.
/// Reading it as another type than it holds throws; nothing is converted.
class Value {
public:
    Value() = default;
    // In the source file, because nearly every file of the app would make its own copies of them.
    Value(const Value& other);
    Value(Value&& other) noexcept;
    Value& operator=(const Value& other);
    Value& operator=(Value&& other) noexcept;
    ~Value();
    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, Value>)
    Value(T&& value) : content(Box(std::forward<T>(value))) {}

    bool IsNone() const { return std::holds_alternative<std::monostate>(content); }
    const Type& GetType() const;

    template <class T>
    bool Is() const {
        if constexpr (IsRef<T>)
            return IsNone() || As<typename RefTarget<T>::Target>(Object()) != nullptr;
        else if constexpr (std::is_enum_v<T>)
            return std::holds_alternative<EnumValue>(content) && std::get<EnumValue>(content).type == &TypeOf<T>();
        else if constexpr (IsPlain<T>)
            return std::holds_alternative<T>(content);
        else
            return As<Boxed<T>>(Object()) != nullptr;
    }

    template <class T>
    T Get() const {
        if (!Is<T>()) ThrowWrongType(TypeOf<T>());
        if constexpr (IsRef<T>)
            return As<typename RefTarget<T>::Target>(Object());
        else if constexpr (std::is_enum_v<T>)
            return static_cast<T>(std::get<EnumValue>(content).number);
        else if constexpr (IsPlain<T>)
            return std::get<T>(content);
        else
            return As<Boxed<T>>(Object())->value;
    }

    template <class T>
    T GetOr(T fallback) const {
        return Is<T>() && !IsNone() ? Get<T>() : fallback;
    }

    /// The engine object, list or other shared object that it holds; none for plain values.
    Ref<Shared> Object() const;
    /// Objects are compared by identity.
    bool operator==(const Value& other) const;
    /// Truth values as "True" and "False", numbers with a point, none as the empty text.
    std::string ToText() const;

    using Content = std::variant<std::monostate, bool, uint8_t, int32_t, int64_t, float, double, std::string, Color, Vector2,
                                 Vector3, EnumValue, Ref<Shared>>;
    const Content& GetContent() const { return content; }

private:
    template <class T>
    struct RefTarget;
    template <class T>
    struct RefTarget<Ref<T>> {
        using Target = T;
    };
    template <class T>
    static constexpr bool IsRef = requires { typename RefTarget<T>::Target; };
    template <class T>
    static constexpr bool IsPlain = []<class... A>(std::variant<A...>*) {
        return (std::is_same_v<T, A> || ...);
    }(static_cast<Content*>(nullptr));

    template <class T>
    static Content Box(T&& value) {
        using Plain = std::remove_cvref_t<T>;
        if constexpr (std::is_same_v<Plain, std::nullptr_t>)
            return std::monostate{};
        else if constexpr (IsRef<Plain>)
            return value.Get() ? Content(Ref<Shared>(&value->SharedPart())) : Content();
        else if constexpr (std::is_pointer_v<Plain> && requires { value->SharedPart(); })
            return value ? Content(Ref<Shared>(&value->SharedPart())) : Content();
        else if constexpr (requires { value.SharedPart(); })
            return Content(Ref<Shared>(&value.SharedPart()));
        else if constexpr (std::is_enum_v<Plain>)
            return EnumValue{&TypeOf<Plain>(), static_cast<int64_t>(value)};
        else if constexpr (IsPlain<Plain>)
            return Content(std::in_place_type<Plain>, std::forward<T>(value));
        else if constexpr (std::is_convertible_v<T, std::string_view>)
            return Content(std::in_place_type<std::string>, std::string_view(value));
        else
            return Content(Ref<Shared>(New<Boxed<Plain>>(std::forward<T>(value))));
    }
    [[noreturn]] void ThrowWrongType(const Type& wanted) const;

    Content content;
};

}
