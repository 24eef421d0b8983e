#pragma once

#include <optional>
#include <span>
#include <string>
#include <vector>

namespace merivo {

/// Whole files on the device that only this installation can open. Without its keys none is written.
class PrivateFile {
public:
    /// A text as it lies in them; an empty one stays empty.
    static std::string Encrypt(const std::string& clearText);
    /// None for what isn't genuine.
    static std::optional<std::string> Decrypt(const std::string& cypherText);

    /// The file is the text as `Encrypt` makes it.
    static bool Write(const std::string& path, const std::string& text);
    /// Each for itself: what damages one leaves the others.
    static bool WriteAll(const std::string& path, std::span<const std::string> texts);
    /// None when there is none, or none that can be read.
    static std::optional<std::string> Read(const std::string& path);
    /// Those that can be opened. What is lost is logged, and kept beside the file. None while the file or
    /// the keys can't be read, such as when too many are open: it is as it was, and can be asked for again.
    static std::optional<std::vector<std::string>> ReadAll(const std::string& path);
    /// Out of the way of the next one, but still there for those who can mend it.
    static void SetAside(const std::string& path, const std::string& problem);
};

}
