#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// Components that are prepared from outside: when their scene was loaded, even on inactive objects, or when a pool
/// hands them out.
class IInitializable {
    INTERFACE(IInitializable)
    virtual void Initialize() = 0;
};

}
