#pragma once

#include <vector>

#include "engine/Math.h"

namespace game {

struct BXmlNode;

// Holes in an entity's footprint: cells that it doesn't claim, counted from the footprint's first column and row.
class GridCodeExclusionConfig {
  public:
    explicit GridCodeExclusionConfig(const BXmlNode& node);
    const std::vector<engine::Vector2>& GetCoordinates() const { return coordinates; }

    std::vector<engine::Vector2> coordinates;
};

}  // namespace game
