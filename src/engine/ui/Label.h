#pragma once

#include <string>
#include <string_view>

#include "engine/text/Font.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Widget.h"

namespace engine {

// A text. It is laid out in the frame's layout stage, or when its size is asked for; setting the same text again costs
// nothing.
class Label : public Widget {
  public:
    enum class Overflow : uint8_t {
        Shrink,        // smaller letters until it fits into the rectangle
        Clamp,         // what doesn't fit is left out
        ResizeHeight,  // the rectangle grows downwards with the text
        Free,          // the rectangle is as big as the text
    };
    enum class VerticalAlign : uint8_t { Top, Middle, Bottom };

    const std::string& Text() const { return m_text; }
    void SetText(std::string_view text);

    float FontSize() const { return m_fontSize; }
    void SetFontSize(float size) { Change(m_fontSize, size); }
    void SetBold(bool bold) { Change(m_bold, bold); }
    void SetAlign(TextAlign align) { Change(m_align, align); }
    void SetVerticalAlign(VerticalAlign align) { m_verticalAlign = align; }
    void SetOverflow(Overflow overflow) { Change(m_overflow, overflow); }
    Overflow GetOverflow() const { return m_overflow; }
    void SetMaxLines(int lines) { Change(m_maxLines, lines); }  // 0: any number; 1 never wraps
    void SetLineSpacing(float factor) { Change(m_lineSpacing, factor); }
    void SetLetterSpacing(float units) { Change(m_letterSpacing, units); }
    void SetMarkup(bool markup) { Change(m_markup, markup); }  // off for what a player types
    void SetOutline(Color color, float width);
    void SetShadow(Color color, Vector2 offset);

    Vector2 PrintedSize();     // what the text takes up
    const TextBlock& Block();  // as it is laid out
    const MarkedText& Marked() const { return m_marked; }
    Vector2 TextOrigin() const;  // upper left corner of the text, around the object's place

    void UpdateText();  // at once, instead of in the layout stage
    void Draw(float alpha) override;
    void OnEnable() override;

  protected:
    void OnSizeChanged() override;

  private:
    template <class T>
    void Change(T& field, T value) {
        if (field == value) return;
        field = value;
        MarkText();
    }
    void MarkText();
    TextBlock LayOut(float size) const;
    void Shrink();
    void Clamp();
    void RefreshColors();
    void DrawSymbols(Vector2 upperLeft, float scale, float alpha) const;
    void DrawLines(Vector2 upperLeft, float scale, float alpha) const;

    std::string m_text;
    float m_fontSize = 22;
    bool m_bold = false;
    bool m_markup = true;
    TextAlign m_align = TextAlign::Center;
    VerticalAlign m_verticalAlign = VerticalAlign::Middle;
    Overflow m_overflow = Overflow::Shrink;
    int m_maxLines = 0;
    float m_lineSpacing = 1, m_letterSpacing = 0;
    TextLook m_look;

    MarkedText m_marked;
    TextBlock m_block;
    std::vector<Color32> m_colors;
    Color m_coloredWith;
    bool m_textStale = true;
    bool m_updating = false;
};

}  // namespace engine
