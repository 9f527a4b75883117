/*
 * Splits marked text into plain text, spans of colour and form, and symbols, all placed by byte
 * offsets in the plain text. One pass copies what precedes a bracket and tries its content as a
 * colour, a form or a symbol; anything else stays in the text. Spans are added in rising order,
 * which the binary search in SpanAt needs. The guard that EscapeMarkup puts behind a bracket keeps
 * it from opening a mark, and the reader drops it again.
 */
#include "engine/ui/Markup.h"

#include <algorithm>
#include <cstdlib>

#include "engine/ui/Atlas.h"

namespace engine {
namespace {

constexpr std::string_view INLINE_MARK = "\xEF\xBF\xBC";  // U+FFFC
constexpr std::string_view GUARD = "\xE2\x81\xA0";        // U+2060, a character without width: no mark begins with it

class MarkupReader {
  public:
    explicit MarkupReader(std::string_view text) : m_rest(text) {}

    MarkedText Read() {
        while (!m_rest.empty()) {
            const size_t bracket = m_rest.find('[');
            m_result.text += m_rest.substr(0, bracket);
            if (bracket == std::string_view::npos) break;
            m_rest.remove_prefix(bracket);
            const size_t end = m_rest.find(']');
            if (end != std::string_view::npos && Take(m_rest.substr(1, end - 1))) {
                m_rest.remove_prefix(end + 1);
            } else {
                // Gives up the bracket alone and goes on right behind it, so a mark further on is
                // still found: in "[x [b]" the first bracket becomes text and [b] is read.
                m_result.text += '[';
                m_rest.remove_prefix(1);
                if (m_rest.starts_with(GUARD)) m_rest.remove_prefix(GUARD.size());
            }
        }
        // Empties the result, so a reader can be used once.
        return std::move(m_result);
    }

  private:
    bool Take(std::string_view code) {
        Color32 color;
        if (code == "-") {
            // Colours nest: [-] returns to the one before, and a surplus [-] changes nothing.
            if (!m_colors.empty()) m_colors.pop_back();
            Mark();
        } else if (ReadHexColor(code, color)) {
            m_colors.push_back(color);
            Mark();
        } else if (!TakeForm(code)) {
            const TextSymbol* symbol = FindTextSymbol(code);
            if (!symbol) return false;
            m_result.symbols.push_back({static_cast<uint32_t>(m_result.text.size()), symbol});
            m_result.text += INLINE_MARK;
        }
        return true;
    }

    bool TakeForm(std::string_view code) {
        const bool ends = code.starts_with('/');
        if (ends) code.remove_prefix(1);
        // The place of a letter gives its bit, b 1, i 2, u 4, s 8 and c 16, so the order must
        // match MarkedText::Form. Forms don't nest: one [/b] ends any number of [b].
        constexpr std::string_view LETTERS = "biusc";
        const size_t index = code.size() == 1 ? LETTERS.find(code[0]) : std::string_view::npos;
        if (index == std::string_view::npos) return false;
        const auto form = static_cast<uint8_t>(1 << index);
        m_form = static_cast<uint8_t>(ends ? m_form & ~form : m_form | form);
        Mark();
        return true;
    }

    void Mark() {
        auto& spans = m_result.spans;
        const auto begin = static_cast<uint32_t>(m_result.text.size());
        // The first span begins at 0 even if the first mark comes later: "ab[b]c" gives a plain
        // span at 0 and a bold one at 2. Marks at the same byte share one span.
        if (spans.empty()) spans.push_back({});
        if (spans.back().begin != begin) spans.push_back({begin});
        spans.back().color = m_colors.empty() ? Color32{} : m_colors.back();
        spans.back().form = static_cast<uint8_t>(m_form | (m_colors.empty() ? 0 : MarkedText::COLORED));
    }

    std::string_view m_rest;
    MarkedText m_result;
    std::vector<Color32> m_colors;
    uint8_t m_form = 0;
};

}  // namespace

// Writes the colour only on success. Six digits get full alpha: FF8000 becomes FF8000FF.
bool ReadHexColor(std::string_view code, Color32& color) {
    if (code.size() != 6 && code.size() != 8) return false;
    uint32_t value = 0;
    for (const char c : code) {
        const int digit = c >= '0' && c <= '9'   ? c - '0'
                          : c >= 'a' && c <= 'f' ? c - 'a' + 10
                          : c >= 'A' && c <= 'F' ? c - 'A' + 10
                                                 : -1;
        if (digit < 0) return false;
        value = value << 4 | static_cast<uint32_t>(digit);
    }
    if (code.size() == 6) value = value << 8 | 255;
    color = {static_cast<uint8_t>(value >> 24), static_cast<uint8_t>(value >> 16), static_cast<uint8_t>(value >> 8),
             static_cast<uint8_t>(value)};
    return true;
}

MarkedText ParseMarkup(std::string_view text) {
    return MarkupReader(text).Read();
}

std::string EscapeMarkup(std::string_view text) {
    std::string escaped;
    escaped.reserve(text.size());
    for (const char c : text) {
        escaped += c;
        if (c == '[') escaped += GUARD;
    }
    return escaped;
}

std::string StripMarkup(std::string_view text) {
    std::string plain = ParseMarkup(text).text;
    // The search goes on from the same place, because the text behind an erased mark moves up to
    // it.
    for (size_t at = plain.find(INLINE_MARK); at != std::string::npos; at = plain.find(INLINE_MARK, at)) {
        plain.erase(at, INLINE_MARK.size());
    }
    return plain;
}

// Finds the first span that begins after the byte and takes the one before it. With spans at 0 and
// 2, byte 1 belongs to the first and byte 2 to the second. The plain span is static, so the
// returned reference stays valid.
const MarkedText::Span& MarkedText::SpanAt(uint32_t byte) const {
    static const Span plain;
    const auto next = std::upper_bound(spans.begin(), spans.end(), byte,
                                       [](uint32_t value, const Span& span) { return value < span.begin; });
    return next == spans.begin() ? plain : *std::prev(next);
}

const TextSymbol* MarkedText::SymbolAt(uint32_t byte) const {
    for (const Symbol& symbol : symbols) {
        if (symbol.at == byte) return symbol.symbol;
    }
    return nullptr;
}

}  // namespace engine
