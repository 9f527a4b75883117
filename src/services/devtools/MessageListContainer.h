/*
 * Keeps a growing list of coloured text lines and a start index, which adding and scrolling move
 * and from which the visible slice is copied.
 */
#pragma once

#include <algorithm>
#include <cstdint>
#include <string>
#include <vector>

namespace game {

// The lines of a console, of which a fixed number is seen. New ones scroll to the end.
class MessageListContainer {
  public:
    struct Line {
        std::string text, color;
    };

    explicit MessageListContainer(int32_t viewableLines = 0) : m_ViewableLines(viewableLines) {}

    void AddString(std::string text, std::string color) {
        m_Lines.push_back({std::move(text), std::move(color)});
        m_CurStartLine = LastStart();
    }
    // The result is shorter than the window while there are fewer lines than fit.
    std::vector<Line> GetViewableLines() const {
        const auto first = m_Lines.begin() + m_CurStartLine;
        return {first, first + std::min<std::ptrdiff_t>(m_ViewableLines, m_Lines.end() - first)};
    }
    void ScrollUp() { AdjustStartLine(-1); }
    void ScrollDown() { AdjustStartLine(1); }
    void PageUp() { AdjustStartLine(-m_ViewableLines); }
    void PageDown() { AdjustStartLine(m_ViewableLines); }
    // Scrolling past either end stops there: with 30 lines and 10 viewable, the start stays within
    // 0 to 20, so paging down from 15 gives 20.
    void AdjustStartLine(int32_t delta) { m_CurStartLine = std::clamp(m_CurStartLine + delta, 0, LastStart()); }

  private:
    int32_t LastStart() const { return std::max(0, static_cast<int32_t>(m_Lines.size()) - m_ViewableLines); }

    std::vector<Line> m_Lines;
    int32_t m_CurStartLine = 0, m_ViewableLines = 0;
};

}  // namespace game
