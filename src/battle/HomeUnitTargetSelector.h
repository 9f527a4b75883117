#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

class EntityController;

// Finds the way of somebody who walks through the home city.
class HomeUnitTargetSelector {
  public:
    PENDING("path search: around buildings, and through gates, which then open");
    std::vector<engine::Vector3> Search(engine::Vector3, engine::Vector3 to) const { return {to}; }
};

}  // namespace game
