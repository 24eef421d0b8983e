#pragma once

#include "engine/navigation/Progress.h"
#include "engine/scene/SceneObject.h"
#include "foundation/logging/Log.h"

namespace merivo {

class NavAgent;

/// Why somebody who can walk stands still. Whoever leads them says so in each frame.
class Standstill {
public:
    enum class Reason {
        None,       ///< they are under way
        Arrived,    ///< or nobody has sent them anywhere
        Stopped,    ///< by whoever leads them, mostly for a talk
        NoWay,      ///< leads to where they want to go
        HeldUp,     ///< mostly by others in the way, past whom `Crowd` hasn't brought them yet
        Talk,       ///< of others: they, or those before them, wait until it is over
        PlaceTaken, ///< by somebody else: they have stopped beside it
    };
    Reason Why() const { return why; }
    bool IsUnderWay() const;
    /// The log tells each change to who lets it write `DebugLevel::Info`.
    void SetWhy(Reason reason, const SceneObject& walker, DebugLevel filter);

    /// Of a walk, or of what is left of it after a stop.
    void Begin(const SceneObject& walker);
    /// In each frame of the walk: how far it still is.
    void Follow(const SceneObject& walker, float distance);
    /// What keeps them ends by itself.
    void ForgetTime() { progress.ForgetTime(); }
    /// For so long they have come no nearer.
    double SecondsNoNearer() const { return progress.Seconds(); }
    /// For so long they have got nowhere else either: who finds somebody in their way steps to and fro before them.
    double Seconds() const { return std::min(progress.Seconds(), Clock::Time() - placeSince); }

    /// What keeps who has neither arrived nor was stopped, as far as their agent knows.
    Reason FindHindrance(const NavAgent& walker) const;
    /// Nothing leads there, or others don't step aside: it is no use to wait.
    bool IsTooLong(const NavAgent& walker) const;
    /// Somebody else stands where they want to go, and they are as near as they get.
    bool IsBesideGoal(const NavAgent& walker) const;

private:
    Reason why = Reason::Arrived;
    Progress progress{0.05f};
    Vector3 place;         ///< from which they haven't gone further than a step
    double placeSince = 0; ///< when they came there
};

}
