#pragma once

#include "engine/scene/Component.h"

namespace merivo {

class XuiBase;

/// Finds living objects by the names that their scene objects had when they were registered.
class ObjectRegistry {
public:
    /// A namesake gives way, with a warning.
    void Register(const Ref<Object>& object);
    /// Does nothing once another one has taken the name.
    void Unregister(const Ref<Object>& object);

    /// Throws for a name that nobody has, and for an object of another class. None when it was destroyed unnoticed.
    template <class T>
    Ref<T> Get(const std::string& name) {
        auto object = Find(name);
        auto found = As<T>(object);
        if (object && !found) throw InvalidCastException("'" + name + "' is a " + object->GetType().Name() + ".");
        return found;
    }
    void RemoveDestroyed();

private:
    Ref<Object> Find(const std::string& name);
    std::map<std::string, Ref<Object>> objects;
};

/// The screen's panels and the things of the world by name.
class Registry {
public:
    static ObjectRegistry& UI();
    static ObjectRegistry& World();
};

/// Can be found in `Registry::World` while it lives.
class RegistryDemo final : public Component {
    TYPE(RegistryDemo, Component)
protected:
    void Created() override { Registry::World().Register(this); }
    void Destroyed() override { Registry::World().Unregister(this); }
};

}
