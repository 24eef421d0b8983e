/*
 * Moves the player's body from input in three ways: straight from keys, mouse and finger, by
 * navigation to a clicked spot on the floor, and by keys that steer the navigation agent. The
 * first gathers its deltas in Update and applies them in LateUpdate; the other two work through
 * the NavMeshAgentController on the same object. Each asks first whether the player can move and
 * whether its camera is live, and walking by key ends a led walk. The click and the second kind of
 * key walk hand the turning of the view to a PlayerGaze on the camera, if it has one. A separate
 * listener turns the state of one key into an event.
 */
#include "world/player/PlayerControllers.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Focus.h"
#include "engine/input/Input.h"
#include "engine/input/Unread.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "engine/time/Clock.h"
#include "engine/ui/DisplayList.h"
#include "foundation/logging/Log.h"
#include "services/config/App.h"
#include "world/cameras/VirtualCameraContext.h"
#include "world/cursor/MouseCursor.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"
#include "world/player/PlayerGaze.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

/// Whether this is the view of the learner now, and not on its way from another one.
static bool IsSeenThrough(const Ref<VirtualCamera>& camera) {
    // A blend counts as not seen, so that keys don't steer while the picture is still moving over
    // from another camera.
    auto brain = CameraBrain::For(camera);
    return brain && brain->IsLive(camera) && !brain->IsBlending();
}

void FirstPersonPlayerController::Describe(TypeBuilder<FirstPersonPlayerController>& type) {
    using Self = FirstPersonPlayerController;
    type.Needs<CharacterController>()
        .Field("walkingSpeed", &Self::walkingSpeed)
        .Field("rotationSpeed", &Self::rotationSpeed)
        .Field("mouseSensitivity", &Self::mouseSensitivity)
        .Field("touchDragSensitivity", &Self::touchDragSensitivity)
        .Field("horizontalAxisBehavior", &Self::horizontalAxisBehavior)
        .Field("mouseLookBehaviour", &Self::mouseLookBehaviour)
        .Field("touchBehaviour", &Self::touchBehaviour)
        .Field("cursorVisibility", &Self::cursorVisibility)
        .Field("upperLookAngleLimit", &Self::upperLookAngleLimit)
        .Field("lowerLookAngleLimit", &Self::lowerLookAngleLimit)
        .Field("fpsVirtualCamera", &Self::fpsVirtualCamera)
        .Refers(&Self::cameraContext);
}

Ref<SceneObject> FirstPersonPlayerController::PitchBody() const {
    return fpsVirtualCamera ? &fpsVirtualCamera->Host() : nullptr;
}

void FirstPersonPlayerController::Created() {
    Console::Log(Log::Message(this, "Created"), this);
    // Without a camera no context is made, which is why the methods below test `cameraContext`
    // before they use it.
    if (!fpsVirtualCamera) return Console::Error("FirstPersonPlayerController has no fpsVirtualCamera.", this);
    constexpr const char* name = "FirstPersonCamera";
    // Of the learner in the scene before, which goes only when this one is there.
    if (auto former = VirtualCameraContext::TryGet(name)) former->Destroy(true);
    cameraContext = VirtualCameraContext::Create(name, 100, {fpsVirtualCamera});
    cameraContext->SetActiveCamera(fpsVirtualCamera);
}

void FirstPersonPlayerController::Enabled() {
    Console::Log(Log::Message(this, "Enabled"), this);
    if (cameraContext) cameraContext->PushSelf();
    if (cursorVisibility == CursorVisibility::Visible) MouseCursor::Push(MouseCursor::DefaultCursor(), -100);
    else if (cursorVisibility == CursorVisibility::Hidden) MouseCursor::Hide();
}

void FirstPersonPlayerController::Disabled() {
    Console::Log(Log::Message(this, "Disabled"), this);
    if (cameraContext) cameraContext->PopSelf();
}

void FirstPersonPlayerController::Destroyed() {
    // The member is emptied before the context is destroyed, so nothing that runs meanwhile finds
    // it here.
    if (cameraContext) std::exchange(cameraContext, nullptr)->Destroy(true);
}

// Exactly one: with a second finger down, touch neither turns nor walks, and LateUpdate goes the
// way of keys and mouse.
bool FirstPersonPlayerController::HasOneFinger() const {
    return touchBehaviour != TouchBehaviour::None && Input::Touches().size() == 1;
}

