/*
 * Turns a word into positioned glyphs and keeps the result for the next time. ShapeWord looks the
 * word up under a key of style and text; on a miss, Shape cuts it into runs of one face and one
 * script, and ShapeRun hands each of them to HarfBuzz. The glyphs of all remembered words lie in
 * one vector, and the returned span points into it. Nothing locks this state, so calls must not
 * overlap.
 */
#include "engine/text/WordShaper.h"

#include <hb.h>

#include "engine/text/Characters.h"

namespace merivo {

/// Shapes characters that share a face and a script.
static void ShapeRun(std::u32string_view word, size_t first, size_t count, FontFace& face, hb_script_t script,
                     bool rightToLeft, std::vector<ShapedGlyph>& glyphs) {
    static hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
    // The whole word goes along as context, so letters at the edge of a run can still take their
    // joined forms. It also makes the clusters count from the start of the word, not of the run.
    hb_buffer_add_utf32(buffer, reinterpret_cast<const uint32_t*>(word.data()), static_cast<int>(word.size()),
                        static_cast<unsigned>(first), static_cast<int>(count));
    hb_buffer_set_direction(buffer, rightToLeft ? HB_DIRECTION_RTL : HB_DIRECTION_LTR);
    hb_buffer_set_script(buffer, script);
    hb_shape(face.Shaper(), buffer, nullptr, 0);

    unsigned length = 0;
    const hb_glyph_info_t* infos = hb_buffer_get_glyph_infos(buffer, &length);
    const hb_glyph_position_t* positions = hb_buffer_get_glyph_positions(buffer, &length);
    float unit = face.Unit();
    for (unsigned i = 0; i < length; i++) {
        // HarfBuzz gives right-to-left glyphs in visual order, from the left; walking backwards
        // restores the reading order.
        unsigned at = rightToLeft ? length - 1 - i : i;
        glyphs.push_back({infos[at].codepoint, face.Id(), static_cast<uint16_t>(infos[at].cluster),
                          static_cast<float>(positions[at].x_advance) * unit,
                          static_cast<float>(positions[at].x_offset) * unit,
                          static_cast<float>(positions[at].y_offset) * unit});
    }
}

/// Splits a word where its face or its script changes. A face that has a letter has the rest of the script too, as a
/// rule; where that turns out wrong, the word is shaped again, asking for every character.
static void Shape(std::u32string_view word, const WordStyle& style, bool asksAlways, std::vector<ShapedGlyph>& glyphs) {
    FontFace& own = style.font->Face(style.bold, style.italic);
    size_t runStart = 0, firstGlyph = glyphs.size();
    FontFace* runFace = nullptr;
    hb_script_t runScript = HB_SCRIPT_COMMON;
    for (size_t at = 0, end; at < word.size(); at = end) {
        end = CharacterEnd(word, at);
        std::u32string_view character = word.substr(at, end - at);
        hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), word[at]);
        bool isShared = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED;
        bool goesOn = script == runScript && !isShared;

        FontFace* face = runFace;
        // A letter in the script of the current run keeps its face without a lookup. Digits,
        // punctuation and other shared characters are looked up each time.
        if (!goesOn || asksAlways) {
            bool wantsEmoji = character.find(U'\xFE0F') != character.npos;
            face = !wantsEmoji && own.Has(character)
                       ? nullptr
                       : FontFace::ForCharacter(character, style.bold, style.italic, style.han);
            if (!face) face = &own;
        }
        // Shared characters at the start of a run leave its script open, and the first letter
        // settles it: "1a" is one Latin run. A second real script cuts the run even if the face
        // stays the same.
        if (runFace && (face != runFace || (!isShared && !goesOn && runScript != HB_SCRIPT_COMMON))) {
            ShapeRun(word, runStart, at - runStart, *runFace, runScript, style.rightToLeft, glyphs);
            runStart = at;
            runScript = HB_SCRIPT_COMMON;
        }
        runFace = face;
        if (!isShared) runScript = script;
    }
    // The word needs at least one character, as runFace is set only in the loop.
    ShapeRun(word, runStart, word.size() - runStart, *runFace, runScript, style.rightToLeft, glyphs);

    bool isIncomplete =
        std::any_of(glyphs.begin() + firstGlyph, glyphs.end(), [](auto& glyph) { return glyph.glyph == 0; });
    // Glyph 0 means that the face lacks the character. The second pass asks for every character
    // and never repeats, so what no face has stays 0.
    if (isIncomplete && !asksAlways) {
        glyphs.resize(firstGlyph);
        Shape(word, style, true, glyphs);
    }
}

std::span<const ShapedGlyph> ShapeWord(std::u32string_view word, const WordStyle& style) {
    struct Place {
        size_t first, count;
    };
    static auto& places = *new std::unordered_map<std::u32string, Place>;
    constexpr size_t most = 50000;
    static auto& glyphs = *new std::vector<ShapedGlyph>;
    if (glyphs.capacity() == 0) glyphs.reserve(most); // takes no memory before it fills; to grow would copy all
    static auto& key = *new std::u32string;

    // The regular face stands for the family.
    key.assign(1, style.font->Face(false, false).Id() << 8 | style.bold | style.italic << 1 | style.rightToLeft << 2 |
                      static_cast<unsigned>(style.han) << 3);
    // The element before the word packs the style: face 2, bold and right to left give 2 << 8 | 1
    // | 4 = 517, plus the Han form from bit 3. That form must stay below 32, or it would run into
    // the face number.
    key += word;
    // Both are emptied together, because the places are offsets into the glyphs. It happens before
    // the lookup, so the new span is never affected, only earlier ones.
    if (glyphs.size() > most) {
        places.clear();
        glyphs.clear();
    }
    auto [known, isNew] = places.try_emplace(key, glyphs.size(), 0);
    Place& place = known->second;
    if (isNew) {
        Shape(word, style, false, glyphs);
        place.count = glyphs.size() - place.first;
    }
    // Made only after shaping, since the added glyphs may have moved the vector.
    return {glyphs.data() + place.first, place.count};
}

}
