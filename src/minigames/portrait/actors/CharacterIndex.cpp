/*
 * Keeps one list of characters for the whole run and answers every question about them by walking
 * through it. ParseCharacters fills the list from XML, and Initialize is that same step wrapped in
 * a promise. The lookups, the actors, the resources and the download all read the list through
 * GetAllIndexedCharacters. A later parse replaces the content, so nobody may parse while looping
 * over it.
 */
#include "minigames/portrait/actors/CharacterIndex.h"

#include "engine/core/PerRun.h"
#include "engine/records/XmlConverter.h"
#include "foundation/execution/Execute.h"
#include "foundation/logging/Log.h"
#include "services/content/VersionHandler.h"
#include "services/content/VersionedResources.h"

namespace merivo::portrait {

namespace {

// Gives the converter a type for the root of the document; the rest of the code only uses the
// vector in it.
struct IndexedCharacters {
    static void Describe(TypeBuilder<IndexedCharacters>& type) {
        type.Named("Characters").Field("Character", &IndexedCharacters::all).Unwrapped().SkipsBadItems();
    }
    std::vector<Ref<IndexedCharacter>> all;
};
PerRun<IndexedCharacters> indexedCharacters;

}

void CharacterBlendShape::Describe(TypeBuilder<CharacterBlendShape>& type) {
    type.Field("Name", &CharacterBlendShape::name).Field("Weight", &CharacterBlendShape::weight);
}

void IndexedCharacter::Describe(TypeBuilder<IndexedCharacter>& type) {
    type.Named("Character")
        .Field("Gender", &IndexedCharacter::gender)
        .Field("Description", &IndexedCharacter::description)
        .Field("Name", &IndexedCharacter::name)
        .Field("Actor", &IndexedCharacter::actor)
        .Field("FaceTexture", &IndexedCharacter::faceTexture)
        .Field("BodyTexture", &IndexedCharacter::bodyTexture)
        .Field("OutfitTexture", &IndexedCharacter::outfitTexture)
        .Field("BlendShapes", &IndexedCharacter::blendShapes);
}

// The parsing is done before this returns, so the list can be read at once, without waiting for
// the promise.
Promise<> CharacterIndex::Initialize(const std::string& serializedCharacterIndex) {
    Console::Log(Log::Message(TypeOf<CharacterIndex>(), "Characters downloaded"));
    ParseCharacters(serializedCharacterIndex);
    return Promise<>::Resolved();
}

void CharacterIndex::ParseCharacters(const std::string& serializedCharacterIndex) {
    // Text that can't be read leaves an empty list, not the previous characters.
    auto read = XmlConverter::Deserialize<IndexedCharacters>(serializedCharacterIndex);
    *indexedCharacters = read ? *std::move(read) : IndexedCharacters();
}

std::vector<VersionedResourceDependency> CharacterIndex::GetResources() {
    std::vector<VersionedResourceDependency> resources;
    // Actors come once each, but textures aren't compared: two characters with the same face
    // texture give two entries. Empty texture names are left out.
    for (auto& actor : GetAllActors()) resources.emplace_back(actor, VersionType::AssetBundle);
    for (auto& character : GetAllIndexedCharacters())
        for (auto* texture : {&character->faceTexture, &character->bodyTexture, &character->outfitTexture})
            if (!texture->empty()) resources.emplace_back(*texture, VersionType::Image);
    return resources;
}

const std::vector<Ref<IndexedCharacter>>& CharacterIndex::GetAllIndexedCharacters() { return indexedCharacters->all; }

Ref<IndexedCharacter> CharacterIndex::GetIndexedCharacterByNpcName(std::string_view name) {
    for (auto& character : GetAllIndexedCharacters())
        if (character->name == name) return character;
    return {};
}

// An unknown character and a known one without an actor both give an empty string, so callers
// can't tell them apart.
std::string CharacterIndex::GetCharacterActorByNpcName(std::string_view npc) {
    auto character = GetIndexedCharacterByNpcName(npc);
    return character ? character->actor : "";
}

// Keeps the order of first appearance: the actors "a", "", "b", "a" give "a", "b".
std::vector<std::string> CharacterIndex::GetAllActors() {
    std::vector<std::string> actors;
    for (auto& character : GetAllIndexedCharacters())
        if (!character->actor.empty() && std::ranges::find(actors, character->actor) == actors.end())
            actors.push_back(character->actor);
    return actors;
}

Promise<> CharacterIndex::DownloadCharacters() {
    if (GetAllIndexedCharacters().empty()) return Promise<>::Resolved();
    for (auto& actor : GetAllActors()) VersionedAssetBundle::Cache(actor);
    // The condition looks at the count of the whole VersionHandler, not just at these actors, so
    // other downloads under way delay it too.
    return Execute::Promise::OnCondition([] { return VersionHandler::CurrentDownloadCount() == 0; });
}

}
