/*
 * Collects textured triangles and draws them in as few calls as their order allows. Draw and
 * DrawQuads append to shared vertex and index lists; a new batch starts when the texture, view or
 * clip changes. FlushRenderer uploads the lists and issues one call per batch whose texture is
 * ready. Whatever depends on finished drawing or changes the target flushes first: Clear,
 * SetTarget, Resize, ReadPixels and Present. Without a device, drawing does nothing, while views,
 * clips and sizes still work.
 */
#include "engine/Renderer.h"

#include <SDL.h>

#include <cmath>
#include <optional>
#include <tuple>
#include <vector>

#include "engine/Gl.h"
#include "engine/GlDevice.h"
#include "engine/Report.h"
#include "engine/TextureLoading.h"

namespace engine {
namespace {

constexpr size_t MAX_WAITING_VERTICES = 65536;  // what 16-bit indices reach

// Whole pixels of the target, counted from its lower left corner as glScissor expects.
struct PixelBox {
    int x, y, width, height;
    friend bool operator==(const PixelBox&, const PixelBox&) = default;
};

// Triangles that are drawn in one call.
struct Batch {
    TexturePtr texture;
    Rect view, viewport;
    std::optional<PixelBox> clip;
    // Where the batch starts in the shared index list. It ends where the next one starts, or at
    // the end of the list.
    size_t firstIndex;
};

struct RendererState {
    RenderMode mode = RenderMode::None;
    Vector2 size{1280, 720};  // where there is no window to ask
    TexturePtr screen;        // stands for the screen when there is no window
    TexturePtr target;
    Rect view, viewport;
    std::optional<PixelBox> clip;

    // Draw calls that are queued until the end of the frame. Until then texture uploads don't block: a GPU
    // that is still drawing from a texture makes whoever changes it wait.
    std::vector<Batch> batches;
    // Shared by all batches. Indices count from the start of this list, not of the batch, hence
    // the limit on waiting vertices.
    std::vector<Vertex> vertices;
    std::vector<uint16_t> triangles;
    // Must be true whenever the list of batches is empty, because BeginPiece looks at the last
    // batch otherwise.
    bool batchEnded = true;  // by another view or clip
    // Counts grow in the first and move to the second in Present, so that Stats shows a complete
    // frame.
    RenderStats frame, lastFrame;

