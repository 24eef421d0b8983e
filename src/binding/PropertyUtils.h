#pragma once

#include "binding/SameValue.h"
#include "engine/events/Action.h"

namespace merivo {

class PropertyUtils {
public:
    /// Stores the value and calls the actions in their order, if it differs from what is there.
    template <class T, class... Actions>
    static void SetProperty(T& member, std::type_identity_t<T> value, const Actions&... onChangedActions) {
        if (IsSameValue(member, value)) return;
        member = std::move(value);
        (Action<>(onChangedActions)(), ...);
    }
};

}
