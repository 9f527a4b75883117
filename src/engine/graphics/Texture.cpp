/*
 * Creates, fills and frees OpenGL textures. Load, Decode and FromPicture lead to FromPixels, which
 * converts the pixels to RGBA, premultiplies their alpha and passes them to Upload; Unfilled and
 * ForDrawing call Upload without pixels. Each uploaded texture remembers the device it was made
 * on, and its handles count as 0 on any other. Without OpenGL a texture has just its size. Input
 * that is refused gives a Broken texture, so callers needn't check for null.
 */
#include "engine/graphics/Texture.h"

#include <fmt/format.h>

#include <algorithm>

#include "engine/Files.h"
#include "engine/Report.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/PixelFormats.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

bool IsTextureSize(int width, int height) {
    if (width > 0 && height > 0 && width <= MAX_PICTURE_SIDE && height <= MAX_PICTURE_SIDE) return true;
    Report(Severity::Error, fmt::format("A texture can't be {} × {} pixels", width, height));
    return false;
}

}  // namespace

// Acts on the texture that is bound at the time, so bind it first.
void ApplyTextureOptions(const GlFunctions& gl, TextureOptions options) {
    const GLint wrap = options.wrap == Wrap::Repeat ? GL_REPEAT : GL_CLAMP_TO_EDGE;
    const GLint near = options.filter == Filter::Point ? GL_NEAREST : GL_LINEAR;
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, wrap);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, wrap);
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, near);
    // Only the minifying filter can use mipmaps, so magnifying stays linear for Trilinear. Upload
    // and Fill must generate the mipmaps, or the texture would be incomplete.
    gl.TexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER,
                     options.filter == Filter::Trilinear ? GL_LINEAR_MIPMAP_LINEAR : near);
}

Texture::Texture(int width, int height, TextureOptions options)
    : m_width(width), m_height(height), m_options(options) {}

Texture::~Texture() {
    Release();
}

void Texture::Release() {
    const GlFunctions* gl = Gl();
    // On a new device the old numbers may belong to other textures, so they must not be deleted
    // there.
    if (!gl || m_device != GlDevice()) return;
    if (m_framebuffer) gl->DeleteFramebuffers(1, &m_framebuffer);
    if (m_handle) gl->DeleteTextures(1, &m_handle);
    m_framebuffer = m_handle = 0;
    ForgetGlBindings();
}

uint32_t Texture::Handle() const {
    return m_device == GlDevice() ? m_handle : 0;
}
uint32_t Texture::Framebuffer() const {
    return m_device == GlDevice() ? m_framebuffer : 0;
}

// Overwrites m_handle without freeing an earlier one, so it is for a new texture, once. Null
// reserves the storage and leaves its contents undefined.
void Texture::Upload(const uint8_t* premultiplied) {
    const GlFunctions* gl = Gl();
    if (!gl) return;
    m_device = GlDevice();
    gl->GenTextures(1, &m_handle);
    gl->BindTexture(GL_TEXTURE_2D, m_handle);
    ApplyTextureOptions(*gl, m_options);
    gl->TexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, m_width, m_height, 0, GL_RGBA, GL_UNSIGNED_BYTE, premultiplied);
    if (m_options.filter == Filter::Trilinear) gl->GenerateMipmap(GL_TEXTURE_2D);
    MarkTextureChanged(m_handle);
    ForgetGlBindings();
}

TexturePtr Texture::FromPixels(int width, int height, PixelFormat format, std::span<const uint8_t> pixels,
                               TextureOptions options) {
    // Broken itself comes through here with one pixel and its 4 bytes, which pass both checks, so
    // the two don't call each other for ever.
    if (!IsTextureSize(width, height)) return Broken();
    if (pixels.size() < PixelDataSize(format, width, height)) {
        Report(Severity::Error, fmt::format("Too few bytes for a texture of {} × {} pixels", width, height));
        return Broken();
    }
    const TexturePtr texture(new Texture(width, height, options));
    if (!Gl()) return texture;
    std::vector<uint8_t> rgba = DecodePixels(format, width, height, pixels);
    PremultiplyAlpha(rgba);
    texture->Upload(rgba.data());
    return texture;
}

TexturePtr Texture::FromPicture(const Picture& picture, TextureOptions options) {
    if (picture.IsEmpty()) return Broken();
    const size_t row = static_cast<size_t>(picture.width) * 4;
    std::vector<uint8_t> upward(picture.pixels.size());
    // Pictures begin with their top row and OpenGL with the bottom one. In a picture 3 rows high,
    // row 0 goes to row 2.
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(&picture.pixels[row * y], row, &upward[row * (picture.height - 1 - y)]);
    return FromPixels(picture.width, picture.height, PixelFormat::RGBA32, upward, options);
}

