#pragma once

#include <vector>

#include "engine/math/Color.h"

namespace merivo {

template <class T>
class TypeBuilder;

/// A value that changes over time: cubic between its keys, and that of the nearest key outside them.
struct Curve {
    /// Without tangents the curve is level at the key, which makes it ease in and out.
    struct Key {
        float time = 0, value = 0, inTangent = 0, outTangent = 0;
        static void Describe(TypeBuilder<Key>& type);
        bool operator==(const Key&) const = default;
    };
    std::vector<Key> keys; ///< by time

    static Curve EaseInOut(float startTime, float startValue, float endTime, float endValue);
    static Curve Linear(float startTime, float startValue, float endTime, float endValue);

    /// 0 without keys.
    float operator()(float time) const;
    /// The time of the last key.
    float Duration() const { return keys.empty() ? 0 : keys.back().time; }

    static void Describe(TypeBuilder<Curve>& type);
    bool operator==(const Curve&) const = default;
};

/// Colours and, apart from them, alphas along a way from 0 to 1.
struct Gradient {
    struct ColorKey {
        Color color;
        float time = 0;
        static void Describe(TypeBuilder<ColorKey>& type);
        bool operator==(const ColorKey&) const = default;
    };
    struct AlphaKey {
        float alpha = 0, time = 0;
        static void Describe(TypeBuilder<AlphaKey>& type);
        bool operator==(const AlphaKey&) const = default;
    };
    std::vector<ColorKey> colorKeys;
    std::vector<AlphaKey> alphaKeys;

    /// Even between two keys, and as the nearest one outside them. Without keys it is white.
    Color operator()(float time) const;

    static void Describe(TypeBuilder<Gradient>& type);
    bool operator==(const Gradient&) const = default;
};

}
