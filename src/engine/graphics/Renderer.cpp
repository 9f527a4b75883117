/*
 * Collects what is drawn and sends it to OpenGL in few calls, redrawing only those parts of the
 * screen that differ from the last picture. Draw and DrawQuads queue pieces, grouped into batches,
 * in s_renderer; FlushRenderer scrolls the old picture, finds changed tiles by hashes, merges
 * pieces into draw calls and draws them into the screen's texture, which Present then shows in the
 * window. A new view or clip only ends the batch, while a new target flushes the queue first.
 * Start has to come before drawing; without a device, draws are dropped.
 */
#include "engine/graphics/Renderer.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/Report.h"
#include "engine/graphics/Gl.h"
#include "engine/graphics/GlDevice.h"
#include "engine/graphics/ScreenMask.h"
#include "engine/graphics/ScreenTiles.h"
#include "engine/graphics/TextureLoading.h"

namespace engine {
namespace {

constexpr size_t MAX_WAITING_VERTICES = 65536;  // what 16-bit indices reach

// Triangles that share texture, view and clip.
struct Batch {
    TexturePtr texture;
    Rect view, viewport;
    std::optional<PixelBox> clip;
    // There is no end: the pieces reach up to the first one of the next batch, or to the last of
    // all.
    size_t firstPiece;

    bool SharesState(const Batch& other) const {
        return texture == other.texture && view == other.view && viewport == other.viewport && clip == other.clip;
    }
};

// A quad, or all triangles of one call. It ends where the next one begins.
struct Piece {
    PixelBox area;  // what it may cover
    size_t firstVertex, firstIndex;
    // Links the pieces of a call, which needn't be neighbours. The call's lastPiece ends the
    // chain; a 0 here doesn't.
    size_t next = 0;  // in its draw call
};

// Pieces of one or more batches that share their state.
struct DrawCall {
    // A coarse grid over the target tells roughly what the call covers.
    static constexpr int GRID = 32;
    // The rows from first to last, both included, and a bit for each column.
    struct Footprint {
        int firstRow, lastRow;
        uint32_t columns;
    };

    // Points into s_renderer.batches, so calls are only good until the batches change.
    // CollectCalls builds them anew at each flush.
    const Batch* batch;
    size_t firstPiece, lastPiece;
    std::array<uint32_t, GRID> covered{};  // a bit for each column
    size_t firstIndex = 0, indices = 0;    // of its triangles among those that are sent

    // May say yes for areas that merely share a cell, but not no for areas that overlap. A mistake
    // thus costs a draw call and leaves the order right.
    bool MayTouch(const Footprint& place) const {
        for (int row = place.firstRow; row <= place.lastRow; ++row)
            if (covered[row] & place.columns) return true;
        return false;
    }
    void Cover(const Footprint& place) {
        for (int row = place.firstRow; row <= place.lastRow; ++row) covered[row] |= place.columns;
    }
};

struct RendererState {
    RenderMode mode = RenderMode::None;
    Vector2 size{1280, 720};  // where there is no window to ask
    TexturePtr screen;        // keeps the picture, so that the next frame draws only what differs
    TexturePtr otherScreen;   // takes its place when the picture scrolls
    TexturePtr target;        // nullptr: the screen
    Rect view, viewport;
    std::optional<PixelBox> clip;
    // Kept by UpdateSeen, which has to run after each change of target, viewport or clip.
    PixelBox seen;  // part of the target within the viewport and the clip

    // Draw calls that are queued until the end of the frame. Until then texture uploads don't block: a GPU
    // that is still drawing from a texture makes whoever changes it wait.
    std::vector<Batch> batches;
    std::vector<Piece> pieces;
    std::vector<Vertex> vertices;
    std::vector<uint16_t> triangles;
    std::optional<Color32> clear;  // of the screen, before the batches
    Rect world;                    // the view in which it was cleared
    bool batchEnded = true;        // by another view or clip
    RenderStats frame, lastFrame;
    float changedShare = 0, lastChangedShare = 0;  // of the screen, in this frame and the last; 1 for each scroll

    ScreenTiles tiles;
    ScreenMask mask;
    bool hasMask = false;
    PictureScroll scroll;
    bool hasScreenChanged = true;  // since it was last presented
    std::vector<uint16_t> sentTriangles;
    std::vector<DrawCall> calls;
    std::unordered_map<uint32_t, uint64_t> textureChanges;  // by handle
    uint64_t changes = 0;

