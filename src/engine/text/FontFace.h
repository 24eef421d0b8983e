#pragma once

#include <cstdint>
#include <string>
#include <string_view>

struct FT_FaceRec_;
struct hb_font_t;

namespace merivo {

/// Chinese, Japanese and Korean write some characters differently that share one code.
enum class HanForms : uint8_t { Chinese, Japanese, Korean };

/// One face of a font file, which is mapped into memory when something first asks for it. Lengths are in font sizes.
class FontFace {
public:
    struct Source {
        std::string file;
        int index = 0;
        bool slanted = false, emboldened = false; ///< made from an upright or a regular face

        auto operator<=>(const Source&) const = default;
    };

    static constexpr float Slant = 0.21f; ///< of a face that is made from an upright one

    static FontFace& From(const Source& source);
    static FontFace& WithId(uint16_t id);
    /// The system's best face for a character and the marks that belong to it; none when no font has it.
    static FontFace* ForCharacter(std::u32string_view character, bool bold, bool italic, HanForms han);

    uint16_t Id() const { return id; }
    const Source& MadeFrom() const { return source; }
    bool Has(std::u32string_view character);

    hb_font_t* Shaper();
    /// None when the file can't be read.
    FT_FaceRec_* Drawer();

    struct Metrics {
        float ascent = 0, descent = 0;                     ///< above and below the baseline, both positive
        float underlineOffset = 0, underlineThickness = 0; ///< from the baseline down to its middle
    };
    const Metrics& Lengths() { return Shaper(), metrics; }
    /// The font's own unit of length.
    float Unit() { return Shaper(), unit; }

private:
    FontFace(Source source, uint16_t id) : source(std::move(source)), id(id) {}

    Source source;
    uint16_t id;
    hb_font_t* shaper = nullptr;
    FT_FaceRec_* drawer = nullptr;
    bool isUnreadable = false;
    bool hasAscii = true;
    float unit = 0;
    Metrics metrics;
};

}
