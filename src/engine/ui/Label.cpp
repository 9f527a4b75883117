/*
 * Turns a string into placed glyphs and draws them, together with inline symbols and lines under
 * or through the text. A change that affects the layout marks the text stale and queues the label
 * with UiTree. UpdateText then takes the marks out, lays out what remains and fits block and
 * rectangle to each other by the overflow mode. Spans and symbols are found by a glyph's byte
 * offset in the marked text, so m_marked and m_block must stem from the same update. Draw calls
 * UpdateText first and then renews the glyph colours.
 */
#include "engine/ui/Label.h"

#include <unicode/uchar.h>
#include <unicode/utf8.h>

#include <algorithm>

#include "engine/ui/Atlas.h"
#include "engine/ui/UiTree.h"

namespace engine {
namespace {

constexpr float SYMBOL_HEIGHT = 1.2f;   // of the letters' size
constexpr float SYMBOL_MIDDLE = 0.36f;  // above the baseline
constexpr float SYMBOL_MARGIN = 0.1f;   // on both sides, but not before a punctuation mark

// The width follows from the frame's proportions: at font size 20 and scale 1, a frame of 64 by 32
// becomes 48 by 24. A frame without height gets width 0 instead of a division by zero.
Vector2 SymbolSize(const TextSymbol& symbol, const SpriteFrame& frame, float fontSize) {
    const float height = fontSize * SYMBOL_HEIGHT * symbol.scale;
    return {frame.size.y > 0 ? height * frame.size.x / frame.size.y : 0, height};
}

// `behind` is the text after the symbol. At font size 20 the margins add 4 units, but 2 before a
// comma, so that the mark stays close. An unknown symbol or one without a frame takes no room.
float SymbolAdvance(const TextSymbol* symbol, float fontSize, std::string_view behind) {
    const AtlasPtr atlas = symbol ? symbol->FindAtlas() : nullptr;
    const SpriteFrame* frame = atlas ? atlas->Find(symbol->frame) : nullptr;
    if (!frame || frame->size.y <= 0) return 0;
    const bool isBeforeMark = !behind.empty() && std::string_view(".,:;!?)").find(behind[0]) != std::string_view::npos;
    return SymbolSize(*symbol, *frame, fontSize).x + fontSize * SYMBOL_MARGIN * (isBeforeMark ? 1 : 2);
}

// Whether a line ends within a word of a Latin, Greek or Cyrillic script. Other scripts may break anywhere.
bool SplitsWord(const TextBlock& block) {
    constexpr char32_t FIRST_OF_OTHERS = 0x530;
    const auto isLetter = [](char32_t code) { return code < FIRST_OF_OTHERS && u_isalpha(static_cast<UChar32>(code)); };
    for (size_t i = 1; i < block.lines.size(); ++i) {
        const TextLine &line = block.lines[i - 1], &next = block.lines[i];
        // An empty line has no glyph to compare.
        if (line.count == 0 || next.count == 0) continue;
        const TextGlyph &last = block.glyphs[line.first + line.count - 1], &first = block.glyphs[next.first];
        const uint32_t lengthOfLast = U8_LENGTH(static_cast<UChar32>(last.code));
        // Two letters belong to one word if no byte lies between them in the source. With a
        // one-byte letter at 4, a next line that starts at 5 splits the word; after a space it
        // would start at 6.
        if (isLetter(last.code) && isLetter(first.code) && first.source == last.source + lengthOfLast) return true;
    }
    return false;
}

}  // namespace

void Label::SetText(std::string_view text) {
    if (m_text == text) return;
    m_text = text;
    MarkText();
}

void Label::MarkText() {
    // A stale label isn't queued twice. The flag is true from the start, so a new label is queued
    // by OnEnable instead.
    if (m_textStale) return;
    m_textStale = true;
    UiTree::AddLabel(this);
}

void Label::OnEnable() {
    Widget::OnEnable();
    if (m_textStale) UiTree::AddLabel(this);
}

void Label::OnSizeChanged() {
    // A Free label is laid out without regard to its rectangle, and a size that UpdateText sets
    // itself must not ask for another layout.
    if (!m_updating && m_overflow != Overflow::Free) MarkText();
}

void Label::SetOutline(Color color, float width) {
    // Outline and shadow don't enter the layout, and Draw reads them each time, so the text
    // needn't be marked.
    m_look.outlineColor = color;
    m_look.outline = width;
}

void Label::SetShadow(Color color, Vector2 offset) {
    m_look.shadowColor = color;
    m_look.shadow = offset;
}

// --- layout

TextBlock Label::LayOut(float size) const {
    TextStyle style;
    style.size = size;
    style.bold = m_bold;
    style.align = m_align;
    // A width of 0 turns wrapping off. A single line is laid out in full, and Shrink or Clamp
    // deals with what is too long.
    style.maxWidth = m_overflow == Overflow::Free || m_maxLines == 1 ? 0 : Width();
    style.lineSpacing = m_lineSpacing;
    style.letterSpacing = m_letterSpacing;
    if (!m_marked.spans.empty()) {
        // The mask picks the right bits only while TEXT_BOLD and TEXT_SLANTED equal BOLD and
        // SLANTED of MarkedText.
        style.formAt = [this](uint32_t at) { return m_marked.SpanAt(at).form & (TEXT_BOLD | TEXT_SLANTED); };
    }
    return LayoutText(m_marked.text, style, [this, size](uint32_t at) {
        constexpr size_t SIGN = 3;  // the bytes that stand for the symbol
        return SymbolAdvance(m_marked.SymbolAt(at), size, std::string_view(m_marked.text).substr(at + SIGN));
    });
}

void Label::UpdateText() {
    // Changing the rectangle below may lead back here through OnSizeChanged; m_updating ends such
    // a call at once. As the text counts as stale until the last line, MarkText has no effect
    // during the update either.
    if (!m_textStale || m_updating) return;
    m_updating = true;
    m_marked = m_markup ? ParseMarkup(m_text) : MarkedText{m_text, {}, {}};
    m_block = LayOut(m_fontSize);
    switch (m_overflow) {
        case Overflow::Shrink:
            Shrink();
            break;
        case Overflow::Clamp:
            Clamp();
            break;
        case Overflow::ResizeHeight: {
            const Rect before = RectInParent();
            ChangeSize({Width(), m_block.size.y});
            // The upper edge is kept: a rectangle from 10 to 30 whose text needs 50 units ends up
            // from -20 to 30.
            SetRect({before.x, before.YMax() - Height(), Width(), Height()});  // it grows downwards
            break;
        }
        case Overflow::Free:
            ChangeSize(m_block.size);
            break;
    }
    // RefreshColors compares the number of glyphs, which would miss a new text of the same length,
    // so the old colours must go here.
    m_colors.clear();
    m_updating = false;
    m_textStale = false;
}

// Finds the largest font size that fits, by bisection.
void Label::Shrink() {
    constexpr float SMALLEST_FOR_WORDS = 0.7f;  // of the wanted size; below it, words may be split
    // Half a unit of tolerance absorbs rounding. At a wanted size of 22, a split word rules out
    // sizes from 15.4 upwards; smaller ones may split.
    const auto fits = [this](const TextBlock& block) {
        const float leading = LineHeight(block.fontSize) - block.fontSize;  // may reach beyond the rectangle
        return block.size.x <= Width() + 0.5f && block.size.y <= Height() + leading + 0.5f &&
               (m_maxLines == 0 || static_cast<int>(block.lines.size()) <= m_maxLines) &&
               (block.fontSize < m_fontSize * SMALLEST_FOR_WORDS || !SplitsWord(block));
    };
    // In a rectangle without area no size would fit, so the text keeps the wanted one.
    if (fits(m_block) || Width() <= 0 || Height() <= 0) return;
    constexpr int STEPS = 6;
    float low = std::min(m_fontSize, 6.0f), high = m_fontSize;
    // The smallest size is taken without a test, so there is a block even if nothing fits. From 6
    // to 22, the first try is 14, then 18 if that fits or 10 if not; six halvings narrow the range
    // to a quarter of a unit.
    m_block = LayOut(low);
    for (int i = 0; i < STEPS; ++i) {
        const float middle = (low + high) * 0.5f;
        TextBlock block = LayOut(middle);
        if (fits(block)) {
            low = middle;
            m_block = std::move(block);
        } else {
            high = middle;
        }
    }
}

void Label::Clamp() {
    const float lineHeight = LineHeight(m_block.fontSize) * m_lineSpacing;
    // A line counts if at least four fifths of it fit: height 50 with lines of 26 gives 1.92 +
    // 0.2, so two lines. One line is kept in any case.
    size_t lines = std::max<size_t>(static_cast<size_t>(Height() / std::max(lineHeight, 1.0f) + 0.2f), 1);
    if (m_maxLines > 0) lines = std::min(lines, static_cast<size_t>(m_maxLines));
    if (m_block.lines.size() > lines) {
        m_block.lines.resize(lines);
        // Glyphs stand in the order of their lines, so the end of the last line kept is also the
        // end of the glyphs kept.
        m_block.glyphs.resize(m_block.lines.back().first + m_block.lines.back().count);
        m_block.size.y = lineHeight * static_cast<float>(lines);
    }
    if (m_maxLines == 1 && m_block.size.x > Width()) {
        const float edge = Width();
        std::erase_if(m_block.glyphs,
                      [edge](const TextGlyph& glyph) { return glyph.position.x + glyph.advance > edge; });
        // With a maximum of one line, the cut above has left just this one, so it owns all
        // remaining glyphs.
        m_block.lines.front().count = static_cast<uint32_t>(m_block.glyphs.size());
        m_block.size.x = edge;
    }
}

Vector2 Label::PrintedSize() {
    UpdateText();
    return m_block.size;
}

const TextBlock& Label::Block() {
    UpdateText();
    return m_block;
}

// Uses the block as it stands, so the text must be up to date before the call. Text larger than
// the rectangle makes the room negative and sticks out: centred and 10 units too wide, it starts 5
// units left of the edge.
Vector2 Label::TextOrigin() const {
    const Rect rect = LocalRect();
    const Vector2 room = rect.Size() - m_block.size;
    const float x = m_align == TextAlign::Left ? 0 : m_align == TextAlign::Center ? room.x * 0.5f : room.x;
    const float y = m_verticalAlign == VerticalAlign::Top      ? 0
                    : m_verticalAlign == VerticalAlign::Middle ? room.y * 0.5f
                                                               : room.y;
    return {rect.x + x, rect.YMax() - y};
}

// --- drawing

void Label::RefreshColors() {
    const Color tint = GetColor();
    // Without spans the list stays empty. Otherwise it holds one colour for each glyph, in the
    // same order, which DrawLines relies on.
    if (m_marked.spans.empty() || (m_coloredWith == tint && m_colors.size() == m_block.glyphs.size())) return;
    m_coloredWith = tint;
    m_colors.clear();
    for (const TextGlyph& glyph : m_block.glyphs) {
        const MarkedText::Span& span = m_marked.SpanAt(glyph.source);
        const Color32 own = span.color;
        const auto tinted = [](uint8_t value, float by) {
            // Adding 0.5 rounds to the nearest value instead of cutting off: 201 by half is 101,
            // not 100.
            return static_cast<uint8_t>(static_cast<float>(value) * Clamp01(by) + 0.5f);
        };
        // Text between [c] and [/c] that has no colour mark of its own is still tinted.
        const bool untinted = span.form & MarkedText::UNTINTED && span.form & MarkedText::COLORED;
        m_colors.push_back(
            untinted ? own : Color32{tinted(own.r, tint.r), tinted(own.g, tint.g), tinted(own.b, tint.b), own.a});
    }
}

void Label::Draw(float alpha) {
    UpdateText();
    if (m_block.glyphs.empty()) return;
    RefreshColors();
    const float scale = Object().World().scale.x;
    // TextOrigin needs the finished block, so this must come after UpdateText.
    const Vector2 upperLeft = Object().TransformPoint(TextOrigin()).XY();
    TextLook look = m_look;
    look.color = GetColor().WithAlpha(GetColor().a * alpha);
    DrawText(m_block, upperLeft, look, scale, m_colors);
    if (!m_marked.spans.empty()) DrawLines(upperLeft, scale, look.color.a);
    if (!m_marked.symbols.empty()) DrawSymbols(upperLeft, scale, look.color.a);
}

void Label::DrawSymbols(Vector2 upperLeft, float scale, float alpha) const {
    for (const TextGlyph& glyph : m_block.glyphs) {
        // The character may also occur in the text itself; no symbol is found for it then, and it
        // is passed over below.
        if (glyph.code != INLINE_OBJECT) continue;
        const TextSymbol* symbol = m_marked.SymbolAt(glyph.source);
        const AtlasPtr atlas = symbol ? symbol->FindAtlas() : nullptr;
        const SpriteFrame* frame = atlas ? atlas->Find(symbol->frame) : nullptr;
        if (!frame) continue;
        const float size = m_block.fontSize;
        const Vector2 area = SymbolSize(*symbol, *frame, size);
        // Centres the symbol on a height above the baseline: at font size 20, one 24 high reaches
        // from -4.8 to 19.2.
        const Vector2 corner = glyph.position + Vector2{size * SYMBOL_MARGIN, size * SYMBOL_MIDDLE - area.y * 0.5f};
        const Vector2 low = upperLeft + corner * scale;
        Renderer::DrawRect(atlas->sprites->TextureOf(*frame), {low.x, low.y, area.x * scale, area.y * scale}, frame->uv,
                           {1, 1, 1, alpha});
    }
}

// Lines below and through the text.
void Label::DrawLines(Vector2 upperLeft, float scale, float alpha) const {
    const float size = m_block.fontSize, thickness = std::max(size * 0.07f, 1.0f);
    for (size_t i = 0; i < m_block.glyphs.size(); ++i) {
        const TextGlyph& glyph = m_block.glyphs[i];
        const uint8_t form = m_marked.SpanAt(glyph.source).form;
        // `height` is a share of the font size, from the baseline. Each glyph draws a piece as
        // wide as its advance, so the pieces of neighbours join into one line.
        const auto draw = [&](float height) {
            const Vector2 low = upperLeft + (glyph.position + Vector2{0, size * height}) * scale;
            const Color32 own = m_colors[i];
            constexpr float TOP = 255;
            Renderer::DrawRect(Texture::White(), {low.x, low.y, glyph.advance * scale, thickness * scale}, {0, 0, 1, 1},
                               {own.r / TOP, own.g / TOP, own.b / TOP, own.a / TOP * alpha});
        };
        if (form & MarkedText::UNDERLINED) draw(-0.14f);
        if (form & MarkedText::STRUCK) draw(0.27f);
    }
}

}  // namespace engine