    // The current GPU state.
    uint32_t boundTexture = 0;
    bool targetBound = false;
};
RendererState s_renderer;

Vector2 TargetSize() {
    if (!s_renderer.target) return Renderer::DrawableSize();
    return {static_cast<float>(s_renderer.target->Width()), static_cast<float>(s_renderer.target->Height())};
}

void BindTarget(const GlFunctions& gl) {
    if (s_renderer.targetBound) return;
    // Framebuffer 0, the window's own, is used only where there is neither a target nor a screen
    // texture.
    const TexturePtr& target = s_renderer.target ? s_renderer.target : s_renderer.screen;
    gl.BindFramebuffer(GL_FRAMEBUFFER, target ? target->Framebuffer() : 0);
    s_renderer.targetBound = true;
}

void ApplyView(const GlFunctions& gl, const Rect& view, const Rect& port) {
    gl.Viewport(RoundHalfAway(port.x), RoundHalfAway(port.y), RoundHalfAway(port.width), RoundHalfAway(port.height));
    // Scale and offset take the view to the range from -1 to 1. For x from 100 to 300 they are
    // 0.01 and -2, so 100 becomes 1 - 2 = -1 and 300 becomes 3 - 2 = 1. A side of 0 would divide
    // by zero, which is why AddPiece queues nothing for such a view.
    const float scaleX = 2 / view.width, scaleY = 2 / view.height;
    SetGlView(scaleX, scaleY, -1 - view.x * scaleX, -1 - view.y * scaleY);
}

void ApplyClip(const GlFunctions& gl, const std::optional<PixelBox>& clip) {
    if (!clip) return gl.Disable(GL_SCISSOR_TEST);
    gl.Enable(GL_SCISSOR_TEST);
    // OpenGL refuses negative sizes with an error and would keep the former box.
    gl.Scissor(clip->x, clip->y, std::max(0, clip->width), std::max(0, clip->height));
}

void ClearTarget(const GlFunctions& gl, Color32 color) {
    // The targets hold premultiplied colours, so the colour is multiplied by its alpha here.
    const float full = 255, alpha = static_cast<float>(color.a) / full;
    gl.ClearColor(static_cast<float>(color.r) / full * alpha, static_cast<float>(color.g) / full * alpha,
                  static_cast<float>(color.b) / full * alpha, alpha);
    // Obeys the scissor box, so the caller has to set or lift the clip first.
    gl.Clear(GL_COLOR_BUFFER_BIT);
}

PixelBox WholeTarget() {
    const Vector2 size = TargetSize();
    return {0, 0, static_cast<int>(size.x), static_cast<int>(size.y)};
}

void UpdateSeen() {
    const Rect& port = s_renderer.viewport;
    const PixelBox box{RoundHalfAway(port.x), RoundHalfAway(port.y), RoundHalfAway(port.width),
                       RoundHalfAway(port.height)};
    s_renderer.seen = WholeTarget().Common(s_renderer.clip ? box.Common(*s_renderer.clip) : box);
}

// The pixels that these vertices may reach; empty when none of them is seen.
PixelBox SeenArea(std::span<const Vertex> vertices) {
    constexpr float MARGIN = 2;  // for what is rounded on the way
    // Needs at least one vertex, which AddPiece makes sure of.
    Vector2 low = vertices[0].position, high = low;
    for (const Vertex& vertex : vertices.subspan(1)) {
        low = {std::min(low.x, vertex.position.x), std::min(low.y, vertex.position.y)};
        high = {std::max(high.x, vertex.position.x), std::max(high.y, vertex.position.y)};
    }
    low = Renderer::ToPixels(low);
    high = Renderer::ToPixels(high);
    const PixelBox& seen = s_renderer.seen;
    const float left = std::max(static_cast<float>(seen.x), low.x - MARGIN);
    const float bottom = std::max(static_cast<float>(seen.y), low.y - MARGIN);
    const float right = std::min(static_cast<float>(seen.x + seen.width), high.x + MARGIN);
    const float top = std::min(static_cast<float>(seen.y + seen.height), high.y + MARGIN);
    if (!(left < right && bottom < top)) return {};  // also where a position isn't a number
    const int x = RoundTowardZero(left), y = RoundTowardZero(bottom);
    // The 1 is there because the far end is exclusive: from 10.2 to 20.7 gives x = 10 and a width
    // of 11, pixels 10 to 20. Common cuts off what this adds beyond the visible part.
    return PixelBox{x, y, RoundTowardZero(right) + 1 - x, RoundTowardZero(top) + 1 - y}.Common(seen);
}

// Queues the vertices unless nothing of them is seen. Their triangles follow.
bool AddPiece(const TexturePtr& texture, std::span<const Vertex> vertices, Blend blend) {
    const Rect& view = s_renderer.view;
    if (!Gl() || vertices.empty() || view.width == 0 || view.height == 0) return false;
    const PixelBox area = SeenArea(vertices);
    if (area.IsEmpty()) return false;
    // Indices count from the start of the waiting vertices, so the queue is drawn before it
    // outgrows 16 bits.
    if (s_renderer.vertices.size() + vertices.size() > MAX_WAITING_VERTICES) FlushRenderer();
    const TexturePtr& used = texture ? texture : Texture::White();
    // batchEnded is tested first: it is set whenever there are no batches, where back() must not
    // be called. It also stands for a changed view, viewport or clip, so only the texture is left
    // to compare.
    if (s_renderer.batchEnded || s_renderer.batches.back().texture != used)
        s_renderer.batches.push_back({used, view, s_renderer.viewport, s_renderer.clip, s_renderer.pieces.size()});
    s_renderer.batchEnded = false;
    const size_t first = s_renderer.vertices.size();
    // The piece's triangles start at the current end of the list, so the caller has to append them
    // before another piece is added.
    s_renderer.pieces.push_back({area, first, s_renderer.triangles.size()});
    s_renderer.vertices.insert(s_renderer.vertices.end(), vertices.begin(), vertices.end());
    // The way of blending travels in the vertices, so ordinary and additive pieces can share a
    // batch and a draw call.
    const uint8_t additive = blend == Blend::Additive ? 255 : 0;
    for (size_t i = first; i < s_renderer.vertices.size(); ++i) s_renderer.vertices[i].glow.a = additive;
    return true;
}

template <class T>
uint64_t HashOf(uint64_t hash, std::span<const T> values) {
    // Whole words only: otherwise the last copy would read past the end.
    static_assert(sizeof(T) % sizeof(uint64_t) == 0);
    const auto bytes = std::as_bytes(values);
    for (size_t i = 0; i < bytes.size(); i += sizeof(uint64_t)) {
        uint64_t word = 0;
        std::memcpy(&word, &bytes[i], sizeof word);
        hash = MixHash(hash, word);
    }
    return hash;
}

bool FillsTarget(const Rect& viewport) {
    const Vector2 size = TargetSize();
    return viewport == Rect{0, 0, size.x, size.y};
}

uint64_t HashOf(const Batch& batch) {
    const uint32_t handle = batch.texture->Handle();
    const auto changes = s_renderer.textureChanges.find(handle);
    // The number of the texture's last change is part of the hash, so new contents under the same
    // handle count as a difference.
    const uint64_t hash = MixHash(handle, changes == s_renderer.textureChanges.end() ? 0 : changes->second);
    // Batches in the world's view scroll with it, and then look the same in another place. So their hash leaves out the
    // view.
    if (batch.view == s_renderer.world && FillsTarget(batch.viewport) && !batch.clip)
        return MixHash(hash, s_renderer.scroll.Starts());
    const Rect views[] = {batch.view, batch.viewport};
    const PixelShift shift = s_renderer.scroll.SinceStart();
    // What is fixed to the screen was copied along with the world and is now in the wrong place.
    // With the shift in its hash it counts as changed whenever the world moves. The box of -1
    // stands for no clip; SetClip makes no negative sizes, so it can't be mistaken for one.
    const PixelBox places[] = {batch.clip.value_or(PixelBox{-1, -1, -1, -1}), {shift.right, shift.up, 0, 0}};
    return HashOf<PixelBox>(HashOf<Rect>(hash, views), places);
}

size_t EndOfBatch(const Batch& batch) {
    // Steps to the neighbour in memory, so the batch has to be the element of s_renderer.batches
    // itself and not a copy. TrianglesOf and VerticesOf need the same of their pieces.
    return &batch == &s_renderer.batches.back() ? s_renderer.pieces.size() : (&batch)[1].firstPiece;
}

std::span<const uint16_t> TrianglesOf(const Piece& piece) {
    const size_t end = &piece == &s_renderer.pieces.back() ? s_renderer.triangles.size() : (&piece)[1].firstIndex;
    return std::span(s_renderer.triangles).subspan(piece.firstIndex, end - piece.firstIndex);
}

std::span<const Vertex> VerticesOf(const Piece& piece) {
    const size_t end = &piece == &s_renderer.pieces.back() ? s_renderer.vertices.size() : (&piece)[1].firstVertex;
    return std::span(s_renderer.vertices).subspan(piece.firstVertex, end - piece.firstVertex);
}

void AddToTiles(const Batch& batch) {
    const uint64_t hashOfBatch = HashOf(batch);
    for (size_t i = batch.firstPiece; i < EndOfBatch(batch); ++i) {
        const Piece& piece = s_renderer.pieces[i];
        uint64_t hash = HashOf(hashOfBatch, VerticesOf(piece));
        // Indices are hashed relative to the piece. Otherwise a piece would seem changed as soon
        // as something queued ahead of it came or went: 104, 105, 106 with the first vertex at 104
        // count as 0, 1, 2.
        for (const uint16_t index : TrianglesOf(piece)) hash = MixHash(hash, index - piece.firstVertex);
        s_renderer.tiles.Add(piece.area, hash);
    }
}

// Moves the screen's picture along with the world. What isn't copied counts as changed.
void ScrollScreen(const GlFunctions& gl) {
    const PixelBox whole = WholeTarget();
    const Rect& world = s_renderer.world;
    // Follow counts resting frames and so must be called once per picture. That holds because only
    // a waiting clear leads here, and a flush uses it up.
    const PixelShift shift = s_renderer.scroll.Follow(
        world, {static_cast<float>(whole.width) / world.width, static_cast<float>(whole.height) / world.height});
    if (shift == PixelShift{}) return;
    s_renderer.changedShare += 1;
    // Where the old picture lands, cut to the screen. On a screen 100 wide a shift of 10 fills x
    // from 10 to 99 out of 0 to 89, and one of -10 fills 0 to 89 out of 10 to 99.
    const PixelBox copied = PixelBox{shift.right, shift.up, whole.width, whole.height}.Common(whole);
    if (!copied.IsEmpty()) {
        gl.BindFramebuffer(GL_FRAMEBUFFER, s_renderer.screen->Framebuffer());
        // The copy goes to a second texture, because OpenGL leaves undefined what comes of reading
        // and writing the same one. The two then swap roles.
        gl.BindTexture(GL_TEXTURE_2D, s_renderer.otherScreen->Handle());
        gl.CopyTexSubImage2D(GL_TEXTURE_2D, 0, copied.x, copied.y, copied.x - shift.right, copied.y - shift.up,
                             copied.width, copied.height);
        // The calls above went past BindTarget and BindDrawnTexture, and after the swap the target
        // is another framebuffer as well.
        ForgetGlBindings();
        std::swap(s_renderer.screen, s_renderer.otherScreen);
    }
    s_renderer.tiles.Scroll(shift);
}

// The parts of the target that have to be drawn.
std::span<const PixelBox> ChangedParts() {
    // Static because the returned span points to it; the next call overwrites it.
    static PixelBox s_whole;
    s_whole = WholeTarget();
    if (s_renderer.target) return {&s_whole, 1};
    // Textures without a handle are left out here as in CollectCalls. Once such a texture is
    // there, its pieces add their hashes, and their tiles count as changed.
    for (const Batch& batch : s_renderer.batches)
        if (batch.texture->Handle()) AddToTiles(batch);
    // Taken even if the whole screen is drawn in the end, so that the tiles know this picture when
    // the next one comes. Without a mask drawing can't be confined to some parts, and a single
    // change means the whole screen.
    const std::span<const PixelBox> changed = s_renderer.tiles.TakeChanged();
    // Without a clear, the batches add to what the screen shows: all of them have to be drawn, exactly once.
    return s_renderer.clear && (s_renderer.hasMask || changed.empty()) ? changed : std::span(&s_whole, 1);
}

float ShareOfTarget(std::span<const PixelBox> parts) {
    const PixelBox whole = WholeTarget();
    const auto pixels = [](const PixelBox& box) {
        return static_cast<float>(box.width) * static_cast<float>(box.height);
    };
    float sum = 0;
    for (const PixelBox& part : parts) sum += pixels(part);
    return sum / pixels(whole);
}

DrawCall::Footprint FootprintOf(const PixelBox& area, const PixelBox& whole) {
    constexpr int GRID = DrawCall::GRID;
    // The last pixel decides on the right, not the one behind it. An area from x = 100, 50 wide,
    // on a target of 320 covers columns 10 to 14, which gives the bits 0x1f << 10. The area must
    // not be empty and must lie within the target, or the shifts leave their range; SeenArea and
    // AddPiece see to both.
    const int left = area.x * GRID / whole.width, right = (area.x + area.width - 1) * GRID / whole.width;
    const uint32_t columns = (~0u >> (GRID - 1 - (right - left))) << left;
    return {area.y * GRID / whole.height, (area.y + area.height - 1) * GRID / whole.height, columns};
}

// Without a graphics card each change of texture costs as much as thousands of pixels. So a piece joins an earlier call
// with the same texture, unless a call in between may cover the same place.
void AddToCalls(const Batch& batch, size_t index, const PixelBox& whole) {
    // Bounds the search, which would otherwise grow with the square of the number of calls.
    constexpr ptrdiff_t FARTHEST = 50;
    std::vector<DrawCall>& calls = s_renderer.calls;
    const DrawCall::Footprint place = FootprintOf(s_renderer.pieces[index].area, whole);
    // From the latest call backwards. Joining an earlier one means being drawn before all calls
    // that were passed on the way, so the search ends at the first that may cover the same place.
    for (auto call = calls.rbegin(); call != calls.rend() && call - calls.rbegin() < FARTHEST; ++call) {
        if (call->batch == &batch || call->batch->SharesState(batch)) {
            // Appends to the chain: the former last piece points to this one, which becomes the
            // last. Overlap within the call does no harm, as its pieces keep their order.
            s_renderer.pieces[std::exchange(call->lastPiece, index)].next = index;
            return call->Cover(place);
        }
        if (call->MayTouch(place)) break;
    }
    calls.push_back({&batch, index, index});
    calls.back().Cover(place);
}

void CollectCalls(std::span<const PixelBox> parts) {
    const PixelBox whole = WholeTarget();
    s_renderer.calls.clear();
    for (const Batch& batch : s_renderer.batches) {
        if (!batch.texture->Handle()) continue;  // not uploaded yet
        for (size_t i = batch.firstPiece; i < EndOfBatch(batch); ++i) {
            const PixelBox& area = s_renderer.pieces[i].area;
            // One touched part is enough, and the piece is queued once however many it touches,
            // since drawing it twice would show where it is translucent. It is drawn in full; the
            // mask keeps it within the parts.
            const auto isTouched = [&area](const PixelBox& part) { return !area.Common(part).IsEmpty(); };
            if (std::ranges::any_of(parts, isTouched)) AddToCalls(batch, i, whole);
        }
    }
}

void SendVertices(const GlFunctions& gl, std::span<const Vertex> vertices, std::span<const uint16_t> triangles) {
    // Replaces all that was in both buffers, so whatever needs the former contents must have been
    // drawn by now. ClearParts draws before DrawCalls sends its own data for this reason.
    gl.BufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(vertices.size_bytes()), vertices.data(), GL_STREAM_DRAW);
    gl.BufferData(GL_ELEMENT_ARRAY_BUFFER, static_cast<GLsizeiptr>(triangles.size_bytes()), triangles.data(),
                  GL_STREAM_DRAW);
}

void DrawTriangles(const GlFunctions& gl, size_t first, size_t count) {
    // The last argument is an offset in bytes into the index buffer, although its type is a
    // pointer: index 6 is at 12.
    gl.DrawElements(GL_TRIANGLES, static_cast<GLsizei>(count), GL_UNSIGNED_SHORT,
                    reinterpret_cast<const void*>(first * sizeof(uint16_t)));
}

void BindDrawnTexture(const GlFunctions& gl, uint32_t handle) {
    if (handle != s_renderer.boundTexture) gl.BindTexture(GL_TEXTURE_2D, handle);
    s_renderer.boundTexture = handle;
}

void CollectTriangles(DrawCall& call) {
    std::vector<uint16_t>& sent = s_renderer.sentTriangles;
    call.firstIndex = sent.size();
    // The test for the end comes after the piece is added, so a call with a single piece works
    // too.
    for (size_t i = call.firstPiece;; i = s_renderer.pieces[i].next) {
        const std::span<const uint16_t> triangles = TrianglesOf(s_renderer.pieces[i]);
        sent.insert(sent.end(), triangles.begin(), triangles.end());
        if (i == call.lastPiece) break;
    }
    call.indices = sent.size() - call.firstIndex;
}

void DrawCalls(const GlFunctions& gl) {
    if (s_renderer.calls.empty()) return;
    s_renderer.sentTriangles.clear();
    // The triangles of all calls go into one buffer that is sent once. Each call then draws its
    // own range of it, and triangles of pieces that weren't collected aren't sent.
    for (DrawCall& call : s_renderer.calls) CollectTriangles(call);
    SendVertices(gl, s_renderer.vertices, s_renderer.sentTriangles);
    // Nothing is known of view and clip yet, because clearing may have set its own, so the first
    // call sets both. Later ones set only what differs.
    const Batch* before = nullptr;
    for (const DrawCall& call : s_renderer.calls) {
        const Batch& batch = *call.batch;
        if (!before || before->view != batch.view || before->viewport != batch.viewport)
            ApplyView(gl, batch.view, batch.viewport);
        if (!before || before->clip != batch.clip) ApplyClip(gl, batch.clip);
        BindDrawnTexture(gl, batch.texture->Handle());
        DrawTriangles(gl, call.firstIndex, call.indices);
        before = &batch;
    }
}

// Nothing else can be drawn on until the mask is released.
void ClearParts(const GlFunctions& gl, std::span<const PixelBox> parts, Color32 color) {
    static std::vector<Vertex> s_corners;
    static std::vector<uint16_t> s_triangles;
    s_corners.clear();
    s_triangles.clear();
    for (const PixelBox& part : parts) {
        const auto first = static_cast<uint16_t>(s_corners.size());
        for (const int corner : {0, 1, 2, 0, 2, 3}) s_triangles.push_back(static_cast<uint16_t>(first + corner));
        const auto left = static_cast<float>(part.x), low = static_cast<float>(part.y);
        const auto right = static_cast<float>(part.x + part.width), top = static_cast<float>(part.y + part.height);
        for (const Vector2 corner : {Vector2{left, low}, {right, low}, {right, top}, {left, top}})
            s_corners.push_back({corner, {}, color});
    }
    // With a view as large as the target one unit is one pixel, so the boxes serve as positions as
    // they are.
    const Vector2 size = TargetSize();
    ApplyView(gl, {0, 0, size.x, size.y}, {0, 0, size.x, size.y});
    BindDrawnTexture(gl, Texture::White()->Handle());
    s_renderer.mask.Begin(gl);
    // The colour has to replace the old picture, as a real clear would, and not mix with it.
    gl.Disable(GL_BLEND);
    SendVertices(gl, s_corners, s_triangles);
    DrawTriangles(gl, 0, s_triangles.size());
    gl.Enable(GL_BLEND);
    s_renderer.mask.Use(gl);
}

void DrawParts(const GlFunctions& gl, std::span<const PixelBox> parts) {
    if (parts.empty()) return;
    // Pieces are collected even if none turns out to be visible: the parts must still be cleared.
    CollectCalls(parts);
    BindTarget(gl);
    // A clip left from earlier draws would otherwise confine the clear.
    ApplyClip(gl, {});
    // A single part that is the whole target needs no mask, and an ordinary clear does.
    const bool isMasked = s_renderer.clear && parts[0] != WholeTarget();
    if (isMasked)
        ClearParts(gl, parts, *s_renderer.clear);
    else if (s_renderer.clear)
        ClearTarget(gl, *s_renderer.clear);
    DrawCalls(gl);
    if (isMasked) ScreenMask::Release(gl);
}

// The screen's texture, as large as what it is shown on.
void FitScreen() {
    const Vector2 size = Renderer::DrawableSize();
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    // Both textures are made together with the same size, so looking at one is enough.
    if (!Gl() || (s_renderer.screen && s_renderer.screen->Width() == width && s_renderer.screen->Height() == height))
        return;
    s_renderer.screen = Texture::ForDrawing(width, height, {.filter = Filter::Point});
    s_renderer.otherScreen = Texture::ForDrawing(width, height, {.filter = Filter::Point});
    s_renderer.hasMask = s_renderer.mask.Fit(*Gl(), width, height,
                                             {s_renderer.screen->Framebuffer(), s_renderer.otherScreen->Framebuffer()});
    // The new textures don't hold the last picture, so the tiles have to start over as well.
    s_renderer.tiles.Resize(width, height);
}

// Copies the screen's texture into the window.
void ShowInWindow(const GlFunctions& gl) {
    constexpr uint16_t TRIANGLES[] = {0, 1, 2, 0, 2, 3};
    const Vertex corners[] = {{{0, 0}, {0, 0}}, {{1, 0}, {1, 0}}, {{1, 1}, {1, 1}}, {{0, 1}, {0, 1}}};
    const Vector2 size = Renderer::DrawableSize();
    gl.BindFramebuffer(GL_FRAMEBUFFER, 0);
    // The window's framebuffer was bound directly, so the next BindTarget has to bind again.
    s_renderer.targetBound = false;
    SendVertices(gl, corners, TRIANGLES);
    ApplyView(gl, {0, 0, 1, 1}, {0, 0, size.x, size.y});
    ApplyClip(gl, {});
    BindDrawnTexture(gl, s_renderer.screen->Handle());
    // The picture may have transparent places, which must not mix with what the window held
    // before.
    gl.Disable(GL_BLEND);
    DrawTriangles(gl, 0, std::size(TRIANGLES));
    gl.Enable(GL_BLEND);
    SDL_GL_SwapWindow(GlWindow());
}

void ForgetWaiting() {
    s_renderer.clear.reset();
    s_renderer.batches.clear();
    s_renderer.pieces.clear();
    s_renderer.vertices.clear();
    s_renderer.triangles.clear();
    s_renderer.batchEnded = true;
}

}  // namespace

