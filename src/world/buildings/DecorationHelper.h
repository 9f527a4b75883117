#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class DecorationHelperConfig {};

// A decoration: it has no effect on the game.
class DecorationHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void OnAddedToSimulation() override;
};

}  // namespace game
