#pragma once

#include <cstdint>

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class TroopZoneHelperConfig {
  public:
    explicit TroopZoneHelperConfig(const BXmlNode& node);

    int32_t size = 0, weight = 0;
    bool isAddingNoTroopZone = false;  // false: it allows drops where other zones forbid them
    bool isVisibleObject = false;
};

// Lets a map forbid or allow troop drops over an area. The zone stays until the world is cleared.
class TroopZoneHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void OnAddedToSimulation() override;
};

}  // namespace game
