#pragma once

#include <cstdint>
#include <random>

namespace merivo {

/// The one source of chance. Tests seed it.
class Random {
public:
    static void Seed(uint32_t seed);
    /// From `min` up to, but not including, `max`; `min` when the two are equal.
    static int Range(int min, int max);
    /// Both ends can come.
    static float Range(float min, float max);
    static std::mt19937& Generator();
};

}
