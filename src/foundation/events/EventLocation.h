#pragma once

#include <functional>

#include "engine/scene/SceneObject.h"
#include "engine/ui/UiRect.h"

namespace merivo {

/// Where something happened that the app shows feedback at. One that was made from an object follows it, and is zero
/// once the object is gone.
class EventLocation {
public:
    enum class LocationType {
        World = 0,
        Screen = 1 ///< in pixels, counted from the lower left corner
    };

    EventLocation(LocationType type, Vector3 position) : type(type), position(position) {}
    EventLocation(LocationType type, std::function<Vector3()> deferredPosition)
        : type(type), deferredPosition(std::move(deferredPosition)) {}

    static EventLocation World(Vector3 position) { return {LocationType::World, position}; }
    static EventLocation World(const Ref<SceneObject>& origin, Vector3 offset);
    static EventLocation Screen(Vector2 position) { return {LocationType::Screen, Vector3(position)}; }
    /// From the middle of an element.
    static EventLocation Screen(const Ref<UiRect>& origin, Vector3 offset);
    /// From 0 to 1 across the screen as it is now.
    static EventLocation ScreenNormalized(float x, float y);
    static EventLocation ScreenCenter() { return ScreenNormalized(0.5f, 0.5f); }
    static EventLocation ScreenClick();

    LocationType Type() const { return type; }
    Vector3 Position() const { return deferredPosition ? deferredPosition() : position; }

private:
    LocationType type;
    Vector3 position;
    std::function<Vector3()> deferredPosition;
};

}
