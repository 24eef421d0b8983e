/*
 * Reads whole files, replaces files in one step and moves damaged ones out of the way. Failures
 * are thrown as exceptions that name the file.
 */
#include "Files.h"

#include <fcntl.h>
#include <unistd.h>

#include <fstream>
#include <iostream>
#include <system_error>

namespace demo {

std::string ReadFile(const std::filesystem::path& file) {
    std::ifstream stream(file, std::ios::binary);
    if (!stream) throw std::system_error(errno, std::generic_category(), file.string());
    std::string text(std::filesystem::file_size(file), '\0');
    stream.read(text.data(), static_cast<std::streamsize>(text.size()));
    // The file may have shrunk since its size was taken.
    text.resize(static_cast<size_t>(stream.gcount()));
    return text;
}

void WritePrivateFile(const std::filesystem::path& file, const std::string& text) {
    std::filesystem::path unfinished = file;
    // The text goes into a neighbour first, and the rename then replaces the old file at once. If
    // writing fails, the old one is untouched.
    unfinished += ".new";
    int handle = open(unfinished.c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    bool written = handle >= 0 && write(handle, text.data(), text.size()) == static_cast<ssize_t>(text.size());
    // close may change errno, so it is saved first.
    int reason = errno;
    if (handle >= 0) close(handle);
    if (!written) throw std::system_error(reason, std::generic_category(), unfinished.string());
    std::filesystem::rename(unfinished, file);
}

void SetAside(const std::filesystem::path& file, const std::string& problem) {
    std::filesystem::path kept = file;
    kept += ".damaged";
    // An earlier ".damaged" file is replaced.
    std::filesystem::rename(file, kept);
    std::cerr << file.string() << " is damaged, and kept as " << kept.filename().string() << ": " << problem
              << std::endl;
}

}
