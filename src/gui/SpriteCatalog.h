#pragma once

#include "binding/scene/Highlander.h"
#include "engine/drawing/Sprite.h"

namespace merivo {

/// A picture with a name of its own, or else with that of its sprite.
struct SpriteEntry {
    std::string name;
    Ref<merivo::Sprite> sprite;

    SpriteEntry() = default;
    explicit SpriteEntry(const Ref<merivo::Sprite>& sprite) : name(sprite->Name()), sprite(sprite) {}

    const std::string& Name() const;
    const Ref<merivo::Sprite>& Sprite() const { return sprite; }
    operator const Ref<merivo::Sprite>&() const { return sprite; }

    static void Describe(TypeBuilder<SpriteEntry>& type);
};

/// A packaged list of pictures: `{"spriteEntries": [["star", "Icons/Star"]]}`
class SpriteCollectionAsset final : public Object {
    TYPE(SpriteCollectionAsset, Object)
    static void Describe(TypeBuilder<SpriteCollectionAsset>& type);

public:
    const std::vector<SpriteEntry>& SpriteEntries() const { return spriteEntries; }

private:
    std::vector<SpriteEntry> spriteEntries;
};

/// Finds pictures by the names that content gives them.
class SpriteCatalog final : public Lowlander<SpriteCatalog> {
    TYPE(SpriteCatalog, Lowlander<SpriteCatalog>)
    static void Describe(TypeBuilder<SpriteCatalog>& type);

public:
    /// In any case of letters; none when there is no such picture.
    static Ref<Sprite> GetSprite(std::string_view spriteName);

protected:
    void OnAwake() override;

private:
    std::vector<Ref<SpriteCollectionAsset>> spriteAssetCollections;
    std::vector<SpriteEntry> spriteEntries;
};

}
