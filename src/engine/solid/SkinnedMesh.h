#pragma once

#include "engine/solid/MeshRenderer.h"

namespace merivo {

/// A mesh that follows bones, which are ordinary objects, and changes its shape: a body or a face.
class SkinnedMesh final : public MeshRenderer {
    TYPE(SkinnedMesh, MeshRenderer)
    static void Describe(TypeBuilder<SkinnedMesh>& type);

public:
    int ShapeCount() const;
    const std::string& ShapeName(int index) const;
    /// None for a name that the mesh lacks.
    std::optional<int> ShapeIndex(std::string_view name) const;
    /// 100 is the full shape. Others are kept as they are, since several expressions add up.
    float Weight(int index) const;
    void SetWeight(int index, float value);
    const std::vector<float>& Weights() const { return weights; }

    /// In the order in which the mesh counts them.
    const std::vector<Ref<SceneObject>>& Bones() const { return bones; }
    void SetBones(std::vector<Ref<SceneObject>> value) { bones = std::move(value); }

private:
    size_t Checked(int index) const;

    std::vector<Ref<SceneObject>> bones;
    std::vector<float> weights; ///< shorter than the list of shapes while the rest is 0
};

}
