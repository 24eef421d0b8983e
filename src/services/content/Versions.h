#pragma once

#include <cstdint>
#include <list>
#include <map>
#include <optional>

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// A resource in one version, as a manifest lists it. The values stay as they are written, so that one which nobody
/// understands spoils no manifest.
struct ResourceVersion {
    static void Describe(TypeBuilder<ResourceVersion>& type);

    std::string name;
    std::string versionNumber = "0"; ///< another number means another content
    std::optional<std::string> incremental, versionName, time;
    std::string path;                    ///< below the folder of the product, on the server and on the device
    std::optional<std::string> language; ///< "english"; none when it is for all languages
    std::optional<std::string> buildTarget;
    std::optional<std::string> size;
    std::optional<std::string> checksum; ///< of the file on this device, as it came

    /// In bytes; 0 when unknown.
    int64_t Size() const;
};

/// Bundles are built for one platform, and need a version for this one.
enum class BuildTarget { Any, Android };

/// A manifest: which resources there are, and in which versions.
class Versions {
public:
    /// Entries whose file would lie outside the folder of the product are left out, and logged.
    static Versions Read(const std::string& xml);
    std::string Write() const;

    Versions() = default;
    Versions(Versions&&) = default;
    Versions& operator=(Versions&&) = default;

    /// In the order of the document; newer ones stand behind it.
    const std::list<ResourceVersion>& All() const& { return all; }
    const std::list<ResourceVersion>& All() && = delete;
    bool IsEmpty() const { return all.empty(); }

    /// The version in that language, else in the fallback language, else any.
    const ResourceVersion* Find(const std::string& name, const std::string& language,
                                BuildTarget target = BuildTarget::Any) const;
    /// The one that a newer version would replace.
    const ResourceVersion* FindCounterpart(const ResourceVersion& version) const;
    /// In place of its counterpart.
    void Put(ResourceVersion version);
    /// Its counterpart, which may be the very entry.
    void Remove(const ResourceVersion& version);
    /// In all languages.
    void Remove(const std::string& name);

private:
    using Place = std::list<ResourceVersion>::iterator;
    void Add(ResourceVersion version);

    std::list<ResourceVersion> all;
    std::map<std::string, std::vector<Place>> byName; ///< in the same order
};

}
