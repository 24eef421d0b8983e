/*
 * Measures how long a walker has made no headway and turns that into a reason, which the log can
 * tell. Begin starts the clocks for a walk, Follow feeds them in each frame, and the three
 * questions at the end read them together with the agent's remaining distance. SetWhy alone
 * changes the stored reason, so the caller has to pass on what FindHindrance returns.
 */
#include "world/player/Standstill.h"

#include "engine/navigation/NavAgent.h"

namespace merivo {

bool Standstill::IsUnderWay() const {
    return why != Reason::Arrived && why != Reason::Stopped && why != Reason::PlaceTaken;
}

static const char* TextOf(Standstill::Reason reason) {
    using enum Standstill::Reason;
    switch (reason) {
        case None:
            return "is under way";
        case Arrived:
            return "has arrived";
        case Stopped:
            return "was stopped";
        case NoWay:
            return "finds no way";
        case HeldUp:
            return "gets no further";
        case Talk:
            return "waits for the end of a talk";
        case PlaceTaken:
            return "stands beside a place that is taken";
    }
    return "";
}

void Standstill::SetWhy(Reason reason, const SceneObject& walker, DebugLevel filter) {
    if (std::exchange(why, reason) == reason || !Allow(filter, DebugLevel::Info)) return;
    Console::Log(walker.Name() + " " + TextOf(reason) + ".", &walker.SharedPart());
}

void Standstill::Begin(const SceneObject& walker) {
    progress.Begin();
    place = walker.Position();
    placeSince = Clock::Time();
}

// Steps to and fro within one unit of the stored place don't restart its time; only a walker
// further away than that gets a new place.
void Standstill::Follow(const SceneObject& walker, float distance) {
    constexpr float Step = 1;
    progress.Follow(distance);
    if (Distance(place, walker.Position()) <= Step) return;
    place = walker.Position();
    placeSince = Clock::Time();
}

Standstill::Reason Standstill::FindHindrance(const NavAgent& walker) const {
    constexpr double Notice = 2.5; // others may only cross their way, and who turns first needs 2 for a metre
    if (Clock::Time() - placeSince < Notice) return Reason::None;
    return std::isfinite(walker.RemainingDistance()) ? Reason::HeldUp : Reason::NoWay;
}

bool Standstill::IsTooLong(const NavAgent& walker) const {
    // Without a finite distance, more than 3 seconds are too long; with one, others may still make
    // room, so it takes more than 10.
    return Seconds() > (std::isfinite(walker.RemainingDistance()) ? 10 : 3);
}

bool Standstill::IsBesideGoal(const NavAgent& walker) const {
    constexpr float Beside = 1.2f, Notice = 1;
    return walker.RemainingDistance() < walker.StoppingDistance() + Beside && Seconds() > Notice;
}

}
