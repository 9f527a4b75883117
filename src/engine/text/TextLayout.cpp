// Lays text out: characters, lines, direction.
#include <unicode/ubidi.h>
#include <unicode/ubrk.h>
#include <unicode/uchar.h>
#include <unicode/ushape.h>
#include <unicode/utf16.h>
#include <unicode/utf8.h>

#include <algorithm>

#include "engine/text/Font.h"
#include "engine/text/FontFace.h"

namespace engine {
namespace {

// One paragraph in UTF-16, as the Unicode library wants it, with the way back to the bytes it came from.
struct Paragraph {
    std::u16string text;
    // The byte offset where the unit's character begins. Both halves of a surrogate pair carry the
    // same one.
    std::vector<uint32_t> sources;  // one for each unit
    bool rightToLeft = false;       // holds any such character
};

// Covers the Hebrew and Arabic blocks and their presentation forms. Only paragraphs with such a
// character go through shaping and reordering.
bool RunsRightToLeft(UChar32 code) {
    return (code >= 0x590 && code < 0x900) || (code >= 0xFB1D && code < 0xFDFF) || (code >= 0xFE70 && code < 0xFEFF);
}

// Reads from `position` up to a line feed or the end and leaves `position` behind what it read, so
// repeated calls walk through the text.
Paragraph ReadParagraph(std::string_view utf8, size_t& position) {
    Paragraph paragraph;
    const auto length = static_cast<int64_t>(utf8.size());
    auto i = static_cast<int64_t>(position);
    while (i < length) {
        const auto source = static_cast<uint32_t>(i);
        UChar32 code = 0;
        // Malformed bytes come out as U+FFFD, so `code` is never negative.
        U8_NEXT_OR_FFFD(utf8.data(), i, length, code);
        if (code == '\n') break;
        // Drops control characters, among them the carriage return, so lines that end in "\r\n"
        // work too. The line feed has to be tested before this.
        if (code < 32 && code != '\t') continue;
        char16_t units[2];
        int32_t count = 0;
        U16_APPEND_UNSAFE(units, count, code);
        paragraph.text.append(units, static_cast<size_t>(count));
        paragraph.sources.insert(paragraph.sources.end(), static_cast<size_t>(count), source);
        paragraph.rightToLeft = paragraph.rightToLeft || RunsRightToLeft(code);
    }
    position = static_cast<size_t>(i);
    return paragraph;
}

// Joins Arabic letters. Where two become one, the second unit turns into U+200B, which shows nothing.
void ShapeLetters(Paragraph& paragraph) {
    // Has the same length as the text, so each unit still matches its entry in `sources`.
    std::u16string shaped(paragraph.text.size(), u'\0');
    UErrorCode status = U_ZERO_ERROR;
    const auto length = static_cast<int32_t>(shaped.size());
    u_shapeArabic(paragraph.text.data(), length, shaped.data(), length,
                  U_SHAPE_LETTERS_SHAPE | U_SHAPE_LENGTH_FIXED_SPACES_NEAR | U_SHAPE_TEXT_DIRECTION_LOGICAL, &status);
    // The letters then stay unjoined but readable.
    if (U_FAILURE(status)) return;
    // A blank that wasn't there before marks the unit that a joined pair, such as lam and alef,
    // has left over.
    for (size_t i = 0; i < shaped.size(); ++i)
        if (shaped[i] == u' ' && paragraph.text[i] != u' ') shaped[i] = u'\u200b';
    paragraph.text = std::move(shaped);
}

// Such characters get no width and no letter spacing, and no font is searched for them.
bool ShowsNothing(char32_t code) {
    return code == 0x200B || (code >= 0x200C && code <= 0x200F) || code == 0xFEFF;
}

// Run reads one paragraph at a time, AddParagraph cuts it into lines, AddLine places the glyphs
// from the left, and Align moves the lines once the widest is known. All of them add to m_block,
// which Run moves out at the end, so an instance serves for a single text.
class TextLayouter {
  public:
    TextLayouter(const TextStyle& style, const InlineWidth& inlineWidth) : m_style(style), m_inlineWidth(inlineWidth) {
        m_block.fontSize = style.size;
        m_block.bold = style.bold;
    }

