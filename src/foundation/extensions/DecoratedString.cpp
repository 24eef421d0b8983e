/*
 * Puts a colour tag around a text, each channel clamped and scaled to a byte, so 0.5 gives 128.
 */
#include "foundation/extensions/DecoratedString.h"

namespace merivo {

DecoratedString DecoratedString::C(Color color) const {
    std::string rgb;
    for (float part : {color.r, color.g, color.b}) rgb += static_cast<char>(std::lrint(Clamp01(part) * 255));
    return Wrapped(WrapWithTagParam(text, "color", "#" + ToHex(rgb)));
}

}
