#pragma once

#include <vector>

#include "engine/Drawable.h"
#include "engine/Renderer.h"

namespace game {

// The trees around the land that can be built on: they show where it ends.
class Woods final : public engine::Drawable {
  public:
    void Draw() override;
    engine::Rect WorldArea() const override;

  private:
    void Plant();

    engine::TexturePtr m_texture;
    std::vector<engine::Vertex> m_corners;  // four for each tree, the farthest tree first
};

}  // namespace game
