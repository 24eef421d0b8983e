#pragma once

#include <string_view>

namespace merivo {

class FontFace;

/// A packaged typeface in regular, bold, italic and both. A face that it lacks is made from another one; characters
/// that it lacks come from the system's fonts.
class FontFamily {
public:
    static constexpr std::string_view DefaultName = "Inter";

    /// The default family when no such one is packaged. Families live as long as the process.
    static const FontFamily& Named(std::string_view name);
    static const FontFamily& Default() { return Named(DefaultName); }

    FontFace& Face(bool bold, bool italic) const { return *faces[bold + 2 * italic]; }

private:
    FontFace* faces[4];
};

}
