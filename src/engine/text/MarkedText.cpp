/*
 * Turns a source text with tags into bare characters, spans that say how they look, and links. One
 * pass walks over the bytes: a tag that can be read changes the looks in force and begins a span,
 * and what is no tag goes on as text. Every character keeps its byte offset, so that a place in
 * the result can be led back to the source.
 */
#include "engine/text/MarkedText.h"

#include <charconv>

#include "engine/text/Characters.h"
#include "engine/text/Utf8.h"

namespace merivo {

namespace {

// Bold, italic and underline are counted, sizes and colors are stacked. Each kind nests on its
// own, so tags may overlap: where bold closes inside italic, the text behind it stays italic.
class TagReader {
public:
    TagReader(MarkedText& text, std::string_view source, const TextStyle& style)
        : text(text), source(source), style(style), sizes{style.size}, colors{std::nullopt} {}

    void Read() {
        BeginSpan();
        while (at < source.size()) {
            // A tag that is turned down leaves the position alone, and its '<' is taken below like
            // any other character.
            if (source[at] == '<' && style.tags && TakeTag()) continue;
            size_t place = at;
            char32_t character = TakeCharacter(source, at);
            // Of "\r\n" the first becomes 0, which the control test drops, and the second makes
            // the line break. A lone "\r" is a line break itself.
            if (character == '\r') character = source.substr(at).starts_with('\n') ? 0 : '\n';
            if (character == 0x2028 || character == 0x2029) character = '\n';
            bool isControl = character < ' ' || (character >= 0x7F && character < 0xA0) || character == 0xFEFF;
            if (isControl && character != '\n' && character != '\t') continue;
            if (style.letterCase == LetterCase::Upper) character = ToUpper(character);
            if (style.letterCase == LetterCase::Lower) character = ToLower(character);
            // A link's text keeps the bytes of the source, without the change of case.
            if (inLink) text.links.back().text.append(source, place, at - place);
            text.characters.push_back(character);
            text.places.push_back(static_cast<uint32_t>(place));
        }
        // One place more than there are characters, because a caret can stand behind the last one.
        text.places.push_back(static_cast<uint32_t>(source.size()));
        // A link that was left open runs up to the end.
        CloseLink();
    }

private:
    enum class Tag { Bold, Italic, Underline, Color, Size, Link };

    /// `<name>`, `<name=value>` or `</name>`; anything else is text.
    bool TakeTag() {
        static constexpr struct {
            std::string_view name;
            Tag tag;
        } tags[] = {{"b", Tag::Bold},      {"i", Tag::Italic},  {"u", Tag::Underline},
                    {"color", Tag::Color}, {"size", Tag::Size}, {"link", Tag::Link}};

        bool closes = source.substr(at).starts_with("</");
        size_t name = at + 1 + closes;
        size_t nameEnd = name;
        while (nameEnd < source.size() && (source[nameEnd] | 32) >= 'a' && (source[nameEnd] | 32) <= 'z') nameEnd++;
        auto known = std::ranges::find_if(tags, [&](auto& tag) {
            return std::equal(tag.name.begin(), tag.name.end(), source.begin() + name, source.begin() + nameEnd,
                              [](char a, char b) { return a == (b | 32); });
        });
        // The second test also keeps source[nameEnd] within bounds.
        if (known == std::end(tags) || nameEnd == source.size()) return false;

        // Leans on the order of Tag: those from Color on need a value when they open.
        bool hasValue = !closes && known->tag >= Tag::Color;
        if (source[nameEnd] != (hasValue ? '=' : '>')) return false;
        // Searched again only when the '>' found last lies behind. With none left it stays at the
        // source's end, so that many a lone '<' doesn't scan the rest each time.
        if (tagEnd < nameEnd) tagEnd = std::min(source.find('>', nameEnd), source.size());
        if (tagEnd == source.size()) return false;
        std::string_view value = source.substr(nameEnd, tagEnd - nameEnd);
        // With a '<' in between, the '>' belongs to a later tag.
        if (value.find('<') != value.npos) return false;
        if (hasValue) value.remove_prefix(1);
        if (value.size() > 1 && (value[0] == '"' || value[0] == '\'') && value.back() == value[0])
            value = value.substr(1, value.size() - 2);

        closes ? Close(known->tag) : Open(known->tag, value);
        at = tagEnd + 1;
        BeginSpan();
        return true;
    }

