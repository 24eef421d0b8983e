#pragma once

#include "engine/time/Ease.h"

namespace merivo {

// clang-format off
/// The eases that content and flows choose from, by the numbers that they store.
enum class Easing {
    Linear, EASES(Sine), EASES(Quad), EASES(Cubic), EASES(Quart), EASES(Quint), EASES(Expo), EASES(Circ),
    EASES(Elastic), EASES(Back), EASES(Bounce), Flash, EASES(Flash)
};
// clang-format on

}
