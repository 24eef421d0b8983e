#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo {

/// Nobody walks into the learner's face: whoever passes goes round it, and whoever would like to stand there stops
/// before. In a talk, those who talk may come nearer.
class PersonalSpace {
public:
    /// Whether the place is too near to the learner.
    static bool Contains(Vector3 place, float margin = 0);

    /// How to go on, for who would like to go that way. In each step.
    Vector3 Follow(const SceneObject& walker, Vector3 wish);

private:
    float side = 0;    ///< on which they go round it: 1 for the right
    float seconds = 0; ///< for so long they have tried
};

}
