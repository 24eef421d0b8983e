#pragma once

#include <cstdint>
#include <string_view>

namespace merivo {

/// Some of the 32 layers that objects can lie on. "Config/Layers" gives them names.
struct LayerMask {
    uint32_t bits = ~uint32_t{0}; ///< all of them

    /// Empty when no layer is called that.
    static LayerMask Named(std::string_view name);
    /// One layer by its number.
    static constexpr LayerMask Of(int layer) { return {uint32_t{1} << (layer & 31)}; }

    constexpr bool Has(int layer) const { return bits >> (layer & 31) & 1; }
    constexpr LayerMask operator|(LayerMask other) const { return {bits | other.bits}; }
    constexpr bool operator==(const LayerMask&) const = default;
};

}
