/*
 * Keeps objects in maps by name, one map for UI and one for World, so the same name can be in
 * both. Register and Unregister change a map, and Get in the base class reads it through Find.
 * Objects that vanish without unregistering are dropped when a scene is unloaded or when somebody
 * asks for them.
 */
#include "ui/components/Registry.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "engine/scene/Scene.h"
#include "foundation/extensions/Strings.h"
#include "ui/components/XuiBase.h"

namespace merivo {

template <class TBase>
class Registry::EngineObjectObjectRegistry final : public IObjectRegistry<TBase> {
public:
    EngineObjectObjectRegistry() {
        // An entry whose object is gone tests as false. Once it is swept out here, asking for its
        // name throws instead of giving an empty result with a warning.
        Scenes::SceneUnloaded().AddListener(
            [this] { std::erase_if(objects, [](auto& entry) { return !entry.second; }); });
    }

    void Register(const Ref<TBase>& obj) override {
        if (!obj) throw ArgumentNullException("obj");
        const std::string name = obj->Name();
        CheckName(name);
        // The brackets add an empty entry for a new name, so the test below tells a free name from
        // a taken one. Registering the same object twice warns as well.
        auto& entry = objects[name];
        if (entry != nullptr)
            Console::Warning("Registry allready contains an object named " + name + "! Overwriting reference...", obj);
        entry = obj;
    }

    void Unregister(const Ref<TBase>& obj) override {
        if (!obj) throw ArgumentNullException("obj");
        // The comparison protects a successor: if B has replaced A under "door", unregistering A
        // leaves B in place. The object must still bear the name it was registered under to be
        // found.
        if (auto known = objects.find(obj->Name()); known != objects.end() && known->second == obj)
            objects.erase(known);
    }

protected:
    Ref<Object> Find(const std::string& name) override {
        CheckName(name);
        auto known = objects.find(name);
        if (known == objects.end()) throw KeyNotFoundException(name);
        if (known->second) return known->second;
        // The first request for a destroyed object warns and returns nothing. As the entry is
        // erased, the next request for that name throws.
        objects.erase(known);
        Console::Warning("Entry '" + name + "' was destroyed without unregistering it.");
        return {};
    }

private:
    static void CheckName(const std::string& name) {
        if (IsNullOrWhiteSpace(name)) throw ArgumentOutOfRangeException("name");
    }

    std::map<std::string, Ref<TBase>> objects;
};

IObjectRegistry<XuiBase>& Registry::UI() {
    static PerRun<EngineObjectObjectRegistry<XuiBase>> registry;
    return *registry;
}

IObjectRegistry<Object>& Registry::World() {
    static PerRun<EngineObjectObjectRegistry<Object>> registry;
    return *registry;
}

}
