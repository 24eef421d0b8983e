/*
 * Drives a real camera from the virtual ones. Each late update asks for the highest virtual
 * camera, starts a switch when that has changed, lets the live one move, and writes its view, or a
 * blend towards it, to the object. The progress in blended steers this: 0 marks the frame of a
 * switch, 1 means that no blend runs. The decision whether to blend or cut falls one update after
 * the switch, when the new camera has reached its place.
 */
#include "engine/cameras/CameraBrain.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/physics/CharacterController.h"
#include "engine/physics/Physics.h"
#include "engine/physics/RigidBody.h"
#include "engine/time/Clock.h"

namespace merivo {

static PerRun<std::vector<Ref<CameraBrain>>> active;

void CameraBrain::Describe(TypeBuilder<CameraBrain>& type) {
    type.Field("blendTime", &CameraBrain::blendTime)
        .Refers(&CameraBrain::live)
        .Refers(&CameraBrain::left)
        .Needs<Camera>()
        .AtMostOnePerObject()
        .Order(10000);
}

void CameraBrain::Enabled() { active->push_back(this); }
void CameraBrain::Disabled() { std::erase(*active, this); }

const std::vector<Ref<CameraBrain>>& CameraBrain::Active() { return *active; }

Ref<CameraBrain> CameraBrain::For(const Ref<VirtualCamera>& camera) {
    return camera && !active->empty() ? active->front() : nullptr;
}

// Before the first late update nothing is decided, so this tells what it would choose.
Ref<VirtualCamera> CameraBrain::Live() const { return hasDecided ? live : VirtualCamera::Highest(); }

void CameraBrain::LateUpdate() {
    auto camera = GetComponent<Camera>();
    auto& host = Host();
    View now{host.Position(), host.Rotation(), camera ? camera->FieldOfView() : 60};
    float seconds = Clock::DeltaTime();

    auto next = VirtualCamera::Highest();
    // The second test lets the first update through Switch even when there is no camera at all.
    if (next != live || !hasDecided) Switch(next, now);
    else if (blended == 0 && !IsWayCalm()) blended = 1;
    else if (IsBlending()) blended = std::min(1.0f, blended + seconds / blendTime);
    hasDecided = true;
    if (!live) return;

    live->Move(seconds);
    const Quaternion aside = Quaternion::Looking({live->Aside(), 0, 1});
    View view{live->Host().Position(), live->Host().Rotation() * aside, live->FieldOfView()};
    if (IsBlending()) {
        // Starts and ends gently: a quarter of the time gives 0.156 of the way, half gives 0.5.
        float share = blended * blended * (3 - 2 * blended);
        // The end is read anew in each update, so the blend also reaches a camera that moves.
        view = {Lerp(start.position, view.position, share), Slerp(start.rotation, view.rotation, share),
                Lerp(start.fieldOfView, view.fieldOfView, share)};
    }
    host.SetPosition(view.position);
    host.SetRotation(view.rotation);
    if (camera) camera->SetFieldOfView(view.fieldOfView);
}

static bool CanMove(const SceneObject& thing) {
    return thing.FindAbove<RigidBody>() || thing.FindAbove<CharacterController>(); // the latter may be whose eyes it is
}

/// Whether something that stands still lies between the two.
static bool IsBlocked(Vector3 from, Vector3 to) {
    const Vector3 direction = (to - from).Normalized();
    float left = Distance(from, to);
    while (left > 0) {
        auto hit = Physics::RayCast({from, direction}, left);
        if (!hit) return false;
        if (!CanMove(*hit->object)) return true;
        // Goes on a centimetre behind a thing that can move: with 5 left and a hit at 2, 2.99
        // remain.
        from = hit->point + direction * 0.01f;
        left -= hit->distance + 0.01f;
    }
    return false;
}

bool CameraBrain::IsWayCalm() const {
    constexpr float DegreesASecond = 60;
    // A second ray, 0.2 lower, finds what the first passes over.
    constexpr Vector3 chin{0, -0.2f, 0};
    const auto& end = live->Host();
    // In its middle a blend is half as fast again.
    return 1.5f * AngleBetween(start.rotation, end.Rotation()) <= DegreesASecond * blendTime &&
           !IsBlocked(start.position, end.Position()) && !IsBlocked(start.position + chin, end.Position() + chin);
}

void CameraBrain::Cut() {
    // The first update takes up a switch that is still due, which might start a blend. The second,
    // with the blend ended, shows the target itself.
    LateUpdate();
    blended = 1;
    LateUpdate();
}

void CameraBrain::Switch(const Ref<VirtualCamera>& next, const View& now) {
    // Whoever was away for a single frame was only put elsewhere.
    bool isBack = next == left && blended == 0;
    bool blends = live && next && !isBack && blendTime > 0;
    left = live;
    live = next;
    // This is the picture as it stands, so a switch in the middle of a blend goes on from there.
    start = now;
    blended = blends ? 0.0f : 1.0f;
    // Makes its next Move jump to its place instead of trailing from an old one.
    if (live) live->isFresh = true;
}

}
