/*
 * Assembles a character from lists of interchangeable parts and, separately, puts its hands on
 * objects. RandomizeMeshes goes through the part lists in a fixed order: it hides the meshes of a
 * list, then shows one part drawn from those whose group no earlier pick has denied. deniedGroups
 * carries these denials from list to list within one run. The hand component shares nothing with
 * this; it hands the places of its objects to the Animator at each inverse kinematics call.
 */
#include "npc/appearance/CharacterMeshSetup.h"

#include "engine/animation/Animator.h"
#include "engine/scene/SceneObject.h"
#include "engine/solid/MeshRenderer.h"
#include "foundation/extensions/Sequences.h"

namespace merivo {

void MaterialSet::Describe(TypeBuilder<MaterialSet>& type) {
    type.Field("usedSlotsCount", &MaterialSet::usedSlotsCount)
        .Field("slotIndexes", &MaterialSet::slotIndexes)
        .Field("materials", &MaterialSet::materials);
}

void MeshPart::Describe(TypeBuilder<MeshPart>& type) {
    type.Field("mesh", &MeshPart::mesh)
        .Field("alternativeMaterials", &MeshPart::alternativeMaterials)
        .Field("hideMeshes", &MeshPart::hideMeshes)
        .Field("showMeshes", &MeshPart::showMeshes)
        .Field("inGroup", &MeshPart::inGroup)
        .Field("denyGroup", &MeshPart::denyGroup);
}

void CharacterMeshSetup::Describe(TypeBuilder<CharacterMeshSetup>& type) {
    type.Field("heads", &CharacterMeshSetup::heads)
        .Field("hairs", &CharacterMeshSetup::hairs)
        .Field("upperBodies", &CharacterMeshSetup::upperBodies)
        .Field("lowerBodies", &CharacterMeshSetup::lowerBodies)
        .Field("props", &CharacterMeshSetup::props)
        .Field("props2", &CharacterMeshSetup::props2)
        .Field("randomize", &CharacterMeshSetup::randomize)
        .Method("RandomizeMeshes", &CharacterMeshSetup::RandomizeMeshes);
}

void CharacterMeshSetup::Started() {
    if (randomize) RandomizeMeshes();
}

void CharacterMeshSetup::RandomizeMeshes() {
    // Denials left from an earlier run would go on narrowing the choice.
    deniedGroups.clear();
    // The order decides who yields: an upper body that denies group 2 rules out hairs of that
    // group, while a lower body, drawn last, restricts nothing.
    for (auto* parts : {&upperBodies, &hairs, &heads, &props, &props2, &lowerBodies}) RandomizeBodyMaterial(*parts);
}

static void WearColors(MeshRenderer& renderer, const MaterialSet& set) {
    auto materials = renderer.Materials();
    // The shortest of the three bounds wins: 3 used slots, 2 indexes and 3 materials change 2
    // slots. A negative count is raised to 0 first, since as a size_t it would be huge.
    size_t count =
        std::min({static_cast<size_t>(std::max(set.usedSlotsCount, 0)), set.slotIndexes.size(), set.materials.size()});
    for (size_t i = 0; i < count; i++) materials.at(set.slotIndexes[i]) = set.materials[i];
    renderer.SetMaterials(std::move(materials));
}

void CharacterMeshSetup::RandomizeBodyMaterial(const std::vector<MeshPart>& parts) {
    HideExisting(parts);
    ShowRandom(parts);
}

void CharacterMeshSetup::HideExisting(const std::vector<MeshPart>& parts) {
    for (auto& part : parts)
        if (part.mesh) part.mesh->SetActive(false);
}

void CharacterMeshSetup::ShowRandom(const std::vector<MeshPart>& parts) {
    std::vector<const MeshPart*> candidates;
    for (auto& part : parts)
        if (std::ranges::find(deniedGroups, part.inGroup) == deniedGroups.end()) candidates.push_back(&part);
    // With every part denied, the list stays hidden as HideExisting left it.
    if (candidates.empty()) return;
    auto& part = *RandomElement(candidates);
    // 0 is never stored, so parts in group 0 can't be denied.
    if (part.denyGroup != 0) deniedGroups.push_back(part.denyGroup);
    if (part.mesh) part.mesh->SetActive(true);
    // Hiding comes before showing, so an object in both lists ends up visible. A part without a
    // mesh can be drawn too; it still denies its group and switches these objects.
    for (auto& object : part.hideMeshes)
        if (object) object->SetActive(false);
    for (auto& object : part.showMeshes)
        if (object) object->SetActive(true);
    auto renderer = part.mesh ? part.mesh->GetComponent<MeshRenderer>() : nullptr;
    if (renderer && !part.alternativeMaterials.empty()) WearColors(*renderer, RandomElement(part.alternativeMaterials));
}

void CharacterHandsControllerIK::Describe(TypeBuilder<CharacterHandsControllerIK>& type) {
    type.Implements<IInverseKinematics>()
        .Field("rightHandObject", &CharacterHandsControllerIK::rightHandObject)
        .Field("leftHandObject", &CharacterHandsControllerIK::leftHandObject)
        .Field("position", &CharacterHandsControllerIK::position)
        .Field("rotation", &CharacterHandsControllerIK::rotation)
        .Refers(&CharacterHandsControllerIK::animator);
}

void CharacterHandsControllerIK::Started() { animator = GetComponent<Animator>(); }

void CharacterHandsControllerIK::OnInverseKinematics() {
    if (!animator) return;
    // Position and rotation are read anew at each call, so the hands follow moving objects.
    // Whichever of the two is switched off is passed as empty.
    for (auto& [hand, object] : {std::pair(Hand::Right, rightHandObject), std::pair(Hand::Left, leftHandObject)})
        if (object)
            animator->SetHand(hand, position ? std::optional(object->Position()) : std::nullopt,
                              rotation ? std::optional(object->Rotation()) : std::nullopt);
}

}
