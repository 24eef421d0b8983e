/*
 * Switches groups of clickable things on and off by name, and all of them together by one global
 * switch. The settings hold a switch for each group; the state holds the global one and the
 * registered members. A change is stored first and then told to the members concerned, so that
 * they find the new value when they ask. A group counts as enabled only while both its own switch
 * and the global one are on.
 */
#include "world/pointer/InteractionGroups.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"
#include "foundation/extensions/Strings.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

namespace {

struct State {
    bool isEnabled = true;
    std::vector<Ref<IInteractionGroupMember>> members;
};
PerRun<State> state;

}

void InteractionGroupSetting::Describe(TypeBuilder<InteractionGroupSetting>& type) {
    type.Field("groupName", &InteractionGroupSetting::groupName).Field("enabled", &InteractionGroupSetting::enabled);
}

void InteractionGroupsSettings::Describe(TypeBuilder<InteractionGroupsSettings>& type) {
    type.Field("interactionGroups", &InteractionGroupsSettings::interactionGroups);
}

// Returns the first match, or null. The pointer leads into the list and holds only as long as the
// list isn't changed.
const InteractionGroupSetting* InteractionGroupsSettings::Find(std::string_view name) const {
    for (auto& group : interactionGroups)
        if (EqualsIgnoringCase(group.groupName, name)) return &group;
    return nullptr;
}

bool InteractionGroupsSettings::HasGroup(std::string_view name) const { return Find(name); }

// An unknown group counts as disabled, with a warning.
bool InteractionGroupsSettings::IsEnabled(std::string_view name) const {
    if (auto* group = Find(name)) return group->enabled;
    Console::Warning("Interaction-group '" + std::string(name) + "' doesn't exist");
    return false;
}

void InteractionGroupsSettings::SetEnabled(std::string_view name, bool value) {
    if (auto* group = Find(name)) const_cast<InteractionGroupSetting*>(group)->enabled = value;
    else Console::Warning("Interaction-group '" + std::string(name) + "' doesn't exist");
}

Ref<InteractionGroupsSettings> PointerInteractable::Groups::GroupsSettings() {
    return &Settings::Get<InteractionGroupsSettings>();
}

bool PointerInteractable::Groups::GlobalEnabledState() { return state->isEnabled; }

void PointerInteractable::Groups::SetGlobalEnabledState(bool value) {
    // Setting the same value again tells nobody.
    if (std::exchange(state->isEnabled, value) == value) return;
    if (Allow(App::GetDebugLevel(), DebugLevel::Info))
        Console::Log("Groups.GlobalEnabledState = " + Value(value).ToText());
    ForceUpdateGroups();
}

bool PointerInteractable::Groups::IsGroupEnabled(std::string_view groupName) {
    return state->isEnabled && GroupsSettings()->IsEnabled(groupName);
}

void PointerInteractable::Groups::SetEnabled(std::string_view groupName, bool value) {
    GroupsSettings()->SetEnabled(groupName, value);
    // Goes through a copy, because a handler that registers or unregisters a member would change
    // the list under the loop.
    for (auto& member : std::vector(state->members))
        if (member && EqualsIgnoringCase(member->GroupName(), groupName)) member->HandleGroupEnabledChanged();
}

void PointerInteractable::Groups::Register(const Ref<IInteractionGroupMember>& member) {
    state->members.push_back(member);
    // A newcomer learns the present state at once; one of an unknown group stays registered but is
    // told nothing here.
    if (GroupsSettings()->HasGroup(member->GroupName())) member->HandleGroupEnabledChanged();
}

void PointerInteractable::Groups::Unregister(const Ref<IInteractionGroupMember>& member) {
    std::erase(state->members, member);
}

void PointerInteractable::Groups::ForceUpdateGroups() {
    std::vector<std::string> names;
    auto members = state->members;
    // Names that differ only in case are collected as separate ones, and the exact comparison
    // below then tells each member just once.
    for (auto& member : members)
        if (std::ranges::find(names, member->GroupName()) == names.end()) names.push_back(member->GroupName());
    for (auto& name : names) {
        if (!GroupsSettings()->HasGroup(name)) {
            Console::Warning("Unknown interaction group: " + name);
            continue;
        }
        if (Allow(App::GetDebugLevel(), DebugLevel::Warning)) Console::Log("Updating Group: " + name);
        for (auto& member : members)
            if (member && member->GroupName() == name) member->HandleGroupEnabledChanged();
    }
}

}
