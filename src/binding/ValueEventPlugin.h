#pragma once

#include "engine/events/Event.h"
#include "engine/scene/Component.h"

namespace merivo {

/// Stands between a binding and what it shows, and decides when and by which steps a new value gets there.
class ValueEventPlugin : public Component {
    TYPE(ValueEventPlugin, Component)

public:
    virtual bool IsTypeSupported(const Type& type) const = 0;
    /// Calls `setter` with each value that is to be shown, now or in frames to come.
    virtual void Receive(const Value& value, Action<Value> setter) = 0;
};

}
