/*
 * Holds colours as channels from 0 to 1 and derives new ones by value, at compile time where
 * wanted. Lit rests on Mix, which does not clamp its part.
 */
#pragma once
#include <cstdint>

namespace databuilder {

struct Rgb {
    double r = 0, g = 0, b = 0, a = 1;
};

constexpr Rgb Hex(uint32_t bits) {
    return {((bits >> 16) & 255) / 255.0, ((bits >> 8) & 255) / 255.0, (bits & 255) / 255.0, 1};
}
constexpr Rgb Fade(Rgb colour, double alpha) {
    return {colour.r, colour.g, colour.b, colour.a * alpha};
}
constexpr Rgb Mix(Rgb from, Rgb to, double part) {
    return {from.r + (to.r - from.r) * part, from.g + (to.g - from.g) * part, from.b + (to.b - from.b) * part,
            from.a + (to.a - from.a) * part};
}
// Shifts the colour towards a cool shadow (light below 1) or towards warm light (above 1).
constexpr Rgb Lit(Rgb colour, double light) {
    const Rgb shadow{colour.r * 0.30, colour.g * 0.28, colour.b * 0.42, colour.a};
    const Rgb glow{1.0, 0.97, 0.86, colour.a};
    // Lit(c, 0.5) goes 0.5 * 1.2 = 0.6 of the way to the shadow, Lit(c, 1.15) 0.15 of the way to
    // the glow. Alpha stays as it is.
    return light < 1 ? Mix(colour, shadow, (1 - light) * 1.2) : Mix(colour, glow, (light - 1));
}

constexpr Rgb CREAM = Hex(0xfff4d6);
constexpr Rgb INK = Hex(0x2b2a33);
constexpr Rgb WHITE = Hex(0xffffff);
constexpr Rgb BLACK = Hex(0x000000);

}  // namespace databuilder
