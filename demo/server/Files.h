#pragma once

#include <filesystem>
#include <string>

namespace demo {

std::string ReadFile(const std::filesystem::path& file);

/// Only the owner can read the file, and nobody ever sees half of it.
void WritePrivateFile(const std::filesystem::path& file, const std::string& text);

}
