#pragma once

#include <concepts>
#include <cstddef>
#include <functional>
#include <type_traits>
#include <utility>

#include "engine/core/Shared.h"

namespace merivo {

[[noreturn]] void ThrowNullReference(const char* wanted);

/// A counted reference. It tests false when it is empty or its object has been destroyed; equality compares identity
/// alone. Going through an empty one throws, going through one to a destroyed object is allowed.
template <class T>
class Ref {
public:
    constexpr Ref() = default;
    constexpr Ref(std::nullptr_t) {}
    Ref(T* object) : object(object), counted(object ? &object->SharedPart() : nullptr) { Retain(); }
    Ref(const Ref& other) : object(other.object), counted(other.counted) { Retain(); }
    Ref(Ref&& other) noexcept
        : object(std::exchange(other.object, nullptr)), counted(std::exchange(other.counted, nullptr)) {}
    template <class U>
        requires std::convertible_to<U*, T*>
    Ref(const Ref<U>& other) : object(other.object), counted(other.counted) {
        Retain();
    }
    ~Ref() {
        if (counted) counted->Release();
    }

    Ref& operator=(Ref other) noexcept {
        std::swap(object, other.object);
        std::swap(counted, other.counted);
        return *this;
    }

    explicit operator bool() const { return counted && counted->IsAlive(); }
    T* Get() const { return object; }
    /// The same object, also where T is only declared.
    Shared* Counted() const { return counted; }
    T* operator->() const { return &**this; }
    T& operator*() const {
        if (!object) [[unlikely]]
            ThrowNullReference(__PRETTY_FUNCTION__);
        return *object;
    }

    template <class U>
    bool operator==(const Ref<U>& other) const {
        return counted == other.counted;
    }
    bool operator==(const T* other) const { return object == other; }
    bool operator==(std::nullptr_t) const { return !object; }

private:
    template <class>
    friend class Ref;
    template <class U, class... Arguments>
    friend Ref<U> New(Arguments&&... arguments);

    void Retain() const {
        if (counted) counted->Retain();
    }

    T* object = nullptr;
    // The same object. Kept apart so that T may be a class that is only declared, and an interface without a look-up.
    Shared* counted = nullptr;
};

template <class T, class... Arguments>
Ref<T> New(Arguments&&... arguments) {
    Ref<T> made;
    made.object = new T(std::forward<Arguments>(arguments)...);
    made.counted = &made.object->SharedPart(); // counted once already
    return made;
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