    TextBlock Run(std::string_view utf8) {
        size_t position = 0;
        // The body runs at least once, so even an empty text gets one line. Align relies on that
        // when it takes one from the number of lines.
        do {
            Paragraph paragraph = ReadParagraph(utf8, position);
            if (paragraph.rightToLeft) ShapeLetters(paragraph);
            AddParagraph(paragraph);
            // A line feed at the very end opens one more, empty line.
            if (position == utf8.size() && !utf8.empty() && utf8.back() == '\n' && !m_closed) {
                m_closed = true;
                AddLine(Paragraph{}, 0, 0);
            }
        } while (position < utf8.size());
        Align();
        return std::move(m_block);
    }

  private:
    uint8_t FormAt(uint32_t source) const {
        return static_cast<uint8_t>((m_style.bold ? TEXT_BOLD : TEXT_PLAIN) |
                                    (m_style.formAt ? m_style.formAt(source) : 0));
    }

    float Advance(char32_t code, uint32_t source) const {
        // The caller gives the width of a picture, found by its byte offset. Letter spacing isn't
        // added to it.
        if (code == INLINE_OBJECT) return m_inlineWidth ? m_inlineWidth(source) : 0;
        if (ShowsNothing(code)) return 0;
        const float advance =
            FontFaces::Find(code == '\t' ? U' ' : code, FormAt(source) & TEXT_BOLD).advance * m_style.size;
        // A tab is as wide as four blanks but gets the letter spacing once: with blanks of 5 it
        // takes 20 plus the spacing.
        return (code == '\t' ? 4 * advance : advance) + m_style.letterSpacing;
    }

    float Kerning(char32_t left, char32_t right) const {
        // A zero on the left means the line has just begun.
        if (left == 0 || left == INLINE_OBJECT || right == INLINE_OBJECT) return 0;
        return FontFaces::Kerning(FontFaces::Find(left, m_style.bold), FontFaces::Find(right, m_style.bold)) *
               m_style.size;
    }

    // The first unit that no longer fits when the line begins at `first`.
    size_t Fit(const Paragraph& paragraph, size_t first) const {
        float width = 0;
        char32_t previous = 0;
        size_t i = first;
        while (i < paragraph.text.size()) {
            const size_t start = i;
            UChar32 code = 0;
            U16_NEXT(paragraph.text.data(), i, paragraph.text.size(), code);
            // Adds up the same advances and kerning as AddUnit, so that a line which fits here
            // also fits when it is placed. A change to one needs the same in the other.
            width += Advance(static_cast<char32_t>(code), paragraph.sources[start]) +
                     Kerning(previous, static_cast<char32_t>(code));
            // Blanks may reach beyond the edge.
            if (width > m_style.maxWidth + 0.01f && !u_isWhitespace(code)) return std::max(start, first);
            previous = static_cast<char32_t>(code);
        }
        // The rest of the paragraph fits, which ends the loop in AddParagraph.
        return i;
    }

