#include "engine/input/Unread.h"

#include "engine/core/PerRun.h"
#include "engine/drawing/Screen.h"
#include "engine/input/EventSystem.h"
#include "engine/input/Handlers.h"
#include "engine/time/Clock.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/InputField.h"

namespace merivo {

namespace {

// In seconds. The first is as long as it takes to see that something has changed, and to hold a finger back. Nobody is
// refused for longer than the last, however often they try.
constexpr double ToSee = 0.3, ToLookAt = 0.5, ToRead = 1.2, Longest = 2;
constexpr double BetweenQuickTaps = 0.35, BetweenTries = 0.7;
constexpr double InSeries = 1.3; // who taps on so slowly doesn't look between two taps, either
constexpr float SamePlace = 44;  // in points, as large as the smallest button

struct UnreadState {
    struct Arrival {
        Ref<SceneObject> object;
        Unread::Kind kind;
        double time, refusedAt = -1000;
    };
    std::vector<Arrival> arrivals;
    struct Press {
        Ref<SceneObject> target;
        Vector2 place;
        double time = -1000;
        double since = -1000; ///< when they began to tap there
    } last;
    int refusedAt = -1;
};
PerRun<UnreadState> unread;

double Now() { return Clock::UnscaledTime(); }

/// The last one at or above it; none for what has been there for long.
UnreadState::Arrival* FindArrival(const SceneObject& object) {
    UnreadState::Arrival* last = nullptr;
    for (auto& arrival : unread->arrivals)
        if (arrival.object && Now() < arrival.time + Longest && object.IsBelow(*arrival.object) &&
            (!last || arrival.time > last->time))
            last = &arrival;
    return last;
}

/// Who doesn't stop hasn't looked.
bool IsTooEarly(const UnreadState::Arrival& arrival) {
    if (arrival.kind == Unread::Kind::Plain) return Now() < arrival.time + ToLookAt;
    return Now() < arrival.time + ToRead || Now() < arrival.refusedAt + BetweenTries;
}

bool IsTooEarly(const UnreadState::Press& press, const UnreadState::Arrival& arrival) {
    return Now() < arrival.time + ToSee || (press.since < arrival.time && IsTooEarly(arrival));
}

Ref<SceneObject> FindTarget(const Ref<SceneObject>& object) { return Handlers::FindAbove<IPointerClick>(object); }

bool IsSamePlace(const UnreadState::Press& first, Vector2 place) {
    return Distance(first.place, place) < SamePlace * Screen::Density();
}

/// The first of two quick taps has closed what both were meant for.
bool IsSecondTap(const UnreadState::Press& first, const UnreadState::Press& second) {
    if (!IsSamePlace(first, second.place) || Now() > first.time + BetweenQuickTaps) return false;
    if (!first.target.Get() || first.target == second.target) return false;
    return FindTarget(EventSystem::Current()->FindTopmost(first.place).object) != first.target;
}

}

void Unread::Mark(SceneObject& object, Kind kind) {
    std::erase_if(unread->arrivals, [&](auto& known) {
        return !known.object || known.object == &object || Now() >= known.time + Longest;
    });
    // A panel can appear a moment after the question in it.
    if (std::ranges::any_of(unread->arrivals, [&](auto& known) {
            return known.kind == Kind::Question && Now() < known.time + ToSee && known.object->IsBelow(object);
        }))
        kind = Kind::Question;
    unread->arrivals.push_back({&object, kind, Now()});
}

bool Unread::Contains(const SceneObject& object) { return FindArrival(object); }

bool Unread::HasRefusedPress() { return unread->refusedAt == Clock::FrameCount(); }

bool Unread::AdmitPress(const SceneObject* hit, Vector2 place) {
    const SceneObject* object = hit && CanvasGroup::At(*hit).takesPresses ? hit : nullptr;
    const auto before = unread->last;
    const bool isInSeries = IsSamePlace(before, place) && Now() < before.time + InSeries;
    const auto& press =
        unread->last = {FindTarget(const_cast<SceneObject*>(object)), place, Now(), isInSeries ? before.since : Now()};
    if (press.target && press.target->GetComponent<InputField>())
        return true; // it answers nothing, and must not lose the keys
    if (!IsSecondTap(before, press)) {
        auto* arrival = object ? FindArrival(*object) : nullptr;
        if (!arrival || !IsTooEarly(press, *arrival)) return true;
        arrival->refusedAt = Now();
    }
    unread->refusedAt = Clock::FrameCount();
    return false;
}

bool Unread::AdmitEnter(const SceneObject& object, double ledAt) {
    auto* arrival = FindArrival(object);
    if (!arrival || ledAt >= arrival->time || !IsTooEarly(*arrival)) return true;
    arrival->refusedAt = Now();
    return false;
}

}
