/*
 * Copies the entries of the collections into one list when the catalog awakes, and GetSprite
 * searches that list from front to back, so an entry that joins a collection later isn't found.
 */
#include "gui/SpriteCatalog.h"

#include "foundation/extensions/Strings.h"

namespace merivo {

void SpriteEntry::Describe(TypeBuilder<SpriteEntry>& type) {
    type.Field("name", &SpriteEntry::name).Field("sprite", &SpriteEntry::sprite);
}

// A name of nothing but blanks counts as none; without a sprite to ask, it is returned as it
// stands.
const std::string& SpriteEntry::Name() const { return IsNullOrWhiteSpace(name) && sprite ? sprite->Name() : name; }

void SpriteCollectionAsset::Describe(TypeBuilder<SpriteCollectionAsset>& type) {
    type.Field("spriteEntries", &SpriteCollectionAsset::spriteEntries);
}

void SpriteCatalog::Describe(TypeBuilder<SpriteCatalog>& type) {
    type.Field("spriteAssetCollections", &SpriteCatalog::spriteAssetCollections).Refers(&SpriteCatalog::spriteEntries);
}

void SpriteCatalog::OnAwake() {
    for (auto& collection : spriteAssetCollections) {
        if (!collection) continue;
        for (auto& entry : collection->SpriteEntries()) {
            // The first entry of a name stays and later ones are reported and left out, so the
            // order of the collections decides.
            if (std::ranges::find(spriteEntries, entry.Name(), &SpriteEntry::Name) == spriteEntries.end())
                spriteEntries.push_back(entry);
            else Console::Error("Multiple registrations on name: " + entry.Name(), this);
        }
    }
}

Ref<Sprite> SpriteCatalog::GetSprite(std::string_view spriteName) {
    for (auto& entry : Self()->spriteEntries)
        if (EqualsIgnoringCase(entry.Name(), spriteName)) return entry.sprite;
    return {};
}

}
