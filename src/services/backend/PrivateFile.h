#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace merivo {

/// Whole files on the device that only this installation can open. Without its keys none is written.
class PrivateFile {
public:
    static bool Write(const std::string& path, std::string_view text);
    /// None when there is none. One that can't be opened is put aside, and logged.
    static std::optional<std::string> Read(const std::string& path);
    /// Out of the way of the next one, but still there for those who can mend it.
    static void SetAside(const std::string& path, const std::string& problem);
};

}
