/*
 * Eases by cubic curves: the share of the time that has passed is the x of a curve, GetTForX finds
 * the parameter that leads there, and CalcBezier gives the height at it. The last two parameters
 * of the ease functions go unused.
 */
#include "gui/motion/MaterialEasings.h"

namespace merivo {

float MaterialEasings::Standard(float time, float duration, float, float) {
    return GetBezierEasingValue(0.4f, 0, 0.2f, 1, time / duration);
}

float MaterialEasings::Deceleration(float time, float duration, float, float) {
    return GetBezierEasingValue(0, 0, 0.2f, 1, time / duration);
}

float MaterialEasings::Acceleration(float time, float duration, float, float) {
    return GetBezierEasingValue(0.4f, 0, 1, 1, time / duration);
}

float MaterialEasings::Sharp(float time, float duration, float, float) {
    return GetBezierEasingValue(0.4f, 0, 0.6f, 1, time / duration);
}

float MaterialEasings::GetBezierEasingValue(float p1X, float p1Y, float p2X, float p2Y, float x) {
    return CalcBezier(GetTForX(x, p1X, p2X), p1Y, p2Y);
}

float MaterialEasings::GetTForX(float aX, float p1X, float p2X) {
    // Newton's method, with x itself as the first guess.
    float guess = aX;
    for (int i = 0; i < 4; i++) { // enough for what eyes can tell apart
        float slope = GetSlope(guess, p1X, p2X);
        // Deceleration has slope 0 at x = 0; the guess 0 is already right there, and 0 / 0 would
        // give no number.
        if (slope == 0) break;
        guess -= (CalcBezier(guess, p1X, p2X) - aX) / slope;
    }
    return guess;
}

float MaterialEasings::CalcBezier(float t, float a1, float a2) { return ((A(a1, a2) * t + B(a1, a2)) * t + C(a1)) * t; }

float MaterialEasings::GetSlope(float t, float a1, float a2) {
    return 3 * A(a1, a2) * t * t + 2 * B(a1, a2) * t + C(a1);
}

}
