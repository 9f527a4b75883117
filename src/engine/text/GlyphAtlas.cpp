/*
 * Keeps rendered glyph pictures in a few large textures and renders one only when it is asked for
 * the first time. Get looks the request up by a packed key; on a miss MakeGlyphImage renders it,
 * finds room on the last page and uploads it. Room is given out in rows from left to right, and a
 * row is as high as its highest picture. Everything lives in s_atlas, which starts over when the
 * fonts or the graphics device change.
 */
#include "engine/text/GlyphAtlas.h"

#include <unordered_map>

#include "engine/graphics/Gl.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

constexpr int PAGE_SIDE = 1024;
constexpr size_t MAX_PAGES = 8;

struct AtlasState {
    std::unordered_map<uint64_t, GlyphImage> images;
    std::vector<TexturePtr> pages;
    int x = 0, y = 0, rowHeight = 0;  // where the next picture goes on the last page
    // The values of Generation() and GlDevice() that the pages were made under.
    uint32_t fonts = 0, device = 0;
};
AtlasState s_atlas;

uint64_t AtlasKey(const GlyphAtlas::Request& request) {
    // The index starts at bit 0, the face at 20, the size at 28, the shift at 44 and the outline
    // at 48. A wider field would run into its neighbour and mix up pictures.
    return uint64_t{request.glyph->index} | uint64_t{request.glyph->face} << 20 | uint64_t{request.halfPixels} << 28 |
           uint64_t{request.quarterShift} << 44 | uint64_t{request.quarterOutline} << 48;
}

void AddAtlasPage() {
    // A long session may use ever new sizes, so a full atlas is emptied. Glyphs in use are cached again on demand.
    if (s_atlas.pages.size() >= MAX_PAGES) {
        s_atlas.pages.clear();
        s_atlas.images.clear();
    }
    s_atlas.pages.push_back(Texture::Unfilled(PAGE_SIDE, PAGE_SIDE));
    s_atlas.x = s_atlas.y = s_atlas.rowHeight = 0;
}

// False if the picture is larger than a page.
bool FindAtlasRoom(int width, int height, int& x, int& y) {
    if (width > PAGE_SIDE || height > PAGE_SIDE) return false;
    // With x at 1000, a picture 30 wide would end at 1030, so it starts a new row below the
    // highest picture of this one.
    if (s_atlas.x + width > PAGE_SIDE) {
        s_atlas.x = 0;
        s_atlas.y += s_atlas.rowHeight;
        s_atlas.rowHeight = 0;
    }
    // A new page sets x and y back to zero, so the position may be read only after this.
    if (s_atlas.pages.empty() || s_atlas.y + height > PAGE_SIDE) AddAtlasPage();
    x = s_atlas.x;
    y = s_atlas.y;
    s_atlas.x += width;
    s_atlas.rowHeight = std::max(s_atlas.rowHeight, height);
    return true;
}

GlyphImage MakeGlyphImage(const GlyphAtlas::Request& request) {
    const GlyphBitmap bitmap = FontFaces::Render(*request.glyph, request.halfPixels * 0.5f,
                                                 request.quarterShift * 0.25f, request.quarterOutline * 0.25f);
    constexpr int EDGE = 1;  // a clear pixel around keeps the neighbours out when the picture is stretched
    const int width = bitmap.width + 2 * EDGE, height = bitmap.height + 2 * EDGE;
    int x = 0, y = 0;
    // Blanks are sorted out first and take no room. Get keeps their empty image as well, so they
    // aren't rendered again.
    if (bitmap.coverage.empty() || !FindAtlasRoom(width, height, x, y)) return {};
    std::vector<uint8_t> rgba(static_cast<size_t>(width) * height * 4);
    for (int row = 0; row < bitmap.height; ++row) {
        uint8_t* to = &rgba[(static_cast<size_t>(bitmap.height - 1 - row + EDGE) * width + EDGE) * 4];
        for (int column = 0; column < bitmap.width; ++column, to += 4) {
            // White with the coverage as alpha lets one picture serve texts of every colour.
            to[0] = to[1] = to[2] = 255;
            to[3] = bitmap.coverage[static_cast<size_t>(row) * bitmap.width + column];
        }
    }
    s_atlas.pages.back()->Fill(x, y, width, height, rgba);
    // The clear edge is uploaded but left out of the returned rectangle.
    x += EDGE;
    y += EDGE;

    const Vector2 size{static_cast<float>(bitmap.width), static_cast<float>(bitmap.height)};
    constexpr float UNIT = 1.0f / PAGE_SIDE;
    // The offset is that of the lower edge: a top of 15 and a height of 20 give -5, five pixels
    // below the baseline.
    return {s_atlas.pages.back(),
            {static_cast<float>(x) * UNIT, static_cast<float>(y) * UNIT, size.x * UNIT, size.y * UNIT},
            {static_cast<float>(bitmap.left), static_cast<float>(bitmap.top - bitmap.height)},
            size};
}

}  // namespace

GlyphImage GlyphAtlas::Get(const Request& request) {
    if (s_atlas.fonts != FontFaces::Generation() || s_atlas.device != GlDevice()) {
        s_atlas = {};
        s_atlas.fonts = FontFaces::Generation();
        s_atlas.device = GlDevice();
    }
    const uint64_t key = AtlasKey(request);
    if (const auto known = s_atlas.images.find(key); known != s_atlas.images.end()) return known->second;
    // This can empty s_atlas.images when the last page is full, so no iterator into the map may be
    // kept across it, and the entry is added only afterwards.
    const GlyphImage image = MakeGlyphImage(request);
    s_atlas.images.emplace(key, image);
    return image;
}

}  // namespace engine
