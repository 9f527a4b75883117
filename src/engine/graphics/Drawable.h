#pragma once

#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

// Base class of everything that cameras draw, except widgets. A live drawable registers itself; a camera draws
// those of its layers that are in its view, the deepest first (a smaller z is in front).
class Drawable : public Component {
  public:
    Drawable() = default;
    Drawable(const Drawable& other)
        : Component(other), m_visible(other.m_visible), m_depthOffset(other.m_depthOffset) {}
    ~Drawable() override;

    virtual void Draw() = 0;
    virtual Rect WorldArea() const = 0;  // what it covers, for leaving out what isn't in view

    // Drawn or not, apart from the object's active flag.
    bool IsVisible() const { return m_visible; }
    void SetVisible(bool visible) { m_visible = visible; }
    float Depth() const;
    void SetDepthOffset(float offset) { m_depthOffset = offset; }

    void OnEnable() override;
    void OnDisable() override;

    static const std::vector<Drawable*>& All();

  private:
    bool m_visible = true;
    float m_depthOffset = 0;
    size_t m_listed = SIZE_MAX;
};

}  // namespace engine
