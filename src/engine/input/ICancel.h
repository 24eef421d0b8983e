#pragma once

#include "engine/input/PointerHandlers.h"

namespace merivo {

class ICancel {
    INTERFACE(ICancel)
    /// Escape was pressed while the object, or one below it, was selected. False leaves it to those above, and to the
    /// buttons that lead back.
    virtual bool OnCancel() = 0;
};

}
