/*
 * Keeps a list of the enabled cameras and turns a camera's position, size and viewport into the
 * rectangle of the scene that it shows. OnEnable and OnDisable maintain the list, and Main,
 * Showing and RenderAll look only there. PixelViewport gives the area on the target in pixels;
 * View builds on it through Aspect, and the two conversions map points between both rectangles.
 * Render collects the drawables that touch the view, sorts them and draws them into the camera's
 * texture or onto the screen.
 */
#include "engine/Camera.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/graphics/Drawable.h"
#include "engine/graphics/Renderer.h"

namespace engine {
namespace {

std::vector<Camera*>& Cameras() {
    // Allocated once and not freed, so that a camera that is disabled while the program exits
    // still finds the list.
    static auto* cameras = new std::vector<Camera*>;
    return *cameras;
}

struct DrawEntry {
    float depth;
    uint64_t order;  // at equal depth the oldest is drawn first, so that pictures don't flicker
    Drawable* drawable;
};

}  // namespace

Camera* Camera::Main() {
    for (Camera* camera : Cameras()) {
        if (camera->Name() == "MainCamera") return camera;
    }
    return nullptr;
}

Camera* Camera::Showing(int layer) {
    Camera* found = nullptr;
    for (Camera* camera : Cameras()) {
        const bool shows = !camera->m_target && (camera->m_mask >> (layer & 31) & 1);
        // With equal orders the camera enabled later wins, as RenderAll() also draws it later. The
        // "& 31" keeps the shift within the mask's 32 bits: layer 33 tests bit 1.
        if (shows && (!found || camera->m_order >= found->m_order)) found = camera;
    }
    return found;
}

void Camera::OnEnable() {
    Cameras().push_back(this);
}
void Camera::OnDisable() {
    std::erase(Cameras(), this);
}

// Ignores invalid sizes: after a NaN the camera would never show anything again.
void Camera::SetOrthographicSize(float size) {
    if (std::isfinite(size) && size > 0) m_size = size;
}

Rect Camera::PixelViewport() const {
    const Vector2 target = m_target
                               ? Vector2{static_cast<float>(m_target->Width()), static_cast<float>(m_target->Height())}
                               : Renderer::DrawableSize();
    return {m_viewport.x * target.x, m_viewport.y * target.y, m_viewport.width * target.x,
            m_viewport.height * target.y};
}

float Camera::Aspect() const {
    const Rect pixels = PixelViewport();
    // An empty viewport counts as square instead of dividing by zero.
    return pixels.height > 0 ? pixels.width / pixels.height : 1;
}

Rect Camera::View() const {
    const Vector3 center = Object().Position();
    // With size 360 on 1920 by 1080 pixels the aspect is 1.78, so the view is 1280 wide and 720
    // high.
    const float halfWidth = m_size * Aspect();
    return {center.x - halfWidth, center.y - m_size, halfWidth * 2, m_size * 2};
}

Vector3 Camera::ScreenToWorld(Vector2 pixel, float z) const {
    const Rect pixels = PixelViewport(), view = View();
    if (pixels.width <= 0 || pixels.height <= 0) return {view.Center(), z};
    return {view.x + (pixel.x - pixels.x) / pixels.width * view.width,
            view.y + (pixel.y - pixels.y) / pixels.height * view.height, z};
}

Vector2 Camera::WorldToScreen(Vector3 world) const {
    const Rect pixels = PixelViewport(), view = View();
    return {pixels.x + (world.x - view.x) / view.width * pixels.width,
            pixels.y + (world.y - view.y) / view.height * pixels.height};
}

void Camera::Render() {
    if (Renderer::Mode() == RenderMode::None) return;
    // Shared by all cameras, so a Draw() must not render another camera: that would clear the list
    // during the walk below.
    static std::vector<DrawEntry> entries;  // keeps its memory between frames
    entries.clear();
    const Rect view = View();
    for (Drawable* drawable : Drawable::All()) {
        if (!drawable->IsVisible() || !(m_mask >> (drawable->Object().Layer() & 31) & 1)) continue;
        if (drawable->WorldArea().Overlaps(view)) {
            entries.push_back({drawable->Depth(), Ref<Drawable>(drawable).Id() & 0xffffffff, drawable});
        }
    }
    // The largest depth is drawn first and smaller ones cover it.
    std::sort(entries.begin(), entries.end(), [](const DrawEntry& a, const DrawEntry& b) {
        return a.depth != b.depth ? a.depth > b.depth : a.order < b.order;
    });
    Renderer::SetTarget(m_target);
    Renderer::SetView(view, PixelViewport());
    if (m_clears) Renderer::Clear(m_clear);
    for (const DrawEntry& entry : entries) entry.drawable->Draw();
    // Later drawing would otherwise still land in the texture.
    if (m_target) Renderer::SetTarget(nullptr);
}

void Camera::RenderAll() {
    static std::vector<Camera*> inOrder;  // static, so that a frame doesn't allocate
    inOrder.clear();
    const auto isBefore = [](const Camera* a, const Camera* b) { return a->m_order < b->m_order; };
    // upper_bound puts a camera behind those of equal order, which keeps the order of enabling.
    // The loop below walks this copy, so enabling a camera during Render() doesn't disturb it.
    for (Camera* camera : Cameras())
        inOrder.insert(std::upper_bound(inOrder.begin(), inOrder.end(), camera, isBefore), camera);
    for (Camera* camera : inOrder) camera->Render();
}

}  // namespace engine
