#pragma once

#include <optional>

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Stands between a binding and what it shows, and decides when and by which steps a new value gets there.
class IValueEventPlugin {
    INTERFACE(IValueEventPlugin)
    virtual bool IsTypeSupported(const Type& type) const = 0;
    template <class T>
    bool IsTypeSupported() const {
        return IsTypeSupported(TypeOf<T>());
    }
    virtual bool IsEnabled() const = 0;
    virtual void SetIsEnabled(bool value) = 0;
    /// Calls `setter` with each value that is to be shown, now or in frames to come.
    virtual void Receive(const Value& value, Action<Value> setter) = 0;
};

/// Base of the plugins, which are components beside the binding.
class ValueEventPlugin : public Component, public IValueEventPlugin {
    TYPE(ValueEventPlugin, Component)

public:
    bool IsEnabled() const override { return Component::IsEnabled(); }
    void SetIsEnabled(bool value) override { SetEnabled(value); }

protected:
    /// The value before this one, which takes its place. There is none after none. Throws when it was of another type.
    template <class T>
    std::optional<T> TryGetPreviousValue(const Value& newValue) {
        const Value previous = std::exchange(previousValueMemory, newValue);
        if (previous.IsNone() || newValue.IsNone()) return {};
        return previous.Get<T>();
    }

private:
    Value previousValueMemory;
};

}
