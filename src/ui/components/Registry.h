#pragma once

#include <map>

#include "engine/scene/Component.h"

namespace merivo {

class XuiBase;

/// Living objects of a base class by the names that their scene objects had when they were registered.
template <class TBase>
class IObjectRegistry {
public:
    /// Throws for a name that nobody has, and for an object of another class. None when it was destroyed unnoticed.
    template <class T>
    Ref<T> Get(const std::string& name) {
        const Ref<Object> object = Find(name);
        auto found = As<T>(object);
        if (object && !found) throw InvalidCastException("'" + name + "' is a " + object->GetType().Name() + ".");
        return found;
    }
    /// A namesake gives way, with a warning.
    virtual void Register(const Ref<TBase>& obj) = 0;
    /// Does nothing once another one has taken the name.
    virtual void Unregister(const Ref<TBase>& obj) = 0;

protected:
    ~IObjectRegistry() = default;
    virtual Ref<Object> Find(const std::string& name) = 0;
};

/// The screen's panels and the things of the world by name.
class Registry {
public:
    template <class TBase>
    class EngineObjectObjectRegistry;

    static IObjectRegistry<XuiBase>& UI();
    static IObjectRegistry<Object>& World();
};

/// Can be found in `Registry::World` while it lives.
class RegistryDemo final : public Component {
    TYPE(RegistryDemo, Component)
protected:
    void Created() override { Registry::World().Register(this); }
    void Destroyed() override { Registry::World().Unregister(this); }
};

}