void FirstPersonPlayerController::Update() {
    if (!fpsVirtualCamera) return;
    auto brain = CameraBrain::For(fpsVirtualCamera);
    // The cursor is freed as soon as another camera takes over, before the early returns below,
    // since this controller no longer reads the mouse then.
    if (!(brain && brain->IsLive(fpsVirtualCamera)) && MouseCursor::IsLocked()) {
        MouseCursor::Unlock();
        MouseCursor::Unhide();
    }
    // LateUpdate also runs after an early return from here. Without this reset it would repeat the
    // last frame's step and turn.
    moveDelta = {};
    yawDelta = pitchDelta = 0;
    if (!Player::Exists() || !Player::Instance()->CanMove() || !IsSeenThrough(fpsVirtualCamera)) return;
    Focus::KeepArrows();
    if (Focus::IsShown() && Focus::Selected()) return; // the keys are for the controls
    // The thresholds below are for one frame. At 60 frames a second and the default speeds, a held
    // key gives 8 / 60 = 0.13 of way or 90 / 60 = 1.5 degrees, well above 0.05 and 0.25, while
    // slight jitter stays below and doesn't end a led walk.
    ReadRotation(Clock::DeltaTime());
    ReadMovement(Clock::DeltaTime());
    // Who takes the keys no longer wants to be led.
    if (moveDelta.Length() > 0.05f || std::abs(yawDelta) > 0.25f)
        if (auto navigation = GetComponent<NavMeshAgentController>(); navigation && navigation->IsNavigating())
            navigation->StopHard();
}

void FirstPersonPlayerController::ReadRotation(float seconds) {
    float turn = seconds * rotationSpeed;
    if (mouseLookBehaviour != MouseLookBehaviour::None && MouseCursor::IsLocked()) {
        yawDelta += Input::Axis("Mouse X") * turn * mouseSensitivity;
        if (mouseLookBehaviour == MouseLookBehaviour::YawAndPitch) {
            // Turned round, because a positive pitch looks down and the mouse moved up should look
            // up.
            pitchDelta = -Input::Axis("Mouse Y") * turn * mouseSensitivity;
            // Update has already returned if there is no camera, so PitchBody() is there.
            float now = PitchBody()->LocalEulerAngles().x;
            // Euler angles come as 0 to 360, the limits as signed degrees: 350 becomes -10 before
            // it is compared.
            float angle = (now > 180 ? now - 360 : now) + pitchDelta;
            // A step that would pass a limit is dropped whole, not cut: at 44 with a step of 2 the
            // view stays at 44, and a step of 1 still reaches 45.
            if (angle > upperLookAngleLimit || angle < lowerLookAngleLimit) pitchDelta = 0;
        }
    }
    if (horizontalAxisBehavior != HorizontalAxisBehavior::Rotate) return;
    // Added to what the mouse gave, so both can turn in the same frame.
    yawDelta += Input::Axis("Horizontal") * turn;
    if (HasOneFinger()) yawDelta += Input::Touches().front().delta.x * touchDragSensitivity * turn;
}

void FirstPersonPlayerController::ReadMovement(float seconds) {
    float way = seconds * walkingSpeed;
    Vector2 wish{Input::AxisRaw("Horizontal"), Input::AxisRaw("Vertical")};
    if (HasOneFinger()) {
        Vector2 finger = Input::Touches().front().delta * touchDragSensitivity;
        // The finger takes the place of the vertical axis, and of the horizontal one where that
        // strafes.
        wish = {horizontalAxisBehavior == HorizontalAxisBehavior::Strafe ? finger.x : wish.x, finger.y};
    }
    // The horizontal axis either strafes or rotates. When it rotates, ReadRotation has already
    // used it, and it must not push the body aside as well.
    if (horizontalAxisBehavior != HorizontalAxisBehavior::Strafe) wish.x = 0;
    // From the body's own directions into the world, with the rotation before this frame's turn,
    // as Turn() runs only in LateUpdate.
    moveDelta = Host().Rotation() * Vector3{wish.x * way, 0, wish.y * way};
}

void FirstPersonPlayerController::LateUpdate() {
    if (!HasOneFinger()) {
        Turn();
        return Walk();
    }
    // One finger does one thing a frame, by its stronger direction: a move of (12, 5) turns and
    // (5, 12) walks. A tie walks.
    Vector2 finger = Input::Touches().front().delta;
    if (std::abs(finger.x) > std::abs(finger.y)) Turn();
    else Walk();
}

