#pragma once

namespace merivo {

/// Cubic Bézier curves from (0, 0) to (1, 1), as ease functions of tweens.
class MaterialEasings {
public:
    static float Standard(float time, float duration, float overshootOrAmplitude, float period);
    static float Deceleration(float time, float duration, float overshootOrAmplitude, float period);
    static float Acceleration(float time, float duration, float overshootOrAmplitude, float period);
    static float Sharp(float time, float duration, float overshootOrAmplitude, float period);

    /// The height of the curve with these two control points at `x`.
    static float GetBezierEasingValue(float p1X, float p1Y, float p2X, float p2Y, float x);
    /// How far along the curve `aX` is reached.
    static float GetTForX(float aX, float p1X, float p2X);
    /// One coordinate of the curve, from those of its control points.
    static float CalcBezier(float t, float a1, float a2);
    static float GetSlope(float t, float a1, float a2);
    // What its polynomial multiplies the cube, the square and the parameter itself with.
    static constexpr float A(float a1, float a2) { return 1 - 3 * a2 + 3 * a1; }
    static constexpr float B(float a1, float a2) { return 3 * a2 - 6 * a1; }
    static constexpr float C(float a1) { return 3 * a1; }
};

}
