#include "model/PropertyBag.h"

namespace merivo {

void PropertyBag::ModifyProperty(const std::string& name, int amount) {
    // Wraps around at the limits, as stored scores always have.
    int value = ints[name] = static_cast<int>(static_cast<unsigned>(ints[name]) + static_cast<unsigned>(amount));
    const Ref kept(this); // the first who hears of it may end whom the bag belongs to
    propertyModified.Invoke(*this, {name, value});
}

}
