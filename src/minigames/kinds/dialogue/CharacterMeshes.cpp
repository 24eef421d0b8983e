/*
 * Holds the parts of an actor and adjusts them: even scaling for hat, hair and eyes, a shift for
 * the hat, and joints of the face and neck that follow a body shape. AlignMeshes finds the joints
 * of that shape in the given model by walking down its skeleton name by name, then moves the
 * actor's own bones towards them. Parts of the actor that aren't set are skipped, while a joint
 * missing from the model stops the whole alignment.
 */
#include "minigames/kinds/dialogue/CharacterMeshes.h"

#include "engine/log/Console.h"

namespace merivo::portrait {

void CharacterMeshes::Describe(TypeBuilder<CharacterMeshes>& type) {
    type.Field("rightEyeBone", &CharacterMeshes::rightEyeBone)
        .Field("leftEyeBone", &CharacterMeshes::leftEyeBone)
        .Field("teethUpper", &CharacterMeshes::teethUpper)
        .Field("tongue", &CharacterMeshes::tongue)
        .Field("jawBone", &CharacterMeshes::jawBone)
        .Field("facialBone", &CharacterMeshes::facialBone)
        .Field("headBone", &CharacterMeshes::headBone)
        .Field("neckBone", &CharacterMeshes::neckBone)
        .Field("hairBone", &CharacterMeshes::hairBone)
        .Field("bodyMesh", &CharacterMeshes::bodyMesh)
        .Field("outfit", &CharacterMeshes::outfit)
        .Field("alternativeOutfit", &CharacterMeshes::alternativeOutfit)
        .Field("hairMesh1", &CharacterMeshes::hairMesh1)
        .Field("hairMesh2", &CharacterMeshes::hairMesh2)
        .Field("hairMesh3", &CharacterMeshes::hairMesh3)
        .Field("hairMesh4", &CharacterMeshes::hairMesh4)
        .Field("eyes", &CharacterMeshes::eyes)
        .Field("hatMesh", &CharacterMeshes::hatMesh);
}

// Sets the scale rather than multiplying it, so calling it again with the same value changes
// nothing.
static void ScaleEvenly(const Ref<SceneObject>& part, float scale) {
    if (part) part->SetLocalScale({scale, scale, scale});
}

void CharacterMeshes::ScaleHat(float hatScale) { ScaleEvenly(hatMesh, hatScale); }

void CharacterMeshes::ScaleHair(float hairBoneScale) { ScaleEvenly(hairBone, hairBoneScale); }

void CharacterMeshes::ScaleEyes(float eyeScale) {
    ScaleEvenly(rightEyeBone, eyeScale);
    ScaleEvenly(leftEyeBone, eyeScale);
}

void CharacterMeshes::OffsetHat(float hatOffset) {
    // Adds to the present position, so calls add up: 0.1 twice shifts the hat by 0.2.
    if (hatMesh) hatMesh->SetLocalPosition(hatMesh->LocalPosition() + Vector3{hatOffset, 0, 0});
}

/// A model stands below its character, or is it itself.
static Ref<SceneObject> FindSkeleton(const SceneObject& character, const std::string& rootName) {
    if (auto root = character.Find(rootName)) return root;
    for (auto& child : character.Children())
        if (auto root = child->Find(rootName)) return root;
    return {};
}

void CharacterMeshes::AlignMeshes(const std::string& blendName, float blendValue, const Ref<SceneObject>& go) {
    Console::Log("Blending mesh: " + blendName + " to " + Value(blendValue).ToText());
    if (!go) return Console::Log("Instantiated character not found by aligner");

    // Some tools write a colon between the two.
    const std::string prefix = FindSkeleton(*go, blendName + ":root") ? blendName + ":" : blendName;
    // Once a name isn't found, joint stays empty and the rest is passed over. A chain can
    // therefore start from an empty result of another one.
    auto follow = [&](const Ref<SceneObject>& from, std::initializer_list<const char*> names) {
        auto joint = from;
        for (auto* name : names)
            if (joint) joint = joint->Find(prefix + name);
        return joint;
    };
    const auto neck =
        follow(FindSkeleton(*go, prefix + "root"), {"pelvis", "spine_01", "spine_02", "spine_03", "neck_01"});
    const auto head = follow(neck, {"head"}), face = follow(head, {"CC_Base_FacialBone"});
    const auto jaw = follow(face, {"CC_Base_JawRoot"});

    struct Pair {
        const char* name;
        Ref<SceneObject> joint, bone;
    };
    const Pair pairs[] = {
        {"right eye", follow(face, {"CC_Base_R_Eye"}), rightEyeBone},
        {"left eye", follow(face, {"CC_Base_L_Eye"}), leftEyeBone},
        {"jaw", jaw, jawBone},
        {"upper teeth", follow(face, {"CC_Base_UpperJaw", "CC_Base_Teeth01"}), teethUpper},
        {"tongue", follow(jaw, {"CC_Base_Tongue01"}), tongue},
        {"face", face, facialBone},
        {"neck joint", neck, neckBone},
        {"head joint", head, headBone},
    };
    // All joints are checked before the first bone moves, so a model that lacks one doesn't leave
    // the face half shaped.
    for (auto& pair : pairs)
        if (!pair.joint) return Console::Warning("Unable to find " + std::string(pair.name) + " transform", this);
    // It starts from where the bone is now, not from a rest position. With a bone at 0 and its
    // joint at 4, a value of 50 gives 2, and the same call again gives 3. Values above 100 act
    // like 100.
    for (auto& [name, joint, bone] : pairs)
        if (bone)
            bone->SetLocalPosition(Lerp(bone->LocalPosition(), joint->LocalPosition(), Clamp01(blendValue / 100)));
}

}
