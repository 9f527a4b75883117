/*
 * Marks parts of the screen by number in one stencil buffer, which both framebuffers share. After
 * a successful Fit, Begin makes drawing write a fresh number, Use lets through only the pixels
 * that hold it, and Release ends the test.
 */
#include "engine/graphics/ScreenMask.h"

#include "engine/graphics/Gl.h"

namespace engine {
namespace {

constexpr int LAST_MARK = 255;
constexpr GLuint ALL_BITS = 0xFF;

}  // namespace

bool ScreenMask::Fit(const GlFunctions& gl, int width, int height, std::array<uint32_t, 2> framebuffers) {
    if (m_buffer == 0) gl.GenRenderbuffers(1, &m_buffer);
    gl.BindRenderbuffer(GL_RENDERBUFFER, m_buffer);
    gl.RenderbufferStorage(GL_RENDERBUFFER, GL_STENCIL_INDEX8, width, height);
    m_mark = LAST_MARK;  // so the next Begin clears the buffer
    bool isComplete = true;
    for (const GLuint framebuffer : framebuffers) {
        gl.BindFramebuffer(GL_FRAMEBUFFER, framebuffer);
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, m_buffer);
        if (gl.CheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) continue;
        // A framebuffer left incomplete couldn't be drawn to at all, so the buffer is taken off
        // again.
        gl.FramebufferRenderbuffer(GL_FRAMEBUFFER, GL_STENCIL_ATTACHMENT, GL_RENDERBUFFER, 0);
        isComplete = false;
    }
    ForgetGlBindings();
    return isComplete;
}

void ScreenMask::Begin(const GlFunctions& gl) {
    // A new number outdates the older marks without a clear. Only after 255 is the buffer wiped to
    // 0, and the marks start over at 1.
    if (m_mark == LAST_MARK) {
        gl.ClearStencil(0);
        gl.Clear(GL_STENCIL_BUFFER_BIT);
        m_mark = 0;
    }
    gl.Enable(GL_STENCIL_TEST);
    gl.StencilFunc(GL_ALWAYS, ++m_mark, ALL_BITS);
    gl.StencilOp(GL_KEEP, GL_KEEP, GL_REPLACE);
}

void ScreenMask::Use(const GlFunctions& gl) const {
    gl.StencilFunc(GL_EQUAL, m_mark, ALL_BITS);
    gl.StencilOp(GL_KEEP, GL_KEEP, GL_KEEP);
}

void ScreenMask::Release(const GlFunctions& gl) {
    gl.Disable(GL_STENCIL_TEST);
}

}  // namespace engine
