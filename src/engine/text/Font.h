#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"
#include "engine/graphics/Renderer.h"

// Text: measuring, laying out and drawing. Widths grow exactly with the size, so a layout made once holds at every
// resolution; the glyphs themselves are made anew for the pixels they cover and stay crisp. Main thread only.
namespace engine {

struct FontFiles {
    std::string regular = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf";
    std::string bold = "/usr/share/fonts/truetype/dejavu/DejaVuSans-Bold.ttf";
    // Asked in this order for characters that the others lack. This one has Chinese and Japanese.
    std::vector<std::string> fallbacks{"/usr/share/fonts/truetype/droid/DroidSansFallbackFull.ttf"};
    friend bool operator==(const FontFiles&, const FontFiles&) = default;
};
const FontFiles& CurrentFontFiles();
void SetFontFiles(const FontFiles& files);

enum class TextAlign : uint8_t { Left, Center, Right };

// Forms of single letters, as bits.
enum TextForm : uint8_t { TEXT_PLAIN = 0, TEXT_BOLD = 1, TEXT_SLANTED = 2 };

struct TextStyle {
    float size = 20;  // height of the em square
    bool bold = false;
    TextAlign align = TextAlign::Left;
    float maxWidth = 0;  // lines break here; 0 for no limit
    float lineSpacing = 1;
    float letterSpacing = 0;
    std::function<uint8_t(uint32_t source)> formAt;  // of the letter at a place in the text, where they differ
};

inline constexpr char32_t INLINE_OBJECT = 0xFFFC;  // U+FFFC in a text keeps room for a picture

// Distances run right and up from the text's upper left corner, so y is negative.
struct TextGlyph {
    char32_t code;
    uint32_t source;   // its first byte in the text
    Vector2 position;  // on the baseline
    float advance;
    uint8_t form = TEXT_PLAIN;
};

struct TextLine {
    uint32_t first, count;  // its glyphs, from left to right as shown
    float baseline, width;
};

struct TextBlock {
    std::vector<TextGlyph> glyphs;
    std::vector<TextLine> lines;  // at least one
    Vector2 size;
    float fontSize = 0;
    bool bold = false;
};

// The width of an INLINE_OBJECT by its place in the text.
using InlineWidth = std::function<float(uint32_t source)>;

TextBlock LayoutText(std::string_view utf8, const TextStyle& style, const InlineWidth& inlineWidth = {});
float LineHeight(float size);

struct TextLook {
    Color color;
    Color outlineColor{0, 0, 0, 1};
    float outline = 0;  // its width, in the text's units
    Color shadowColor{0, 0, 0, 0};
    Vector2 shadow;  // its offset; drawn when shadowColor isn't clear
};

// Draws with the text's upper left corner at a place of the view. `colors`, where given, has the colour of each glyph
// instead of look.color, whose alpha still counts.
void DrawText(const TextBlock& text, Vector2 upperLeft, const TextLook& look, float scale = 1,
              std::span<const Color32> colors = {});

}  // namespace engine
