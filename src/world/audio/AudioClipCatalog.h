#pragma once

#include "binding/scene/Highlander.h"
#include "engine/audio/AudioClip.h"
#include "engine/promises/Promise.h"

namespace merivo {

/// A sound with a name of its own, or else with that of its clip, and how loud it is played by that name.
class AudioClipEntry {
public:
    static void Describe(TypeBuilder<AudioClipEntry>& type);
    AudioClipEntry() = default;
    explicit AudioClipEntry(Ref<AudioClip> clip) : name(clip->Name()), audioClip(std::move(clip)) {}

    const std::string& Name() const { return name.empty() && audioClip ? audioClip->Name() : name; }
    float Volume() const { return volume; }
    const Ref<AudioClip>& Clip() const { return audioClip; }
    operator const Ref<AudioClip>&() const { return audioClip; }

private:
    std::string name;
    Ref<AudioClip> audioClip;
    float volume = 1;
};

/// A packaged list of sounds: `{"clipEntries": [["Correct", "Sounds/Correct", 1]]}`
class AudioCollectionAsset final : public Object {
    TYPE(AudioCollectionAsset, Object)
    static void Describe(TypeBuilder<AudioCollectionAsset>& type);

public:
    const std::vector<AudioClipEntry>& ClipEntries() const { return clipEntries; }

private:
    std::vector<AudioClipEntry> clipEntries;
};

/// Finds sounds by the names that scenes and content give them: packaged ones, and those that were downloaded since.
class AudioClipCatalog final : public Lowlander<AudioClipCatalog> {
    TYPE(AudioClipCatalog, Lowlander<AudioClipCatalog>)
    static void Describe(TypeBuilder<AudioClipCatalog>& type);

public:
    /// Exactly this name, without a download; none when there is no such sound.
    static const AudioClipEntry* GetLocalClip(std::string_view name);
    /// In any case of letters, and downloaded when the package doesn't have it.
    static Promise<Ref<AudioClip>> GetClip(const std::string& name);

protected:
    void OnAwake() override;

private:
    struct Entry {
        std::string key; ///< the name that it was asked for by
        AudioClipEntry entry;
        std::string language; ///< that it was downloaded in; none for what the package has
        static void Describe(TypeBuilder<Entry>& type);
    };
    const AudioClipEntry* Find(std::string_view key) const;
    void Keep(const std::string& key, const Ref<AudioClip>& clip, const std::string& language);

    std::vector<Ref<AudioCollectionAsset>> audioAssetCollections;
    std::vector<Entry> soundAssetEntries;
};

}
