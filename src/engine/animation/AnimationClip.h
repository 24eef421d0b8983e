#pragma once

#include "engine/core/Object.h"
#include "engine/math/Quaternion.h"

namespace merivo {

/// A value at certain times, straight from one to the next and that of the nearest key outside them.
template <class T>
struct Keys {
    std::vector<float> times; ///< in seconds, growing
    std::vector<T> values;    ///< as many
    bool isStepped = false;   ///< each value stays until the next

    bool IsEmpty() const { return times.empty(); }
    /// Of what isn't empty.
    T At(float time) const;
};

/// How bones move, for all bodies with bones of these names.
class AnimationClip final : public Object {
    TYPE(AnimationClip, Object)

public:
    /// In the space of the bone's parent. What the clip leaves alone is empty.
    struct Track {
        std::string bone;
        Keys<Vector3> positions;
        Keys<Quaternion> rotations;
        Keys<Vector3> scales;
    };
    std::vector<Track> tracks;
    float length = 0; ///< in seconds
};

/// The clips of a model file: "People/Clips" stands for People/Clips.glb.
class AnimationClips final : public Object {
    TYPE(AnimationClips, Object)

public:
    std::vector<Ref<AnimationClip>> all;
    /// None for an unknown name.
    Ref<AnimationClip> Find(std::string_view name) const;
};

}
