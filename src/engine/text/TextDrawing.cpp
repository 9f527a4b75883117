// Draws laid-out text from the glyph atlas.
#include <cmath>

#include "engine/text/Font.h"
#include "engine/text/GlyphAtlas.h"
#include "engine/text/StretchedText.h"

namespace engine {
namespace {

constexpr float LARGEST_GLYPH = 200;  // pixels; larger text is stretched

// Rounds the size to steps so fine that small glyphs are drawn unscaled. Large ones are stretched a little, which can't
// be seen.
float GlyphStep(float pixels) {
    // A size of 20.3 becomes 20.5, 100.7 becomes 100 and 150 becomes 152.
    const float step = pixels < 64 ? 0.5f : pixels < 128 ? 2.0f : 8.0f;
    return std::clamp(std::round(pixels / step) * step, 1.0f, LARGEST_GLYPH);
}

// The next of the sizes that lie a factor of 1.4 apart.
float StretchedGlyphStep(float pixels) {
    // Rounds the exponent up to a half: 40 pixels give 5.5 and so a size of 45, 50 pixels give 6
    // and so 64. Rounding up means glyphs are mostly shrunk, not enlarged.
    const float step = std::ceil(std::log2(std::max(pixels, 1.0f)) * 2) / 2;
    return std::min(std::round(std::exp2(step)), LARGEST_GLYPH);
}

// One run over all glyphs of the text, for its shadow, its outline or its filling.
struct TextPass {
    Vector2 offset;
    Color color;
    float outline = 0;
    bool usesGlyphColors = false;
};

// Chooses the rendered size once for the whole text, then draws any number of passes with it. It
// keeps references to the text and the colours, which must outlive it.
class TextPainter {
  public:
    TextPainter(const TextBlock& text, Vector2 upperLeft, float scale, std::span<const Color32> colors)
        : m_text(text), m_upperLeft(upperLeft), m_scale(scale), m_colors(colors), m_unit(Renderer::PixelsPerUnit()) {
        m_wanted = text.fontSize * scale * m_unit.y;
        m_isStretched = StretchedText::IsOn();
        m_made = m_isStretched ? StretchedGlyphStep(m_wanted) : GlyphStep(m_wanted);
        // Below 64 pixels the rounding error is ignored and the pictures are drawn pixel for
        // pixel. Above, 150 wanted and 152 made give a factor of about 0.987.
        m_stretch = m_wanted < 64 && !m_isStretched ? 1 : m_wanted / m_made;
    }

    void Paint(const TextPass& pass) {
        // The outline is rendered before stretching, so it is divided by the factor to come out at
        // the wanted width. The limit of 60 keeps four times the value, 240, within a byte.
        const float outline = std::min(pass.outline * m_scale * m_unit.y / m_stretch, 60.0f);
        const auto quarterOutline = static_cast<uint8_t>(std::round(outline * 4));
        for (size_t i = 0; i < m_text.glyphs.size(); ++i) {
            const TextGlyph& glyph = m_text.glyphs[i];
            // Skipped glyphs still count in `i`, because m_colors is indexed by glyph.
            if (glyph.code <= ' ' || glyph.code == INLINE_OBJECT || glyph.code == 0x200B) continue;
            const Vector2 pen = Renderer::ToPixels(m_upperLeft + (glyph.position + pass.offset) * m_scale);
            Color32 color = pass.color;
            if (pass.usesGlyphColors && i < m_colors.size()) {
                color = m_colors[i];
                // The pass only fades the glyph's own colour: an alpha of 255 in a pass of 0.5
                // becomes 128.
                color.a = static_cast<uint8_t>(static_cast<float>(color.a) * Clamp01(pass.color.a) + 0.5f);
            }
            PaintGlyph(glyph.code, glyph.form, pen, quarterOutline, color);
        }
        // The next pass has to lie on top of this one, so nothing may be left waiting.
        Flush();
    }

  private:
    void PaintGlyph(char32_t code, uint8_t form, Vector2 pen, uint8_t quarterOutline, Color32 color) {
        // Whole rows, and columns to a quarter of a pixel: sharp, and evenly spaced.
        const float quarters = std::round(pen.x * 4);
        const float column = std::floor(quarters / 4);
        const auto shift = static_cast<uint8_t>(m_made < 64 && !m_isStretched ? quarters - column * 4 : 0);
        // Rendered sizes are multiples of a half, so doubling gives a whole number: 20.5 becomes
        // 41.
        const GlyphImage image = GlyphAtlas::Get(
            {&FontFaces::Find(code, form & TEXT_BOLD), static_cast<uint16_t>(m_made * 2), shift, quarterOutline});
        if (!image.page) return;
        // The waiting quads belong to the old page, so they are drawn before m_page changes.
        if (image.page != m_page) Flush();
        m_page = image.page;
        // Stretched text keeps the exact position. Snapping to pixels would make its letters jump
        // while a camera zooms.
        const Vector2 place = m_isStretched ? pen : Vector2{column, std::round(pen.y)};
        const Vector2 corner = place + image.offset * m_stretch;
        const Vector2 a = Renderer::FromPixels(corner), b = Renderer::FromPixels(corner + image.size * m_stretch);
        const Rect& uv = image.uv;
        constexpr float SLANT = 0.2f;
        // The slant turns around the baseline: a corner 10 units above moves 2 to the right, one
        // below moves to the left.
        const float baseline = Renderer::FromPixels(pen).y, slant = form & TEXT_SLANTED ? SLANT : 0;
        const float low = (a.y - baseline) * slant, high = (b.y - baseline) * slant;
        m_corners.push_back({{a.x + low, a.y}, {uv.x, uv.y}, color});
        m_corners.push_back({{b.x + low, a.y}, {uv.XMax(), uv.y}, color});
        m_corners.push_back({{b.x + high, b.y}, {uv.XMax(), uv.YMax()}, color});
        m_corners.push_back({{a.x + high, b.y}, {uv.x, uv.YMax()}, color});
    }

    void Flush() {
        if (!m_corners.empty()) Renderer::DrawQuads(m_page, m_corners);
        // Clearing keeps the vector's memory for the next text.
        m_corners.clear();
    }

    const TextBlock& m_text;
    Vector2 m_upperLeft;
    float m_scale;
    std::span<const Color32> m_colors;
    Vector2 m_unit;
    float m_wanted, m_made, m_stretch;  // em height as wanted and as rendered, and the factor between them
    bool m_isStretched;
    TexturePtr m_page;
    static inline std::vector<Vertex> m_corners;  // kept, so that drawing a text doesn't allocate
};

}  // namespace

void DrawText(const TextBlock& text, Vector2 upperLeft, const TextLook& look, float scale,
              std::span<const Color32> colors) {
    // Written as a negation so that a size which isn't a number is turned away too, along with
    // text below one pixel.
    if (Renderer::Mode() == RenderMode::None || !(text.fontSize * scale * Renderer::PixelsPerUnit().y >= 1)) return;
    TextPainter painter(text, upperLeft, scale, colors);
    const float alpha = look.color.a;
    // Passes go from back to front: shadow, outline, filling. The shadow is widened by the outline
    // as well, and both are multiplied by the text's alpha, so they fade along with it.
    if (look.shadowColor.a > 0)
        painter.Paint({look.shadow, look.shadowColor.WithAlpha(look.shadowColor.a * alpha), look.outline});
    if (look.outline > 0) painter.Paint({{}, look.outlineColor.WithAlpha(look.outlineColor.a * alpha), look.outline});
    painter.Paint({{}, look.color, 0, true});
}

}  // namespace engine
