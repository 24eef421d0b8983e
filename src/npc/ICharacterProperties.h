#pragma once

#include "model/PropertyBag.h"

namespace merivo {

/// Who keeps the properties of a character: its behaviour.
class ICharacterProperties {
    INTERFACE(ICharacterProperties)
    virtual PropertyBag& Properties() = 0;
};

}
