#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

#include "engine/core/Shared.h"

namespace merivo {

[[noreturn]] void ThrowNullReference(const char* wanted);

/// A counted reference. It tests false when it is empty or its object has been destroyed; equality compares identity alone.
/// Going through an empty one throws, going through one to a destroyed object is allowed.
template <class T>
class Ref {
public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}
    Ref(T* object) : object(object) { Retain(); }
    Ref(const Ref& other) : object(other.object) { Retain(); }
    Ref(Ref&& other) noexcept : object(std::exchange(other.object, nullptr)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : object(other.Get()) {
        Retain();
    }
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(Ref<U>&& other) : object(other.Detach()) {}
    ~Ref() { Release(); }

    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        return *this;
    }

    explicit operator bool() const { return object && object->SharedPart().IsAlive(); }
    T* Get() const { return object; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!object) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return *object;
    }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return Get() == other.Get();
    }
    bool operator==(const T* other) const { return object == other; }
    bool operator==(std::nullptr_t) const { return !object; }

    /// For `New` and conversions: takes the reference as it is counted already.
    static Ref Adopt(T* object) {
        Ref ref;
        ref.object = object;
        return ref;
    }
    T* Detach() { return std::exchange(object, nullptr); }

private:
    void Retain() const {
        if (object) object->SharedPart().Retain();
    }
    void Release() const {
        if (object) object->SharedPart().Release();
    }

    T* object = nullptr;
};

template <class T, class... Arguments>
Ref<T> New(Arguments&&... arguments) {
    return Ref<T>::Adopt(new T(std::forward<Arguments>(arguments)...));
}

/// The same object as another class or interface; empty when it isn't one.
template <class T, class U>
Ref<T> As(const Ref<U>& object) {
    return dynamic_cast<T*>(object.Get());
}
template <class T, class U>
    requires(!std::is_const_v<U>)
T* As(U* object) {
    return dynamic_cast<T*>(object);
}

/// What to call when something can be destroyed and the caller only wants to know.
template <class T>
bool IsAlive(const Ref<T>& object) {
    return static_cast<bool>(object);
}

}

template <class T>
struct std::hash<merivo::Ref<T>> {
    size_t operator()(const merivo::Ref<T>& object) const { return std::hash<T*>()(object.Get()); }
};
