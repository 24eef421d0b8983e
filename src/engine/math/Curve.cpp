/*
 * Evaluates curves and gradients at a given time and describes their fields to the type system.
 * Curves blend two neighboring keys by a cubic with tangents and need their keys sorted by time,
 * while gradients blend linearly and take keys in any order. Before the first key and after the
 * last one, both hold the nearest key's value.
 */
#include "engine/math/Curve.h"

#include "engine/types/TypeBuilder.h"

namespace merivo {

void Curve::Describe(TypeBuilder<Curve>& type) { type.Field("keys", &Curve::keys).Transparent(); }

void Curve::Key::Describe(TypeBuilder<Key>& type) {
    type.Field("time", &Key::time)
        .Field("value", &Key::value)
        .Field("inTangent", &Key::inTangent)
        .Field("outTangent", &Key::outTangent);
}

void Gradient::Describe(TypeBuilder<Gradient>& type) {
    type.Field("colors", &Gradient::colorKeys).Field("alphas", &Gradient::alphaKeys);
}

void Gradient::ColorKey::Describe(TypeBuilder<ColorKey>& type) {
    type.Field("color", &ColorKey::color).Field("time", &ColorKey::time);
}

void Gradient::AlphaKey::Describe(TypeBuilder<AlphaKey>& type) {
    type.Field("alpha", &AlphaKey::alpha).Field("time", &AlphaKey::time);
}

Curve Curve::EaseInOut(float startTime, float startValue, float endTime, float endValue) {
    return {{{startTime, startValue}, {endTime, endValue}}};
}

Curve Curve::Linear(float startTime, float startValue, float endTime, float endValue) {
    // 0 when the times coincide or are reversed, which avoids dividing by 0.
    float slope = endTime > startTime ? (endValue - startValue) / (endTime - startTime) : 0;
    return {{{startTime, startValue, slope, slope}, {endTime, endValue, slope, slope}}};
}

float Curve::operator()(float time) const {
    if (keys.empty()) return 0;
    // The first key later than `time`, so `length` below is above 0. Of several keys at the same
    // time, the last one counts from then on.
    auto next = std::ranges::upper_bound(keys, time, {}, &Key::time);
    if (next == keys.begin()) return keys.front().value;
    if (next == keys.end()) return keys.back().value;
    const Key &from = next[-1], &to = *next;
    float length = to.time - from.time, t = (time - from.time) / length;
    float t2 = t * t, t3 = t2 * t;
    // The cubic Hermite form. Tangents are slopes per unit of time, so `length` scales them to t.
    // With both at 0, t = 0.25 goes 0.1875 - 0.03125 = 0.15625 of the way.
    return (2 * t3 - 3 * t2 + 1) * from.value + (t3 - 2 * t2 + t) * length * from.outTangent +
           (3 * t2 - 2 * t3) * to.value + (t3 - t2) * length * to.inTangent;
}

namespace {

/// The value between the last key up to `time` and the first one after it.
template <class Key, class T>
T Between(const std::vector<Key>& keys, T Key::* value, float time, T without) {
    const Key *before = nullptr, *after = nullptr;
    for (auto& key : keys) {
        // Of keys at the same time, the last listed counts from that time on and the first listed
        // up to it, which allows a hard step.
        if (key.time <= time && (!before || key.time >= before->time)) before = &key;
        if (key.time > time && (!after || key.time < after->time)) after = &key;
    }
    if (!before || !after) return before ? before->*value : after ? after->*value : without;
    return Lerp(before->*value, after->*value, (time - before->time) / (after->time - before->time));
}

}

Color Gradient::operator()(float time) const {
    Color color = Between(colorKeys, &ColorKey::color, time, Color::White());
    // Alpha keys replace the alpha of the color; without them it keeps its own.
    return color.WithAlpha(alphaKeys.empty() ? color.a : Between(alphaKeys, &AlphaKey::alpha, time, 1.0f));
}

}
