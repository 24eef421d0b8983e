#pragma once

#include "engine/scene/SceneObject.h"

namespace merivo::portrait {

/// Names the parts of a universal actor that are dressed, coloured and shaped, and moves its joints along with a shape.
class CharacterMeshes final : public Component {
    TYPE(CharacterMeshes, Component)
    static void Describe(TypeBuilder<CharacterMeshes>& type);

public:
    const Ref<SceneObject>& BodyMesh() const { return bodyMesh; }
    const Ref<SceneObject>& Outfit() const { return outfit; }
    const Ref<SceneObject>& AlternativeOutfit() const { return alternativeOutfit; }
    const Ref<SceneObject>& HairMesh1() const { return hairMesh1; }
    const Ref<SceneObject>& HairMesh2() const { return hairMesh2; }
    const Ref<SceneObject>& HairMesh3() const { return hairMesh3; }
    const Ref<SceneObject>& HairMesh4() const { return hairMesh4; }
    const Ref<SceneObject>& Eyes() const { return eyes; }
    const Ref<SceneObject>& HatMesh() const { return hatMesh; }

    void ScaleHat(float hatScale);
    void ScaleHair(float hairBoneScale);
    void ScaleEyes(float eyeScale);
    /// Upwards, along the x axis of what it sits on.
    void OffsetHat(float hatOffset);

    /// Moves face and neck towards the joints that the model has for a shape: all the way at 100.
    void AlignMeshes(const std::string& blendName, float blendValue, const Ref<SceneObject>& go);

private:
    Ref<SceneObject> rightEyeBone, leftEyeBone, teethUpper, tongue, jawBone, facialBone, headBone, neckBone, hairBone;
    Ref<SceneObject> bodyMesh, outfit, alternativeOutfit, hairMesh1, hairMesh2, hairMesh3, hairMesh4, eyes, hatMesh;
};

}
