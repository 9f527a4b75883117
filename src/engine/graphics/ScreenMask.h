#pragma once

#include <array>
#include <cstdint>

namespace engine {

struct GlFunctions;

// Limits drawing to many parts of the screen at once. With a scissor box each part would need calls of its own, and
// without a graphics card calls cost more than pixels.
class ScreenMask {
  public:
    // Prepares the mask for the two textures of this size that serve as the screen in turn. Returns false if there can
    // be none.
    bool Fit(const GlFunctions& gl, int width, int height, std::array<uint32_t, 2> framebuffers);

    void Begin(const GlFunctions& gl);           // what is drawn next marks the parts
    void Use(const GlFunctions& gl) const;       // from now on drawing shows only there
    static void Release(const GlFunctions& gl);  // and here everywhere again

  private:
    uint32_t m_buffer = 0;
    int m_mark = 0;  // the stencil value of the current parts
};

}  // namespace engine
