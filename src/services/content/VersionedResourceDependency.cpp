/*
 * Gathers the files that the content's documents refer to by asking each reader that has a list
 * function, and keeps the result, so that later calls ask no reader again.
 */
#include "services/content/VersionedResourceDependency.h"

#include "engine/core/PerRun.h"
#include "engine/types/Value.h"
#include "foundation/extensions/Strings.h"
#include "services/content/ResourceProvider.h"

namespace merivo {

VersionedResourceDependency::VersionedResourceDependency(std::string versionName, VersionType type)
    : versionName(std::move(versionName)), type(type) {
    // The parameter was moved from above and has the same name, so this-> is needed to check the
    // member.
    if (IsNullOrWhiteSpace(this->versionName)) throw ArgumentNullException("versionName");
}

static PerRun<std::optional<std::vector<VersionedResourceDependency>>> allDependencies;

const std::vector<VersionedResourceDependency>& VersionedResourceDependency::GetResourcesList() {
    auto& all = *allDependencies;
    if (all) return *all;
    all.emplace();
    for (auto& reader : ResourceProvider::Readers()) {
        if (!reader.list) continue;
        auto found = reader.list();
        for (auto& dependency : found) {
            // The constructor leaves the group empty; it comes from the reader.
            dependency.group = reader.listGroup;
            // The constructor refuses blank names, but SetVersionName can empty one afterwards.
            if (dependency.versionName.empty())
                throw InvalidOperationException(std::string(reader.ClassName()) + " returned empty-named dependency");
        }
        all->insert(all->end(), found.begin(), found.end());
    }
    return *all;
}

std::string VersionedResourceDependency::ToText() const {
    return "(" + group + ") [" + Value(type).ToText() + "] " + versionName;
}

}
