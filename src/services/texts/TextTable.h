#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace merivo {

/// Texts by their tokens. A product has tens of thousands, and all of them are read at the start: they lie one behind
/// the other in one piece of memory.
class TextTable {
public:
    /// In place of an older one with the same token.
    void Set(std::string_view token, std::string_view text);
    /// It stays where it is until the next `Set`.
    std::optional<std::string_view> Find(std::string_view token) const;
    bool IsEmpty() const { return entries.empty(); }

private:
    struct Entry {
        size_t hash;
        uint32_t token, tokenLength, text, textLength; ///< places among the letters
    };
    /// Where the token is in `slots`, or where it belongs.
    size_t SlotOf(std::string_view token, size_t hash) const;
    void Grow();

    std::string letters;
    std::vector<Entry> entries;
    std::vector<uint32_t> slots; ///< at each the number of an entry and one, or 0. Fewer than half are taken
};

}
