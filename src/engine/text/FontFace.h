#pragma once

#include <cstdint>
#include <memory>
#include <vector>

namespace engine {

// A glyph's coverage, one byte a pixel, the top row first.
struct GlyphBitmap {
    int width = 0, height = 0;
    int left = 0, top = 0;  // of its upper left pixel, from the pen; top counts upwards
    std::vector<uint8_t> coverage;
};

// The fonts behind the text functions. Metrics are parts of the em square, so they hold for every size.
namespace FontFaces {

struct Glyph {
    uint16_t face = 0;
    uint32_t index = 0;
    float advance = 0;
};

const Glyph& Find(char32_t code, bool bold);
float Kerning(const Glyph& left, const Glyph& right);
float Ascender();
float LineHeight();

// `shift` moves the glyph to the right by a part of a pixel; `outline` widens it on all sides, in pixels.
GlyphBitmap Render(const Glyph& glyph, float pixelSize, float shift, float outline);

// Changes when other fonts were set: what was made from the old ones is stale.
uint32_t Generation();

}  // namespace FontFaces
}  // namespace engine
