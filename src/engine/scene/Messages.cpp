/*
 * Calls a method by name on those components of an object, or of a whole active tree, that have
 * one fitting the argument. Send lets FindReceiver choose the method for each component and counts
 * the calls; Broadcast sends to the object first and then goes down through its children.
 */
#include "engine/scene/Messages.h"

#include "engine/log/Console.h"

namespace merivo {

static const Method* FindReceiver(const Type& type, std::string_view name, const Value& argument) {
    for (auto& method : type.Methods()) {
        if (!method.isForDocuments || method.name != name) continue;
        bool takesNothing = method.parameters.empty();
        // Without an argument a method without parameters fits; with one, the method's single
        // parameter has to accept its type.
        if (takesNothing ? argument.IsNone()
                         : method.parameters.size() == 1 && method.parameters[0]().Accepts(argument.GetType()))
            return &method;
    }
    // One that has no use for the argument will do.
    auto* method = type.FindMethod(name, 0);
    return method && method->isForDocuments ? method : nullptr;
}

int Messages::Send(const Ref<SceneObject>& object, std::string_view name, const Value& argument) {
    if (!object) return 0;
    int receivers = 0;
    // Goes through a copy, since a called method may add or remove components.
    for (auto& component : std::vector(object->Components())) {
        if (!component) continue;
        auto* method = FindReceiver(component->GetType(), name, argument);
        if (!method) continue;
        receivers++;
        Console::Guard(component, [&] { method->call(*component, {&argument, method->parameters.size()}); });
    }
    return receivers;
}

int Messages::Broadcast(const Ref<SceneObject>& object, std::string_view method, const Value& argument) {
    if (!object || !object->IsActiveInHierarchy()) return 0;
    int receivers = Send(object, method, argument);
    // Each child checks for itself whether it is active, so one that an earlier receiver has
    // deactivated is passed over with all below it.
    for (auto& child : std::vector(object->Children())) receivers += Broadcast(child, method, argument);
    return receivers;
}

}
