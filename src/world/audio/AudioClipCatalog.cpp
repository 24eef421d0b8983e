/*
 * Gathers the entries of all packaged collections into one flat list when the catalogue awakes,
 * and adds the clips that are fetched later to the same list. Local lookups compare the key
 * exactly. GetClip ignores case and falls back on a versioned download, whose result Keep files
 * under the language it was asked in. An entry without a language is never replaced by a download.
 */
#include "world/audio/AudioClipCatalog.h"

#include "foundation/extensions/Strings.h"
#include "services/config/App.h"
#include "services/content/VersionedResources.h"

namespace merivo {

void AudioClipEntry::Describe(TypeBuilder<AudioClipEntry>& type) {
    type.Field("name", &AudioClipEntry::name)
        .Field("audioClip", &AudioClipEntry::audioClip)
        .Field("volume", &AudioClipEntry::volume);
}

void AudioCollectionAsset::Describe(TypeBuilder<AudioCollectionAsset>& type) {
    type.Field("clipEntries", &AudioCollectionAsset::clipEntries)
        .Field("registrations", &AudioCollectionAsset::clipEntries); // in older lists
}

void AudioClipCatalog::Entry::Describe(TypeBuilder<Entry>& type) {
    type.Field("key", &Entry::key).Field("entry", &Entry::entry);
}

void AudioClipCatalog::Describe(TypeBuilder<AudioClipCatalog>& type) {
    type.Field("audioAssetCollections", &AudioClipCatalog::audioAssetCollections)
        .Refers(&AudioClipCatalog::soundAssetEntries);
}

void AudioClipCatalog::OnAwake() {
    for (auto& collection : audioAssetCollections) {
        if (!collection) continue;
        for (auto& entry : collection->ClipEntries()) {
            // The first entry with a name wins, also across collections; a later one is reported
            // and dropped.
            if (!Find(entry.Name())) soundAssetEntries.push_back({entry.Name(), entry, {}});
            else Console::Error("Multiple registrations on name: " + entry.Name(), this);
        }
    }
}

const AudioClipEntry* AudioClipCatalog::Find(std::string_view key) const {
    auto found = std::ranges::find(soundAssetEntries, key, &Entry::key);
    // The pointer leads into the vector, so it has to be used before Keep appends another entry.
    return found != soundAssetEntries.end() ? &found->entry : nullptr;
}

const AudioClipEntry* AudioClipCatalog::GetLocalClip(std::string_view name) { return Self()->Find(name); }

Promise<Ref<AudioClip>> AudioClipCatalog::GetClip(const std::string& name) {
    auto self = Self();
    auto& present = App::State::Language();
    // A clip that was downloaded in another language is passed over, so a switch of language leads
    // to a new download.
    auto known = std::ranges::find_if(self->soundAssetEntries, [&](const Entry& each) {
        return (each.language.empty() || each.language == present) && EqualsIgnoringCase(each.entry.Name(), name);
    });
    if (known != self->soundAssetEntries.end() && known->entry.Clip())
        return Promise<Ref<AudioClip>>::Resolved(known->entry.Clip());
    // The language is copied now, so a clip that arrives after a switch is still filed under the
    // one it was asked in.
    return VersionedAudioClip::Get(name).Then([self, name, language = present](const Ref<AudioClip>& clip) {
        if (clip && self) self->Keep(name, clip, language);
        return clip;
    });
}

void AudioClipCatalog::Keep(const std::string& key, const Ref<AudioClip>& clip, const std::string& language) {
    auto found = std::ranges::find(soundAssetEntries, key, &Entry::key);
    if (found == soundAssetEntries.end()) soundAssetEntries.push_back({key, AudioClipEntry(clip), language});
    else if (!found->language.empty()) *found = {key, AudioClipEntry(clip), language};
}

}
