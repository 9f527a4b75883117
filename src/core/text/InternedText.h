#pragma once

#include <string>
#include <string_view>

namespace game {

// A text that is stored once and for good, so that short-lived records can use it without allocating. Only for texts of
// which there are few: names and captions, never amounts or what comes from other players. Main thread only.
class InternedText {
  public:
    InternedText() : InternedText(std::string_view()) {}
    InternedText(std::string_view text);
    InternedText(const char* text) : InternedText(std::string_view(text)) {}
    InternedText(const std::string& text) : InternedText(std::string_view(text)) {}

    const std::string& Text() const { return *m_text; }
    bool IsEmpty() const { return m_text->empty(); }
    friend bool operator==(InternedText, InternedText) = default;

  private:
    const std::string* m_text;
};

}  // namespace game
