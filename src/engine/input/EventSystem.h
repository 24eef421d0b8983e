#pragma once

#include "engine/input/PointerData.h"
#include "engine/scene/Component.h"

namespace merivo {

class InputModule;

/// Finds what lies under a pointer. Without one in the scene there are no pointer events.
class EventSystem final : public Component {
    TYPE(EventSystem, Component)
    static void Describe(TypeBuilder<EventSystem>& type);

public:
    /// The one that was enabled last, or none.
    static Ref<EventSystem> Current();

    /// How far a pointer moves before a press becomes a drag, in pixels of this screen.
    float DragThreshold() const;
    /// Whether a press is so far from where it began that it is no tap. No finger rests quite still in one.
    static bool HasWandered(const PointerData& press);

    /// Everything there, the topmost first: graphics, then what ray casters see.
    std::vector<RayHit> RayCast(Vector2 point) const;
    /// The first of them.
    RayHit FindTopmost(Vector2 point) const;

    /// The engine's call: all events of the pointers and of the selection.
    static void Step();

protected:
    void Enabled() override;
    void Disabled() override;

private:
    float dragThreshold = 8;
};

/// Lets the pointer reach what a camera sees beside graphics, such as colliders. Stands beside the camera.
class RayCaster : public Component {
    TYPE(RayCaster, Component)
    static void Describe(TypeBuilder<RayCaster>& type);

public:
    /// Adds all that the pointer meets, in any order.
    virtual void Cast(Vector2 point, const Ref<Camera>& camera, std::vector<RayHit>& hits) = 0;

protected:
    // Overrides call these.
    void Enabled() override;
    void Disabled() override;
};

}
