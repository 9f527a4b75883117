#pragma once

#include <string_view>
#include <vector>

#include "engine/graphics/Drawable.h"
#include "engine/graphics/Renderer.h"

namespace game {

// The trees around the land that can be built on, and a river: they show where it ends.
class Woods final : public engine::Drawable {
  public:
    // A kind is as frequent as its number of entries. All are in one texture of the atlas.
    static constexpr std::string_view KINDS_OF_TREE[] = {"forest_01", "forest_01", "forest_01", "forest_01",
                                                         "pine_01",   "pine_01",   "pine_01",   "tree_01",
                                                         "tree_01",   "tree_01",   "birch_01",  "maple_01"};

    void Draw() override;
    engine::Rect WorldArea() const override;

  private:
    void Plant();
    void DrawRiver() const;

    engine::TexturePtr m_texture, m_water;
    std::vector<engine::Vertex> m_corners;  // four for each tree, the farthest tree first
};

}  // namespace game
