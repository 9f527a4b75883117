#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Renderer.h"

namespace engine {

struct TextSymbol;

// Text with its marks taken out: [RRGGBB] and [RRGGBBAA] change the colour until [-], [c] to [/c] keeps colours from
// being tinted by the label's own, [b], [i], [u], [s] set the form until their [/b] and so on, and [name] is a symbol.
// Any other text is left unchanged.
struct MarkedText {
    enum Form : uint8_t { PLAIN = 0, BOLD = 1, SLANTED = 2, UNDERLINED = 4, STRUCK = 8, UNTINTED = 16, COLORED = 32 };
    struct Span {  // from this byte of the text up to the next span's
        uint32_t begin = 0;
        Color32 color;
        uint8_t form = PLAIN;
    };
    struct Symbol {
        uint32_t at;
        const TextSymbol* symbol;
    };

    std::string text;         // each symbol is one U+FFFC in it
    std::vector<Span> spans;  // at least one, unless nothing is marked
    std::vector<Symbol> symbols;

    const Span& SpanAt(uint32_t byte) const;
    const TextSymbol* SymbolAt(uint32_t byte) const;
};

bool ReadHexColor(std::string_view digits, Color32& color);  // RRGGBB or RRGGBBAA
MarkedText ParseMarkup(std::string_view text);
// Makes a text from outside (a player's name, a message) show as it is within marked text.
std::string EscapeMarkup(std::string_view text);
std::string StripMarkup(std::string_view text);  // without marks and symbols

}  // namespace engine
