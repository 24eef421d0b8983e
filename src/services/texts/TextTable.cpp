/*
 * Stores tokens and texts in one string and finds them by a hash table with linear probing. An
 * entry holds places in that string, and a slot holds an entry's number. `Set` grows the slots
 * before it looks for one, so the search in `SlotOf` always meets a free slot and ends.
 */
#include "services/texts/TextTable.h"

namespace merivo {

size_t TextTable::SlotOf(std::string_view token, size_t hash) const {
    const size_t last = slots.size() - 1; // their number is a power of two
    for (size_t slot = hash & last;; slot = (slot + 1) & last) {
        if (slots[slot] == 0) return slot;
        const Entry& entry = entries[slots[slot] - 1];
        if (entry.hash == hash && std::string_view(letters).substr(entry.token, entry.tokenLength) == token)
            return slot;
    }
}

void TextTable::Grow() {
    // 512 entries in 1024 slots make the next `Set` grow to 4096. Entries stay put; their kept
    // hashes give the new slots.
    slots.assign(std::max<size_t>(1024, slots.size() * 4), 0);
    for (uint32_t i = 0; i < entries.size(); i++) {
        size_t slot = entries[i].hash & (slots.size() - 1);
        while (slots[slot] != 0) slot = (slot + 1) & (slots.size() - 1);
        slots[slot] = i + 1;
    }
}

void TextTable::Set(std::string_view token, std::string_view text) {
    if (2 * entries.size() >= slots.size()) Grow();
    const size_t hash = std::hash<std::string_view>()(token), slot = SlotOf(token, hash);
    if (slots[slot] == 0) {
        entries.push_back({hash, static_cast<uint32_t>(letters.size()), static_cast<uint32_t>(token.size()), 0, 0});
        slots[slot] = static_cast<uint32_t>(entries.size());
        letters += token;
    }
    Entry& entry = entries[slots[slot] - 1];
    // A replaced text stays behind in `letters`; only the entry points elsewhere.
    entry.text = static_cast<uint32_t>(letters.size());
    entry.textLength = static_cast<uint32_t>(text.size());
    letters += text;
}

std::optional<std::string_view> TextTable::Find(std::string_view token) const {
    if (slots.empty()) return {};
    uint32_t number = slots[SlotOf(token, std::hash<std::string_view>()(token))];
    if (number == 0) return {};
    const Entry& entry = entries[number - 1];
    return std::string_view(letters).substr(entry.text, entry.textLength);
}

}
