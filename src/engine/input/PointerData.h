#pragma once

#include <vector>

#include "engine/input/InputEvent.h"
#include "engine/types/TypeBuilder.h"

namespace merivo {

class Camera;
class SceneObject;

/// Something that lies under a pointer.
struct RayHit {
    Ref<SceneObject> object;
    Ref<Camera> camera; ///< that saw it; none on overlay canvases
    float distance = 0; ///< from the camera
    Vector3 point;      ///< in the world
};

/// What a pointer is doing: the mouse with one of its buttons, or a finger. Handlers get the same one from the first
/// touch to the last event, with positions in pixels of the screen.
class PointerData final : public Shared {
    TYPE(PointerData, Shared)
public:
    /// At most 0 for the mouse and the first finger, above for further ones.
    int id = 0;
    MouseButton button = MouseButton::Left;
    bool IsFinger() const { return id >= 0; }
    /// A finger that keys hold.
    bool IsByKeys() const { return id == ByKeys; }
    static constexpr int ByKeys = -4;

    Vector2 position, pressPosition;
    Vector2 dragStart; ///< the distance that it took to begin the drag is no part of its way
    Vector2 delta;     ///< since the last step
    Vector2 velocity;  ///< in the last moments, a second; 0 once it rests
    Vector2 scroll;    ///< of the wheel, in notches; up is positive

    RayHit hit;                            ///< the topmost thing under the pointer
    Ref<Camera> pressCamera;               ///< that saw what was pressed
    Ref<SceneObject> pressed;              ///< gets the up
    Ref<SceneObject> clicked;              ///< gets the click when the pointer is released over it
    Ref<SceneObject> dragged;              ///< while the pointer is down; `isDragging` tells whether it moves yet
    Ref<SceneObject> refused;              ///< took no press, being `Unread`; a drag is meant for it all the same
    std::vector<Ref<SceneObject>> hovered; ///< from what is under the pointer up to its root

    bool isDragging = false;
    bool isEligibleForClick = false;
    /// False lets a drag begin with the first movement. Set when the drag is announced.
    bool usesDragThreshold = true;
    /// A drop target sets it when it takes what was dropped; the end of the drag can tell.
    bool isUsed = false;

    // The input module's calls.
    void Start(Vector2 at);
    void MoveTo(Vector2 value);

private:
    struct Moment {
        double time;
        Vector2 position;
    };
    std::vector<Moment> trail;
};

}
