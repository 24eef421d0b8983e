/*
 * Carries out a listener that is known only by name: Invoke looks the name up in the target's type
 * at each call, then sets a property or calls a method. A settable property goes before a method
 * of the same name, if there is a value to set.
 */
#include "engine/events/AuthoredListeners.h"

#include "engine/log/Console.h"

namespace merivo {

void AuthoredListener::Invoke(std::span<const Value> arguments) const {
    if (!target) return;
    std::span<const Value> given = hasConstant ? std::span(&constant, 1) : arguments;
    const Type& type = target->GetType();

    if (const Property* property = type.FindProperty(method); property && property->set && !given.empty())
        return property->set(*target, given[0]);
    // Of several with this name, the one that takes what is given.
    const merivo::Method* known = nullptr;
    // Tries the longest parameter list first. The first method found by count stays in `known`, to
    // be called when no candidate's types accept the values.
    for (int count = static_cast<int>(given.size()); count >= 0; count--) {
        auto* found = type.FindMethod(method, count);
        if (!found) continue;
        if (!known) known = found;
        if (!std::ranges::equal(found->parameters, given.first(count), [](TypeGetter parameter, const Value& value) {
                return parameter().Accepts(value.GetType());
            }))
            continue;
        known = found;
        break;
    }
    if (known) {
        known->call(*target, given);
        return;
    }
    Console::Error("A listener names \"" + method + "\", which a " + type.Name() + " does not have.", target);
}

}
