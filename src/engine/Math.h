/*
 * Small value types for points, colours, boxes and rotations, plus the conversions from floating
 * point to integers. Operators return new values; only the compound assignments and
 * Bounds::Encapsulate change an object in place. Equality compares the components exactly, without
 * tolerance. Rotations are built from degrees through AngleAxis, and a product of quaternions
 * applies its right factor first. The four roundings differ only in how they treat the fraction,
 * and all leave the cast itself to SaturatingCast.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

// Value types and roundings that engine and game share. All single precision, evaluated as written.
namespace engine {

struct Vector2 {
    float x = 0, y = 0;
    friend constexpr Vector2 operator+(Vector2 a, Vector2 b) { return {a.x + b.x, a.y + b.y}; }
    friend constexpr Vector2 operator-(Vector2 a, Vector2 b) { return {a.x - b.x, a.y - b.y}; }
    friend constexpr Vector2 operator-(Vector2 a) { return {-a.x, -a.y}; }
    friend constexpr Vector2 operator*(Vector2 a, float f) { return {a.x * f, a.y * f}; }
    friend constexpr Vector2 operator*(float f, Vector2 a) { return a * f; }
    friend constexpr Vector2 operator/(Vector2 a, float f) { return {a.x / f, a.y / f}; }
    constexpr Vector2& operator+=(Vector2 b) { return *this = *this + b; }
    constexpr Vector2& operator-=(Vector2 b) { return *this = *this - b; }
    friend constexpr bool operator==(Vector2, Vector2) = default;
    float Length() const { return std::sqrt(x * x + y * y); }
    constexpr float LengthSquared() const { return x * x + y * y; }
};

struct Vector3 {
    float x = 0, y = 0, z = 0;
    constexpr Vector3() = default;
    constexpr Vector3(float x, float y, float z = 0) : x(x), y(y), z(z) {}
    // Not explicit, so a Vector2 can stand wherever a Vector3 is expected and then lies at z = 0.
    constexpr Vector3(Vector2 v, float z = 0) : x(v.x), y(v.y), z(z) {}
    constexpr Vector2 XY() const { return {x, y}; }
    friend constexpr Vector3 operator+(Vector3 a, Vector3 b) { return {a.x + b.x, a.y + b.y, a.z + b.z}; }
    friend constexpr Vector3 operator-(Vector3 a, Vector3 b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
    friend constexpr Vector3 operator-(Vector3 a) { return {-a.x, -a.y, -a.z}; }
    friend constexpr Vector3 operator*(Vector3 a, float f) { return {a.x * f, a.y * f, a.z * f}; }
    friend constexpr Vector3 operator*(float f, Vector3 a) { return a * f; }
    friend constexpr Vector3 operator/(Vector3 a, float f) { return {a.x / f, a.y / f, a.z / f}; }
    constexpr Vector3& operator+=(Vector3 b) { return *this = *this + b; }
    constexpr Vector3& operator-=(Vector3 b) { return *this = *this - b; }
    friend constexpr bool operator==(Vector3, Vector3) = default;
    constexpr float LengthSquared() const { return x * x + y * y + z * z; }
    float Length() const { return std::sqrt(LengthSquared()); }
    // The zero vector stays zero, so the direction from a point to itself isn't NaN.
    Vector3 Normalized() const {
        // Lengths up to 0.00001 count as zero, so the result has length one or is exactly zero.
        const float length = Length();
        return length > 1e-5f ? *this / length : Vector3{};
    }
    static constexpr float Dot(Vector3 a, Vector3 b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
    // Perpendicular to both arguments, and its sign depends on their order: x cross y gives (0, 0,
    // 1), y cross x gives (0, 0, -1).
    static constexpr Vector3 Cross(Vector3 a, Vector3 b) {
        return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
    }
    static float Distance(Vector3 a, Vector3 b) { return (a - b).Length(); }
};

inline constexpr float PI = 3.14159265358979f;
inline constexpr float DEG_TO_RAD = PI / 180.0f;

// t isn't clamped, so values outside 0 to 1 extrapolate: Lerp(10.0f, 20.0f, 1.5f) gives 25.
template <class T>
constexpr T Lerp(T a, T b, float t) {
    return a + (b - a) * t;
}
// Not-a-number fails both comparisons and passes through unchanged.
constexpr float Clamp01(float value) {
    return value < 0 ? 0 : value > 1 ? 1 : value;
}

// The default is opaque white, which leaves the other factor of a product unchanged. Results
// aren't clamped, so sums can exceed 1 and differences can be negative.
struct Color {
    float r = 1, g = 1, b = 1, a = 1;
    friend constexpr bool operator==(Color, Color) = default;
    friend constexpr Color operator*(Color x, Color y) { return {x.r * y.r, x.g * y.g, x.b * y.b, x.a * y.a}; }
    friend constexpr Color operator*(Color x, float f) { return {x.r * f, x.g * f, x.b * f, x.a * f}; }
    friend constexpr Color operator+(Color x, Color y) { return {x.r + y.r, x.g + y.g, x.b + y.b, x.a + y.a}; }
    friend constexpr Color operator-(Color x, Color y) { return {x.r - y.r, x.g - y.g, x.b - y.b, x.a - y.a}; }
    constexpr Color WithAlpha(float alpha) const { return {r, g, b, alpha}; }
};

// A rectangle by its lower left corner and size; y grows upwards, as in the world.
struct Rect {
    float x = 0, y = 0, width = 0, height = 0;
    constexpr float XMax() const { return x + width; }
    constexpr float YMax() const { return y + height; }
    constexpr Vector2 Center() const { return {x + width * 0.5f, y + height * 0.5f}; }
    constexpr Vector2 Size() const { return {width, height}; }
    // The lower and left edges belong to the rectangle, the upper and right ones don't, so a point
    // on the border between two neighbours lies in only one of them.
    constexpr bool Contains(Vector2 p) const { return p.x >= x && p.x < XMax() && p.y >= y && p.y < YMax(); }
    // Strict comparisons: rectangles that merely share an edge don't overlap.
    constexpr bool Overlaps(const Rect& o) const {
        return x < o.XMax() && o.x < XMax() && y < o.YMax() && o.y < YMax();
    }
    friend constexpr bool operator==(const Rect&, const Rect&) = default;
};

// An axis-aligned box as centre and half size. Boxes that only touch overlap too.
struct Bounds {
    // Extents are half the size and must not be negative, or Min and Max change places and
    // Contains finds nothing.
    Vector3 center, extents;
    constexpr Vector3 Min() const { return center - extents; }
    constexpr Vector3 Max() const { return center + extents; }
    constexpr Vector3 Size() const { return extents * 2.0f; }
    constexpr bool Contains(Vector3 p) const {
        const Vector3 lo = Min(), hi = Max();
        return p.x >= lo.x && p.x <= hi.x && p.y >= lo.y && p.y <= hi.y && p.z >= lo.z && p.z <= hi.z;
    }
    // Works on the corners and then returns to centre and half size. With centre 0 and extent 1 on
    // an axis, adding 3 gives corners -1 and 3, hence centre 1 and extent 2. A default Bounds is
    // the point at the origin, so growing from it keeps the origin inside.
    void Encapsulate(Vector3 p) {
        const Vector3 lo = Min(), hi = Max();
        const Vector3 a{std::min(lo.x, p.x), std::min(lo.y, p.y), std::min(lo.z, p.z)};
        const Vector3 b{std::max(hi.x, p.x), std::max(hi.y, p.y), std::max(hi.z, p.z)};
        center = (a + b) * 0.5f;
        extents = (b - a) * 0.5f;
    }
    friend constexpr bool operator==(const Bounds&, const Bounds&) = default;
};

// A rotation, expected to have length one. The default turns nothing.
struct Quaternion {
    float x = 0, y = 0, z = 0, w = 1;
    friend constexpr bool operator==(const Quaternion&, const Quaternion&) = default;
    // (a * b) * v equals a * (b * v) for unit quaternions: b turns first. Swapping the factors
    // gives another rotation in general.
    friend constexpr Quaternion operator*(const Quaternion& a, const Quaternion& b) {
        return {a.w * b.x + a.x * b.w + a.y * b.z - a.z * b.y, a.w * b.y + a.y * b.w + a.z * b.x - a.x * b.z,
                a.w * b.z + a.z * b.w + a.x * b.y - a.y * b.x, a.w * b.w - a.x * b.x - a.y * b.y - a.z * b.z};
    }
    // Rotates without building a matrix; right only for unit length. For 90 degrees about z, u is
    // (0, 0, 0.707) and w is 0.707; v = (1, 0, 0) gives t = (0, 1.414, 0), and the sum is (0, 1,
    // 0).
    friend constexpr Vector3 operator*(const Quaternion& q, Vector3 v) {
        const Vector3 u{q.x, q.y, q.z};
        const Vector3 t = Vector3::Cross(u, v) * 2.0f;
        return v + t * q.w + Vector3::Cross(u, t);
    }
    // Flipping the axis undoes the rotation only at unit length, since nothing is divided by the
    // length here.
    constexpr Quaternion Inverse() const { return {-x, -y, -z, w}; }
    // The axis may have any length. A zero axis stays zero in Normalized, and the result then
    // leaves vectors unturned.
    static Quaternion AngleAxis(float degrees, Vector3 axis) {
        const float half = degrees * DEG_TO_RAD * 0.5f, s = std::sin(half);
        const Vector3 n = axis.Normalized();
        return {n.x * s, n.y * s, n.z * s, std::cos(half)};
    }
    // Degrees about z, then x, then y.
    static Quaternion Euler(Vector3 degrees) {
        return AngleAxis(degrees.y, {0, 1, 0}) * AngleAxis(degrees.x, {1, 0, 0}) * AngleAxis(degrees.z, {0, 0, 1});
    }
    // Angles in degrees, with 360 added to negative ones: -30 about x reads 330. Near straight up
    // or down z is reported as 0.
    Vector3 EulerAngles() const;
};

// The four roundings that the game's rules name. Values outside the target's range end at its limits, and
// not-a-number becomes 0, so no cast is ever undefined.
template <class Integer = int32_t>
constexpr Integer SaturatingCast(double value) {
    // Only not-a-number differs from itself. It must be caught first, because it would fail both
    // range checks below and reach the cast.
    if (value != value) return 0;
    if (value <= static_cast<double>(std::numeric_limits<Integer>::min())) return std::numeric_limits<Integer>::min();
    // The equality matters for 64-bit targets: their maximum becomes 2^63 as a double, one more
    // than fits, so that value must not reach the cast.
    if (value >= static_cast<double>(std::numeric_limits<Integer>::max())) return std::numeric_limits<Integer>::max();
    return static_cast<Integer>(value);
}
template <class Integer = int32_t>
Integer RoundHalfEven(double value) {
    return SaturatingCast<Integer>(std::nearbyint(value));
}
// Ties move away from zero: 2.5 gives 3 and -2.5 gives -3.
template <class Integer = int32_t>
Integer RoundHalfAway(double value) {
    return SaturatingCast<Integer>(std::round(value));
}
// Towards minus infinity, so -2.5 gives -3.
template <class Integer = int32_t>
Integer RoundDown(double value) {
    return SaturatingCast<Integer>(std::floor(value));
}
// Needs no rounding call, since the cast itself drops the fraction: -2.5 gives -2.
template <class Integer = int32_t>
Integer RoundTowardZero(double value) {
    return SaturatingCast<Integer>(value);
}

}  // namespace engine
