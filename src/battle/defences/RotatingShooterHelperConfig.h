#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

struct BXmlNode;

// The turret of one level of a building.
struct RotatingShooterDisplayConfig {
    std::string Path;
    std::string Animation;  // "{0}" stands for the direction
    engine::Vector3 sourceOffset;
};

// A building with a turret that turns to its target.
class RotatingShooterHelperConfig {
  public:
    explicit RotatingShooterHelperConfig(const BXmlNode& node);

    const RotatingShooterDisplayConfig* FindDisplay(int level) const;  // null for a level that has none
    engine::Vector3 GetSourceOffset(int level) const;  // cells from the building to its turret, where shots begin

    engine::Vector3 sourceOffset;
    std::vector<RotatingShooterDisplayConfig> displays;  // from level 1 on
    TagEnum requiresTech;                                // without it there is no turret
};

}  // namespace game
