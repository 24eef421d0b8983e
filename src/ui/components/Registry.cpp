#include "ui/components/Registry.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

struct Registries {
    ObjectRegistry ui, world;
    Registries() {
        Scenes::SceneUnloaded().AddListener([this] {
            ui.RemoveDestroyed();
            world.RemoveDestroyed();
        });
    }
};
PerRun<Registries> registries;

void CheckName(const std::string& name) {
    if (IsNullOrWhiteSpace(name)) throw ArgumentOutOfRangeException("name");
}

}

ObjectRegistry& Registry::UI() { return registries->ui; }
ObjectRegistry& Registry::World() { return registries->world; }

void ObjectRegistry::Register(const Ref<Object>& object) {
    if (!object) throw ArgumentNullException("obj");
    std::string name = object->Name();
    CheckName(name);
    auto& entry = objects[name];
    if (entry != nullptr)
        Console::Warning("Registry allready contains an object named " + name + "! Overwriting reference...", object);
    entry = object;
}

void ObjectRegistry::Unregister(const Ref<Object>& object) {
    if (!object) throw ArgumentNullException("obj");
    if (auto known = objects.find(object->Name()); known != objects.end() && known->second == object)
        objects.erase(known);
}

Ref<Object> ObjectRegistry::Find(const std::string& name) {
    CheckName(name);
    auto known = objects.find(name);
    if (known == objects.end()) throw KeyNotFoundException(name);
    if (known->second) return known->second;
    objects.erase(known);
    Console::Warning("Entry '" + name + "' was destroyed without unregistering it.");
    return {};
}

void ObjectRegistry::RemoveDestroyed() {
    std::erase_if(objects, [](auto& entry) { return !entry.second; });
}

}
