/*
 * Opens font files once each and keeps them for shaping with HarfBuzz and drawing with FreeType,
 * and finds system fonts through Fontconfig for characters that a family lacks. A face is entered
 * in a growing list by its source, and its place there is its id. Shaper() opens the file at its
 * first call and fills in the metrics, unit and ASCII flag, so whatever needs those goes through
 * it first; Drawer() reads the same mapped file. ForCharacter() sorts the system's fonts once for
 * each mix of weight, slant and Han forms, then searches that list.
 */
#include "engine/text/FontFace.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include <hb-ot.h>
#include FT_FREETYPE_H

namespace merivo {

/// They live as long as the process: caches and layouts refer to them.
static std::vector<std::unique_ptr<FontFace>>& Faces() {
    // The list holds pointers, so a face keeps its address when the list grows, and references
    // handed out earlier stay valid.
    static auto& faces = *new std::vector<std::unique_ptr<FontFace>>;
    return faces;
}

// Sources are equal only if file, index and both flags are, so the slanted form of a file is a
// face of its own with another id.
FontFace& FontFace::From(const Source& source) {
    for (auto& face : Faces())
        if (face->source == source) return *face;
    // The size before the insertion becomes the id, which is the index that WithId() reads. Faces
    // must therefore never be removed or reordered.
    Faces().emplace_back(new FontFace(source, static_cast<uint16_t>(Faces().size())));
    return *Faces().back();
}

// Expects an id that came from Id(); it is used as an index without a check.
FontFace& FontFace::WithId(uint16_t id) { return *Faces()[id]; }

hb_font_t* FontFace::Shaper() {
    if (shaper) return shaper;
    // A file that can't be opened gives an empty blob, not null. The shaper then still exists, but
    // finds no glyphs, so hasAscii ends up false.
    hb_blob_t* blob = hb_blob_create_from_file(source.file.c_str());
    hb_face_t* face = hb_face_create(blob, static_cast<unsigned>(source.index));
    shaper = hb_font_create(face);
    // Shaping has to know the slant to place marks over leaning letters. The drawer isn't told
    // here, so the atlas slants its outlines by the same constant.
    if (source.slanted) hb_font_set_synthetic_slant(shaper, Slant);

    // A new HarfBuzz font measures in the font's own units. With 1000 units to the font size, an
    // ascender of 950 becomes 0.95.
    unit = 1.0f / static_cast<float>(hb_face_get_upem(face));
    hb_font_extents_t extents{};
    hb_font_get_extents_for_direction(shaper, HB_DIRECTION_LTR, &extents); // guesses where there is no font
    hb_position_t offset, thickness;
    hb_ot_metrics_get_position_with_fallback(shaper, HB_OT_METRICS_TAG_UNDERLINE_OFFSET, &offset);
    hb_ot_metrics_get_position_with_fallback(shaper, HB_OT_METRICS_TAG_UNDERLINE_SIZE, &thickness);
    // HarfBuzz counts upwards from the baseline, so the descender and underline offset are negated
    // to become distances downwards.
    metrics = {static_cast<float>(extents.ascender) * unit, static_cast<float>(-extents.descender) * unit,
               static_cast<float>(-offset) * unit, static_cast<float>(thickness) * unit};
    // The font holds its own references to the face, and the face to the blob, so only the local
    // ones are given up.
    hb_face_destroy(face);
    hb_blob_destroy(blob);

    hb_codepoint_t glyph;
    // One missing character clears the flag for all of ASCII, so Has() can answer for any single
    // ASCII character without a lookup.
    for (hb_codepoint_t character = '!'; character <= '~'; character++)
        hasAscii &= hb_font_get_nominal_glyph(shaper, character, &glyph) != 0;
    return shaper;
}

FT_FaceRec_* FontFace::Drawer() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        FT_Init_FreeType(&made);
        return made;
    }();
    if (!drawer && !isUnreadable) {
        // FreeType reads from this memory for as long as its face lives and makes no copy, so the
        // reference to the blob is kept. A failure is remembered in isUnreadable and not tried
        // again.
        hb_blob_t* blob = hb_face_reference_blob(hb_font_get_face(Shaper()));
        unsigned length = 0;
        auto* data = reinterpret_cast<const FT_Byte*>(hb_blob_get_data(blob, &length));
        isUnreadable = FT_New_Memory_Face(library, data, length, source.index, &drawer) != 0;
    }
    return drawer;
}

/// Variation selectors, joiners, marks of direction and the like show nothing of their own.
static bool NeedsGlyph(char32_t character) {
    return !(character >= 0x200B && character <= 0x200F) && !(character >= 0x202A && character <= 0x202E) &&
           !(character >= 0x2060 && character <= 0x206F) && !(character >= 0xFE00 && character <= 0xFE0F) &&
           character != 0xAD && character < 0xE0000;
}

