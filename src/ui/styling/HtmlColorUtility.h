#pragma once

#include "engine/math/Color.h"

namespace merivo {

class HtmlColorUtility {
public:
    /// "#" with 3, 4, 6 or 8 digits, or one of the 148 names that style sheets know, whatever its case.
    static std::optional<Color> TryParse(std::string_view text);
};

}
