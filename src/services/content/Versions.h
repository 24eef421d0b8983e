#pragma once

#include <cstdint>
#include <limits>
#include <list>
#include <map>
#include <optional>

#include "engine/types/TypeBuilder.h"

namespace merivo {

/// The platform that a bundle is built for.
enum class AssetBundleBuildTarget { None = 0, Windows = 1, Mac = 2, Android = 3, Ios = 4, WebGl = 5 };

/// A resource in one version, as a manifest lists it.
struct ResourceVersion {
    static void Describe(TypeBuilder<ResourceVersion>& type);

    /// That of a file on this device which isn't what the server has: it is fetched again.
    static constexpr int NoVersion = std::numeric_limits<int>::min();

    std::string name;
    int versionNumber = 0; ///< another number means another content
    bool incremental = false;
    std::optional<std::string> versionName, time;
    std::string path;                    ///< below the folder of the product, on the server and on the device
    std::optional<std::string> language; ///< "english"; none when it is for all languages
    AssetBundleBuildTarget buildTarget = AssetBundleBuildTarget::None;
    int64_t size = 0;                    ///< in bytes; 0 when unknown
    std::optional<std::string> checksum; ///< of the file on this device, as it came

    /// Whether it is a version of that resource. Without a language any will do, and without a target one for no
    /// platform, too.
    bool IsOf(std::string_view resourceName, std::string_view wantedLanguage, AssetBundleBuildTarget target) const;
};

/// A manifest: which resources there are, and in which versions.
class Versions {
public:
    /// Entries that can't be read, or whose file would lie outside the folder of the product, are left out, and logged.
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
                                AssetBundleBuildTarget target = AssetBundleBuildTarget::None) const;
    /// The first one in just that language, or in any when none is given, for that platform or for all.
    const ResourceVersion* GetVersion(const std::string& name, const std::string& language,
                                      AssetBundleBuildTarget target) const;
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