bool FontFace::Has(std::u32string_view character) {
    if (character.size() == 1 && character[0] < 0x80) return Shaper(), hasAscii;
    hb_codepoint_t glyph;
    return std::ranges::all_of(character, [&](char32_t part) {
        return !NeedsGlyph(part) || hb_font_get_nominal_glyph(Shaper(), part, &glyph);
    });
}

namespace {

/// What the system has for the characters that a family lacks, the best face first.
class SystemFonts {
public:
    SystemFonts(bool bold, bool italic, HanForms han) {
        // In the order of HanForms, whose value is the index.
        static constexpr const char* hanFamilies[] = {"Noto Sans CJK SC", "Noto Sans CJK JP", "Noto Sans CJK KR"};
        FcPattern* wish = FcPatternCreate();
        for (const char* family :
             {"Noto Sans", "Noto Sans Arabic", "Noto Sans Hebrew", hanFamilies[static_cast<int>(han)],
              "Noto Sans Symbols", "Noto Sans Symbols2", "Noto Sans Math", "sans-serif"})
            FcPatternAddString(wish, FC_FAMILY, reinterpret_cast<const FcChar8*>(family));
        FcPatternAddInteger(wish, FC_WEIGHT, bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR);
        FcPatternAddInteger(wish, FC_SLANT, italic ? FC_SLANT_ITALIC : FC_SLANT_ROMAN);
        FcConfigSubstitute(nullptr, wish, FcMatchPattern);
        FcDefaultSubstitute(wish);

        FcResult result;
        // Trimming drops fonts that add no characters to those before them; `all` receives every
        // character that the sorted fonts cover.
        sorted = FcFontSort(nullptr, wish, FcTrue, &all, &result);
        FcPatternDestroy(wish);
        for (int i = 0; sorted && i < sorted->nfont; i++) {
            FcPattern* font = sorted->fonts[i];
            auto number = [&](const char* property) {
                int value = 0;
                FcPatternGetInteger(font, property, 0, &value);
                return value;
            };
            FcChar8* file;
            FcCharSet* characters;
            FcBool isColored = FcFalse;
            FcPatternGetBool(font, FC_COLOR, 0, &isColored);
            // A result other than zero means that the property is absent; a font without a file or
            // character set is of no use here.
            if (FcPatternGetString(font, FC_FILE, 0, &file) || FcPatternGetCharSet(font, FC_CHARSET, 0, &characters))
                continue;
            // The low 16 bits are the face's place in the file; those above select an instance of
            // a variable font. Slant and weight are made up only where the font found lacks them,
            // and not for coloured glyphs.
            candidates.push_back({{reinterpret_cast<const char*>(file), number(FC_INDEX) & 0xFFFF,
                                   italic && !isColored && number(FC_SLANT) == FC_SLANT_ROMAN,
                                   bold && !isColored && number(FC_WEIGHT) < FC_WEIGHT_DEMIBOLD},
                                  characters,
                                  isColored == FcTrue});
        }
    }

    FontFace* Find(std::u32string_view character) const {
        static const FcCharSet* emoji = FcLangGetCharSet(reinterpret_cast<const FcChar8*>("und-zsye"));
        if (!all || !FcCharSetHasChar(all, character[0])) return nullptr;
        bool wantsColor =
            character.find(U'\xFE0F') != character.npos || (emoji && FcCharSetHasChar(emoji, character[0]));

        const Candidate* best = nullptr;
        int bestScore = 0;
        for (auto& candidate : candidates) {
            if (!FcCharSetHasChar(candidate.characters, character[0])) continue;
            bool hasMarks = std::ranges::all_of(character, [&](char32_t part) {
                return !NeedsGlyph(part) || FcCharSetHasChar(candidate.characters, part);
            });
            // One point for the first character, one if all visible marks are there too, two for
            // the wanted kind of colour. A coloured font without the marks gets 3 and beats a
            // plain one with them, which gets 2. On a tie the earlier font stays, and 4 can't be
            // beaten.
            int score = 1 + hasMarks + 2 * (candidate.isColored == wantsColor);
            if (score > bestScore) best = &candidate, bestScore = score;
            if (score == 4) break;
        }
        return best ? &FontFace::From(best->source) : nullptr;
    }

private:
    struct Candidate {
        FontFace::Source source;
        const FcCharSet* characters;
        bool isColored;
    };

    FcFontSet* sorted = nullptr; ///< owns what the candidates point to
    std::vector<Candidate> candidates;
    FcCharSet* all = nullptr;
};

}

FontFace* FontFace::ForCharacter(std::u32string_view character, bool bold, bool italic, HanForms han) {
    static auto& fonts = *new std::map<std::tuple<bool, bool, HanForms>, SystemFonts>;
    // The fonts are sorted only when the key is new, as try_emplace builds nothing otherwise.
    return fonts.try_emplace({bold, italic, han}, bold, italic, han).first->second.Find(character);
}

}
