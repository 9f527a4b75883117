#pragma once

namespace game {

struct BXmlNode;

// Configuration of a defence that fires at a spot rather than at a unit.
class CoordinateDamageHelperConfig {
  public:
    explicit CoordinateDamageHelperConfig(const BXmlNode& node);

    int gridSize = 6;  // the side, in cells, of the squares among which it picks
};

}  // namespace game