    void AddParagraph(const Paragraph& paragraph) {
        const size_t length = paragraph.text.size();
        size_t first = 0;
        // Without a maximum width a paragraph stays on one line.
        if (m_style.maxWidth > 0) {
            UBreakIterator* breaks = nullptr;
            for (size_t end = Fit(paragraph, first); end < length; end = Fit(paragraph, first)) {
                // The break search is costly and is only set up for paragraphs that don't fit on
                // one line.
                if (!breaks) breaks = Breaks(paragraph);
                // Finds the last break before its argument, and the added one lets a break exactly
                // at `end` count. If the "t" of "three" at 8 no longer fits in "one two three",
                // the search from 9 gives 8 and the line is "one two ".
                const int32_t fitting = breaks ? ubrk_preceding(breaks, static_cast<int32_t>(end) + 1) : UBRK_DONE;
                if (fitting > static_cast<int32_t>(first)) {
                    end = static_cast<size_t>(fitting);
                } else {  // a word longer than the line: split it, but never a character
                    // Even when not one character fits, the line takes one. Otherwise `first`
                    // would stay put and the loop would never end.
                    if (end == first) ++end;
                    // Don't cut between the halves of a surrogate pair.
                    if (end < length && U16_IS_TRAIL(paragraph.text[end])) ++end;
                }
                AddLine(paragraph, first, end);
                first = end;
                // The split may have used up the text, and going on would add an empty line.
                if (first >= length) return;
            }
        }
        // Also gives an empty paragraph its line.
        AddLine(paragraph, first, length);
    }

    // A line may break on both sides of a picture. One that touches a word on a single side belongs to it, as in
    // "2,500[food]?", and breaks like a letter.
    static const std::u16string& TextForBreaks(const std::u16string& text) {
        // The break iterator reads this text without copying it, so it has to live on after the
        // call. It keeps the length of the original, so positions found in one hold for the other.
        static std::u16string s_text;
        s_text = text;
        // For the first unit, `i - 1` wraps around to the largest size_t, fails the range test and
        // counts as not touching.
        const auto touches = [&text](size_t i) {
            return i < text.size() && !u_isWhitespace(text[i]) && !u_ispunct(text[i]);
        };
        // A picture between a letter and a blank becomes an "x". Between two letters or two blanks
        // it stays, and lines may break around it.
        for (size_t i = 0; i < text.size(); ++i)
            if (text[i] == INLINE_OBJECT && touches(i - 1) != touches(i + 1)) s_text[i] = u'x';
        return s_text;
    }

    static UBreakIterator* Breaks(const Paragraph& paragraph) {
        // One iterator is opened and kept for all texts. Each call points it to another paragraph,
        // so only the latest one may be in use.
        static UBreakIterator* s_breaks = nullptr;
        UErrorCode status = U_ZERO_ERROR;
        if (!s_breaks) s_breaks = ubrk_open(UBRK_LINE, "en", nullptr, 0, &status);
        if (s_breaks)
            ubrk_setText(s_breaks, TextForBreaks(paragraph.text).data(), static_cast<int32_t>(paragraph.text.size()),
                         &status);
        // On failure AddParagraph splits lines wherever the room ends.
        return U_SUCCESS(status) ? s_breaks : nullptr;
    }

    void AddLine(const Paragraph& paragraph, size_t first, size_t end) {
        const auto glyph = static_cast<uint32_t>(m_block.glyphs.size());
        const float height = FontFaces::LineHeight() * m_style.size * m_style.lineSpacing;
        // Heights count upwards from the top edge of the block, so baselines are negative. With
        // size 20, an ascender of 0.93, a line height of 1.16 and spacing 1, they are -18.6, -41.8
        // and so on.
        const float baseline =
            -FontFaces::Ascender() * m_style.size - static_cast<float>(m_block.lines.size()) * height;
        m_pen = {0, baseline};
        m_previous = 0;
        m_lineWidth = 0;
        if (paragraph.rightToLeft)
            AddMixedUnits(paragraph, first, end);
        else
            for (size_t i = first; i < end;) AddUnit(paragraph, i, false);
        m_block.lines.push_back({glyph, static_cast<uint32_t>(m_block.glyphs.size()) - glyph, baseline, m_lineWidth});
    }

    // Adds the character at `i` and moves `i` behind it.
    void AddUnit(const Paragraph& paragraph, size_t& i, bool mirrored) {
        // Read first, because U16_NEXT moves `i` past the character.
        const uint32_t source = paragraph.sources[i];
        UChar32 read = 0;
        U16_NEXT(paragraph.text.data(), i, paragraph.text.size(), read);
        const auto code = static_cast<char32_t>(mirrored ? u_charMirror(read) : read);
        const float advance = Advance(code, source);
        // Moves the pen before the glyph is stored, so the kerning shifts this glyph and all that
        // follow.
        m_pen.x += Kerning(m_previous, code);
        m_block.glyphs.push_back({code, source, m_pen, advance, FormAt(source)});
        m_pen.x += advance;
        m_previous = code;
        if (!u_isWhitespace(read)) m_lineWidth = m_pen.x;  // blanks at the end don't count
    }

