#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// A package of the store or the market: an amount of a resource, a share of what its storages still take, or a
// building.
class PurchasedResourceHelperConfig {
  public:
    explicit PurchasedResourceHelperConfig(const BXmlNode& node);

    TagEnum resourceKey{};
    int32_t amount = 0;
    int32_t paidCrownAmount = 0;  // how many of the crowns count as bought
    TagEnum costType{};
    int32_t costAmount = 0;  // CASH: in cents
    bool isFill = false;
    float fillPercent = 0;  // 0 to 1
    TagEnum building{};     // that it places
    int storeId = -1;

    TagEnum GetCostType() const { return costType; }
    int GetCostAmount() const { return costAmount; }
    double GetStoreCostAmount() const { return costAmount; }
};

class PurchasedResourceHelper : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { m_buyRemaining = 0; }
    // Hands the package out, and takes its price unless it was paid in the store. False, and nothing changes, when the
    // player can't pay it or has no room for it.
    bool GiveResource();
    int GetCostAmount() const;  // in its currency; of what fills storages, for what they take now
    int GetAmount() const;
    TagEnum GetBuildingType() const;
    void SetBuyRemaining(int amount) { m_buyRemaining = amount; }  // for packages sold by the unit

    // The amount that a package that fills storages would give now.
    static int GetFillAmount(TagEnum resource, float percent);

  private:
    const PurchasedResourceHelperConfig& Config() const;
    bool BuyWithCrowns(int amount) const;

    int m_buyRemaining = 0;
};

}  // namespace game
