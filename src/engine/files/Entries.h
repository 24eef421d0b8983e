#pragma once

#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

namespace merivo {

/// Several texts in one file that must outlive damage. Each stands there twice, in a line of its own with its number
/// and a check sum: a changed bit spoils none, and where more is broken all the others can still be read.
struct Entries {
    std::vector<std::string> texts; ///< without line breaks
    size_t lost = 0;
    bool isDamaged = false; ///< also when nothing is lost

    static std::string Write(std::span<const std::string> texts);
    /// None when not a single line is whole, or the file has another form.
    static std::optional<Entries> Read(std::string_view content);
};

}