    // The current GPU state.
    uint32_t boundTexture = 0;
    // False after a change of target; the framebuffer is then bound just before it is needed.
    bool targetBound = false;
};
RendererState s_renderer;

Vector2 TargetSize() {
    if (!s_renderer.target) return Renderer::DrawableSize();
    return {static_cast<float>(s_renderer.target->Width()), static_cast<float>(s_renderer.target->Height())};
}

// Framebuffer 0 is the window's own. An offscreen renderer has its screen texture instead.
void BindTarget(const GlFunctions& gl) {
    if (s_renderer.targetBound) return;
    const TexturePtr& target = s_renderer.target ? s_renderer.target : s_renderer.screen;
    gl.BindFramebuffer(GL_FRAMEBUFFER, target ? target->Framebuffer() : 0);
    s_renderer.targetBound = true;
}

void ApplyView(const GlFunctions& gl, const Rect& view, const Rect& port) {
    gl.Viewport(RoundHalfAway(port.x), RoundHalfAway(port.y), RoundHalfAway(port.width), RoundHalfAway(port.height));
    const float scaleX = 2 / view.width, scaleY = 2 / view.height;
    SetGlView(scaleX, scaleY, -1 - view.x * scaleX, -1 - view.y * scaleY);
}

// The scissor test stays on in GL until it is turned off, so having no clip needs a call too.
void ApplyClip(const GlFunctions& gl, const std::optional<PixelBox>& clip) {
    if (!clip) return gl.Disable(GL_SCISSOR_TEST);
    gl.Enable(GL_SCISSOR_TEST);
    gl.Scissor(clip->x, clip->y, clip->width, clip->height);
}

// Opens room for a piece with this texture; false if there is nothing to draw on.
bool BeginPiece(const TexturePtr& texture, size_t vertices) {
    const Rect& view = s_renderer.view;
    if (!Gl() || vertices == 0 || view.width == 0 || view.height == 0) return false;
    // Must come before the batch is opened: a flush empties the lists and ends the batch.
    // Otherwise base + index could exceed 16 bits.
    if (s_renderer.vertices.size() + vertices > MAX_WAITING_VERTICES) FlushRenderer();
    // A piece without a texture uses the white one.
    const TexturePtr& used = texture ? texture : Texture::White();
    // Only the last batch is considered. Joining an earlier one with the same texture would change
    // what is drawn on top.
    if (s_renderer.batchEnded || s_renderer.batches.back().texture != used)
        s_renderer.batches.push_back({used, view, s_renderer.viewport, s_renderer.clip, s_renderer.triangles.size()});
    s_renderer.batchEnded = false;
    return true;
}

// The blend mode travels in each vertex's glow alpha, replacing what the caller put there. Normal
// and additive pieces can therefore share a batch.
void AddVertices(std::span<const Vertex> vertices, Blend blend) {
    const size_t first = s_renderer.vertices.size();
    s_renderer.vertices.insert(s_renderer.vertices.end(), vertices.begin(), vertices.end());
    const uint8_t additive = blend == Blend::Additive ? 255 : 0;
    for (size_t i = first; i < s_renderer.vertices.size(); ++i) s_renderer.vertices[i].glow.a = additive;
}

}  // namespace

// For code that binds textures or framebuffers on its own. Without this, the next flush could
// trust a stale record and skip a bind that it needs.
void ForgetGlBindings() {
    s_renderer.boundTexture = 0;
    s_renderer.targetBound = false;
}

// Draws all that waits, in the order in which it was queued, and leaves the lists empty.
void FlushRenderer() {
    const GlFunctions* gl = Gl();
    const auto& [batches, vertices, triangles] =
        std::tie(s_renderer.batches, s_renderer.vertices, s_renderer.triangles);
    if (gl && !batches.empty()) {
        // Two passes, so that every texture is asked for before the first wait.
        for (const Batch& batch : batches) WantTexture(*batch.texture);
        for (const Batch& batch : batches) AwaitTexture(*batch.texture);
        gl->BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size() * sizeof(Vertex)), vertices.data(),
                       GL_STREAM_DRAW);
        gl->BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size() * sizeof(uint16_t)),
                       triangles.data(), GL_STREAM_DRAW);
        // The last batch that was really drawn. Skipped ones don't count, since their view and
        // clip never reached the GPU. It starts as null, so each flush sets view and clip anew,
        // whatever Clear left behind.
        const Batch* before = nullptr;
        for (const Batch& batch : batches) {
            const uint32_t handle = batch.texture->Handle();
            if (!handle) continue;  // still on its way
            BindTarget(*gl);
            if (!before || before->view != batch.view || before->viewport != batch.viewport)
                ApplyView(*gl, batch.view, batch.viewport);
            if (!before || before->clip != batch.clip) ApplyClip(*gl, batch.clip);
            if (handle != s_renderer.boundTexture) gl->BindTexture(GL_TEXTURE_2D, handle);
            s_renderer.boundTexture = handle;
            // With batches starting at 0 and 6 and 18 indices in all, the first draws 6 and the
            // second 12. Batches lie side by side in the vector, so [1] is the next one.
            const size_t end = &batch == &batches.back() ? triangles.size() : (&batch)[1].firstIndex;
            // The start is given in bytes: index 6 lies at byte 12.
            gl->DrawElements(GL_TRIANGLES, static_cast<GLsizei>(end - batch.firstIndex), GL_UNSIGNED_SHORT,
                             reinterpret_cast<const void*>(batch.firstIndex * sizeof(uint16_t)));
            before = &batch;
        }
        // Batches skipped for lack of a texture are counted too.
        s_renderer.frame.batches += static_cast<int>(batches.size());
        s_renderer.frame.triangles += static_cast<int>(triangles.size() / 3);
    }
    s_renderer.batches.clear();
    s_renderer.vertices.clear();
    s_renderer.triangles.clear();
    s_renderer.batchEnded = true;
}

