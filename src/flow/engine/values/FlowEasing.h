#pragma once

#include "engine/time/Ease.h"

namespace merivo {

// clang-format off
/// The curves that flows choose from. Not the numbers of `Easing`: documents write names.
enum class FlowEasing {
    MaterialStandard, MaterialDecelerate, MaterialAccelerate, MaterialSharp,
    Linear, EASES(Sine), EASES(Quad), EASES(Cubic), EASES(Quart), EASES(Quint), EASES(Expo), EASES(Circ),
    EASES(Back), EASES(Elastic), EASES(Bounce)
};
// clang-format on

}
