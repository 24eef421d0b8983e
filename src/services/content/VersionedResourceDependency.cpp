#include "services/content/VersionedResourceDependency.h"

#include "engine/types/Value.h"
#include "foundation/extensions/Strings.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

VersionedResourceDependency::VersionedResourceDependency(std::string versionName, VersionType type)
    : versionName(std::move(versionName)), type(type) {
    if (IsNullOrWhiteSpace(this->versionName)) throw ArgumentNullException("versionName");
}

std::vector<VersionedResourceDependency> VersionedResourceDependency::GetResourcesList() {
    std::vector<VersionedResourceDependency> found;
    for (auto& reader : ResourceProvider::Readers()) {
        if (!reader.list) continue;
        for (auto& dependency : reader.list()) {
            found.push_back(dependency);
            found.back().group = reader.listGroup;
        }
    }
    return found;
}

std::string VersionedResourceDependency::ToText() const {
    return "(" + group + ") [" + Value(type).ToText() + "] " + versionName;
}

}
