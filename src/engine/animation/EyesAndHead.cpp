/*
 * Passes what is asked of a looking person on to a Gaze, which is made when first needed, and
 * steps all enabled ones once a frame. They share one list and one named player. Enabling makes
 * the gaze and joins the list; disabling only leaves the list, so the gaze keeps its state until
 * Free drops it.
 */
#include "engine/animation/EyesAndHead.h"

#include "engine/animation/Gaze.h"
#include "engine/animation/TurnList.h"
#include "engine/core/PerRun.h"
#include "engine/drawing/Camera.h"
#include "engine/input/Handlers.h"
#include "engine/time/Clock.h"

namespace merivo {

namespace {

struct People {
    TurnList<EyesAndHead> all;
    Ref<SceneObject> player;
};
PerRun<People> people;

}

void EyesAndHead::Describe(TypeBuilder<EyesAndHead>& type) {
    type.Field("alertness", &EyesAndHead::alertness)
        .Field("nervousness", &EyesAndHead::nervousness)
        .Field("confidence", &EyesAndHead::confidence)
        .Field("lookAtPlayerRatio", &EyesAndHead::lookAtPlayerRatio)
        .Field("pointsOfInterest", &EyesAndHead::pointsOfInterest)
        .Refers(&EyesAndHead::updated)
        .AtMostOnePerObject();
}

// Defined here since the header only declares Gaze, and a unique_ptr needs the whole type to
// destroy it.
EyesAndHead::EyesAndHead() = default;
EyesAndHead::~EyesAndHead() = default;

void EyesAndHead::Enabled() {
    Ready(); // while the body stands as it rests
    people->all.Add(this);
}
void EyesAndHead::Disabled() { people->all.Remove(this); }
void EyesAndHead::Free() { gaze = nullptr; }

/// A body may come after this.
void EyesAndHead::ChildrenChanged() {
    if (gaze) gaze->FindBody();
}

/// None once it was destroyed.
EyesAndHead::Gaze* EyesAndHead::Ready() const {
    // Const questions may be the first to need the gaze, hence the cast. The test for life keeps a
    // late call from making a new one after Free, so callers have to expect null.
    if (!gaze && IsAlive()) const_cast<EyesAndHead*>(this)->gaze = std::make_unique<Gaze>(*this);
    return gaze.get();
}

void EyesAndHead::LookAt(const Ref<SceneObject>& target, float seconds, float headLatency) {
    if (auto* ready = Ready()) ready->LookAt(target, seconds, headLatency);
}
void EyesAndHead::LookAt(Vector3 point, float seconds, float headLatency) {
    if (auto* ready = Ready()) ready->LookAt(point, seconds, headLatency);
}
void EyesAndHead::LookAtPlayer(float seconds, float headLatency) {
    if (auto* ready = Ready()) ready->LookAtPlayer(seconds, headLatency);
}
void EyesAndHead::LookAroundIdly() {
    if (auto* ready = Ready()) ready->LookAround();
}
void EyesAndHead::ClearTarget() {
    if (auto* ready = Ready()) ready->LookAhead();
}

bool EyesAndHead::CanGetIntoView(Vector3 point) const {
    auto* ready = Ready();
    return ready && ready->CanGetIntoView(point);
}

Ref<SceneObject> EyesAndHead::HeadParent() const {
    auto* ready = Ready();
    if (!ready) return {};
    // The neck carries the head, so its parent is what both stand on. A body without a neck uses
    // the head's parent.
    auto& lowest = ready->Joints().neck ? ready->Joints().neck : ready->Joints().head;
    return lowest ? lowest.Object()->Parent() : nullptr;
}

Ref<SceneObject> EyesAndHead::EyeRoot() const {
    auto* ready = Ready();
    if (!ready) return {};
    auto& joints = ready->Joints();
    // The left eye stands for both; without it the head has to do, and without a head the result
    // is empty.
    return joints.eyes[0] ? joints.eyes[0].Object() : joints.head.Object();
}

void EyesAndHead::SetPlayer(const Ref<SceneObject>& value) { people->player = value; }

Ref<SceneObject> EyesAndHead::Player() {
    // The main camera steps in when nobody is named; without a camera there is no player, and
    // callers get none.
    if (people->player) return people->player;
    auto camera = Camera::Main();
    return camera ? &camera->Host() : nullptr;
}

void EyesAndHead::StepAll() {
    float seconds = Clock::DeltaTime();
    people->all.Each([&](EyesAndHead& one) {
        if (auto* ready = one.Ready()) ready->Step(seconds);
        // Comes after the step, so that handlers see where eyes and head are in this frame and
        // what they move isn't overwritten by it. They are called even if there is no gaze.
        Console::Guard(&one, [&] { one.updated.Invoke(); });
    });
}

}
