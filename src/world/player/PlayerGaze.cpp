/*
 * Chooses where the learner looks and turns the view there smoothly, apart from the body that
 * carries it. A Panorama rates 24 directions around a place, and the best becomes the view to take
 * on arrival; a walk to an object aims at that object instead. LateUpdate then eases `heading`,
 * the view's direction in the world, towards the wish of the moment, unless a drag steers it
 * directly. `next` and `aim` shut each other out: setting one clears the other. Body and view are
 * brought into line when a walk ends, so the view stays where it came to rest.
 */
#include "world/player/PlayerGaze.h"

#include "engine/cameras/CameraBrain.h"
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Input.h"
#include "engine/log/Console.h"
#include "engine/navigation/NavAgent.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scene.h"
#include "engine/time/Clock.h"
#include "engine/ui/DisplayList.h"
#include "world/player/NavMeshAgentController.h"
#include "world/player/Player.h"
#include "world/player/PlayerControllers.h"
#include "world/pointer/PointerInteractable.h"

namespace merivo {

void PlayerGaze::Describe(TypeBuilder<PlayerGaze>& type) {
    type.Needs<VirtualCamera>()
        .Field("fastest", &PlayerGaze::fastest)
        .Field("acceleration", &PlayerGaze::acceleration)
        .Refers(&PlayerGaze::aim);
}

/// From -180 to 180.
static float Turn(float from, float to) { return std::remainder(to - from, 360.0f); }
// 0 is along z and 90 along x, the same count as a yaw: (1, 0, 0) gives 90.
static float HeadingOf(Vector3 way) { return ToDegrees(std::atan2(way.x, way.z)); }

// Where to look

namespace {

/// What can be seen from a place, all around.
class Panorama {
public:
    Panorama(Vector3 eyes, const SceneObject& body) : eyes(eyes), body(body) {
        const LayerMask floor = LayerMask::Named(ClickToWalkPlayerController::ClickableToWalkAreaLayerName);
        for (int i = 0; i < Count; i++) {
            // Index i stands for the heading i * 15. A positive pitch looks down: 25 degrees meets
            // the near floor, 3 degrees shows how far the view goes.
            auto ray = [i](float pitch) { return Quaternion::Euler({pitch, i * Step, 0}) * Vector3{0, 0, 1}; };
            // Floor to walk on is worth the most, then a long view.
            if (auto hit = Look(ray(25))) worth[i] = floor.Has(hit->object->Layer()) ? 4 : hit->distance;
            // Adds at most 0.3 * 8 = 2.4, so a very long view can't outweigh everything else.
            // Where nothing is met within reach, nothing is added.
            if (auto hit = Look(ray(3))) worth[i] += 0.3f * std::min(hit->distance, 8.0f);
        }
        for (auto& aim : Scenes::FindAllActive<PointerInteractable>()) AddAim(aim);
    }

    /// Without turning further from `straight` than it is worth.
    float FindBest(float straight) const {
        auto value = [&](int i) {
            // The ring closes: the left neighbour of 0 is 23.
            const int left = (i + Count - 1) % Count, right = (i + 1) % Count;
            // Neighbours count half each, so a wide good view beats a narrow gap. Turning costs 1
            // for each 45 degrees: an aim, worth 2, makes up for a turn of 90.
            return worth[i] + (worth[left] + worth[right]) / 2 + std::max({aims[i], aims[left], aims[right]}) -
                   std::abs(Turn(straight, i * Step)) / 45;
        };
        int best = 0;
        // On a tie the lower index stays.
        for (int i = 1; i < Count; i++)
            if (value(i) > value(best)) best = i;
        return best * Step;
    }

private:
    static constexpr int Count = 24;
    static constexpr float Step = 360.0f / Count;