void FirstPersonPlayerController::Turn() {
    // Yaw is put in front, so it turns about the world's upright axis; pitch below is put behind,
    // so it tilts about the camera's own. The other way round the horizon would start to lean.
    if (yawDelta != 0) YawBody().SetRotation(Quaternion::Euler({0, yawDelta, 0}) * YawBody().Rotation());
    if (auto pitchBody = PitchBody(); pitchBody && pitchDelta != 0)
        pitchBody->SetLocalRotation(pitchBody->LocalRotation() * Quaternion::Euler({pitchDelta, 0, 0}));
}

void FirstPersonPlayerController::Walk() {
    auto body = GetComponent<CharacterController>();
    if (body && moveDelta.Length() > body->MinMoveDistance()) body->Move(moveDelta);
}

void ClickToWalkPlayerController::Describe(TypeBuilder<ClickToWalkPlayerController>& type) {
    using Self = ClickToWalkPlayerController;
    type.Field("fpsVirtualCamera", &Self::fpsVirtualCamera)
        .Field("mouseButtonToWalk", &Self::mouseButtonToWalk)
        .Field("maxClickDistance", &Self::maxClickDistance)
        .Refers(&Self::target);
}

// Looked up once by name; WalkToClick needs it to find the floor.
void ClickToWalkPlayerController::Created() { layerMask = LayerMask::Named(ClickableToWalkAreaLayerName); }

void ClickToWalkPlayerController::Update() {
    if (!Player::Exists() || !Player::Instance()->CanMove()) return;
    // In the order of this class's own MouseButton, whose value is the index here. Change both
    // together.
    constexpr merivo::MouseButton buttons[] = {merivo::MouseButton::Left, merivo::MouseButton::Right,
                                               merivo::MouseButton::Middle};
    auto brain = CameraBrain::For(fpsVirtualCamera);
    // A press on a button is no wish to go where the floor is behind it.
    if (brain && brain->IsLive(fpsVirtualCamera) && Input::Down(buttons[static_cast<int>(mouseButtonToWalk)]) &&
        !DisplayList::FindTopmost(Input::PointerPosition()) && !Unread::HasRefusedPress())
        WalkToClick();
    // Whatever led the player is stopped while this view isn't fully shown, also a walk that other
    // code began.
    if (IsSeenThrough(fpsVirtualCamera)) return;
    if (auto navigation = GetComponent<NavMeshAgentController>(); navigation && navigation->IsNavigating())
        navigation->StopHard();
}

/// Whoever taps a person or a thing doesn't want to go where the floor is behind it.
static bool IsForSomething(const Ray& ray) {
    // No layer mask here, unlike in WalkToClick, so that things in front of the floor are met
    // first.
    auto hit = Physics::RayCast(ray);
    auto target = hit && hit->object ? hit->object->FindAbove<PointerInteractable>() : nullptr;
    // A target that can't be used at the moment doesn't hold the click back, and the player walks
    // to the floor there.
    return target && target->IsInteractable();
}

void ClickToWalkPlayerController::WalkToClick() {
    auto camera = Camera::Main();
    auto navigation = GetComponent<NavMeshAgentController>();
    if (!camera || !navigation) return;
    Ray ray = camera->ScreenRay(Input::PointerPosition());
    auto hit = Physics::RayCast(ray, maxClickDistance, layerMask);
    if (!hit || IsForSomething(ray)) return;
    // A cancelled walk leaves its marker behind, so the next click clears it away.
    if (target) Destroy(target);
    target = SceneObject::Create("ClickToWalkTarget");
    target->SetPosition(hit->point);
    // The callback keeps its own marker, because `target` may belong to a later click by the time
    // it runs.
    navigation->WalkTo(target, false, 0)
        .Then(this, [marker = target] { Destroy(marker); })
        .Catch<CancelledException>([] {}); // another click took its place
    // Comes after WalkTo and takes the agent's own destination, not the clicked point: the gaze
    // drops its view when the two differ, and the agent may have settled on another point.
    if (auto gaze = fpsVirtualCamera->GetComponent<PlayerGaze>())
        gaze->FindViewFrom(navigation->Agent()->Destination());
}

