#pragma once

#include "engine/animation/AnimationHandlers.h"
#include "engine/scene/Component.h"

namespace merivo {

class Animator;
class Material;

/// Other colours for a part of the body.
struct MaterialSet {
    static void Describe(TypeBuilder<MaterialSet>& type);
    int usedSlotsCount = 0;
    std::vector<int> slotIndexes; ///< where in the renderer's list each material goes
    std::vector<Ref<Material>> materials;
};

/// A head, a hair, a pair of trousers: one of several.
struct MeshPart {
    static void Describe(TypeBuilder<MeshPart>& type);
    Ref<SceneObject> mesh;
    std::vector<MaterialSet> alternativeMaterials;
    std::vector<Ref<SceneObject>> hideMeshes, showMeshes;
    int inGroup = 0;
    int denyGroup = 0; ///< what it doesn't go with; 0: it goes with all
};

/// Puts somebody together by chance, so that the customers of a shop don't look alike.
class CharacterMeshSetup final : public Component {
    TYPE(CharacterMeshSetup, Component)
    static void Describe(TypeBuilder<CharacterMeshSetup>& type);

public:
    void RandomizeMeshes();

    std::vector<MeshPart> heads, hairs, upperBodies, lowerBodies, props, props2;

protected:
    void Started() override;

private:
    void RandomizeBodyMaterial(const std::vector<MeshPart>& parts);
    static void HideExisting(const std::vector<MeshPart>& parts);
    /// One that goes with those chosen before.
    void ShowRandom(const std::vector<MeshPart>& parts);

    bool randomize = true;
    std::vector<int> deniedGroups;
};

/// Keeps hands on things, such as a tray or a trolley.
class CharacterHandsControllerIK final : public Component, public IInverseKinematics {
    TYPE(CharacterHandsControllerIK, Component)
    static void Describe(TypeBuilder<CharacterHandsControllerIK>& type);

public:
    void OnInverseKinematics() override;

protected:
    void Started() override;

private:
    Ref<SceneObject> rightHandObject, leftHandObject;
    bool position = false, rotation = false; ///< of the things, which the hands take
    Ref<Animator> animator;
};

}