    std::optional<PhysicsHit> Look(Vector3 direction) const {
        auto hit = Physics::RayCast({eyes, direction}, 15);
        // The body still stands at its old place while the view from the new one is judged, so the
        // ray goes on behind it.
        if (!hit || hit->object != &body) return hit;
        // The learner will have left that place.
        auto next = Physics::RayCast({hit->point + direction * 0.01f, direction}, 15);
        // Counted from the eyes again: the body at 1 and a wall 3 behind it give 4.
        if (next) next->distance += hit->distance;
        return next;
    }

    /// Somebody or something that answers a tap, in the picture without lowering the eyes.
    void AddAim(const Ref<PointerInteractable>& aim) {
        auto form = aim->GetComponent<Collider>();
        if (!form || !aim->IsInteractable()) return;
        const Vector3 way = aim->Host().ToWorld(form->Center()) - eyes;
        // No further than 8, and no more than 30 degrees below the eyes, whose sine is 0.5.
        if (way.Length() > 8 || -way.y > 0.5f * way.Length()) return;
        // It counts only if the ray meets it first, not something in front. Its heading is rounded
        // to the nearest step: -20 / 15 gives -1, and with 24 added that is index 23.
        auto hit = Look(way.Normalized());
        if (hit && hit->object->FindAbove<PointerInteractable>() == aim)
            aims[(std::lround(HeadingOf(way) / Step) + Count) % Count] = 2;
    }

