#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

class NavAgent;

/// The place of a talk. Others go round it, or wait beside it until the talk is over, where they can't be seen.
class TalkSpace {
public:
    /// One at a time: another one takes its place.
    static void Open(Vector3 middle, float radius, std::vector<Ref<SceneObject>> talkers);
    static void Close();
    /// While a talk goes on, those behind somebody who waits for it can't go on either.
    static bool MayHoldUp(const SceneObject& walker);
    /// What is shown of it, from the camera to the one who talks: the others walk beside that. Those who are only
    /// passing by are past it at once. True when that moved somebody: the view has to cut there.
    static bool Frame(Vector3 camera, Vector3 speaker, float halfWidth, const std::vector<Ref<NavAgent>>& passersBy);

    /// Keeps somebody who walks out of it.
    class Detour {
    public:
        /// How to go on, for who would like to go that way to their goal. In each step.
        Vector3 Follow(const SceneObject& walker, Vector3 wish, Vector3 goal);
        /// Until the talk is over.
        bool Waits() const { return waits; }

    private:
        /// Who can be seen beside the one who talks goes aside, and who would get there waits.
        std::optional<Vector3> StayOutOfPicture(const SceneObject& walker, Vector3 wish);
        /// Past those who talk, where there is room.
        Vector3 GoRound(const SceneObject& walker, Vector3 wish, Vector3 goal);

        bool waits = false;
        float side = 0;          ///< on which they have begun to go round it: 1 for the right
        int tries = 0;           ///< to get past
        bool isSentAway = false; ///< out of the picture
        unsigned talk = 0;       ///< for which all that holds
    };
};

}
