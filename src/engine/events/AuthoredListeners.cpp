#include "engine/events/AuthoredListeners.h"

#include "engine/log/Console.h"

namespace merivo {

void AuthoredListener::Invoke(std::span<const Value> arguments) const {
    if (!target) return;
    std::span<const Value> given = hasConstant ? std::span(&constant, 1) : arguments;
    const Type& type = target->GetType();

    if (const Property* property = type.FindProperty(method); property && property->set && !given.empty())
        return property->set(*target, given[0]);
    for (int count = static_cast<int>(given.size()); count >= 0; count--)
        if (const merivo::Method* found = type.FindMethod(method, count)) {
            found->call(*target, given);
            return;
        }
    Console::Error("A listener names \"" + method + "\", which a " + type.Name() + " does not have.", target);
}

}
