/*
 * Compares actions by owner, then by closure identity, or by method name when neither has a
 * closure; Listeners::Remove relies on it.
 */
#include "engine/events/Action.h"

namespace merivo::actions {

bool Base::operator==(const Base& other) const {
    if (owner != other.owner || static_cast<bool>(*this) != static_cast<bool>(other)) return false;
    if (closure.Get() || other.closure.Get())
        return closure.Get() && other.closure.Get() && closure->Identity() == other.closure->Identity();
    return MethodName() == other.MethodName();
}

}
