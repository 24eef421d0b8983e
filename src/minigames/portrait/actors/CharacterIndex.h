#pragma once

#include "dialogue/model/DialogNode.h"
#include "engine/promises/Promise.h"
#include "model/records/ResourceElement.h"
#include "services/content/VersionedResourceDependency.h"

namespace merivo::portrait {

/// How much somebody has of a shape: 100 is all of it.
struct CharacterBlendShape {
    static void Describe(TypeBuilder<CharacterBlendShape>& type);
    std::string name;
    float weight = 0;
};

/// Who plays somebody in the dialogues of quizzes, and what a universal actor looks like then. Optional values tell of
/// hair, hat, eyes and colours.
class IndexedCharacter final : public ResourceElement {
    TYPE(IndexedCharacter, ResourceElement)
    static void Describe(TypeBuilder<IndexedCharacter>& type);

public:
    Gender gender = Gender::Male;
    std::string description;
    std::string name;  ///< as dialogues call them
    std::string actor; ///< the name of a bundle
    std::string faceTexture, bodyTexture, outfitTexture;
    std::vector<CharacterBlendShape> blendShapes; ///< in the order in which they are put on
};

/// All of them, from the document that the settings name.
class CharacterIndex {
public:
    static constexpr std::string_view ConsumerId = "5A0C3E52-7B1D-4F7E-9C54-3D6B1E0F8A27";

    static Promise<> Initialize(const std::string& serializedCharacterIndex);
    /// In place of those before.
    static void ParseCharacters(const std::string& serializedCharacterIndex);
    /// What the device should have before it is without a network.
    static std::vector<VersionedResourceDependency> GetResources();

    /// The first of that name, or none.
    static Ref<IndexedCharacter> GetIndexedCharacterByNpcName(std::string_view name);
    /// Empty for somebody unknown.
    static std::string GetCharacterActorByNpcName(std::string_view npc);
    /// Each once.
    static std::vector<std::string> GetAllActors();
    static const std::vector<Ref<IndexedCharacter>>& GetAllIndexedCharacters();
    /// Resolved when the device has the bundles of all actors.
    static Promise<> DownloadCharacters();
};

}
