#include "model/PropertyBag.h"

namespace merivo {

void PropertyBag::ModifyProperty(const std::string& name, int amount) {
    // Wraps around at the limits, as stored scores always have.
    int value = ints[name] = static_cast<int>(static_cast<unsigned>(ints[name]) + static_cast<unsigned>(amount));
    propertyModified.Invoke(*this, {name, value});
}

}