// To be called after binding a texture or framebuffer past this renderer. In OpenGL 0 is no
// texture's name, so the next draw binds its own again.
void ForgetGlBindings() {
    s_renderer.boundTexture = 0;
    s_renderer.targetBound = false;
}

void MarkTextureChanged(uint32_t handle) {
    // One counter serves for all textures, so a handle doesn't get a number that was given out
    // before, even when it is used again for another texture.
    s_renderer.textureChanges[handle] = ++s_renderer.changes;
}

void ShowScreenAgain() {
    s_renderer.hasScreenChanged = true;
}

// How much of the screen the last picture drew anew; 1 or more while the view moved.
float ChangedShareOfScreen() {
    return s_renderer.lastChangedShare;
}

void FlushRenderer() {
    const GlFunctions* gl = Gl();
    if (gl && (s_renderer.clear || !s_renderer.batches.empty())) {
        // All textures are asked for before the first is waited for, so that one wait doesn't hold
        // up the requests for the rest.
        for (const Batch& batch : s_renderer.batches) WantTexture(*batch.texture);
        for (const Batch& batch : s_renderer.batches) AwaitTexture(*batch.texture);
        // Has to come before ChangedParts: the hashes contain the shift and the number of starts,
        // and the tiles must have moved before they are compared. The waiting clear belongs to the
        // screen, as SetTarget flushes before it changes the target.
        if (s_renderer.clear) ScrollScreen(*gl);
        const std::span<const PixelBox> parts = ChangedParts();
        DrawParts(*gl, parts);
        if (s_renderer.target) {
            // Batches that show this texture later get another hash and are drawn anew.
            MarkTextureChanged(s_renderer.target->Handle());
        } else if (!parts.empty()) {
            s_renderer.hasScreenChanged = true;
            s_renderer.changedShare += ShareOfTarget(parts);
        }
        // Counts what was queued, also pieces that no changed part needed.
        s_renderer.frame.batches += static_cast<int>(s_renderer.batches.size());
        s_renderer.frame.triangles += static_cast<int>(s_renderer.triangles.size() / 3);
    }
    // Also without a device, and after this batchEnded is set, so the next piece opens a new
    // batch.
    ForgetWaiting();
}

