#pragma once

#include "dialogue/DialogEvents.h"
#include "engine/input/PointerHandlers.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"
#include "model/PropertyBag.h"
#include "npc/ICharacterProperties.h"
#include "npc/behaviour/AIKernel.h"

namespace merivo {

class MouseCursorAsset;
class NPCNavigator;
class NavigationNode;

struct AIConstants {
    static constexpr float NavigationStoppingDistance = 0.4f; ///< where the navigator has arrived
    static constexpr float NavigationShortestStoppingDistanceAllowed = 0.1f;
};

/// Gives an NPC its behaviour: runs its kernel, and is what the steps of that reach the NPC by. While the NPC talks,
/// the kernel waits.
class AIAgent final : public Component,
                      public ICharacterProperties,
                      public IPointerEnter,
                      public IPointerExit,
                      public IPointerDown,
                      public IPointerUp {
    TYPE(AIAgent, Component)
    static void Describe(TypeBuilder<AIAgent>& type);

public:
    struct EventNames {
        static constexpr const char *MouseDown = "MouseDown", *MouseUp = "MouseUp", *MouseEnter = "MouseEnter",
                                    *MouseLeave = "MouseLeave", *TouchTap = "TouchTap";
    };
    /// The living ones, in the order of their coming.
    static const std::vector<Ref<AIAgent>>& All();
    /// What all NPCs share.
    static PropertyBag& GameProperties();
    struct Global {
        /// The time of all stands still, and their timers with it.
        static bool Paused();
        static void SetPaused(bool value);
    };

    // The kernel
    const Ref<AIKernel>& Brain() const { return brain; }
    void PerformBrainTransplant(const Ref<AIKernel>& freshBrain);
    void PauseBrain();
    void ResumeBrain();
    void StopOtherStates(AIState& excludedState);

    // Events of its own, by name
    void FireEvent(const std::string& eventName);
    /// Added twice, it is called twice, and leaves by being removed twice.
    void AddEventListener(const Action<std::string>& function, const std::string& eventName);
    void RemoveEventListener(const Action<std::string>& function, const std::string& eventName);
    /// Every NPC hears it.
    void FireGlobalEvent(const std::string& eventName) { FireGlobalEventStatic(eventName); }
    static void FireGlobalEventStatic(const std::string& eventName);
    /// Another one of the same name takes its place.
    void StartEventTimer(const std::string& eventName, float seconds);
    void StopEventTimer(const std::string& eventName);

    PropertyBag& Properties() override { return *properties; }
    // Of the NPC, of the player or of all. Without such a bag nothing is set, and what is read is 0, empty or false.
    void SetProperty(GamePropertyType propertyType, const std::string& name, const std::string& value);
    void SetProperty(GamePropertyType propertyType, const std::string& name, float value);
    void SetProperty(GamePropertyType propertyType, const std::string& name, bool value);
    float GetFloatProperty(GamePropertyType propertyType, const std::string& name) const;
    std::string GetStringProperty(GamePropertyType propertyType, const std::string& name) const;
    int GetIntProperty(GamePropertyType propertyType, const std::string& name) const;
    bool GetBoolProperty(GamePropertyType propertyType, const std::string& name) const;

    // Where it goes. A node lets only as many come as it has room for.
    bool SetNavigationTarget(Vector3 position);
    /// Arrives with its face that way.
    bool SetNavigationTargetAndDir(Vector3 position, Vector3 direction);
    /// The same for a place that belongs to its present node, which it doesn't leave for that.
    void SetPlaceAtNode(Vector3 position, std::optional<Vector3> direction);
    /// "player", or the alias of a node. False, and nothing changes, when none has room.
    bool SetNavigationTarget(const std::string& targetName) { return SetNavigationTarget(targetName, false); }
    bool SetNavigationTarget(const std::string& targetName, bool align);
    void SetTargetNavigationNode(const Ref<NavigationNode>& node);
    void MoveToNavigationTarget();
    void StopMoving();
    /// People idle by themselves.
    void StartIdle() {}

    struct NavigationTarget {
        Ref<NavigationNode> node;
        Vector3 position; ///< unless there is an object
        Ref<SceneObject> object;
        static void Describe(TypeBuilder<NavigationTarget>& type);
    };
    /// The last one that it went to, also when a place has taken over since.
    const Ref<NavigationNode>& CurrentNavigationNode() const { return target.node; }
    const std::optional<Vector3>& CurrentNavigationDirection() const { return navigationDirection; }
    Vector3 CurrentNavigationVector() const { return target.position; }
    const Ref<SceneObject>& CurrentNavigationTransform() const { return target.object; }
    const NavigationTarget& CurrentNavigationTarget() const { return target; }
    void RestoreNavigationTarget(const NavigationTarget& value);

    void EnableDialog(const std::string& dialogName);
    void DisableDialog();
    void StartLookAt(const std::string& lookAtName);
    void StopLookAt();
    bool IsMouseOver() const { return isMouseOver; }
    /// Whether what it does is written down in each frame.
    bool ShouldDebug() const { return shouldDebug; }
    const std::string& DebugInfo() const { return debugInfo; }
    void SetDebugInfo(std::string value) { debugInfo = std::move(value); }
    /// False without a player. Below `distance` in space.
    bool IsPlayerNearerThan(float distance) const;

    void OnPointerEnter(PointerData& data) override;
    void OnPointerExit(PointerData& data) override;
    void OnPointerDown(PointerData&) override { FireEvent(EventNames::MouseDown); }
    void OnPointerUp(PointerData&) override { FireEvent(EventNames::MouseUp); }

protected:
    void Created() override;
    void Started() override;
    void Update() override;
    /// Whoever is away doesn't hear that the pointer leaves.
    void Disabled() override { isMouseOver = false; }
    void Destroyed() override;

private:
    void StartBrain();
    void LeaveNavigationNode();
    PropertyBag* FindProperties(GamePropertyType type) const;
    template <class T>
    void Store(GamePropertyType type, const std::string& name, const T& value);
    void Write(std::string_view what, const std::string& eventName) const;
    void TellPropertyChanged(PropertyBag& bag, const PropertyModifiedEventArgs& change);
    bool TakesPartIn(const DialogEvent& message) const;
    void HandleDialogStart(const DialogEvent::Start& message) { WaitFor(message); }
    void HandleDialogResume(const DialogEvent::Resume& message) { WaitFor(message); }
    void HandleDialogEnd(const DialogEvent::End& message);
    void WaitFor(const DialogEvent& message);

    std::string brainName = "Default";
    DebugLevel debugLevel = DebugLevel::Warning;
    bool shouldDebug = false;
    std::string debugInfo;

    Ref<AIKernel> brain;
    std::map<std::string, std::vector<Action<std::string>>> eventListeners;
    std::map<std::string, float> timedEvents;
    float gameTime = 0;
    Ref<NPCNavigator> navigator;
    bool alignWithTarget = false, isMouseOver = false;
    NavigationTarget target;
    std::optional<Vector3> navigationDirection;
    Ref<PropertyBag> properties = New<PropertyBag>();
};

/// The mouse pointers that states have asked for.
class AIMousePointer {
public:
    /// None when there is no such.
    static Ref<MouseCursorAsset> GetMousePointer(const std::string& pointerName);
    static void PushMousePointer(AIState& state, const Ref<MouseCursorAsset>& cursor);
    static void PopMousePointer(AIState& state, const Ref<MouseCursorAsset>& cursor);
    /// Of whoever is gone.
    static void PopAllOf(const AIAgent& agent);
    static void ClearStack();
};

}
