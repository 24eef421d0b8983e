#pragma once

#include "engine/input/PointerHandlers.h"
#include "engine/log/Console.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// Brings events to the components that handle them.
class Handlers {
public:
    /// Whether an enabled component of the object has this interface.
    template <class Handler>
    static bool Has(const SceneObject& object) {
        for (auto& component : object.Components())
            if (component && component->IsActiveAndEnabled() && As<Handler>(component.Get())) return true;
        return false;
    }
    /// The nearest object at or above this one that handles the event.
    template <class Handler>
    static Ref<SceneObject> FindAbove(const Ref<SceneObject>& object) {
        for (auto* above = object ? object.Get() : nullptr; above; above = above->Parent())
            if (Has<Handler>(*above)) return above;
        return {};
    }
    /// Calls all of the object's enabled handlers. What one throws is logged, and the next one is called.
    template <class Handler, class... Args>
    static void Tell(const Ref<SceneObject>& object, void (Handler::*method)(Args...),
                     std::type_identity_t<Args>... arguments) {
        Call<Handler>(object, false, [&](Handler& handler) { (handler.*method)(arguments...); });
    }
    /// For the end of something that the object was told to have begun: it hears of it even when it was deactivated
    /// since.
    template <class Handler, class... Args>
    static void TellEnd(const Ref<SceneObject>& object, void (Handler::*method)(Args...),
                        std::type_identity_t<Args>... arguments) {
        Call<Handler>(object, true, [&](Handler& handler) { (handler.*method)(arguments...); });
    }

private:
    template <class Handler, class Function>
    static void Call(const Ref<SceneObject>& object, bool evenInactive, Function call) {
        if (!object) return;
        // They may take themselves off the object; a copy of the list would cost more than most handlers do.
        auto& components = object->Components();
        for (size_t i = 0; i < components.size();) {
            Ref<Component> component = components[i];
            if (component && component->IsEnabled() && (evenInactive || component->IsActiveAndEnabled()))
                if (auto* handler = As<Handler>(component.Get())) Console::Guard(component, [&] { call(*handler); });
            i += i < components.size() && components[i] == component;
        }
    }
};

}
