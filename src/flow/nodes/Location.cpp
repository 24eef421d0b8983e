/*
 * Keeps a registry of named places for each run, with one of them as the default. Locations enter
 * themselves when created and leave when destroyed; lookups go through lower-case names.
 */
#include "flow/nodes/Location.h"

#include <map>

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"

namespace merivo {

namespace {

struct Registry {
    std::map<std::string, Ref<Location>> locations; ///< by their names in lower case
    Ref<Location> standard;
};
PerRun<Registry> registry;

Ref<Location> Find(std::string_view name) {
    auto found = registry->locations.find(ToLower(name));
    return found != registry->locations.end() ? found->second : nullptr;
}

}

void Location::Describe(TypeBuilder<Location>& type) { type.Field("registerAsDefault", &Location::registerAsDefault); }

Ref<Location> Location::Resolve(std::string_view name) {
    if (!name.empty()) return Find(name);
    if (auto standard = Default()) return standard;
    auto made = SceneObject::Create("[DefaultLocation]")->AddComponent<Location>();
    made->registerAsDefault = true;
    // Set directly and not through SetDefault, since there is no former default to warn about.
    return registry->standard = made;
}

Ref<Location> Location::Get(std::string_view name) {
    auto found = Find(name);
    if (!found) throw KeyNotFoundException(std::string(name));
    return found;
}

Ref<Location> Location::Default() { return registry->standard ? registry->standard : nullptr; }

void Location::SetDefault(const Ref<Location>& value) {
    if (auto before = Default())
        Console::Warning(value ? "Overriding Location.Default (" + before->name + " -> " + value->name + ")"
                               : "Clearing Location.Default (" + before->name + ")");
    registry->standard = value;
}

void Location::Created() {
    name = Host().Name();
    if (registerAsDefault) SetDefault(this);
    // Uses the name stored above, not the object's current one, so Destroyed finds the same key
    // even after the object was renamed.
    registry->locations[ToLower(name)] = this;
}

void Location::Destroyed() {
    if (!registry.Exists()) return;
    if (registry->standard == this) {
        Console::Warning("Clearing Location.Default (" + name + ")");
        registry->standard = nullptr;
    }
    auto found = registry->locations.find(ToLower(name));
    // With two locations called "Door", the later one holds the entry. Destroying the earlier one
    // must leave that entry alone, hence the comparison.
    if (found != registry->locations.end() && found->second == this) registry->locations.erase(found);
}

}
