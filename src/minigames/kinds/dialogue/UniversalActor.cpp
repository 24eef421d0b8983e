/*
 * Turns a shared base model into a particular character, using the record that the character index
 * holds for its archetype. Dress sets hat, hair and eye colour at once, leaves the bone scales to
 * the end of the frame, and loads three textures side by side. Blend shapes are applied after the
 * textures have been dealt with. Data that the record lacks mostly leaves the model as it is, and
 * the small helpers pass null on, so that a model without some part can still be dressed.
 */
#include "minigames/kinds/dialogue/UniversalActor.h"

#include "engine/solid/SkinnedMesh.h"
#include "foundation/execution/Execute.h"
#include "foundation/extensions/Strings.h"
#include "minigames/kinds/dialogue/CharacterMeshes.h"
#include "minigames/portrait/actors/CharacterIndex.h"
#include "npc/appearance/Expressions.h"
#include "npc/characters/Character.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

namespace {

// Takes a missing part and gives null for it, so callers need to check only the result.
template <class Renderer>
Ref<Renderer> RendererOf(const Ref<SceneObject>& part) {
    return part ? part->GetComponent<Renderer>() : nullptr;
}

/// None when the model has fewer.
Ref<Material> MaterialOf(const Ref<SceneObject>& part, size_t index) {
    auto renderer = RendererOf<MeshRenderer>(part);
    return renderer && index < renderer->Materials().size() ? renderer->Materials()[index] : nullptr;
}

std::optional<Color> ColorOf(const IndexedCharacter& record, std::string_view key) {
    return record.TryGetData<Color>(key);
}

/// Shows only the kind of hair that somebody has. Gives the one to be coloured and shaped.
Ref<SceneObject> ChooseHair(const CharacterMeshes& meshes, const std::string& hairType) {
    const std::pair<std::string_view, Ref<SceneObject>> kinds[] = {{"Dreads", meshes.HairMesh1()},
                                                                   {"LongStraight", meshes.HairMesh2()},
                                                                   {"ShortStraight", meshes.HairMesh3()},
                                                                   {"MediumStraight", meshes.HairMesh4()}};
    // Names have to match exactly, including upper and lower case.
    auto chosen = std::ranges::find(kinds, hairType, &std::pair<std::string_view, Ref<SceneObject>>::first);
    // For "None" the search ends past the last kind, so no address equals it and all four are
    // hidden. Any other unknown name leaves the meshes as they were. In both cases the first mesh
    // is returned, to be coloured and shaped even if it is hidden.
    if (chosen != std::end(kinds) || hairType == "None")
        for (auto& kind : kinds)
            if (kind.second) kind.second->SetActive(&kind == chosen);
    return chosen == std::end(kinds) ? meshes.HairMesh1() : chosen->second;
}

Promise<> Wear(const Ref<Material>& material, const std::string& textureName, const std::string& whatIsMissing) {
    return VersionedTexture::Get(textureName)
        .Catch([](const std::exception_ptr&) { return Ref<Texture>(); })
        .Then([=](const Ref<Texture>& texture) {
            if (!texture) Console::Log(whatIsMissing + " texture missing");
            if (material) material->SetTexture("_MainTex", texture);
        });
}

/// Clothes and hair follow the body.
void Shape(const CharacterMeshes& meshes, const Ref<SceneObject>& hair, const CharacterBlendShape& shape) {
    auto body = RendererOf<SkinnedMesh>(meshes.BodyMesh());
    const auto index = body ? body->ShapeIndex(shape.name) : std::nullopt;
    // The body decides: a shape that it doesn't know is not applied to hair or clothes either.
    if (!index) return Console::Log("Dictionary does not contain key");
    body->SetWeight(*index, shape.weight);
    // Hair has the shapes of whole people, without those of faces.
    const int ofHair = *index - Expressions::FaceShapes;
    // Hair is addressed by number, with the face shapes taken off. If there were 50 of those, body
    // shape 53 would be hair shape 3, while shape 20 would come out negative and be skipped.
    if (auto mesh = RendererOf<SkinnedMesh>(hair); mesh && ofHair >= 0 && ofHair < mesh->ShapeCount())
        mesh->SetWeight(ofHair, shape.weight);
    // Clothes are searched by name, so their shapes may be numbered differently from the body's.
    for (auto& clothes : {meshes.Outfit(), meshes.AlternativeOutfit()})
        if (auto mesh = RendererOf<SkinnedMesh>(clothes))
            if (auto same = mesh->ShapeIndex(shape.name)) mesh->SetWeight(*same, shape.weight);
}

}