namespace Renderer {

// Starts afresh, even if already running. False means that a wanted device didn't start; the mode
// is then None and the calls below still work. The mode must be set before Resize, which creates
// the offscreen screen only in that mode.
bool Start(const RendererOptions& options) {
    Stop();
    s_renderer.size = {static_cast<float>(std::max(1, options.width)), static_cast<float>(std::max(1, options.height))};
    const bool drawing = options.mode != RenderMode::None && StartGlDevice(options);
    s_renderer.mode = drawing ? options.mode : RenderMode::None;
    if (s_renderer.mode == RenderMode::Offscreen) Resize(options.width, options.height);
    SetTarget(nullptr);
    return drawing || options.mode == RenderMode::None;
}

// The state is reset before the device stops, so its textures are let go while the device still
// exists. Waiting pieces are dropped undrawn.
void Stop() {
    s_renderer = {};
    StopGlDevice();
}

RenderMode Mode() {
    return s_renderer.mode;
}

// In the units of the window system. On dense displays this can be smaller than DrawableSize,
// which counts pixels.
Vector2 WindowSize() {
    if (s_renderer.mode != RenderMode::Window) return s_renderer.size;
    int width = 0, height = 0;
    SDL_GetWindowSize(GlWindow(), &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

Vector2 DrawableSize() {
    if (s_renderer.mode != RenderMode::Window) return s_renderer.size;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(GlWindow(), &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

// Waiting pieces are drawn first, at the old size. Each side is kept between 1 and
// MAX_PICTURE_SIDE.
void Resize(int width, int height) {
    FlushRenderer();
    width = std::clamp(width, 1, MAX_PICTURE_SIDE);
    height = std::clamp(height, 1, MAX_PICTURE_SIDE);
    if (s_renderer.mode == RenderMode::Window) SDL_SetWindowSize(GlWindow(), width, height);
    s_renderer.size = {static_cast<float>(width), static_cast<float>(height)};
    if (s_renderer.mode == RenderMode::Offscreen) s_renderer.screen = Texture::ForDrawing(width, height);
    // Binds the new screen and resets the view. While a texture is the target its view stays, and
    // the later return to the screen does the same work.
    if (!s_renderer.target) SetTarget(nullptr);
}

void SetTitle(const std::string& title) {
    if (s_renderer.mode == RenderMode::Window) SDL_SetWindowTitle(GlWindow(), title.c_str());
}

// Null returns to the screen. Batches don't record their target, so waiting ones must be drawn
// before it changes. View and clip are reset to the whole target, in pixels; if the texture is
// refused, the former target and view remain.
void SetTarget(const TexturePtr& target) {
    FlushRenderer();
    if (target && Gl() && !target->Framebuffer()) {
        Report(Severity::Error, "Only a texture made for drawing can be drawn into");
        return;
    }
    s_renderer.target = target;
    s_renderer.targetBound = false;
    const Vector2 size = TargetSize();
    SetView({0, 0, size.x, size.y});
}

void SetView(const Rect& view) {
    const Vector2 size = TargetSize();
    SetView(view, {0, 0, size.x, size.y});
}

// Setting the same view again doesn't split the batch, but the clip is dropped in either case.
// Call SetClip after this, since it converts with the current view.
void SetView(const Rect& view, const Rect& viewport) {
    if (s_renderer.view != view || s_renderer.viewport != viewport) {
        s_renderer.view = view;
        s_renderer.viewport = viewport;
        s_renderer.batchEnded = true;
    }
    ClearClip();
}

// A view 1280 wide on a viewport of 2560 pixels gives 2. A view without size gives zero, which
// FromPixels checks before it divides.
Vector2 PixelsPerUnit() {
    const Rect &view = s_renderer.view, &port = s_renderer.viewport;
    if (view.width == 0 || view.height == 0) return {};
    return {port.width / view.width, port.height / view.height};
}

Vector2 ToPixels(Vector2 position) {
    const Vector2 unit = PixelsPerUnit();
    return {s_renderer.viewport.x + (position.x - s_renderer.view.x) * unit.x,
            s_renderer.viewport.y + (position.y - s_renderer.view.y) * unit.y};
}

Vector2 FromPixels(Vector2 pixels) {
    const Vector2 unit = PixelsPerUnit();
    if (unit.x == 0 || unit.y == 0) return {};
    return {s_renderer.view.x + (pixels.x - s_renderer.viewport.x) / unit.x,
            s_renderer.view.y + (pixels.y - s_renderer.viewport.y) / unit.y};
}

void SetClip(const Rect& clip) {
    const Vector2 low = ToPixels({clip.x, clip.y}), high = ToPixels({clip.XMax(), clip.YMax()});
    // The edges are rounded, not the size, so clips that share an edge meet without a gap. An area
    // from 10.4 to 20.6 becomes 10 to 21, width 11.
    const int x = RoundHalfAway(low.x), y = RoundHalfAway(low.y);
    const int right = RoundHalfAway(high.x), top = RoundHalfAway(high.y);
    // GL rejects a negative width or height; an inverted area becomes an empty one.
    const PixelBox box{x, y, std::max(0, right - x), std::max(0, top - y)};
    if (s_renderer.clip == box) return;
    s_renderer.clip = box;
    s_renderer.batchEnded = true;
}

void ClearClip() {
    if (!s_renderer.clip) return;
    s_renderer.clip.reset();
    s_renderer.batchEnded = true;
}

// Clears the target inside the current clip; the viewport doesn't limit it. Waiting pieces go
// first, or they would appear on top of the cleared area.
void Clear(Color color) {
    const GlFunctions* gl = Gl();
    if (!gl) return;
    FlushRenderer();
    BindTarget(*gl);
    // A clip otherwise reaches the GPU only with a batch, so it may not be set there yet.
    ApplyClip(*gl, s_renderer.clip);
    // Colours in the target are multiplied by alpha: (1, 0.5, 0, 0.5) is cleared as (0.5, 0.25, 0,
    // 0.5).
    gl->ClearColor(color.r * color.a, color.g * color.a, color.b * color.a, color.a);
    gl->Clear(GL_COLOR_BUFFER_BIT);
}

// Indices count from the first of the given vertices and must come in threes, because the pieces
// of a batch lie end to end in one list.
void Draw(const TexturePtr& texture, std::span<const Vertex> vertices, std::span<const uint16_t> triangles,
          Blend blend) {
    // A flush can't make room for more than this, so larger pieces are refused before anything is
    // queued.
    if (vertices.size() > MAX_WAITING_VERTICES) return Report(Severity::Error, "Too many vertices for one piece");
    if (!BeginPiece(texture, vertices.size())) return;
    // Read after BeginPiece, which may have emptied the list.
    const size_t base = s_renderer.vertices.size();
    for (const uint16_t index : triangles) {
        if (index >= vertices.size()) {
            // Takes back this piece's indices: if the one at position 4 is wrong, 4 were already
            // added. Its vertices haven't been added yet.
            s_renderer.triangles.resize(s_renderer.triangles.size() - (&index - triangles.data()));
            return Report(Severity::Error, "A triangle names a vertex that doesn't exist");
        }
        s_renderer.triangles.push_back(static_cast<uint16_t>(base + index));
    }
    AddVertices(vertices, blend);
}

// Takes four corners per quad, in order around its edge. Long lists are split into pieces that fit
// the vertex limit.
void DrawQuads(const TexturePtr& texture, std::span<const Vertex> corners, Blend blend) {
    while (corners.size() >= 4) {
        // Rounded down to whole quads: of 10 corners 8 are drawn, and the loop ends with the 2
        // left over.
        const auto piece = corners.first(std::min(corners.size(), MAX_WAITING_VERTICES) / 4 * 4);
        corners = corners.subspan(piece.size());
        if (!BeginPiece(texture, piece.size())) return;
        size_t base = s_renderer.vertices.size();
        AddVertices(piece, blend);
        // Each quad becomes two triangles that share the diagonal from corner 0 to corner 2.
        for (; base < s_renderer.vertices.size(); base += 4)
            for (const int corner : {0, 1, 2, 0, 2, 3})
                s_renderer.triangles.push_back(static_cast<uint16_t>(base + corner));
    }
}

// Corners run counter-clockwise from the lower left, as DrawQuads needs them.
void DrawRect(const TexturePtr& texture, const Rect& where, const Rect& uv, Color color, Blend blend) {
    const Vertex corners[] = {{{where.x, where.y}, {uv.x, uv.y}, color},
                              {{where.XMax(), where.y}, {uv.XMax(), uv.y}, color},
                              {{where.XMax(), where.YMax()}, {uv.XMax(), uv.YMax()}, color},
                              {{where.x, where.YMax()}, {uv.x, uv.YMax()}, color}};
    DrawQuads(texture, corners, blend);
}

void Present() {
    FlushRenderer();
    if (s_renderer.mode == RenderMode::Window) SDL_GL_SwapWindow(GlWindow());
    // Without a display nothing else keeps pictures from piling up unfinished.
    if (s_renderer.mode == RenderMode::Offscreen) Gl()->Finish();
    // After the flush, so that the frame's last batches are counted as well.
    s_renderer.lastFrame = s_renderer.frame;
    s_renderer.frame = {};
}

const RenderStats& Stats() {
    return s_renderer.lastFrame;
}

// Reads the current target, including what was still waiting, with the top row first and colours
// no longer multiplied by alpha. Empty without a device.
Picture ReadPixels() {
    const GlFunctions* gl = Gl();
    if (!gl) return {};
    FlushRenderer();
    BindTarget(*gl);
    const Vector2 size = TargetSize();
    Picture picture{static_cast<int>(size.x), static_cast<int>(size.y), {}};
    const size_t row = static_cast<size_t>(picture.width) * 4;
    std::vector<uint8_t> upward(row * picture.height);
    gl->ReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, upward.data());
    for (size_t i = 0; i < upward.size(); i += 4) {
        const unsigned alpha = upward[i + 3];
        // Alpha 0 would divide by zero, and 255 changes nothing.
        if (alpha == 0 || alpha == 255) continue;
        // A stored 100 at alpha 128 becomes 199. A colour above its alpha would exceed a byte and
        // ends at 255.
        for (size_t c = i; c < i + 3; ++c) upward[c] = static_cast<uint8_t>(std::min(255u, upward[c] * 255u / alpha));
    }
    picture.pixels.resize(upward.size());
    // GL delivers the lowest row first, so the rows are copied in reverse.
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(&upward[row * y], row, &picture.pixels[row * (picture.height - 1 - y)]);
    return picture;
}

bool SaveScreenshot(const std::string& path) {
    return ReadPixels().SavePng(path);
}

std::string DeviceVendor() {
    return GlText(GL_VENDOR);
}
std::string DeviceName() {
    return GlText(GL_RENDERER);
}
std::string DeviceVersion() {
    return GlText(GL_VERSION);
}
std::string ShaderVersion() {
    return GlText(GL_SHADING_LANGUAGE_VERSION);
}

// 0 if there is no device.
int MaxTextureSize() {
    GLint size = 0;
    if (const GlFunctions* gl = Gl()) gl->GetIntegerv(GL_MAX_TEXTURE_SIZE, &size);
    return size;
}

}  // namespace Renderer
}  // namespace engine
