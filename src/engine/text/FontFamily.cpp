/*
 * Scans the packaged fonts at the first request, groups the files by family and style, and answers
 * later requests from the finished map. A family needs a regular file to be listed; its other
 * styles fall back on the files it has, with the difference made up by FontFace.
 */
#include "engine/text/FontFamily.h"

#include <filesystem>

#include "engine/files/Files.h"
#include "engine/text/FontFace.h"

namespace merivo {

const FontFamily& FontFamily::Named(std::string_view name) {
    static auto& families = *new std::map<std::string, FontFamily, std::less<>>;
    if (families.empty()) {
        static constexpr std::string_view styles[] = {"Regular", "Bold", "Italic", "BoldItalic"};
        std::map<std::string, std::string> files[4];
        std::error_code missing;
        for (auto& entry : std::filesystem::directory_iterator(Files::PackagedFolder() + "/fonts", missing)) {
            std::string stem = entry.path().stem();
            size_t dash = stem.find('-');
            // The style's index has bit 0 for bold and bit 1 for italic, as Face() expects.
            for (int i = 0; i < 4 && dash != stem.npos; i++)
                if (stem.substr(dash + 1) == styles[i]) files[i][stem.substr(0, dash)] = entry.path();
        }
        files[0].try_emplace(std::string(DefaultName)); // without its file the default family is all system fonts

        for (auto& [family, regular] : files[0]) {
            auto& faces = families[family].faces;
            for (int i = 0; i < 4; i++) {
                // The closest face that there is, bold before italic.
                for (int part : {i, i & 1, i & 2, 0}) {
                    auto file = files[part].find(family);
                    if (file == files[part].end()) continue;
                    // Bits wanted but absent from the file are made up: bold italic (3) from a
                    // bold file (1) leaves 2, so it is slanted only.
                    faces[i] = &FontFace::From({file->second, 0, (i & ~part & 2) != 0, (i & ~part & 1) != 0});
                    break;
                }
            }
        }
    }
    auto family = families.find(name);
    return family != families.end() ? family->second : families.find(DefaultName)->second;
}

}
