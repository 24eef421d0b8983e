#pragma once

#include <filesystem>
#include <string>

namespace demo {

std::string ReadFile(const std::filesystem::path& file);

/// Only the owner can read the file, and nobody ever sees half of it.
void WritePrivateFile(const std::filesystem::path& file, const std::string& text);

/// For a file of the server's own that can't be read: it is named and kept as "NAME.damaged", and the server begins
/// anew.
void SetAside(const std::filesystem::path& file, const std::string& problem);

}
