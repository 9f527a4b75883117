#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// A package of trade goods.
class PurchasedCollectibleHelperConfig {
  public:
    explicit PurchasedCollectibleHelperConfig(const BXmlNode& node);

    TagEnum costType{};
    int32_t costAmount = 0;

    TagEnum GetCostType() const { return costType; }
    int GetCostAmount() const { return costAmount; }
};

// Sells one random trade good.
class PurchasedCollectibleHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void GiveCollectible();  // takes the price, too
};

}  // namespace game
