#include "engine/text/WordShaper.h"

#include <hb.h>

#include "engine/text/Characters.h"

namespace merivo {

/// Shapes characters that share a face and a script.
static void ShapeRun(std::u32string_view word, size_t first, size_t count, FontFace& face, hb_script_t script,
                     bool rightToLeft, std::vector<ShapedGlyph>& glyphs) {
    static hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_clear_contents(buffer);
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
        unsigned at = rightToLeft ? length - 1 - i : i;
        glyphs.push_back({infos[at].codepoint, face.Id(), static_cast<uint16_t>(infos[at].cluster),
                          static_cast<float>(positions[at].x_advance) * unit,
                          static_cast<float>(positions[at].x_offset) * unit,
                          static_cast<float>(positions[at].y_offset) * unit});
    }
}

static FontFace& FaceFor(std::u32string_view character, const WordStyle& style) {
    FontFace& own = style.font->Face(style.bold, style.italic);
    bool wantsEmoji = character.find(U'\xFE0F') != character.npos;
    if (!wantsEmoji && own.Has(character)) return own;
    FontFace* other = FontFace::ForCharacter(character, style.bold, style.italic, style.han);
    return other ? *other : own;
}

static void Shape(std::u32string_view word, const WordStyle& style, std::vector<ShapedGlyph>& glyphs) {
    size_t runStart = 0;
    FontFace* runFace = nullptr;
    hb_script_t runScript = HB_SCRIPT_COMMON;
    for (size_t at = 0, end; at < word.size(); at = end) {
        end = CharacterEnd(word, at);
        FontFace& face = FaceFor(word.substr(at, end - at), style);
        hb_script_t script = hb_unicode_script(hb_unicode_funcs_get_default(), word[at]);
        bool isShared = script == HB_SCRIPT_COMMON || script == HB_SCRIPT_INHERITED;
        bool changesScript = !isShared && runScript != HB_SCRIPT_COMMON && script != runScript;
        if (runFace && (&face != runFace || changesScript)) {
            ShapeRun(word, runStart, at - runStart, *runFace, runScript, style.rightToLeft, glyphs);
            runStart = at;
            runScript = HB_SCRIPT_COMMON;
        }
        runFace = &face;
        if (!isShared) runScript = script;
    }
    ShapeRun(word, runStart, word.size() - runStart, *runFace, runScript, style.rightToLeft, glyphs);
}

std::span<const ShapedGlyph> ShapeWord(std::u32string_view word, const WordStyle& style) {
    struct Hash {
        using is_transparent = void;
        size_t operator()(std::u32string_view key) const { return std::hash<std::u32string_view>()(key); }
    };
    static auto& words = *new std::unordered_map<std::u32string, std::vector<ShapedGlyph>, Hash, std::equal_to<>>;
    static auto& key = *new std::u32string;

    // The regular face stands for the family.
    key.assign(1, style.font->Face(false, false).Id() << 8 | style.bold | style.italic << 1 | style.rightToLeft << 2 |
                      static_cast<unsigned>(style.han) << 3);
    key += word;
    auto known = words.find(std::u32string_view(key));
    if (known == words.end()) {
        if (words.size() == 20000) words.clear();
        known = words.try_emplace(key).first;
        known->second.reserve(word.size());
        Shape(word, style, known->second);
    }
    return known->second;
}

}
