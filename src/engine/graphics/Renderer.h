#pragma once

#include <cstdint>
#include <span>
#include <string>

#include "engine/Math.h"
#include "engine/graphics/Texture.h"

namespace engine {

enum class RenderMode : uint8_t {
    Window,
    Offscreen,  // real pictures without a display server
    None,       // nothing is drawn, sizes still answer
};

// Both blend modes and all tints share one batch: only another texture, clip, view or target begins a new one.
enum class Blend : uint8_t { Normal, Additive };

struct Color32 {
    uint8_t r = 255, g = 255, b = 255, a = 255;
    constexpr Color32() = default;
    constexpr Color32(uint8_t r, uint8_t g, uint8_t b, uint8_t a = 255) : r(r), g(g), b(b), a(a) {}
    constexpr Color32(const Color& c) : r(Byte(c.r)), g(Byte(c.g)), b(Byte(c.b)), a(Byte(c.a)) {}
    friend constexpr bool operator==(Color32, Color32) = default;

  private:
    static constexpr uint8_t Byte(float value) { return static_cast<uint8_t>(Clamp01(value) * 255.0f + 0.5f); }
};

struct Vertex {
    Vector2 position;             // in the units of the view
    Vector2 uv;                   // 0 to 1, from the texture's lower left corner
    Color32 color;                // multiplied with the texture
    Color32 glow = {0, 0, 0, 0};  // added where the texture is opaque; its alpha isn't looked at
};

struct RendererOptions {
    RenderMode mode = RenderMode::Window;
    int width = 1280, height = 720;
    std::string title;
    bool fullscreen = false;
    bool waitForDisplay = true;  // at most one picture per refresh of the display
};

struct RenderStats {
    int batches = 0, triangles = 0;
};

// The one drawing surface. Main thread only. y grows upwards everywhere.
namespace Renderer {

// False if there is no way to draw: reported, and everything goes on as with RenderMode::None.
bool Start(const RendererOptions& options);
void Stop();
RenderMode Mode();

Vector2 WindowSize();    // in the units of the desktop
Vector2 DrawableSize();  // in pixels
void Resize(int width, int height);
void RaiseWindow();  // in front of other programs' windows, also when it was minimized

// Draws into a texture made for drawing, or onto the screen (nullptr). The view then spans the whole target in pixels.
void SetTarget(const TexturePtr& target);
// Sets the visible part of the plane (a camera's view) and the viewport's pixels in the target.
void SetView(const Rect& view);
void SetView(const Rect& view, const Rect& viewport);
// Leaves out what lies outside, in units of the view. Changing the view or target lifts it.
void SetClip(const Rect& clip);
void ClearClip();

// Between the view's units and pixels of the target.
Vector2 PixelsPerUnit();
Vector2 ToPixels(Vector2 position);
Vector2 FromPixels(Vector2 pixels);

void Clear(Color color);
void Draw(const TexturePtr& texture, std::span<const Vertex> vertices, std::span<const uint16_t> triangles,
          Blend blend = Blend::Normal);
// Four corners each: lower left, lower right, upper right, upper left.
void DrawQuads(const TexturePtr& texture, std::span<const Vertex> corners, Blend blend = Blend::Normal);
void DrawRect(const TexturePtr& texture, const Rect& where, const Rect& uv = {0, 0, 1, 1}, Color color = {},
              Blend blend = Blend::Normal);
// Shows the picture. `Stats` then tells what it took.
void Present();
const RenderStats& Stats();

// Reads back the picture drawn since the last Clear, before Present. Empty without a renderer.
Picture ReadPixels();
bool SaveScreenshot(const std::string& path);

// Facts about the graphics hardware, empty without a renderer.
std::string DeviceVendor();
std::string DeviceName();
std::string DeviceVersion();
std::string ShaderVersion();
int MaxTextureSize();

}  // namespace Renderer
}  // namespace engine
