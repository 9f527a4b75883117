#pragma once

#include <cstdint>
#include <string>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// The contents and the price of a special deal.
class SpecialDealHelperConfig {
  public:
    using Amounts = std::vector<std::pair<TagEnum, int32_t>>;

    explicit SpecialDealHelperConfig(const BXmlNode& node);

    Amounts resources, troops, spells, stats, entities;
    std::vector<std::string> techs;
    std::string ftue;       // a guided sequence that begins with it
    double costAmount = 0;  // in cents of a US dollar
    std::string iTunes, google;

    int GetStoreId() const;  // -1: the store doesn't sell it
    double GetStoreCostAmount() const { return costAmount; }
};

class SpecialDealHelper : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    const SpecialDealHelperConfig& Config() const;
    int GetStoreId() const { return Config().GetStoreId(); }
    const SpecialDealHelperConfig::Amounts& GetResources() const { return Config().resources; }
    const SpecialDealHelperConfig::Amounts& GetTroops() const { return Config().troops; }
    const SpecialDealHelperConfig::Amounts& GetSpells() const { return Config().spells; }
    const SpecialDealHelperConfig::Amounts& GetStats() const { return Config().stats; }
    const SpecialDealHelperConfig::Amounts& GetEntities() const { return Config().entities; }
    const std::vector<std::string>& GetTechs() const { return Config().techs; }
    const std::string& GetFTUE() const { return Config().ftue; }
    void OnCompletePurchase() {}  // nothing is placed; the application hands the contents out
};

}  // namespace game
