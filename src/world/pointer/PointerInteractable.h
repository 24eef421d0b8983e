/*
 * Declares a component that takes pointer callbacks and offers them as events, split into a hover
 * part that remembers who is inside and a click part that remembers nothing. Both parts hold a
 * pointer to their owner and ask it whether a pointer counts at the moment. The component joins
 * Groups when created and leaves when destroyed, not when enabled or disabled, and a change of its
 * group arrives in HandleGroupEnabledChanged.
 */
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

    /// Enter and exit.
    class RangedEnterExitModule {
    public:
        static void Describe(TypeBuilder<RangedEnterExitModule>& type);
        PointerInteractable* Context() const { return context; }
        /// As the engine says of the mouse and of fingers.
        bool IsPointerActuallyInside() const { return !pointersInside.empty(); }
        /// As the listeners know.
        bool IsPointerLogicallyInside() const { return isPointerLogicallyInside; }
        /// When it was last looked at.
        bool IsInRange() const { return isInRange; }

    private:
        // An enclosing class can't reach the private members of a nested one, and the owner sets
        // the context and works on the state below.
        friend class PointerInteractable;
        // Both take an empty reference where a change of range, flag or group is the cause and not
        // a pointer.
        void TryToEnter(const Ref<PointerData>& data);
        void TryToExit(const Ref<PointerData>& data);

        // Set by the owner's constructor and used without a null check, so a module can't work on
        // its own.
        PointerInteractable* context = nullptr;
        PointerEvent onPointerEnter, onPointerExit;
        // Ids instead of a counter: a second enter of the same pointer isn't counted twice, and
        // one exit is enough to remove it.
        std::set<int> pointersInside;
        // isInRange is refreshed while a pointer is inside and is out of date afterwards, so it
        // doesn't answer where the player is now.
        bool isPointerLogicallyInside = false, isInRange = false;
    };

    /// Down, up and click.
    class PointerClickModule {
    public:
        static void Describe(TypeBuilder<PointerClickModule>& type);
        PointerInteractable* Context() const { return context; }

    private:
        friend class PointerInteractable;
        // The name goes to the verbose log and has no influence on which event is raised.
        void Pass(PointerEvent& event, PointerData& data, const char* name) const;

        PointerInteractable* context = nullptr;
        PointerEvent onPointerDown, onPointerUp, onPointerClick;
    };

    // The modules keep this object's address, so they are right only as long as it stays where it
    // was made.
    PointerInteractable() { hover.context = click.context = this; }

    // Both must agree: after SetIsInteractable(true) this is still false while the group is off.
    bool IsInteractable() const { return isInteractable && Groups::IsGroupEnabled(groupName); }
    void SetIsInteractable(bool value);
    /// Below 0.001 there is no limit.
    float InteractionRange() const { return interactionRange; }
    void SetInteractionRange(float value);

    // The forms without a parameter give listeners the event to subscribe to; those with
    // PointerData further down are the callbacks that raise it.
    IPointerEvent& OnPointerEnter() override { return hover.onPointerEnter; }
    IPointerEvent& OnPointerExit() override { return hover.onPointerExit; }
    IPointerEvent& OnPointerDown() override { return click.onPointerDown; }
    IPointerEvent& OnPointerUp() override { return click.onPointerUp; }
    IPointerEvent& OnPointerClick() override { return click.onPointerClick; }

    const std::string& GroupName() const override { return groupName; }
    // A group switched off ends a hover just as the object's own flag does, and switched on again
    // lets a resting pointer enter.
    void HandleGroupEnabledChanged() override { OnInteractableChanged(); }
    void OnInteractableChanged();
    void OnInteractionRangeChanged();

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnPointerDown(PointerData& data) override;
    void OnPointerUp(PointerData& data) override;
    void OnPointerClick(PointerData& data) override;

protected:
    // A disabled member still hears of its group, but Disabled has emptied pointersInside, so
    // nothing enters through that.
    void Created() override { Groups::Register(this); }
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override { Groups::Unregister(this); }
    void Update() override;

private:
    bool IsPlayerInRange() const;
    void Write(const std::string& text) const;

    std::string groupName{InteractionGroupsSettings::DefaultGroupName};
    bool isInteractable = true;
    // The default lies below 0.001, so an object answers at any distance until a range is set.
    float interactionRange = 0;
    RangedEnterExitModule hover;
    PointerClickModule click;
    DebugLevel debugLevel = DebugLevel::Warning;
};

}
