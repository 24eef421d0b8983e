#pragma once

#include "binding/scene/TagContainer.h"
#include "engine/promises/Promise.h"
#include "engine/scene/Component.h"
#include "foundation/events/EventMessage.h"
#include "model/PropertyBag.h"

namespace merivo {

/// Stands for the learner in a scene.
class Player final : public Component {
    TYPE(Player, Component)
    static void Describe(TypeBuilder<Player>& type);

public:
    /// The one that came last, also after its end; ask `Exists` first.
    static const Ref<Player>& Instance();
    static bool Exists() { return static_cast<bool>(Instance()); }

    TagContainer& Tags() { return tags; }
    PropertyBag& Properties() { return *properties; }
    bool CanMove() const { return canMove; }
    void SetCanMove(bool value) { canMove = value; }
    bool CanInteract() const { return canInteract; }
    void SetCanInteract(bool value) { canInteract = value; }
    void SetMovementAllowed(bool allowed, bool stopCurrentNavigation);

    // How far it came since the frame before.
    Vector3 LocalDelta() const { return localDelta; }
    Vector3 WorldDelta() const { return worldDelta; }
    /// What the learner looks through: the camera that is shown. None without any.
    Ref<SceneObject> Head() const;

    class PropertyChangedEvent;

protected:
    void Created() override;
    void Update() override;
    void Destroyed() override;

private:
    bool HasTag(const std::string& tag);
    bool HasNotTag(const std::string& tag);
    void TellPropertyChanged(PropertyBag& bag, const PropertyModifiedEventArgs& change);

    TagContainer tags;
    Ref<PropertyBag> properties = New<PropertyBag>();
    bool canMove = true, canInteract = true;
    Vector3 localDelta, worldDelta, previousPosition;
};

class PlayerEvent : public EventMessage {
    TYPE(PlayerEvent, EventMessage)
public:
    explicit PlayerEvent(Ref<Player> player) : player(std::move(player)) {}
    const Ref<Player>& GetPlayer() const { return player; }

private:
    Ref<Player> player;
};

class Player::PropertyChangedEvent final : public PlayerEvent {
    TYPE(PropertyChangedEvent, PlayerEvent)
public:
    PropertyChangedEvent(Ref<Player> player, PropertyModifiedEventArgs arguments)
        : PlayerEvent(std::move(player)), propertyModifiedEventArgs(std::move(arguments)) {}
    const PropertyModifiedEventArgs propertyModifiedEventArgs;
};

class PlayerNavigation : public PlayerEvent {
    TYPE(PlayerNavigation, PlayerEvent)
public:
    using PlayerEvent::PlayerEvent;
    class DestinationWasSet;
    class Stopped;
};

class PlayerNavigation::DestinationWasSet final : public PlayerNavigation {
    TYPE(DestinationWasSet, PlayerNavigation)
public:
    using PlayerNavigation::PlayerNavigation;
};

class PlayerNavigation::Stopped final : public PlayerNavigation {
    TYPE(Stopped, PlayerNavigation)
public:
    using PlayerNavigation::PlayerNavigation;
};

/// A requirement has asked for one of the player's tags.
class PlayerHasTagRequirementEvent final : public EventMessage {
    TYPE(PlayerHasTagRequirementEvent, EventMessage)
public:
    PlayerHasTagRequirementEvent(std::string tag, bool result) : tag(std::move(tag)), result(result) {}
    const std::string tag;
    const bool result;
};

class PlayerHasNotTagRequirementEvent final : public EventMessage {
    TYPE(PlayerHasNotTagRequirementEvent, EventMessage)
public:
    PlayerHasNotTagRequirementEvent(std::string tag, bool result) : tag(std::move(tag)), result(result) {}
    const std::string tag;
    const bool result;
};

/// How others move the player. Each needs a `NavMeshAgentController` on its object.
class PlayerExtensions {
public:
    /// With `ignoreY` at the height where it is.
    static void Teleport(const Ref<Player>& player, const SceneObject& toDestination, bool ignoreY = false);
    static void Teleport(const Ref<Player>& player, Vector3 toPosition, bool ignoreY = false);
    static Promise<> WalkTo(const Ref<Player>& player, const Ref<SceneObject>& destination, bool orientOnReachTarget,
                            float stoppingDistance);
    static void TurnTowards(const Ref<Player>& player, const Ref<SceneObject>& target, float duration);
    /// At once, and without looking up or down.
    static void Face(const Ref<Player>& player, Vector3 place);
    static bool IsNavigating(const Ref<Player>& player);
    /// Looks at it, walks there, and turns to it.
    static Promise<> WalkToObject(const Ref<Player>& player, const Ref<SceneObject>& object, float stoppingDistance);
    /// The nearest place that the player can go to, so far away from a thing, of those that suit.
    static std::optional<Vector3> FindPlaceAround(const Ref<Player>& player, Vector3 thing,
                                                  std::initializer_list<float> distances,
                                                  const std::function<bool(Vector3)>& suits);
};

}
