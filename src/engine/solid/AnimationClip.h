#pragma once

#include "engine/math/Quaternion.h"
#include "engine/scene/Component.h"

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
    float length = 0;
    bool isLooping = false;
    float speed = 0; ///< of the whole body, in units a second, for those that walk
};

/// The clips that came with a model, on its topmost object:
/// `Resources::Load<ModelClips>("Models/Clips")->Find("Walk")`, and documents refer to it by the same path.
class ModelClips final : public Component {
    TYPE(ModelClips, Component)
    static void Describe(TypeBuilder<ModelClips>& type);

public:
    const std::vector<Ref<AnimationClip>>& All() const { return clips; }
    void SetAll(std::vector<Ref<AnimationClip>> value) { clips = std::move(value); }
    /// None for an unknown name.
    Ref<AnimationClip> Find(std::string_view name) const;

private:
    std::vector<Ref<AnimationClip>> clips;
};

}