bool ClickToWalkPlayerController::CouldLeadTo(Vector3 place) {
    const LayerMask floor = LayerMask::Named(ClickableToWalkAreaLayerName);
    // From 1 above the place to 1 below it, so a place a little off the floor still counts: for a
    // height of 0.4, floor from -0.6 to 1.4 is found.
    return Physics::RayCast({place + Vector3{0, 1, 0}, {0, -1, 0}}, 2, floor).has_value();
}

void KeyWalkPlayerController::Describe(TypeBuilder<KeyWalkPlayerController>& type) {
    type.Field("fpsVirtualCamera", &KeyWalkPlayerController::fpsVirtualCamera)
        .Field("walkingSpeed", &KeyWalkPlayerController::walkingSpeed)
        .Field("rotationSpeed", &KeyWalkPlayerController::rotationSpeed);
}

/// To the right and ahead. While a control has the arrow keys, the letters still walk.
static Vector2 ReadWish() {
    Focus::KeepArrows();
    if (!Focus::IsShown() || !Focus::Selected()) return {Input::Axis("Horizontal"), Input::Axis("Vertical")};
    auto held = [](Key key) { return Input::Held(key) ? 1.0f : 0.0f; };
    // Opposite keys cancel each other: D and A together give 0.
    return {held(Key::D) - held(Key::A), held(Key::W) - held(Key::S)};
}

void KeyWalkPlayerController::Update() {
    if (!Player::Exists() || !Player::Instance()->CanMove() || !IsSeenThrough(fpsVirtualCamera)) return;
    const Vector2 wish = ReadWish();
    auto legs = GetComponent<NavMeshAgentController>();
    // Without a wish nothing is touched, so a led walk goes on until a key is really used.
    if (wish == Vector2() || !legs || !legs->Agent()) return;
    if (legs->IsNavigating()) legs->StopHard(); // who takes the keys no longer wants to be led
    const float turn = wish.x * rotationSpeed * Clock::DeltaTime();
    // The gaze turns body and view together. If only the body turned, the view would ease after
    // it.
    if (auto gaze = fpsVirtualCamera->GetComponent<PlayerGaze>()) gaze->LookRound(turn);
    else Host().SetRotation(Quaternion::Euler({0, turn, 0}) * Host().Rotation());
    constexpr float arm = 0.7f;
    // Read after the turn, so the step already follows the new direction. A negative wish.y points
    // it backwards, and the floor is then probed behind.
    const Vector3 way = Host().Forward() * wish.y, here = Host().Position();
    auto isOnFloor = &ClickToWalkPlayerController::CouldLeadTo;
    // Goes on only if there is floor 0.7 ahead, however light the wish, as the way is normalized.
    // Who already stands off the floor may walk in any direction, or could never get back on.
    if (wish.y != 0 && (isOnFloor(here + way.Normalized() * arm) || !isOnFloor(here)))
        legs->Agent()->SetVelocity(way * walkingSpeed);
}

void KeyEventListener::Describe(TypeBuilder<KeyEventListener>& type) {
    type.Field("key", &KeyEventListener::key)
        .Field("keyEventType", &KeyEventListener::keyEventType)
        .Field("keyEvent", &KeyEventListener::keyEvent)
        .Field("isDeveloperKey", &KeyEventListener::isDeveloperKey)
        .Field("debug", &KeyEventListener::debug);
}

// Tells whether it has just switched the listener off, so that Update can leave at once.
bool KeyEventListener::DisableOutsideTests() {
    if (!isDeveloperKey || App::State::IsTestModeEnabled()) return false;
    SetEnabled(false);
    return true;
}

void KeyEventListener::Update() {
    // Asked again in each frame, not just in Created(), since test mode or the flag may have
    // changed since.
    if (DisableOutsideTests()) return;
    // HeldDown raises the event in each frame while the key is down; the other two follow the
    // moment of pressing or letting go.
    bool hasOccurred = keyEventType == KeyboardKeyEventType::Pressed    ? Input::Down(key)
                       : keyEventType == KeyboardKeyEventType::HeldDown ? Input::Held(key)
                                                                        : Input::Up(key);
    if (!hasOccurred) return;
    if (debug) Console::Log("KeyEventListener " + Value(key).ToText() + " - " + Value(keyEventType).ToText(), this);
    keyEvent.Invoke();
}

}
