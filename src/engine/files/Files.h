#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace merivo {

/// What the new content of a file survives once the call has returned. Waiting for the disk holds the frame up, so what
/// can be fetched again does without it.
enum class Survives { PowerCuts, Kills };

/// The two folders that the app knows, and whole files in them. Trouble with the disk is logged here, once.
class Files {
public:
    /// What the app keeps on this device.
    static const std::string& DataFolder();
    /// What came with the app; read only.
    static const std::string& PackagedFolder();
    static void SetDataFolder(std::string folder);
    static void SetPackagedFolder(std::string folder);

    /// The place of a file inside `folder` whose name comes from a document; none when the name leads out of the
    /// folder, or to the folder itself.
    static std::optional<std::string> Join(const std::string& folder, std::string_view name);
    static bool IsInside(const std::string& folder, const std::string& path);

    /// Also what can't be looked at: it may be there, and must not be overwritten.
    static bool Exists(const std::string& path);
    /// None when the file is missing or can't be read.
    static std::optional<std::string> Read(const std::string& file);
    /// The names of the files that lie in a folder itself, sorted; empty when there is no such folder.
    static std::vector<std::string> List(const std::string& folder);
    /// For those who write the file themselves.
    static void MakeFolderFor(const std::string& file);
    /// Makes missing folders. The file has either its old or its new content, whatever happens meanwhile.
    static bool Write(const std::string& file, std::string_view content, Survives survives = Survives::PowerCuts);
    /// Puts a file that was written under another name in the place of `file`, as safely.
    static bool Replace(const std::string& file, const std::string& written, Survives survives = Survives::PowerCuts);
    /// A file, or a folder with all that is in it.
    static void Delete(const std::string& path);
};

}
