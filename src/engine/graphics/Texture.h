#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>

#include "engine/graphics/Picture.h"

namespace engine {

enum class Filter : uint8_t { Point, Bilinear, Trilinear };
enum class Wrap : uint8_t { Clamp, Repeat };
enum class PixelFormat : uint8_t { RGBA32, RGB24, RGBA16, A8, DXT1, DXT5 };

struct TextureOptions {
    Filter filter = Filter::Bilinear;
    Wrap wrap = Wrap::Clamp;
};

class Texture;
using TexturePtr = std::shared_ptr<Texture>;

// A picture on the GPU. Texture coordinates run from 0 to 1 from the lower left corner. Without a renderer a texture
// keeps its size and draws nothing. No function here returns a missing texture: what can't be read is reported and
// becomes a small transparent one.
class Texture {
  public:
    static TexturePtr Load(const std::string& path, TextureOptions options = {});
    // The same, but only the size is read inside the call. The picture is decoded in the background, and is transparent
    // until then.
    static TexturePtr LoadLater(const std::string& path, TextureOptions options = {});
    // Begins a frame's uploads, which HandOverTextures does. With `all`, uploads everything here, and waits for it.
    static void FinishLoading(bool all);
    static void StopLoading();
    static TexturePtr Decode(std::span<const uint8_t> bytes, const std::string& name, TextureOptions options = {});
    static TexturePtr FromPicture(const Picture& picture, TextureOptions options = {});
    // Raw pixels with straight alpha, the lowest row first.
    static TexturePtr FromPixels(int width, int height, PixelFormat format, std::span<const uint8_t> pixels,
                                 TextureOptions options = {});
    // Room for Fill. Until a part is filled it may show anything.
    static TexturePtr Unfilled(int width, int height, TextureOptions options = {});
    // Something to draw into: see Renderer::SetTarget.
    static TexturePtr ForDrawing(int width, int height, TextureOptions options = {});
    static const TexturePtr& White();
    static TexturePtr Broken();

    ~Texture();
    Texture(const Texture&) = delete;
    Texture& operator=(const Texture&) = delete;

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    bool IsBroken() const { return m_broken; }
    TextureOptions Options() const { return m_options; }
    // Replaces a part: RGBA, straight alpha, the lowest row first.
    void Update(int x, int y, int width, int height, std::span<const uint8_t> rgba);
    // The same for a part that nothing has been drawn from yet, which is much faster within a picture.
    void Fill(int x, int y, int width, int height, std::span<const uint8_t> rgba);

    uint32_t Handle() const;       // for the renderer alone; 0 when there is none
    uint32_t Framebuffer() const;  // 0 unless made for drawing

  private:
    friend class TextureLoader;
    enum class Presence : uint8_t { There, Resting, Coming };  // on the GPU

    Texture(int width, int height, TextureOptions options);
    void Upload(const uint8_t* premultiplied);
    void Release();

    int m_width, m_height;
    TextureOptions m_options;
    bool m_broken = false;
    uint32_t m_handle = 0, m_framebuffer = 0;
    uint32_t m_device = 0;  // which start of the renderer the handles belong to
    mutable Presence m_presence = Presence::There;
    mutable uint32_t m_lastWanted = 0;  // in which frame
};

}  // namespace engine
