/*
 * Declares the stored switches of interaction groups and the interface through which their members
 * hear of changes. A setting that names no group belongs to "Default" and is switched on.
 */
#pragma once

#include "engine/types/TypeBuilder.h"
#include "services/config/Settings.h"

namespace merivo {

struct InteractionGroupSetting {
    static void Describe(TypeBuilder<InteractionGroupSetting>& type);
    std::string groupName = "Default";
    bool enabled = true;
};

/// The switches for whole families of things that can be clicked.
class InteractionGroupsSettings : public SettingsAsset {
    TYPE(InteractionGroupsSettings, SettingsAsset)
    static void Describe(TypeBuilder<InteractionGroupsSettings>& type);

public:
    static constexpr std::string_view DefaultGroupName = "Default";

    const std::vector<InteractionGroupSetting>& Groups() const { return interactionGroups; }
    // Names in any case.
    bool HasGroup(std::string_view name) const;
    bool IsEnabled(std::string_view name) const;
    // Changes only the stored value; members hear of it through
    // PointerInteractable::Groups::SetEnabled.
    void SetEnabled(std::string_view name, bool state);

private:
    const InteractionGroupSetting* Find(std::string_view name) const;
    std::vector<InteractionGroupSetting> interactionGroups;
};

class IInteractionGroupMember {
    INTERFACE(IInteractionGroupMember)
    virtual const std::string& GroupName() const = 0;
    // Carries no value: the member has to ask whether its group is enabled now.
    virtual void HandleGroupEnabledChanged() = 0;
};

}
