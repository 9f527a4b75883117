#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class DecorationHelperConfig {};

// Nothing but pretty.
class DecorationHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void OnAddedToSimulation() override;
};

}  // namespace game