bool UniversalActor::Plays(const std::string& actorName) {
    // Any name that contains the word counts, in whatever case, such as "BaseMesh_01".
    return ToLower(actorName).find("basemesh") != std::string::npos;
}

Promise<> UniversalActor::Dress(const Ref<Character>& character) {
    auto meshes = character->GetComponent<CharacterMeshes>();
    auto record = CharacterIndex::GetIndexedCharacterByNpcName(character->Archetype());
    if (!meshes || !record) {
        Console::Error("Universal actor: Character does not have CharacterMeshes, and thus cannot be set up!",
                       character);
        // Resolved and not rejected, so whoever waits for the clothes carries on with the
        // undressed model.
        return Promise<>::Resolved();
    }
    // Without an entry for the hat, it stays as the model has it.
    if (auto hat = record->TryGetData<bool>("Hat"); hat && meshes->HatMesh()) meshes->HatMesh()->SetActive(*hat);
    const auto hair = ChooseHair(*meshes, record->TryGetData<std::string>("HairType").value_or(""));
    if (auto renderer = RendererOf<MeshRenderer>(hair))
        if (auto color = ColorOf(*record, "HairColor"))
            for (auto& material : renderer->Materials())
                if (material) material->SetColor("_HairTint", *color);
    // The irises are materials 1 and 3 of the eyes; a model with fewer materials is passed over by
    // MaterialOf.
    if (auto color = ColorOf(*record, "EyeColor"))
        for (size_t iris : {1, 3})
            if (auto material = MaterialOf(meshes->Eyes(), iris)) material->SetColor("_Color", *color);
    // This runs after the face texture has been dealt with, so it keeps its own copies of colour
    // and material.
    const auto colorSkin = [color = ColorOf(*record, "SkinColor"), skin = MaterialOf(meshes->BodyMesh(), 2)] {
        if (color && skin) skin->SetColor("_Color", *color);
    };
    // The promise returned below doesn't wait for this step. HatOffset is divided by 100 on the
    // way, so 25 moves the hat by 0.25.
    Execute::OnEndOfFrame(Bind(meshes.Get(), [meshes = meshes.Get(), record] {
        if (auto scale = record->TryGetData<float>("HairBoneScale")) meshes->ScaleHair(*scale);
        if (auto scale = record->TryGetData<float>("HatScale")) meshes->ScaleHat(*scale);
        if (auto offset = record->TryGetData<float>("HatOffset")) meshes->OffsetHat(*offset / 100);
        if (auto scale = record->TryGetData<float>("EyeScale")) meshes->ScaleEyes(*scale);
    }));
    // Materials 0 and 1 of the body are face and body, and material 2 is the skin that colorSkin
    // tints. The alternative outfit gets shapes later on, but no texture here.
    return Promises::All({Wear(MaterialOf(meshes->BodyMesh(), 0), record->faceTexture, "Face").Then(colorSkin),
                          Wear(MaterialOf(meshes->BodyMesh(), 1), record->bodyTexture, "Body"),
                          Wear(MaterialOf(meshes->Outfit(), 0), record->outfitTexture, "outfit")})
        .Then(character, [=] {
            // The meshes are aligned after each shape with that shape's name and weight, in the
            // order of the record.
            for (auto& shape : record->blendShapes) {
                Shape(*meshes, hair, shape);
                meshes->AlignMeshes(shape.name, shape.weight, &character->Host());
            }
        });
}

}
