#pragma once

namespace merivo {

/// Where something smaller goes in its box: by rows from the top, each from the left.
enum class TextAnchor {
    UpperLeft,
    UpperCenter,
    UpperRight,
    MiddleLeft,
    MiddleCenter,
    MiddleRight,
    LowerLeft,
    LowerCenter,
    LowerRight
};

}