    void Open(Tag tag, std::string_view value) {
        switch (tag) {
            case Tag::Bold:
                bold++;
                break;
            case Tag::Italic:
                italic++;
                break;
            case Tag::Underline:
                underline++;
                break;
            case Tag::Size:
                sizes.push_back(ReadSize(value, sizes.back()));
                break;
            case Tag::Color: {
                auto color = Color::Parse(value);
                // A color that can't be read repeats the one around it, because the closing tag
                // pops an entry either way.
                colors.push_back(color ? std::optional<Color32>(*color) : colors.back());
                break;
            }
            case Tag::Link: {
                // Links don't nest: a new one ends the one before.
                CloseLink();
                // The value is a view into the source, so its pointer tells its place. Its start
                // is counted before its end, as UnitsBefore can't go back.
                int place = UnitsBefore(value.data() - source.data());
                text.links.push_back(
                    {std::string(value), "", {static_cast<int>(text.characters.size()), 0}, {place, 0}});
                text.links.back().idPlace.count = UnitsBefore(value.data() - source.data() + value.size()) - place;
                inLink = true;
            }
        }
    }

    // A closing tag too many does nothing: the counters stop at 0, and the lowest entry of each
    // stack, which isn't from a tag, stays.
    void Close(Tag tag) {
        switch (tag) {
            case Tag::Bold:
                bold = std::max(0, bold - 1);
                break;
            case Tag::Italic:
                italic = std::max(0, italic - 1);
                break;
            case Tag::Underline:
                underline = std::max(0, underline - 1);
                break;
            case Tag::Size:
                if (sizes.size() > 1) sizes.pop_back();
                break;
            case Tag::Color:
                if (colors.size() > 1) colors.pop_back();
                break;
            case Tag::Link:
                CloseLink();
        }
    }

    void CloseLink() {
        if (inLink)
            text.links.back().characters.count =
                static_cast<int>(text.characters.size()) - text.links.back().characters.first;
        inLink = false;
    }

    /// A number of units, or in relation to the size around it: "20", "+4", "80%", "1.5em".
    static float ReadSize(std::string_view value, float around) {
        // Around 20, "+4" gives 24, "80%" gives 16 and "1.5em" gives 30. A unit wins over the
        // sign: "+50%" gives 10.
        bool isChange = value.starts_with('+') || value.starts_with('-');
        // from_chars reads a minus, but no plus.
        if (value.starts_with('+')) value.remove_prefix(1);
        float number = 0;
        auto [end, error] = std::from_chars(value.data(), value.data() + value.size(), number);
        // The second test is for "inf" and "nan", which from_chars accepts.
        if (error != std::errc() || !std::isfinite(number)) return around;
        std::string_view unit = value.substr(end - value.data());
        if (unit == "%") number *= around / 100;
        else if (unit == "em") number *= around;
        else if (isChange) number += around;
        return std::clamp(number, 0.0f, MarkedText::MaxSize);
    }

    void BeginSpan() {
        int first = static_cast<int>(text.characters.size());
        // Tags without a character between them share one span, so that the starts of spans
        // strictly grow.
        if (text.spans.empty() || text.spans.back().first < first) text.spans.emplace_back();
        text.spans.back() = {first,         sizes.back(), style.bold || bold, style.italic || italic,
                             underline > 0, colors.back()};
    }

    /// Asked with growing positions only.
    int UnitsBefore(size_t position) {
        // Counts in UTF-16: a character of four bytes has 2 units, a shorter one 1. It goes on
        // from the last call, so no byte is counted twice.
        for (; counted < position; counted++) {
            auto byte = static_cast<uint8_t>(source[counted]);
            units += (byte & 0xC0) == 0x80 ? 0 : byte >= 0xF0 ? 2 : 1;
        }
        return units;
    }

    MarkedText& text;
    std::string_view source;
    const TextStyle& style;
    size_t at = 0;
    size_t tagEnd = 0; ///< the next '>', so that it is looked for once
    int bold = 0, italic = 0, underline = 0;
    std::vector<float> sizes;
    std::vector<std::optional<Color32>> colors;
    bool inLink = false;
    size_t counted = 0;
    int units = 0;
};

}

void MarkedText::Read(std::string_view source, const TextStyle& style) {
    characters.clear();
    places.clear();
    spans.clear();
    links.clear();
    // No character takes less than a byte, so this is enough for all of them.
    characters.reserve(source.size());
    places.reserve(source.size() + 1);
    TagReader(*this, source, style).Read();
}

}
