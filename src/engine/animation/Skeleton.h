#pragma once

#include "engine/animation/LayerPlayback.h"
#include "engine/scene/SceneObject.h"

namespace merivo {

/// The bones that a controller moves, found below one body by their names.
class Skeleton {
public:
    Skeleton(const SceneObject& body, Ref<AnimatorController> controller);

    bool IsEmpty() const { return bones.empty(); }
    /// What the layers play goes to the bones, each layer over those before it.
    void Pose(const std::vector<LayerPlayback>& layers, const std::vector<float>& weights);

    /// How large the steps are beside those of the clips: 1 for a body of the same size.
    float StepSize() const;
    struct Step {
        Vector3 way;    ///< in the world
        float turn = 0; ///< in degrees about the body's upright axis
    };
    /// How far the root went in the last frame of this layer.
    Step RootStep(const LayerPlayback& layer) const;

private:
    struct Placement {
        Vector3 position, scale;
        Quaternion rotation;
    };
    struct Bone {
        Ref<SceneObject> object;
        std::string name;
        Placement rest, pose;
        bool isMoved = false, isTurned = false, isScaled = false;
        // Of the layer that is being added.
        Vector3 position, scale;
        Quaternion rotation;
        float positionWeight, rotationWeight, scaleWeight;
    };

    int FindBone(const SceneObject& body, const std::string& name);
    void Add(const LayerPlayback::Playing& playing);
    void Lay(float weight, const std::vector<uint8_t>& mask);
    std::vector<uint8_t> MaskFor(const AnimatorController::Layer& layer) const;

    Ref<AnimatorController> controller;
    std::vector<Bone> bones;
    std::vector<std::vector<int>> bonesOf;   ///< of each clip's tracks; -1 for those that the body lacks
    std::vector<int> rootTracks;             ///< of each clip
    std::vector<std::vector<uint8_t>> masks; ///< of each layer: the bones that it moves
    int root = -1;
};

}
