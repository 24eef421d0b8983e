#pragma once

#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace merivo {

/// Whether replacing one by the other changes anything. Not-a-number equals itself here; else it would count as news
/// for ever.
template <class T>
constexpr bool IsSameValue(const T& a, const T& b) {
    if constexpr (std::is_floating_point_v<T>) return a == b || (a != a && b != b);
    else if constexpr (std::is_same_v<T, Color>)
        return IsSameValue(a.r, b.r) && IsSameValue(a.g, b.g) && IsSameValue(a.b, b.b) && IsSameValue(a.a, b.a);
    else if constexpr (std::is_same_v<T, Vector2>) return IsSameValue(a.x, b.x) && IsSameValue(a.y, b.y);
    else if constexpr (std::is_same_v<T, Vector3>)
        return IsSameValue(a.x, b.x) && IsSameValue(a.y, b.y) && IsSameValue(a.z, b.z);
    else return a == b;
}

}
