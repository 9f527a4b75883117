#pragma once

#include <cstdint>
#include <memory>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

class Texture;
using TexturePtr = std::shared_ptr<Texture>;

// An orthographic view of the scene. Enabled cameras draw by themselves every frame, the lowest order first, before
// the widgets; a disabled one draws when asked to, for example into a texture.
class Camera : public Component {
  public:
    static Camera* Main();              // the first enabled camera named "MainCamera"; may be missing
    static Camera* Showing(int layer);  // the one that draws it last, onto the screen; may be missing

    // Half the height of what it shows, in units of the scene.
    float OrthographicSize() const { return m_size; }
    void SetOrthographicSize(float size);
    uint32_t CullingMask() const { return m_mask; }
    void SetCullingMask(uint32_t layers) { m_mask = layers; }
    int Order() const { return m_order; }
    void SetOrder(int order) { m_order = order; }
    Color ClearColor() const { return m_clear; }
    void SetClearColor(Color color, bool clears = true) {
        m_clear = color;
        m_clears = clears;
    }
    Rect Viewport() const { return m_viewport; }  // share of the target, 0 to 1
    void SetViewport(Rect share) { m_viewport = share; }
    void SetTarget(TexturePtr texture) { m_target = std::move(texture); }
    const TexturePtr& Target() const { return m_target; }

    float Aspect() const;
    Rect View() const;  // the part of the plane that it shows
    // Screen points are pixels from the lower left corner.
    Vector3 ScreenToWorld(Vector2 pixel, float z = 0) const;
    Vector2 WorldToScreen(Vector3 world) const;

    void Render();

    void OnEnable() override;
    void OnDisable() override;

    static void RenderAll();  // called by the frame loop

  private:
    Rect PixelViewport() const;

    float m_size = 360;
    uint32_t m_mask = ~0u;
    int m_order = 0;
    Color m_clear{0, 0, 0, 1};
    bool m_clears = true;
    Rect m_viewport{0, 0, 1, 1};
    TexturePtr m_target;
};

}  // namespace engine