TexturePtr Texture::Decode(std::span<const uint8_t> bytes, const std::string& name, TextureOptions options) {
    int width = 0, height = 0;
    // With nothing to draw on, the size is all that anyone asks for.
    if (!Gl() && ReadPngSize(bytes, width, height)) return TexturePtr(new Texture(width, height, options));
    return FromPicture(Picture::Decode(bytes, name), options);
}

TexturePtr Texture::Load(const std::string& path, TextureOptions options) {
    std::vector<uint8_t> bytes;
    return ReadFile(path, bytes) ? Decode(bytes, path, options) : Broken();
}

TexturePtr Texture::Unfilled(int width, int height, TextureOptions options) {
    if (!IsTextureSize(width, height)) return Broken();
    const TexturePtr texture(new Texture(width, height, options));
    texture->Upload(nullptr);
    return texture;
}

TexturePtr Texture::ForDrawing(int width, int height, TextureOptions options) {
    const TexturePtr texture = Unfilled(width, height, options);
    const GlFunctions* gl = Gl();
    if (!gl || texture->IsBroken()) return texture;
    // Quads that are still queued have to reach the current target before another framebuffer is
    // bound.
    FlushRenderer();
    gl->GenFramebuffers(1, &texture->m_framebuffer);
    gl->BindFramebuffer(GL_FRAMEBUFFER, texture->m_framebuffer);
    gl->FramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture->m_handle, 0);
    if (gl->CheckFramebufferStatus(GL_FRAMEBUFFER) != GL_FRAMEBUFFER_COMPLETE)
        Report(Severity::Error, fmt::format("Can't draw into a texture of {} × {} pixels", width, height));
    // A scissor box would also limit the clear and leave undefined pixels outside it.
    gl->Disable(GL_SCISSOR_TEST);
    gl->ClearColor(0, 0, 0, 0);
    gl->Clear(GL_COLOR_BUFFER_BIT);
    ForgetGlBindings();
    return texture;
}

const TexturePtr& Texture::White() {
    static TexturePtr s_white;
    static uint32_t s_device = 0;
    // A new device needs a new pixel. The old texture's Release then leaves the new device's
    // handles alone, as its m_device no longer matches.
    if (!s_white || s_device != GlDevice()) {
        static constexpr uint8_t PIXEL[] = {255, 255, 255, 255};
        s_device = GlDevice();
        s_white = FromPixels(1, 1, PixelFormat::RGBA32, PIXEL);
    }
    return s_white;
}

TexturePtr Texture::Broken() {
    static constexpr uint8_t PIXEL[] = {0, 0, 0, 0};
    // Each call makes a new texture, so the mark below touches no one else's.
    const TexturePtr texture = FromPixels(1, 1, PixelFormat::RGBA32, PIXEL);
    texture->m_broken = true;
    return texture;
}

void Texture::Update(int x, int y, int width, int height, std::span<const uint8_t> rgba) {
    // Quads queued earlier must still be drawn with the old pixels. Fill leaves out this flush.
    FlushRenderer();
    Fill(x, y, width, height, rgba);
}

void Texture::Fill(int x, int y, int width, int height, std::span<const uint8_t> rgba) {
    // Subtracting avoids the overflow that x + width could have. In a texture 64 wide, x 48 leaves
    // room for a width of 16.
    const bool inside = x >= 0 && y >= 0 && width > 0 && height > 0 && width <= m_width - x && height <= m_height - y;
    if (!inside || rgba.size() < PixelDataSize(PixelFormat::RGBA32, width, height))
        return Report(Severity::Error, "A texture's new part doesn't fit");
    const GlFunctions* gl = Gl();
    // Without a device, or after it was replaced, there is nothing to fill and the call has no
    // effect.
    if (!gl || !Handle()) return;
    // The caller's pixels are read-only and premultiplying works in place, hence the copy.
    std::vector<uint8_t> premultiplied(rgba.begin(), rgba.end());
    PremultiplyAlpha(premultiplied);
    gl->BindTexture(GL_TEXTURE_2D, m_handle);
    gl->TexSubImage2D(GL_TEXTURE_2D, 0, x, y, width, height, GL_RGBA, GL_UNSIGNED_BYTE, premultiplied.data());
    // The smaller levels still show the old pixels until they are made anew.
    if (m_options.filter == Filter::Trilinear) gl->GenerateMipmap(GL_TEXTURE_2D);
    MarkTextureChanged(m_handle);
    ForgetGlBindings();
}

}  // namespace engine