    void AddMixedUnits(const Paragraph& paragraph, size_t first, size_t end) {
        UErrorCode status = U_ZERO_ERROR;
        UBiDi* whole = ubidi_open();
        UBiDi* line = ubidi_open();
        // The whole paragraph is analysed before the line is cut out, since the direction of a
        // character can depend on text in other lines. The first character with a clear direction
        // sets the base; without one it is left to right.
        ubidi_setPara(whole, paragraph.text.data(), static_cast<int32_t>(paragraph.text.size()), UBIDI_DEFAULT_LTR,
                      nullptr, &status);
        // An empty range would be an error here, so an empty line simply has no runs. A failed
        // step leaves the line without glyphs in the same way.
        if (end > first) ubidi_setLine(whole, static_cast<int32_t>(first), static_cast<int32_t>(end), line, &status);
        const int32_t runs = U_SUCCESS(status) && end > first ? ubidi_countRuns(line, &status) : 0;
        // Runs come in the order they are seen, from left to right, so the pen only has to move
        // on.
        for (int32_t run = 0; run < runs; ++run) {
            int32_t start = 0, length = 0;
            const bool backwards = ubidi_getVisualRun(line, run, &start, &length) == UBIDI_RTL;
            const size_t from = first + static_cast<size_t>(start), to = from + static_cast<size_t>(length);
            if (!backwards) {
                for (size_t i = from; i < to;) AddUnit(paragraph, i, false);
                continue;
            }
            // The pen moves right while the run reads to the left, so its characters are added
            // from last to first. Brackets are mirrored, as "(" has to look like ")" here.
            for (size_t i = to; i > from;) {
                U16_BACK_1(paragraph.text.data(), from, i);
                // AddUnit moves its index forwards, so it gets a copy and `i` keeps walking back.
                size_t next = i;
                AddUnit(paragraph, next, true);
            }
        }
        // The line refers to data of the whole paragraph, so it is closed first.
        ubidi_close(line);
        ubidi_close(whole);
    }

    void Align() {
        for (const TextLine& line : m_block.lines) m_block.size.x = std::max(m_block.size.x, line.width);
        const float height = FontFaces::LineHeight() * m_style.size;
        // The line spacing applies between lines only: three lines of height 20 with spacing 1.5
        // take 20 * (1 + 2 * 1.5) = 80.
        m_block.size.y = height * (1 + static_cast<float>(m_block.lines.size() - 1) * m_style.lineSpacing);
        if (m_style.align == TextAlign::Left) return;
        const float part = m_style.align == TextAlign::Center ? 0.5f : 1.0f;
        // The room left over is measured against the widest line, not maxWidth. A centred line of
        // 60 in a block of 100 moves by 20.
        for (const TextLine& line : m_block.lines)
            for (uint32_t i = line.first; i < line.first + line.count; ++i)
                m_block.glyphs[i].position.x += (m_block.size.x - line.width) * part;
    }

    const TextStyle& m_style;
    const InlineWidth& m_inlineWidth;
    TextBlock m_block;
    // Where the next glyph goes; x starts at zero in each line.
    Vector2 m_pen;
    char32_t m_previous = 0;
    float m_lineWidth = 0;
    bool m_closed = false;
};

}  // namespace

TextBlock LayoutText(std::string_view utf8, const TextStyle& style, const InlineWidth& inlineWidth) {
    return TextLayouter(style, inlineWidth).Run(utf8);
}

float LineHeight(float size) {
    return FontFaces::LineHeight() * size;
}

}  // namespace engine
