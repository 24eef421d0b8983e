#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// The place of a talk. Others go round it, or wait beside it until the talk is over.
class TalkSpace {
public:
    /// One at a time: another one takes its place.
    static void Open(Vector3 middle, float radius, std::vector<Ref<SceneObject>> talkers);
    static void Close();

    /// Keeps somebody who walks out of it.
    class Detour {
    public:
        /// How to go on, for who would like to go that way to their goal. In each step.
        Vector3 Follow(const SceneObject& walker, Vector3 wish, Vector3 goal);
        /// Until the talk is over.
        bool Waits() const { return waits; }

    private:
        bool waits = false;
        float side = 0;    ///< on which they have begun to go round it: 1 for the right
        int tries = 0;     ///< to get past
        unsigned talk = 0; ///< for which all that holds
    };
};

}
