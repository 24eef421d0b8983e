/*
 * Moves the alpha digits behind the others for Color::Parse: "80FF0000" becomes "#FF000080", and
 * "8F00" becomes "#F008".
 */
#include "foundation/extensions/Colors.h"

namespace merivo {

std::optional<Color> TryParseArgbHexString(std::string_view argb) {
    if (argb.starts_with('#')) argb.remove_prefix(1);
    if (argb.size() != 4 && argb.size() != 8) return {};
    size_t alpha = argb.size() / 4;
    return Color::Parse("#" + std::string(argb.substr(alpha)) + std::string(argb.substr(0, alpha)));
}

}
