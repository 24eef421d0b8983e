/*
 * Keeps the named colours, and parses paints that refer to them by their place in the list.
 * Entries are added at the end or changed in place, so a number stays valid, and a paint looks up
 * its colour whenever it is converted.
 */
#include "engine/drawing/Palette.h"

#include <charconv>

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct Colors {
    std::vector<std::pair<std::string, Color>> named;
    unsigned version = 0;

    auto Find(std::string_view name) { return std::ranges::find(named, name, &std::pair<std::string, Color>::first); }
};
PerRun<Colors> colors;

}

void Palette::SetColor(std::string_view name, Color color) {
    auto known = colors->Find(name);
    if (known == colors->named.end()) colors->named.emplace_back(name, color);
    else if (std::exchange(known->second, color) == color) return;
    colors->version++;
}

std::optional<Color> Palette::Find(std::string_view name) {
    auto known = colors->Find(name);
    return known == colors->named.end() ? std::nullopt : std::optional(known->second);
}

unsigned Palette::Version() { return colors->version; }

std::optional<Paint> Paint::Parse(std::string_view text) {
    if (auto color = Color::Parse(text)) return Paint(*color);
    Paint paint;
    if (size_t space = text.find(' '); space != text.npos && text.ends_with('%')) {
        float share = 0;
        const char *start = &text[space + 1], *end = &text.back();
        // In "ink 50%" the number must fill all between the space and the percent sign. The second
        // test refuses "ink %", where nothing was read and `ptr` equals `end` as well.
        if (std::from_chars(start, end, share).ptr != end || start == end) return {};
        paint.color.a = Clamp01(share / 100);
        text = text.substr(0, space);
    }
    auto known = colors->Find(text);
    if (known == colors->named.end()) return {};
    // One more than the index, as 0 means a colour of its own.
    paint.name = static_cast<uint16_t>(known - colors->named.begin() + 1);
    return paint;
}

Color Paint::Named() const { return colors->named.at(name - 1).second * color; }

}
