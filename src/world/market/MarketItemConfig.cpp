/*
 * Reads the market's offers from XML and answers questions about a kind by looking up its entry in
 * the game configuration. Costs, times and time scales are lists indexed by copy, and the OfCopy
 * and OfLastCopy templates pick an entry from whichever list they are given. The static getters
 * build on these and fall back to zero, empty or a neutral value when the kind has no entry or its
 * list is empty.
 */
#include "world/market/MarketItemConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

namespace {

// Every copy beyond the list costs what its last entry says.
template <class T>
T OfCopy(const std::vector<T>& ramp, int number) {
    if (ramp.empty()) return {};
    const int last = static_cast<int>(ramp.size()) - 1;
    // Copy 1 is entry 0. With three entries, copy 5 gives index 4, which is clamped to 2; a number
    // of 0 or less, possible after the house modifier, gives the first entry.
    return ramp[static_cast<size_t>(std::clamp(number - 1, 0, last))];
}

// The member pointer names the list to read, so costs, times and time scales share one lookup.
template <class T>
T OfCopy(TagEnum kind, std::vector<T> MarketItemConfig::*ramp, int number) {
    const MarketItemConfig* item = MarketItemConfig::GetByName(kind);
    return item ? OfCopy(item->*ramp, number) : T{};
}

template <class T>
T OfLastCopy(TagEnum kind, std::vector<T> MarketItemConfig::*ramp) {
    const MarketItemConfig* item = MarketItemConfig::GetByName(kind);
    return item && !(item->*ramp).empty() ? (item->*ramp).back() : T{};
}

DeltaConfig ReadRampingCost(const BXmlNode& node) {
    DeltaConfig cost;
    cost.amount = Util::BXmlInt(node, "costAmount", 0);
    // Without an original amount the cost itself is used, so the entry shows no discount.
    cost.originalAmount = Util::BXmlInt(node, "originalCostAmount", cost.amount);
    cost.tag = Util::BXmlTagEnumNoEdit(node, "costType");
    return cost;
}

}  // namespace

std::vector<MarketItemConfig> MarketItemConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<MarketItemConfig>(nodes);
}

MarketItemConfig MarketItemConfig::GetByXml(const BXmlNode& node) {
    MarketItemConfig item;
    item.tag = Util::BXmlTagEnumNoEdit(node, "name");
    item.explicitDisplaySlotIndex = Util::BXmlInt(node, "explicitDisplaySlotIndex", 0);
    item.displaySlotAgeReq = Util::BXmlInt(node, "displaySlotAgeReq", 0);
    item.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    item.hasSpecialDealReq = Util::BXmlBool(node, "hasSpecialDealReq", false);
    item.purchaseType = Util::BXmlString(node, "purchaseType", "");
    item.category = Util::BXmlString(node, "category", "");
    item.buildingPreReq = Util::BXmlTagEnumNoEdit(node, "buildingPreReq");
    item.techPreReq = Util::BXmlTagEnumNoEdit(node, "techPreReq");
    for (const BXmlNode& cost : node.FindChild("rampingCosts").FindChildren("cost"))
        item.rampingCosts.push_back(ReadRampingCost(cost));
    // Both lists grow together and keep the same length, so one index fits both, and a check that
    // times exist covers the scales as well.
    for (const BXmlNode& time : node.FindChild("rampingTimes").FindChildren("time")) {
        item.rampingTimes.push_back(Util::BXmlInt(time, "amount", 0));
        item.rampingTimeScales.push_back(Util::BXmlDouble(time, "timeScale", 1));
    }
    return item;
}

std::string MarketItemConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

// A building that is still under construction doesn't satisfy the requirement.
bool MarketItemConfig::IsBuildingRequirementMet() const {
    if (buildingPreReq == TagEnum::NULL_TAG) return true;
    const auto building = TagQuery::First(buildingPreReq);
    return building && building->IsConstructed();
}

// Searches the entries in order. The shared pointer keeps the entry alive for its holder, while
// the plain pointer from GetByName relies on the configuration to own it.
std::shared_ptr<const MarketItemConfig> MarketItemConfig::Share(TagEnum name) {
    const auto& items = Main::gameConfig().marketItems;
    const auto found = std::ranges::find_if(items, [name](const auto& item) { return item->tag == name; });
    return found == items.end() ? nullptr : *found;
}

// Reads the entry at index 1, so a kind with fewer than two entries needs no citizens.
int MarketItemConfig::GetNumRequiredCitizens(TagEnum itemName) {
    const std::vector<UpgradeConfig>& levels = UpgradeConfigsOf(itemName);
    return levels.size() > 1 ? levels[1].numCitizens : 0;
}

bool MarketItemConfig::HasRampingCosts(TagEnum itemName) {
    const MarketItemConfig* item = GetByName(itemName);
    return item && !item->rampingCosts.empty();
}

bool MarketItemConfig::HasRampingBuildTimes(TagEnum itemName) {
    const MarketItemConfig* item = GetByName(itemName);
    return item && !item->rampingTimes.empty();
}

// Each offer counts once, however high its stat is. With two of the offers bought the result is
// -2.
int MarketItemConfig::GetHouseModifier() {
    const PlayerModel* player = Main::pm();
    if (!player) return 0;
    int modifier = 0;
    for (const HouseOffer& offer : HOUSE_OFFERS)
        if (player->GetTotalStat(offer.purchasedStat) > 0) --modifier;
    return modifier;
}

DeltaConfig MarketItemConfig::GetRampingCost(TagEnum itemName, int numberOnWorld) {
    // Shifts houses to an earlier place in the list: with two offers bought, the sixth house costs
    // what the list says for the fourth.
    if (itemName == TagEnum::house) numberOnWorld += GetHouseModifier();
    return OfCopy(itemName, &MarketItemConfig::rampingCosts, numberOnWorld);
}

DeltaConfig MarketItemConfig::GetMaxRampingCost(TagEnum itemName) {
    return OfLastCopy(itemName, &MarketItemConfig::rampingCosts);
}

int MarketItemConfig::GetRampingBuildTime(TagEnum itemName, int numberOnWorld) {
    return OfCopy(itemName, &MarketItemConfig::rampingTimes, numberOnWorld);
}

// The time of the last listed copy, which need not be the longest.
int MarketItemConfig::GetRampingBuildTimeMax(TagEnum itemName) {
    return OfLastCopy(itemName, &MarketItemConfig::rampingTimes);
}

double MarketItemConfig::GetRampingTimeScale(TagEnum itemName, int numberOnWorld) {
    // The check is needed because an empty list would yield 0, whereas a kind without a list has
    // to keep the neutral scale 1.
    return HasRampingBuildTimes(itemName) ? OfCopy(itemName, &MarketItemConfig::rampingTimeScales, numberOnWorld) : 1;
}

std::string MarketItemConfig::GetPurchaseType(TagEnum itemName) {
    const MarketItemConfig* item = GetByName(itemName);
    return item ? item->purchaseType : std::string();
}

std::string MarketItemConfig::GetCategory(TagEnum itemName) {
    const MarketItemConfig* item = GetByName(itemName);
    return item ? item->category : std::string();
}

}  // namespace game
