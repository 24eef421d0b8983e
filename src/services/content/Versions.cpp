/*
 * Turns the manifest's XML into a list of versions and back, and answers which version of a
 * resource suits a language and a platform. Read cleans each entry and hands it to Add, which puts
 * it in the list and its iterator in an index by name. List iterators stay valid while other
 * entries come and go, so lookups can go through the index alone, but each removal must take the
 * entry out of both.
 */
#include "services/content/Versions.h"

#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/records/XmlConverter.h"
#include "foundation/extensions/Strings.h"
#include "services/config/App.h"

namespace merivo {

namespace {

/// In bytes: more than a device holds.
constexpr int64_t LargestSize = int64_t(1) << 40;

struct Document {
    std::vector<ResourceVersion> versions;
    static void Describe(TypeBuilder<Document>& type) {
        type.Named("Versions").Field("Version", &Document::versions).Unwrapped().SkipsBadItems();
    }
};

}

void ResourceVersion::Describe(TypeBuilder<ResourceVersion>& type) {
    type.Field("name", &ResourceVersion::name).Attribute();
    type.Field("versionnumber", &ResourceVersion::versionNumber).Attribute();
    type.Field("incremental", &ResourceVersion::incremental).Attribute();
    type.Field("versionname", &ResourceVersion::versionName).Attribute();
    type.Field("time", &ResourceVersion::time).Attribute();
    type.Field("path", &ResourceVersion::path).Attribute();
    type.Field("language", &ResourceVersion::language).Attribute();
    type.Field("buildTarget", &ResourceVersion::buildTarget).Attribute();
    type.Field("size", &ResourceVersion::size).Attribute();
    type.Field("checksum", &ResourceVersion::checksum).Attribute();
}

/// Nothing may take the place of the list itself.
static bool IsPlaceForFile(const std::string& path) {
    const auto place = Files::Join("", path);
    return place && *place != "/Versions.xml" && !place->starts_with("/Versions.xml/");
}

Versions Versions::Read(const std::string& xml) {
    Versions read;
    auto document = XmlConverter::Deserialize<Document>(xml);
    if (!document) return read;
    for (auto& version : document->versions) {
        // Done before IsPlaceForFile looks at the path: "videos\a.mp4" becomes "videos/a.mp4".
        std::ranges::replace(version.path, '\\', '/');
        // An empty attribute counts as no language, which IsOf takes as fitting whatever language
        // is wanted.
        if (version.language && version.language->empty()) version.language = {};
        if (version.size < 0 || version.size > LargestSize) {
            Console::Error("The manifest's entry '" + version.name +
                           "' counts as one without a size, since no file has " + std::to_string(version.size) +
                           " bytes.");
            version.size = 0;
        }
        if (IsPlaceForFile(version.path)) read.Add(std::move(version));
        else
            Console::Error("The manifest's entry '" + version.name +
                           "' is ignored, since its path leads to no file of the product: " + version.path);
    }
    return read;
}

std::string Versions::Write() const { return XmlConverter::Serialize(Document{{all.begin(), all.end()}}); }

bool ResourceVersion::IsOf(std::string_view resourceName, std::string_view wantedLanguage,
                           AssetBundleBuildTarget target) const {
    if (name != resourceName || (!wantedLanguage.empty() && language && *language != wantedLanguage)) return false;
    // An entry for no platform fits only a request without a target. One for Android fits whatever
    // target is asked for, and those for other platforms never fit.
    return buildTarget == AssetBundleBuildTarget::None ? target == AssetBundleBuildTarget::None
                                                       : buildTarget == AssetBundleBuildTarget::Android;
}

const ResourceVersion* Versions::Find(const std::string& name, const std::string& language,
                                      AssetBundleBuildTarget target) const {
    auto known = byName.find(name);
    if (known == byName.end()) return nullptr;
    // One pass over the entries for each wish, the empty one taking any language. With "german"
    // and "english" listed, "english" as the fallback and "french" wanted, the second pass gives
    // "english". An entry without a language fits in the first pass already, ahead of the
    // fallback.
    for (std::string_view wanted : {std::string_view(language), std::string_view(App::Config::FallbackLanguage()), {}})
        for (auto& place : known->second)
            if (place->IsOf(name, wanted, target)) return &*place;
    return nullptr;
}

const ResourceVersion* Versions::GetVersion(const std::string& name, const std::string& language,
                                            AssetBundleBuildTarget target) const {
    auto known = byName.find(name);
    if (known == byName.end()) return nullptr;
    // Unlike in Find, an entry without a language doesn't match a given one, and there is no
    // fallback.
    for (auto& place : known->second)
        if ((IsNullOrWhiteSpace(language) || place->language == language) &&
            (place->buildTarget == AssetBundleBuildTarget::None || place->buildTarget == target))
            return &*place;
    return nullptr;
}

// Names aren't compared, since the callers search only among entries of one name. Two entries
// without a language count as equal here.
static auto IsCounterpartOf(const ResourceVersion& version) {
    return
        [&](auto& other) { return other->language == version.language && other->buildTarget == version.buildTarget; };
}

const ResourceVersion* Versions::FindCounterpart(const ResourceVersion& version) const {
    auto known = byName.find(version.name);
    if (known == byName.end()) return nullptr;
    auto found = std::ranges::find_if(known->second, IsCounterpartOf(version));
    return found == known->second.end() ? nullptr : &**found;
}

void Versions::Add(ResourceVersion version) {
    all.push_back(std::move(version));
    // The name is read from the stored entry, as the parameter has been moved from.
    byName[all.back().name].push_back(std::prev(all.end()));
}

void Versions::Put(ResourceVersion version) {
    // This destroys the counterpart, so a pointer that Find returned for it must not be used after
    // Put.
    Remove(version);
    Add(std::move(version));
}

// The parameter may be the very entry that gets erased, so nothing reads it after the partition.
// That step moves the counterparts to the end and keeps the others in order. The list is cleared
// first, because the index holds the iterators needed for it.
void Versions::Remove(const ResourceVersion& version) {
    auto& places = byName[version.name];
    auto replaced = std::ranges::stable_partition(places, std::not_fn(IsCounterpartOf(version)));
    for (auto& place : replaced) all.erase(place);
    places.erase(replaced.begin(), replaced.end());
}

void Versions::Remove(const std::string& name) {
    for (auto& place : byName[name]) all.erase(place);
    byName.erase(name);
}

}
