/*
 * Writes numbered texts as lines that carry their own check sum, and reads back whichever lines
 * still match theirs. Write puts the whole set down twice; Read gathers good lines from both
 * copies by number, and learns from them how many there should be.
 */
#include "engine/files/Entries.h"

#include <charconv>
#include <cstdint>
#include <cstdio>
#include <map>

namespace merivo {

static constexpr size_t sumLength = 16;

/// Notices every change within one byte.
static std::string SumOf(std::string_view text) {
    // Each step is an XOR with the byte and a multiplication by an odd number, both reversible in
    // 64 bits. So two texts of equal length that differ in a single byte can't end in the same
    // sum.
    uint64_t sum = 0xcbf29ce484222325;
    for (unsigned char c : text) sum = (sum ^ c) * 0x100000001b3;
    char digits[sumLength + 1];
    std::snprintf(digits, sizeof digits, "%016lx", static_cast<unsigned long>(sum));
    return digits;
}

std::string Entries::Write(std::span<const std::string> texts) {
    std::string all;
    for (size_t i = 0; i < texts.size(); i++) {
        std::string line = std::to_string(i) + "/" + std::to_string(texts.size()) + " " + texts[i];
        all += SumOf(line) + " " + line + "\n";
    }
    // Two line breaks between the copies: one alone, damaged, would spoil both of a single text.
    return all + "\n" + all;
}

namespace {

struct Line {
    size_t number = 0, count = 0;
    std::string_view text;
};

std::optional<Line> ReadLine(std::string_view line) {
    if (line.size() <= sumLength || line[sumLength] != ' ') return {};
    std::string_view rest = line.substr(sumLength + 1);
    if (line.substr(0, sumLength) != SumOf(rest)) return {};
    Line read;
    const char* end = rest.data() + rest.size();
    auto number = std::from_chars(rest.data(), end, read.number);
    if (number.ec != std::errc() || number.ptr == end || *number.ptr != '/') return {};
    auto count = std::from_chars(number.ptr + 1, end, read.count);
    if (count.ec != std::errc() || count.ptr == end || *count.ptr != ' ') return {};
    read.text = {count.ptr + 1, end};
    return read;
}

}

std::optional<Entries> Entries::Read(std::string_view content) {
    std::map<size_t, std::string_view> whole;
    size_t count = 0, good = 0;
    for (size_t start = 0; start < content.size();) {
        size_t end = std::min(content.find('\n', start), content.size());
        if (auto line = ReadLine(content.substr(start, end - start))) {
            // The first good copy of a number stays; `emplace` ignores its twin.
            whole.emplace(line->number, line->text);
            count = line->count;
            good++;
        }
        start = end + 1;
    }
    if (whole.empty()) return {};
    Entries read;
    for (auto& [number, text] : whole) read.texts.emplace_back(text);
    // Three texts make six lines. With one broken, `good` is 5 and `isDamaged` true while `lost`
    // stays 0; with its twin broken too, `lost` is 1.
    read.lost = count - whole.size();
    read.isDamaged = good < 2 * count;
    return read;
}

}
