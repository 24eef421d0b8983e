#pragma once

#include <array>
#include <string_view>

namespace merivo {

/// What the conditions of characters are written with, in the order in which they are looked for.
struct AIPropertyOperators {
    static constexpr std::array<std::string_view, 6> CompareOperators{"<", "<=", "==", ">=", ">", "!="};
    static constexpr std::array<std::string_view, 4> ManipulateOperators{"+", "-", "*", "/"};
};

}