    Vector3 eyes;
    const SceneObject& body;
    std::array<float, Count> worth{}, aims{};
};

}

void PlayerGaze::FindViewFrom(Vector3 destination) {
    if (!IsEnabled()) return;
    const Vector3 way = destination - Body().Position();
    // Eyes as high above the destination as they are above the body now.
    const Vector3 eyes = destination + Vector3{0, Host().LocalPosition().y, 0};
    aim = {};
    // A way this short has no useful direction, so the present heading serves as straight ahead.
    // LateUpdate uses the result once the walk nears its end.
    next = {destination, Panorama(eyes, Body()).FindBest(way.Length() > 0.1f ? HeadingOf(way) : heading)};
}

// Only sets what to look at; the walk itself must be started elsewhere.
void PlayerGaze::WalkTo(Ref<SceneObject> object) {
    aim = std::move(object);
    isAimSeen = false;
    next = {};
}

void PlayerGaze::TakeBestView() {
    if (!IsEnabled()) return;
    const float ahead = Body().EulerAngles().y;
    Body().SetRotation(Quaternion::Euler({0, Panorama(Host().Position(), Body()).FindBest(ahead), 0}));
    // Takes over the body's new heading at once; otherwise the view would ease round to it.
    Rest();
}

// How to look there

void PlayerGaze::Created() {
    if (Host().Parent()) return Rest();
    Console::Error("PlayerGaze needs a body above it.", this);
    SetEnabled(false);
}

void PlayerGaze::Rest() {
    heading = Body().EulerAngles().y;
    speed = 0;
    next = {};
    aim = {};
    press = {};
}

bool PlayerGaze::IsInUse() const {
    auto camera = GetComponent<VirtualCamera>();
    auto brain = CameraBrain::For(camera);
    return brain && brain->IsLive(camera);
}

void PlayerGaze::LateUpdate() {
    // `place` is renewed in each frame, whatever follows. More than 1 within a frame is a jump,
    // not a step, and the view then goes along without easing.
    const bool wasPutElsewhere = Distance(std::exchange(place, Body().Position()), Body().Position()) > 1;
    auto legs = Body().GetComponent<NavMeshAgentController>();
    if (!legs || !legs->Agent() || wasPutElsewhere || !IsInUse()) {
        Rest();
    } else if (!FollowDrag(*legs)) {
        auto& agent = *legs->Agent();
        // The view was chosen for one destination and is worthless for another.
        if (next && agent.Destination() != next->place) next = {};
        if (next && !legs->IsNavigating()) {
            // Emptied first, so the body is turned once. It is turned only if the walk ended
            // within 0.5 of the place the view was judged from.
            const View view = *std::exchange(next, {});
            if (!agent.IsStopped() && Distance(view.place, Body().Position()) < 0.5f)
                Body().SetRotation(Quaternion::Euler({0, view.heading, 0}));
        }
        // Found after the body has turned, as FindWish falls back on its heading, and before `aim`
        // is cleared below.
        const float wish = FindWish(agent);
        if (aim && !legs->IsNavigating()) {
            if (isAimSeen && !agent.IsStopped()) Body().SetRotation(Quaternion::Euler({0, wish, 0}));
            aim = {};
        }
        TurnTo(wish, Clock::DeltaTime());
    }
    const float pitch = Host().LocalEulerAngles().x;
    // The view hangs on the body, so it gets only the difference: body at 350 and heading 10 give
    // 20.
    Host().SetLocalRotation(Quaternion::Euler({pitch, Turn(Body().EulerAngles().y, heading), 0}));
}

float PlayerGaze::FindWish(const NavAgent& legs) {
    if (aim) {
        Vector3 way = aim->Position() - Host().Position();
        way.y = 0; // what is low can be seen over a counter as well
        // Once seen, it stays the aim even if something comes in between, so the view doesn't
        // swing to and fro.
        isAimSeen = isAimSeen || Physics::CanSee(Host().Position(), Host().Position() + way, *aim);
        if (isAimSeen) return HeadingOf(way);
    }
    // Who walks looks ahead, and only with the last steps to the side.
    return next && legs.RemainingDistance() < 1.2f ? next->heading : Body().EulerAngles().y;
}

void PlayerGaze::TurnTo(float wanted, float seconds) {
    // The short way round: from 350 to 10 is 20, not -340. So `heading` may run past 360 without
    // harm.
    const float turn = Turn(heading, wanted);
    // No faster than it can come to rest there.
    const float goal = std::copysign(std::min(fastest, 0.9f * std::sqrt(2 * acceleration * std::abs(turn))), turn);
    // Speed changes gradually in both directions, so a new wish in the middle of a turn gives no
    // jerk.
    speed += std::clamp(goal - speed, -acceleration * seconds, acceleration * seconds);
    // Also when this step would overshoot: 3 degrees with 2 left gives 1.5. Moving the wrong way
    // gives a negative ratio and goes on. The first test keeps a turn of 0 out of the division.
    const bool arrives = std::abs(turn) < 0.05f || speed * seconds / turn > 1;
    heading = arrives ? wanted : heading + speed * seconds;
    if (arrives) speed = 0;
}

void PlayerGaze::LookRound(float degrees) {
    // Who steers by hand overrules a chosen view or aim.
    next = {};
    aim = {};
    speed = 0;
    heading += degrees;
    Body().SetRotation(Quaternion::Euler({0, heading, 0}));
}

bool PlayerGaze::FollowDrag(NavMeshAgentController& legs) {
    if (!Player::Exists() || !Player::Instance()->CanMove()) return false;
    const Vector2 pointer = Input::PointerPosition();
    if (Input::Down(MouseButton::Left)) {
        // A press that begins on the interface never becomes a drag, even if the pointer leaves
        // it.
        press = DisplayList::FindTopmost(pointer) ? std::nullopt : std::optional(pointer);
        isDragging = false;
    }
    if (!Input::Held(MouseButton::Left)) press = {};
    if (press && !isDragging) {
        auto events = EventSystem::Current();
        // Short of the threshold it may still be a click, and a led walk goes on.
        isDragging = (pointer - *press).Length() > (events ? events->DragThreshold() : 0);
        if (isDragging) legs.StopHard(); // the press was no wish to walk
    }
    // Below, dragging to the right turns left: 192 of 1920 pixels give -9 degrees.
    if (!press || !isDragging) return false;
    // The scene goes with the finger, a quarter turn from edge to edge.
    LookRound(-Input::PointerDelta().x * 90 / static_cast<float>(Screen::Width()));
    // Tells LateUpdate to leave out the easing, also while the finger rests.
    return true;
}

}
