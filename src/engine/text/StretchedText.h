#pragma once

#include <utility>

namespace engine {

// While one exists, texts are drawn from a few sizes of glyphs, stretched to what is wanted. Those that a camera zooms
// then need no new glyphs for every size on the way.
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