namespace Renderer {

bool Start(const RendererOptions& options) {
    // Makes a second Start possible, as the state and device of the first are gone before new ones
    // are made.
    Stop();
    s_renderer.size = {static_cast<float>(std::max(1, options.width)), static_cast<float>(std::max(1, options.height))};
    const bool drawing = options.mode != RenderMode::None && StartGlDevice(options);
    // Without a device it goes on as if no drawing had been wanted: sizes and views still work,
    // while draws are dropped. The result is false only if a device was asked for and couldn't be
    // had.
    s_renderer.mode = drawing ? options.mode : RenderMode::None;
    if (s_renderer.mode == RenderMode::Offscreen) Resize(options.width, options.height);
    FitScreen();
    SetTarget(nullptr);
    return drawing || options.mode == RenderMode::None;
}

void Stop() {
    // The state holds textures, so it is emptied while the device they belong to is still there.
    s_renderer = {};
    StopGlDevice();
}

RenderMode Mode() {
    return s_renderer.mode;
}

Vector2 WindowSize() {
    if (s_renderer.mode != RenderMode::Window) return s_renderer.size;
    int width = 0, height = 0;
    SDL_GetWindowSize(GlWindow(), &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

// In pixels, while WindowSize is in the units of the desktop; on displays of high density the two
// differ. The window is asked each time, so a size changed by the user is noticed at the next
// Clear.
Vector2 DrawableSize() {
    if (s_renderer.mode != RenderMode::Window) return s_renderer.size;
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(GlWindow(), &width, &height);
    return {static_cast<float>(width), static_cast<float>(height)};
}

void RaiseWindow() {
    if (s_renderer.mode != RenderMode::Window) return;
    if (SDL_GetWindowFlags(GlWindow()) & SDL_WINDOW_MINIMIZED) SDL_RestoreWindow(GlWindow());
    SDL_RaiseWindow(GlWindow());
}

void Resize(int width, int height) {
    // What waits was laid out for the old size and has to be drawn with it.
    FlushRenderer();
    width = std::clamp(width, 1, MAX_PICTURE_SIDE);
    height = std::clamp(height, 1, MAX_PICTURE_SIDE);
    if (s_renderer.mode == RenderMode::Window) SDL_SetWindowSize(GlWindow(), width, height);
    s_renderer.size = {static_cast<float>(width), static_cast<float>(height)};
    FitScreen();
    if (!s_renderer.target) SetTarget(nullptr);
}

void SetTarget(const TexturePtr& target) {
    // From screen to screen nothing changes for the queue, so it may go on. In other cases it
    // belongs to the old target and is drawn there first.
    if (target || s_renderer.target) FlushRenderer();
    if (target && Gl() && !target->Framebuffer()) {
        // A refused texture leaves the former target in place, with its view.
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

void SetView(const Rect& view, const Rect& viewport) {
    if (s_renderer.view != view || s_renderer.viewport != viewport) {
        s_renderer.view = view;
        s_renderer.viewport = viewport;
        s_renderer.batchEnded = true;
    }
    // A clip is kept in pixels worked out from the view of its time, so each call drops it, even
    // with the same view.
    ClearClip();
    // ClearClip does this only if there was a clip, but the viewport or target may have changed
    // without one.
    UpdateSeen();
}

Vector2 PixelsPerUnit() {
    const Rect &view = s_renderer.view, &port = s_renderer.viewport;
    if (view.width == 0 || view.height == 0) return {};
    return {port.width / view.width, port.height / view.height};
}

Vector2 ToPixels(Vector2 position) {
    // With a view from 100, 200 wide, on a viewport of 800 pixels at 0, a unit has 4 pixels and
    // 150 lands at 200. A view without a size gives 0 pixels per unit, which FromPixels has to
    // catch before dividing.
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
    // The edges are rounded and not the size, so neighbours share theirs: clips from 0 to 10.4 and
    // from 10.4 to 20 pixels meet at 10, without gap or overlap.
    const int x = RoundHalfAway(low.x), y = RoundHalfAway(low.y);
    const int right = RoundHalfAway(high.x), top = RoundHalfAway(high.y);
    const PixelBox box{x, y, std::max(0, right - x), std::max(0, top - y)};
    if (s_renderer.clip == box) return;
    s_renderer.clip = box;
    s_renderer.batchEnded = true;
    UpdateSeen();
}

void ClearClip() {
    if (!s_renderer.clip) return;
    s_renderer.clip.reset();
    s_renderer.batchEnded = true;
    UpdateSeen();
}

void Clear(Color color) {
    const GlFunctions* gl = Gl();
    if (!gl) return;
    if (!s_renderer.target && !s_renderer.clip) {
        // The clear covers the whole screen and would hide all that waits, so the queue is dropped
        // undrawn.
        ForgetWaiting();  // nobody would see it
        FitScreen();
        s_renderer.clear = color;
        // The view at this moment counts as the world that scrolls, so it has to be set before the
        // call.
        s_renderer.world = s_renderer.view;
        // The colour is where the hashes start, so another colour changes all tiles.
        s_renderer.tiles.Clear(HashOf<Color>(1, {&color, 1}));
        return;
    }
    // A target or a clip is cleared at once, after what was queued before it: a waiting clear
    // stands for the whole screen and couldn't express this.
    FlushRenderer();
    BindTarget(*gl);
    ApplyClip(*gl, s_renderer.clip);
    ClearTarget(*gl, color);
    if (s_renderer.target) return MarkTextureChanged(s_renderer.target->Handle());
    // This clear went past the hashes, so the tiles no longer know what the screen shows and must
    // forget it.
    s_renderer.tiles.Resize(s_renderer.screen->Width(), s_renderer.screen->Height());
    s_renderer.hasScreenChanged = true;
}

void Draw(const TexturePtr& texture, std::span<const Vertex> vertices, std::span<const uint16_t> triangles,
          Blend blend) {
    // Both checks come before anything is queued, so a refused call leaves no piece without
    // triangles.
    if (vertices.size() > MAX_WAITING_VERTICES) return Report(Severity::Error, "Too many vertices for one piece");
    if (std::ranges::any_of(triangles, [&](uint16_t index) { return index >= vertices.size(); }))
        return Report(Severity::Error, "A triangle names a vertex that doesn't exist");
    if (!AddPiece(texture, vertices, blend)) return;
    const size_t base = s_renderer.pieces.back().firstVertex;
    // Can't exceed 16 bits, because AddPiece flushes first if needed. With 65000 vertices waiting
    // and 1000 more to come, base is 0 again.
    for (const uint16_t index : triangles) s_renderer.triangles.push_back(static_cast<uint16_t>(base + index));
}

void DrawQuads(const TexturePtr& texture, std::span<const Vertex> corners, Blend blend) {
    // Each quad is a piece of its own, so unseen ones are dropped singly and a change affects only
    // their own tiles. Corners left over at the end, fewer than four, are ignored.
    for (; corners.size() >= 4; corners = corners.subspan(4)) {
        if (!AddPiece(texture, corners.first(4), blend)) continue;
        const size_t base = s_renderer.pieces.back().firstVertex;
        for (const int corner : {0, 1, 2, 0, 2, 3})
            s_renderer.triangles.push_back(static_cast<uint16_t>(base + corner));
    }
}

void DrawRect(const TexturePtr& texture, const Rect& where, const Rect& uv, Color color, Blend blend) {
    const Vertex corners[] = {{{where.x, where.y}, {uv.x, uv.y}, color},
                              {{where.XMax(), where.y}, {uv.XMax(), uv.y}, color},
                              {{where.XMax(), where.YMax()}, {uv.XMax(), uv.YMax()}, color},
                              {{where.x, where.YMax()}, {uv.x, uv.YMax()}, color}};
    DrawQuads(texture, corners, blend);
}

void Present() {
    FlushRenderer();
    // If nothing has changed the window isn't touched, and it goes on showing the last picture.
    if (const GlFunctions* gl = Gl(); gl && std::exchange(s_renderer.hasScreenChanged, false)) {
        if (s_renderer.mode == RenderMode::Window) ShowInWindow(*gl);
        // Without a display nothing else waits for the GPU, and unfinished frames would pile up.
        if (s_renderer.mode == RenderMode::Offscreen) gl->Finish();
    }
    // Moved on after the flush, so Stats tells of the whole frame and stays the same while the
    // next one is being drawn.
    s_renderer.lastFrame = s_renderer.frame;
    s_renderer.frame = {};
    s_renderer.lastChangedShare = std::exchange(s_renderer.changedShare, 0);
}

const RenderStats& Stats() {
    return s_renderer.lastFrame;
}

Picture ReadPixels() {
    const GlFunctions* gl = Gl();
    if (!gl) return {};
    // What is still queued belongs to the picture, so it is drawn before reading.
    FlushRenderer();
    BindTarget(*gl);
    const Vector2 size = TargetSize();
    Picture picture{static_cast<int>(size.x), static_cast<int>(size.y), {}};
    const size_t row = static_cast<size_t>(picture.width) * 4;
    std::vector<uint8_t> upward(row * picture.height);
    // The lowest row comes first. A row is a multiple of four bytes, which suits OpenGL's default
    // alignment, so there is no padding.
    gl->ReadPixels(0, 0, picture.width, picture.height, GL_RGBA, GL_UNSIGNED_BYTE, upward.data());
    for (size_t i = 0; i < upward.size(); i += 4) {
        const unsigned alpha = upward[i + 3];
        // At 0 there is no colour to recover and nothing to divide by; at 255 it is right already.
        if (alpha == 0 || alpha == 255) continue;
        // Undoes the multiplication by alpha: 100 at alpha 128 gives 199. Additive drawing can
        // leave a colour above its alpha, such as 200 at 100, which would give 510 and is held at
        // 255.
        for (size_t c = i; c < i + 3; ++c) upward[c] = static_cast<uint8_t>(std::min(255u, upward[c] * 255u / alpha));
    }
    picture.pixels.resize(upward.size());
    for (int y = 0; y < picture.height; ++y)
        std::copy_n(&upward[row * y], row, &picture.pixels[row * (picture.height - 1 - y)]);
    return picture;
}

bool SaveScreenshot(const std::string& path) {
    // Without a device the picture is empty, which SavePng reports before it returns false.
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

int MaxTextureSize() {
    // Stays 0 without a device.
    GLint size = 0;
    if (const GlFunctions* gl = Gl()) gl->GetIntegerv(GL_MAX_TEXTURE_SIZE, &size);
    return size;
}

}  // namespace Renderer
}  // namespace engine
