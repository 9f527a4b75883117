#pragma once

#include "engine/Math.h"
#include "engine/graphics/Texture.h"
#include "engine/text/FontFace.h"

namespace engine {

struct GlyphImage {
    TexturePtr page;  // missing for blanks
    Rect uv;
    // The picture's lower left corner from the pen, and its size, in pixels of the size it was made for.
    Vector2 offset, size;
};

// Glyph pictures of all fonts, sizes and outlines, packed into shared textures so that texts are drawn in few batches.
namespace GlyphAtlas {

struct Request {
    const FontFaces::Glyph* glyph;
    uint16_t halfPixels;   // the em's height
    uint8_t quarterShift;  // quarters of a pixel to the right
    uint8_t quarterOutline;
};
GlyphImage Get(const Request& request);

}  // namespace GlyphAtlas
}  // namespace engine
