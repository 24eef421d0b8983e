/*
 * Draws whole and fractional numbers from a shared generator, so each draw, also one made through
 * Generator, moves the sequence on for the next. The seed is random until Seed sets one.
 */
#include "engine/math/Random.h"

#include "engine/core/PerRun.h"

namespace merivo {

namespace {

struct Source {
    std::mt19937 generator{std::random_device()()};
};
PerRun<Source> source;

}

void Random::Seed(uint32_t seed) { source->generator.seed(seed); }

std::mt19937& Random::Generator() { return source->generator; }

int Random::Range(int min, int max) {
    // The distribution includes its upper end, hence max - 1: 0 and 3 give 0, 1 or 2. A `max`
    // below `min` also gives `min`.
    return min < max ? std::uniform_int_distribution(min, max - 1)(source->generator) : min;
}

float Random::Range(float min, float max) {
    // Dividing by the largest output makes 1 reachable. In double, the span between two far floats
    // can't overflow either.
    double share = source->generator() / static_cast<double>(std::mt19937::max());
    return static_cast<float>(min + (static_cast<double>(max) - min) * share);
}

}
