#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace game {

// The lines of a text file, which end with a line feed, a carriage return, or both.
class LocLines {
  public:
    explicit LocLines(std::string_view text) : m_left(text) {}
    bool Next(std::string_view& line);
    int32_t Number() const { return m_number; }  // of the last line, from 1

  private:
    std::string_view m_left;
    int32_t m_number = 0;
};

// A text as files of texts hold it: between quotes, with \n for a line break and \u00A0 for a blank that doesn't break.
std::string ReadLocText(std::string_view quoted, bool hasEscapedQuotes);

}  // namespace game
