#pragma once

#include "engine/events/Event.h"
#include "engine/input/Key.h"
#include "engine/physics/LayerMask.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

class VirtualCamera;
class VirtualCameraContext;

/// Walks and looks around with keys, mouse and one finger, while its own camera is shown.
class FirstPersonPlayerController final : public Component {
    TYPE(FirstPersonPlayerController, Component)
    static void Describe(TypeBuilder<FirstPersonPlayerController>& type);

public:
    enum class HorizontalAxisBehavior { Strafe, Rotate, None };
    enum class MouseLookBehaviour { YawAndPitch, YawOnly, None };
    enum class TouchBehaviour { Strafe, Rotate, None };
    enum class CursorVisibility { Hidden, Visible, Unhandled };

    void SetMouseBehaviourType(MouseLookBehaviour value) { mouseLookBehaviour = value; }
    // What turns aside, and what turns up and down.
    SceneObject& YawBody() const { return Host(); }
    Ref<SceneObject> PitchBody() const;

protected:
    void Created() override;
    void Enabled() override;
    void Disabled() override;
    void Destroyed() override;
    void Update() override;
    void LateUpdate() override;

private:
    void ReadRotation(float seconds);
    void ReadMovement(float seconds);
    bool HasOneFinger() const;
    void Turn();
    void Walk();

    float walkingSpeed = 8, rotationSpeed = 90;
    float mouseSensitivity = 1.5f, touchDragSensitivity = 0.02f;
    HorizontalAxisBehavior horizontalAxisBehavior = HorizontalAxisBehavior::Rotate;
    MouseLookBehaviour mouseLookBehaviour = MouseLookBehaviour::None;
    TouchBehaviour touchBehaviour = TouchBehaviour::Strafe;
    CursorVisibility cursorVisibility = CursorVisibility::Unhandled;
    float upperLookAngleLimit = 45, lowerLookAngleLimit = -45;
    Ref<VirtualCamera> fpsVirtualCamera;

    Ref<VirtualCameraContext> cameraContext;
    Vector3 moveDelta;
    float yawDelta = 0, pitchDelta = 0; ///< in degrees
};

/// Walks to where the learner clicks, on whatever lies on the layer for it.
class ClickToWalkPlayerController final : public Component {
    TYPE(ClickToWalkPlayerController, Component)
    static void Describe(TypeBuilder<ClickToWalkPlayerController>& type);

public:
    static constexpr const char* ClickableToWalkAreaLayerName = "ClickableToWalkArea";
    enum class MouseButton { LeftClick, RightClick, MiddleClick };

    /// Out of the door there is nothing to do, and the way back is hard to see.
    static bool CouldLeadTo(Vector3 place);

protected:
    void Created() override;
    void Update() override;

private:
    void WalkToClick();

    Ref<VirtualCamera> fpsVirtualCamera;
    MouseButton mouseButtonToWalk = MouseButton::LeftClick;
    float maxClickDistance = 30;
    LayerMask layerMask;
    Ref<SceneObject> target; ///< marks where the player is going
};

/// Walks and looks round with the arrow keys or WASD, wherever feet can go.
class KeyWalkPlayerController final : public Component {
    TYPE(KeyWalkPlayerController, Component)
    static void Describe(TypeBuilder<KeyWalkPlayerController>& type);

protected:
    void Update() override;

private:
    Ref<VirtualCamera> fpsVirtualCamera;
    float walkingSpeed = 1.8f, rotationSpeed = 60; ///< in metres and degrees a second
};

/// Raises an event for a key.
class KeyEventListener final : public Component {
    TYPE(KeyEventListener, Component)
    static void Describe(TypeBuilder<KeyEventListener>& type);

public:
    enum class KeyboardKeyEventType { Pressed, HeldDown, Released };

    merivo::Key Key() const { return key; }
    void SetKey(merivo::Key value) { key = value; }
    KeyboardKeyEventType KeyEventType() const { return keyEventType; }
    void SetKeyEventType(KeyboardKeyEventType value) { keyEventType = value; }
    IEngineEvent<>& KeyEvent() { return keyEvent; }

protected:
    void Created() override { DisableOutsideTests(); }
    void Update() override;

private:
    bool DisableOutsideTests();

    merivo::Key key = merivo::Key::Space;
    KeyboardKeyEventType keyEventType = KeyboardKeyEventType::Pressed;
    Event<> keyEvent;
    bool isDeveloperKey = false, debug = false;
};

}
