/*
 * Maps the screen to canvas units and drives the interface from the frame's stages. Create hooks
 * touches, layout and drawing into the frame; these work on the list of enabled canvases. Viewport
 * follows from the screen's size, and View and the conversions between pixels and points follow
 * from Viewport, so drawing and touches share one mapping.
 */
#include "engine/ui/Canvas.h"

#include <algorithm>

#include "engine/Scene.h"
#include "engine/ui/Touches.h"
#include "engine/ui/UiTree.h"

namespace engine {
namespace {

struct CanvasState {
    std::vector<Canvas*> all;
    Vector2 forcedScreen;
    Rect safeArea;  // empty: the whole screen
    bool hooked = false;
};
CanvasState& TheCanvas() {
    static auto* state = new CanvasState;
    return *state;
}

void HookCanvasIntoFrame() {
    // Guards against hooks being added again with a second canvas, which would run each stage's
    // work twice.
    if (std::exchange(TheCanvas().hooked, true)) return;
    Scene::AddHook(Stage::Input, "widget touches", [] { Touches::Dispatch(); });
    Scene::AddHook(Stage::Layout, "widget layout", [] { Canvas::LayoutAll(); });
    Scene::AddHook(Stage::Draw, "widgets", [] { Canvas::DrawAll(); });
}

}  // namespace

Canvas* Canvas::Create(std::string name) {
    HookCanvasIntoFrame();
    SceneObject* object = SceneObject::Create(std::move(name));
    object->SetLayer(LAYER);
    auto* canvas = object->AddComponent<Canvas>();
    canvas->SetSize(View().Size());
    return canvas;
}

const std::vector<Canvas*>& Canvas::All() {
    return TheCanvas().all;
}
Canvas* Canvas::Main() {
    return All().empty() ? nullptr : All().front();
}

void Canvas::OnEnable() {
    // The list holds enabled canvases only. One that is disabled and enabled again goes to the
    // end, so Main can change.
    TheCanvas().all.push_back(this);
    Panel::OnEnable();
}
void Canvas::OnDisable() {
    std::erase(TheCanvas().all, this);
    Panel::OnDisable();
}

Vector2 Canvas::ScreenSize() {
    const Vector2 forced = TheCanvas().forcedScreen;
    const Vector2 screen = forced.x > 0 && forced.y > 0 ? forced : Renderer::DrawableSize();
    // Keeps both sides above zero, as Viewport divides by the height and by the aspect.
    return screen.x > 0 && screen.y > 0 ? screen : Vector2{1280, 720};
}
void Canvas::SetScreenSize(Vector2 pixels) {
    TheCanvas().forcedScreen = pixels;
}

Rect Canvas::Viewport() {
    const Vector2 screen = ScreenSize();
    // A screen of 3000 by 1000 is wider than allowed: 2.4 gives 2400 by 1000, with bars of 300
    // left and right. One of 1000 by 1000 is too narrow: 4:3 gives 1000 by 750, with bars of 125
    // above and below.
    const float aspect = std::clamp(screen.x / screen.y, NARROWEST, WIDEST);
    const float width = std::min(screen.x, screen.y * aspect), height = std::min(screen.y, screen.x / aspect);
    return {(screen.x - width) * 0.5f, (screen.y - height) * 0.5f, width, height};
}

Rect Canvas::View() {
    const Rect viewport = Viewport();
    // The height is fixed and the width follows: 1920 by 1080 pixels give 1280 by 720 units, from
    // -640 to 640 across.
    const float width = HEIGHT * viewport.width / viewport.height;
    return {-width * 0.5f, -HEIGHT * 0.5f, width, HEIGHT};
}

float Canvas::UnitsPerPixel() {
    return HEIGHT / Viewport().height;
}

Vector2 Canvas::PixelToPoint(Vector2 pixel) {
    // At 1920 by 1080 a pixel is 2/3 of a unit, so pixel (1920, 1080) becomes (640, 360). Nothing
    // turns y around, so pixels must count upwards too.
    return (pixel - Viewport().Center()) * UnitsPerPixel();
}
Vector2 Canvas::PointToPixel(Vector2 point) {
    return point / UnitsPerPixel() + Viewport().Center();
}

Rect Canvas::SafeArea() {
    const Rect& area = TheCanvas().safeArea;
    if (area.width > 0 && area.height > 0) return area;
    const Vector2 screen = ScreenSize();
    return {0, 0, screen.x, screen.y};
}

void Canvas::SetSafeArea(const Rect& pixels) {
    // Widgets are told of real changes only.
    if (TheCanvas().safeArea == pixels) return;
    TheCanvas().safeArea = pixels;
    UiTree::TellSafeArea();
}

void Canvas::LayoutAll() {
    const Vector2 size = View().Size();
    // The size is set on each layout, so a resized screen needs no message of its own, and before
    // the layout, which then finds the new size.
    for (Canvas* canvas : All()) canvas->SetSize(size);
    UiTree::Layout();
}

void Canvas::RefreshOrder() {
    UiTree::Touchables();
}

void Canvas::DrawAll() {
    if (All().empty() || Renderer::Mode() == RenderMode::None) return;
    Renderer::SetView(View(), Viewport());
    UiTree::Draw();
}

}  // namespace engine
