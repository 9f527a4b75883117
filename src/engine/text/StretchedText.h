#pragma once

#include <utility>

namespace engine {

// While an instance exists, texts are drawn with glyphs of a few fixed sizes, stretched to the wanted size. So texts
// that a camera zooms don't need new glyphs for every size in between.
class StretchedText {
  public:
    explicit StretchedText(bool isOn) : m_before(std::exchange(s_isOn, isOn)) {}
    ~StretchedText() { s_isOn = m_before; }
    StretchedText(const StretchedText&) = delete;
    StretchedText& operator=(const StretchedText&) = delete;
    static bool IsOn() { return s_isOn; }

  private:
    static inline bool s_isOn = false;
    bool m_before;
};

}  // namespace engine
