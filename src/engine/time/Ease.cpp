/*
 * Works out how far a tween has come at a share of its time. Evaluate settles the ends itself,
 * then derives the "out" and "in-out" forms by mirroring the one "in" formula of each family.
 * Flashes take a path of their own through FlashAt.
 */
#include "engine/time/Ease.h"

#include "engine/math/Numbers.h"

namespace merivo {

static float Bounce(float t) { // out
    // Four parabolas that meet at 1. As 2.75² is 7.5625, the first reaches 1 at t = 1 / 2.75,
    // where the second begins with 0.25 + 0.75.
    constexpr float strength = 7.5625f, width = 2.75f;
    auto arc = [t](float middle, float height) { return strength * (t - middle) * (t - middle) + height; };
    if (t < 1 / width) return arc(0, 0);
    if (t < 2 / width) return arc(1.5f / width, 0.75f);
    if (t < 2.5f / width) return arc(2.25f / width, 0.9375f);
    return arc(2.625f / width, 0.984375f);
}

static float Elastic(float t, EaseParameters parameters, float defaultPeriod) { // in
    float period = parameters.period > 0 ? parameters.period : defaultPeriod;
    // Below 1 the arcsine would have no value. The shift makes the sine -1 / amplitude at t = 1,
    // so the curve ends at exactly 1.
    float amplitude = std::max(1.0f, parameters.amplitude);
    float shift = period / (2 * Pi) * std::asin(1 / amplitude);
    return -amplitude * std::exp2(10 * (t - 1)) * std::sin((t - 1 - shift) * 2 * Pi / period);
}

// The "in" form of each family; the others follow from it.
static float In(Ease family, float t, EaseParameters parameters, bool isHalf) {
    switch (family) {
        case Ease::InSine:
            return 1 - std::cos(t * Pi / 2);
        case Ease::InQuad:
            return t * t;
        case Ease::InCubic:
            return t * t * t;
        case Ease::InQuart:
            return t * t * t * t;
        case Ease::InQuint:
            return t * t * t * t * t;
        case Ease::InExpo:
            return std::exp2(10 * (t - 1));
        case Ease::InCirc:
            return 1 - std::sqrt(1 - t * t);
        case Ease::InElastic:
            return Elastic(t, parameters, isHalf ? 0.45f : 0.3f);
        case Ease::InBack: {
            float overshoot = parameters.amplitude * (isHalf ? 1.525f : 1);
            // Negative at first, which is the step back: with the default amplitude, t = 0.2 gives
            // about -0.046.
            return t * t * ((overshoot + 1) * t - overshoot);
        }
        case Ease::InBounce:
            return 1 - Bounce(1 - t);
        default:
            return t;
    }
}

static float FlashAt(Ease ease, float t, EaseParameters parameters) {
    float count = std::max(1.0f, std::round(parameters.amplitude));
    // Even stretches rise, odd ones fall. With 3 flashes, t = 0.4 lies 0.2 into the second, so the
    // level is 0.8.
    float flash = std::min(std::floor(t * count), count - 1); // the whole ones before this
    float share = t * count - flash;
    bool isRising = static_cast<int>(flash) % 2 == 0;
    float level = isRising ? share : 1 - share;
    if (ease == Ease::InFlash) level *= level;
    if (ease == Ease::OutFlash) level = level * (2 - level);
    if (ease == Ease::InOutFlash) level = level * level * (3 - 2 * level);
    float power = std::clamp(parameters.period, -1.0f, 1.0f);
    // A positive power weakens the flashes towards the end, a negative one those at the start.
    return level * (power >= 0 ? 1 - power * t : 1 + power * (1 - t));
}

float Evaluate(Ease ease, float time, EaseParameters parameters) {
    int number = static_cast<int>(ease);
    if (ease >= Ease::Flash) {
        // An odd count ends on a rise, at 1, an even one at 0.
        if (time >= 1) return std::max(1, static_cast<int>(std::round(parameters.amplitude))) % 2;
        return time <= 0 ? 0 : FlashAt(ease, time, parameters);
    }
    if (time <= 0) return 0;
    if (time >= 1) return 1;
    if (number < static_cast<int>(Ease::InSine)) return time;

    // Relies on each family standing as in, out, in-out from InSine on: OutCubic is 7 after it, so
    // form 1, and one less is InCubic.
    int form = (number - static_cast<int>(Ease::InSine)) % 3;
    Ease family = static_cast<Ease>(number - form);
    if (form == 0) return In(family, time, parameters, false);
    if (form == 1) return 1 - In(family, 1 - time, parameters, false);
    // Each half runs at double speed and half height: InOutQuad at 0.75 is 1 - 0.25 / 2 = 0.875.
    return time < 0.5f ? In(family, time * 2, parameters, true) / 2
                       : 1 - In(family, 2 - time * 2, parameters, true) / 2;
}

}
