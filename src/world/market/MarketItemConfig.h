#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "config/tags/TagEnum.h"
#include "world/upgrades/DeltaConfig.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// An offer of the build market: a kind, where and from when on it is sold, and the price and building time of the
// first, second, third … one. Counts of copies include the one to be bought: 1 is the first.
class MarketItemConfig {
  public:
    static std::vector<MarketItemConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static MarketItemConfig GetByXml(const BXmlNode& node);

    TagEnum tag{};
    LocID displayNameID{};
    int32_t displaySlotAgeReq = 0;         // 0: from the beginning
    int32_t explicitDisplaySlotIndex = 0;  // in the store of crowns
    bool hasSpecialDealReq = false;
    std::string purchaseType;               // MarketSlotController names them
    std::string category;                   // MarketWinController names them
    std::vector<DeltaConfig> rampingCosts;  // empty: the price of the first level
    std::vector<int32_t> rampingTimes;      // seconds
    std::vector<double> rampingTimeScales;
    TagEnum buildingPreReq{};  // has to stand first
    TagEnum techPreReq{};

    std::string GetDisplayName() const;
    bool IsBuildingRequirementMet() const;

    // --- of a kind, by the configuration in use. What isn't sold has no price, no time and no category.
    static const MarketItemConfig* GetByName(TagEnum name) { return Share(name).get(); }
    static std::shared_ptr<const MarketItemConfig> Share(TagEnum name);  // the first entry counts
    static const MarketItemConfig* GetMarketItemByName(TagEnum itemName) { return GetByName(itemName); }
    template <class Items>
    static std::vector<TagEnum> GetWonders(const Items& items) {
        std::vector<TagEnum> wonders;
        for (const auto& item : items)
            if (item->purchaseType == "wonder") wonders.push_back(item->tag);
        return wonders;
    }
    static int GetNumRequiredCitizens(TagEnum itemName);
    static bool HasRampingCosts(TagEnum itemName);
    static bool HasRampingBuildTimes(TagEnum itemName);
    static DeltaConfig GetRampingCost(TagEnum itemName, int numberOnWorld);
    static DeltaConfig GetMaxRampingCost(TagEnum itemName);
    static int GetRampingBuildTime(TagEnum itemName, int numberOnWorld);
    static int GetRampingBuildTimeMax(TagEnum itemName);
    static double GetRampingTimeScale(TagEnum itemName, int numberOnWorld);
    static std::string GetPurchaseType(TagEnum itemName);
    static std::string GetCategory(TagEnum itemName);
    static int GetHouseModifier();  // houses of offers don't make the others dearer: 0 to -3
};

}  // namespace game
