#pragma once

#include <set>

#include "engine/scene/Component.h"
#include "foundation/logging/Log.h"
#include "world/pointer/InteractionGroups.h"
#include "world/pointer/PointerEvents.h"

namespace merivo {

/// Makes a thing of the scene or the screen answer the pointer: while it may, while the player is near enough, and
/// while its group is switched on. One who rests on it enters when that begins to hold, and leaves when it ends.
class PointerInteractable final : public Component,
                                  public IPointerEnter,
                                  public IPointerExit,
                                  public IPointerDown,
                                  public IPointerUp,
                                  public IPointerClick,
                                  public IPointerClickEventProvider,
                                  public IPointerDownEventProvider,
                                  public IPointerUpEventProvider,
                                  public IPointerEnterExitEventProvider,
                                  public IInteractionGroupMember {
    TYPE(PointerInteractable, Component)
    static void Describe(TypeBuilder<PointerInteractable>& type);

public:
    /// Switches groups on and off, and tells their members.
    class Groups {
    public:
        static bool GlobalEnabledState();
        static void SetGlobalEnabledState(bool value);
        static bool IsGroupEnabled(std::string_view groupName);
        static void SetEnabled(std::string_view groupName, bool state);
        static void Register(const Ref<IInteractionGroupMember>& member);
        static void Unregister(const Ref<IInteractionGroupMember>& member);
        static void ForceUpdateGroups();
        static Ref<InteractionGroupsSettings> GroupsSettings();
    };

    bool IsInteractable() const { return isInteractable && Groups::IsGroupEnabled(groupName); }
    void SetIsInteractable(bool value);
    /// Below 0.001 there is no limit.
    float InteractionRange() const { return interactionRange; }
    void SetInteractionRange(float value);

    IPointerEvent& OnPointerEnter() override { return onPointerEnter; }
    IPointerEvent& OnPointerExit() override { return onPointerExit; }
    IPointerEvent& OnPointerDown() override { return onPointerDown; }
    IPointerEvent& OnPointerUp() override { return onPointerUp; }
    IPointerEvent& OnPointerClick() override { return onPointerClick; }

    const std::string& GroupName() const override { return groupName; }
    void HandleGroupEnabledChanged() override { OnInteractableChanged(); }
    void OnInteractableChanged();
    void OnInteractionRangeChanged();

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnPointerDown(PointerData& data) override { Pass(onPointerDown, data, "IPointerDownHandler.OnPointerDown"); }
    void OnPointerUp(PointerData& data) override { Pass(onPointerUp, data, "IPointerUpHandler.OnPointerUp"); }
    void OnPointerClick(PointerData& data) override;

protected:
    void Created() override { Groups::Register(this); }
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override { Groups::Unregister(this); }
    void Update() override;

private:
    bool IsPlayerInRange() const;
    void TryToEnter(const Ref<PointerData>& data);
    void TryToExit(const Ref<PointerData>& data);
    void Pass(PointerEvent& event, PointerData& data, const char* name);
    void Write(const std::string& text) const;

    std::string groupName{InteractionGroupsSettings::DefaultGroupName};
    bool isInteractable = true;
    float interactionRange = 0;
    DebugLevel debugLevel = DebugLevel::Warning;
    PointerEvent onPointerEnter, onPointerExit, onPointerDown, onPointerUp, onPointerClick;

    std::set<int> pointersInside;          ///< the mouse and fingers, as the engine says
    bool isPointerLogicallyInside = false; ///< as the listeners know
    bool isInRange = false;                ///< when it was last looked at
};

}
