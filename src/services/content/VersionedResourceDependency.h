#pragma once

#include <string>
#include <vector>

namespace merivo {

enum class VersionType {
    None = 0,
    Image = 1,
    Sound = 2,
    Video = 3,
    Executable = 4,
    Zip = 5,
    Binary = 6,
    AssetBundle = 7
};

/// A file that the content refers to, and that can be fetched before it is needed.
class VersionedResourceDependency {
public:
    VersionedResourceDependency(std::string versionName, VersionType type);

    /// Of all documents that were read when it was first asked for. Some files are in it more than once.
    static const std::vector<VersionedResourceDependency>& GetResourcesList();

    const std::string& Group() const { return group; }
    const std::string& VersionName() const { return versionName; }
    void SetVersionName(std::string name) { versionName = std::move(name); }
    VersionType Type() const { return type; }
    /// "(Scenario Resources) [Image] logo"
    std::string ToText() const;

private:
    std::string group, versionName;
    VersionType type;
};

}
