#include "services/content/Versions.h"

#include <charconv>

#include "engine/files/Files.h"
#include "engine/log/Console.h"
#include "engine/records/XmlConverter.h"
#include "services/config/App.h"

namespace merivo {

namespace {

struct Document {
    std::vector<ResourceVersion> versions;
    static void Describe(TypeBuilder<Document>& type) {
        type.Named("Versions").Field("Version", &Document::versions).Unwrapped();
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
}

int64_t ResourceVersion::Size() const {
    int64_t bytes = 0;
    if (size) std::from_chars(size->data(), size->data() + size->size(), bytes);
    return bytes;
}

Versions Versions::Read(const std::string& xml) {
    Versions read;
    auto document = XmlConverter::Deserialize<Document>(xml);
    if (!document) return read;
    for (auto& version : document->versions) {
        std::ranges::replace(version.path, '\\', '/');
        if (version.language && version.language->empty()) version.language = {};
        if (Files::Join("", version.path)) read.byName[version.name].push_back(std::move(version));
        else
            Console::Error("The manifest's entry '" + version.name +
                           "' is ignored, since its path leads to no file of the product: " + version.path);
    }
    return read;
}

std::string Versions::Write() const {
    Document document;
    for (auto& [name, versions] : byName)
        document.versions.insert(document.versions.end(), versions.begin(), versions.end());
    return XmlConverter::Serialize(document);
}

size_t Versions::Count() const {
    size_t count = 0;
    for (auto& [name, versions] : byName) count += versions.size();
    return count;
}

static bool IsFor(BuildTarget target, const ResourceVersion& version) {
    if (!version.buildTarget || *version.buildTarget == "None") return target == BuildTarget::Any;
    return *version.buildTarget == "Android";
}

const ResourceVersion* Versions::Find(const std::string& name, const std::string& language, BuildTarget target) const {
    auto known = byName.find(name);
    if (known == byName.end()) return nullptr;
    auto find = [&](const std::string* wanted) -> const ResourceVersion* {
        for (auto& version : known->second)
            if (IsFor(target, version) && (!wanted || !version.language || *version.language == *wanted))
                return &version;
        return nullptr;
    };
    if (language.empty()) return find(nullptr);
    if (auto* version = find(&language)) return version;
    if (auto* version = find(&App::Config::FallbackLanguage())) return version;
    return find(nullptr);
}

const ResourceVersion* Versions::FindCounterpart(const ResourceVersion& version) const {
    auto known = byName.find(version.name);
    if (known == byName.end()) return nullptr;
    for (auto& other : known->second)
        if (other.language == version.language && other.buildTarget == version.buildTarget) return &other;
    return nullptr;
}

void Versions::Put(const ResourceVersion& version) {
    auto& versions = byName[version.name];
    std::erase_if(versions, [&](auto& other) {
        return other.language == version.language && other.buildTarget == version.buildTarget;
    });
    versions.push_back(version);
}

}
