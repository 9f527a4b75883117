/*
 * Computes sine, cosine and arc tangent from plain arithmetic, with std::sqrt for Acos. Angles are
 * first folded into a small range where a short series is exact enough, and the quadrant or octant
 * is put back afterwards. The work is done in double and rounded to float at the very end.
 */
#include "engine/Trig.h"

#include <algorithm>
#include <cmath>

// Power series in double precision, long enough that rounding to float hides their error.
namespace engine {

namespace {

constexpr double TRIG_PI = 3.14159265358979323846;

// The sine of `angle` plus a number of quarter turns.
double SineByQuadrant(double angle, int extraQuarters) {
    if (!std::isfinite(angle)) return 0;
    // Keeps the number of quarter turns within an int.
    if (std::abs(angle) > 1e6) angle = std::fmod(angle, 2 * TRIG_PI);
    // The nearest quarter turn: an angle of 2 gives floor(1.27 + 0.5) = 1, which leaves x = 0.43,
    // and the cosine of that is the sine of 2.
    const double quarters = std::floor(angle * (2 / TRIG_PI) + 0.5);
    const double x = angle - quarters * (TRIG_PI / 2), square = x * x;  // |x| <= pi / 4
    // The mask also fits negative counts: -1 becomes 3.
    const int quadrant = (static_cast<int>(quarters) + extraQuarters) & 3;

    constexpr double SINE[] = {1.0 / 6227020800, -1.0 / 39916800, 1.0 / 362880, -1.0 / 5040, 1.0 / 120, -1.0 / 6, 1};
    constexpr double COSINE[] = {1.0 / 479001600, -1.0 / 3628800, 1.0 / 40320, -1.0 / 720, 1.0 / 24, -1.0 / 2, 1};
    const bool isCosine = quadrant & 1;
    double sum = 0;
    // The coefficients run from the highest power down, so each step multiplies by the square and
    // adds the next.
    for (const double coefficient : isCosine ? COSINE : SINE) sum = sum * square + coefficient;
    if (!isCosine) sum *= x;
    return quadrant & 2 ? -sum : sum;
}

// Expects 0 to 1. Near 1 the series converges slowly, so larger ratios are measured from pi / 4: a
// ratio of 1 gives x = 0 and exactly that angle.
double ArcTangentUpToOne(double ratio) {
    constexpr double TAN_PI_OVER_8 = 0.41421356237309503;
    const bool isShifted = ratio > TAN_PI_OVER_8;
    const double x = isShifted ? (ratio - 1) / (ratio + 1) : ratio, square = x * x;
    constexpr double SERIES[] = {1.0 / 25,  -1.0 / 23, 1.0 / 21, -1.0 / 19, 1.0 / 17, -1.0 / 15, 1.0 / 13,
                                 -1.0 / 11, 1.0 / 9,   -1.0 / 7, 1.0 / 5,   -1.0 / 3, 1};
    double sum = 0;
    for (const double coefficient : SERIES) sum = sum * square + coefficient;
    return (isShifted ? TRIG_PI / 4 : 0) + x * sum;
}

double AngleOfVector(double y, double x) {
    const double across = std::abs(x), up = std::abs(y);
    if (across == 0 && up == 0) return 0;
    // The smaller side is divided by the larger, so the ratio stays within 1 and the divisor isn't
    // zero.
    double angle = up > across ? TRIG_PI / 2 - ArcTangentUpToOne(across / up) : ArcTangentUpToOne(up / across);
    if (x < 0) angle = TRIG_PI - angle;
    return y < 0 ? -angle : angle;
}

}  // namespace

float Sin(float angle) {
    return static_cast<float>(SineByQuadrant(angle, 0));
}

float Cos(float angle) {
    return static_cast<float>(SineByQuadrant(angle, 1));
}

float Atan2(float y, float x) {
    return static_cast<float>(AngleOfVector(y, x));
}

float Acos(float cosine) {
    // A cosine slightly above 1 from rounding would otherwise put a negative number under the
    // root.
    const double x = std::clamp(cosine, -1.0f, 1.0f);
    return static_cast<float>(AngleOfVector(std::sqrt(1 - x * x), x));
}

}  // namespace engine
