#pragma once

#include <cstring>
#include <string>

#include "engine/core/Exceptions.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"
#include "engine/types/Type.h"

namespace merivo {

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
    template <class T>
        requires(!std::is_same_v<std::remove_cvref_t<T>, Value>)
    Value(T&& value) {
        using Plain = std::remove_cvref_t<T>;
        if constexpr (std::is_null_pointer_v<Plain>) {
        } else if constexpr (IsRef<Plain>) {
            if (value != nullptr) SetObject(value.Counted());
        } else if constexpr (std::is_pointer_v<Plain>) {
            if constexpr (std::is_convertible_v<T, std::string_view>) SetText(value);
            else if (value != nullptr) SetObject(&value->SharedPart());
        } else if constexpr (requires { value.SharedPart(); }) {
            SetObject(&value.SharedPart());
        } else if constexpr (std::is_enum_v<Plain>) {
            SetPlain(Kind::Enum, static_cast<int64_t>(value));
            enumeration = &TypeOf<Plain>;
        } else if constexpr (PlainKind<Plain> != Kind::None) {
            SetPlain(PlainKind<Plain>, value);
        } else if constexpr (std::is_convertible_v<T, std::string_view>) {
            SetText(value);
        } else {
            kind = Kind::Opaque;
            object = New<Boxed<Plain>>(std::forward<T>(value));
        }
    }

    bool IsNone() const { return kind == Kind::None; }
    /// References are of kind Class; what is boxed, lists included, is opaque.
    Kind GetKind() const { return kind; }
    const Type& GetType() const;

    template <class T>
    bool Is() const {
        if constexpr (std::is_same_v<T, Value>) return true;
        else if constexpr (IsRef<T>) return IsNone() || As<typename RefTarget<T>::Target>(object) != nullptr;
        else if constexpr (std::is_enum_v<T>) return kind == Kind::Enum && &enumeration() == &TypeOf<T>();
        else if constexpr (std::is_same_v<T, std::string>) return kind == Kind::Text;
        else if constexpr (PlainKind<T> != Kind::None) return kind == PlainKind<T>;
        else return kind == Kind::Opaque && As<Boxed<T>>(object) != nullptr;
    }

    template <class T>
    T Get() const {
        if (!Is<T>()) ThrowWrongType(TypeOf<T>());
        if constexpr (std::is_same_v<T, Value>) return *this;
        else if constexpr (IsRef<T>) return As<typename RefTarget<T>::Target>(object);
        else if constexpr (std::is_enum_v<T>) return static_cast<T>(GetPlain<int64_t>());
        else if constexpr (PlainKind<T> != Kind::None) return GetPlain<T>();
        else return static_cast<Boxed<T>*>(object.Get())->value;
    }

    template <class T>
    T GetOr(T fallback) const {
        return Is<T>() && !IsNone() ? Get<T>() : fallback;
    }

    /// The engine object, list or other shared object that it holds; none for plain values.
    Ref<Shared> Object() const { return kind == Kind::Class || kind == Kind::Opaque ? object : nullptr; }
    /// The number of an enumerator, whatever its type.
    int64_t EnumNumber() const { return kind == Kind::Enum ? GetPlain<int64_t>() : 0; }
    /// Objects are compared by identity.
    bool operator==(const Value& other) const;
    /// Truth values as "True" and "False", numbers with a point, none as the empty text.
    std::string ToText() const;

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
    static constexpr Kind PlainKind = std::is_same_v<T, bool>      ? Kind::Bool
                                      : std::is_same_v<T, uint8_t> ? Kind::Byte
                                      : std::is_same_v<T, int32_t> ? Kind::Int32
                                      : std::is_same_v<T, int64_t> ? Kind::Int64
                                      : std::is_same_v<T, float>   ? Kind::Float
                                      : std::is_same_v<T, double>  ? Kind::Double
                                      : std::is_same_v<T, Color>   ? Kind::Color
                                      : std::is_same_v<T, Vector2> ? Kind::Vector2
                                      : std::is_same_v<T, Vector3> ? Kind::Vector3
                                                                   : Kind::None;

    // Not a std::variant: nearly every file would make its own copies of all that belongs to one.
    template <class T>
    void SetPlain(Kind as, const T& value) {
        static_assert(sizeof(T) <= sizeof plain);
        kind = as;
        std::memcpy(plain, &value, sizeof value);
    }
    template <class T>
    T GetPlain() const {
        T value;
        std::memcpy(&value, plain, sizeof value);
        return value;
    }
    void SetText(std::string_view text);
    void SetObject(Shared* value) {
        kind = Kind::Class;
        object = value;
    }
    [[noreturn]] void ThrowWrongType(const Type& wanted) const;

    Kind kind = Kind::None;
    alignas(8) std::byte plain[16]{};
    TypeGetter enumeration = nullptr;
    Ref<Shared> object; ///< texts are boxed as well
};

}
