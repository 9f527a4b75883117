#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class EntityColorHelperConfig {};

// An entity whose clothes or flags have the colour of its side.
class EntityColorHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void SetEntityColor(engine::Color color);
    engine::Color GetEntityColor() const;
};

}  // namespace game
