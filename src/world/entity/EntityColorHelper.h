#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class EntityColorHelperConfig {};

// Colours an entity's clothes or flags by its side.
class EntityColorHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void SetEntityColor(engine::Color color);
    engine::Color GetEntityColor() const;
};

}  // namespace game
