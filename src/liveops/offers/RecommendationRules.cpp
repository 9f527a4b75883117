/*
 * Works from the player's statistics, the placed buildings and the configuration, read anew on
 * each call; nothing is kept between calls. Troop levels depend on whether research can go on,
 * tactic levels on the war academy, and building levels on which building FindBuildingToUpgrade
 * picks. The results are suggestions: nothing here starts an upgrade or a purchase.
 */
#include "liveops/offers/RecommendationRules.h"

#include <algorithm>
#include <string_view>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/tactics/SpellConfig.h"
#include "config/tags/Tag.h"
#include "config/tags/TagEnum.h"
#include "player/PlayerModel.h"
#include "progression/armory/ResearchCategory.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketRules.h"
#include "world/rules/UtilUnlocks.h"

namespace game::RecommendationRules {
namespace {

// Considers only buildings whose upgrading state equals isUpgrading. The comparison is strict, so
// of several at the lowest level the first one found stays.
EntityController* FindLowest(TagEnum kind, bool isUpgrading) {
    EntityController* lowest = nullptr;
    for (const auto& building : TagQuery::All(kind))
        if (!building->IsEventBuilding() && building->IsUpgrading() == isUpgrading && !building->AtMaxUpgrades() &&
            (!lowest || building->GetLevel() < lowest->GetLevel()))
            lowest = building.Get();
    return lowest;
}

}  // namespace

// --- troops

bool TroopResearchAvailable(TagEnum troop) {
    // The maximum level ends research only for a troop that is unlocked; a locked one goes on to
    // the checks below.
    if (Main::pm()->IsTroopUnlocked(troop) && TroopConfig::UnitAtMaxLevel(troop)) return false;
    const ResearchCategory* category = ResearchCategory::Of(troop);
    // A category that names the armory counts as having no building of its own, so building stays
    // null and the armory alone decides.
    const bool hasOwnBuilding = category && category->building != TagEnum::armory;
    const EntityController* building = hasOwnBuilding ? category->FindBuilding() : nullptr;
    if (hasOwnBuilding && !building) return true;  // it can still be built
    const auto armory = TagQuery::First(TagEnum::armory);
    if (armory && (!armory->AtMaxUpgrades() || (building && !building->AtMaxUpgrades()))) return true;
    // Reached when no upgrade can raise the level any more, or when there is no armory. If armory
    // and own building are at their maximum, say 10 and 4, then 4 is compared, and a requirement
    // of 5 gives false.
    const int32_t level = !armory ? 1 : building ? building->GetLevel() : armory->GetLevel();
    return level >= Util::GetBlacksmithRequirement(troop);
}

int32_t GetTroopLevel(TagEnum troop) {
    return TroopResearchAvailable(troop) ? TroopConfig::GetNextLevel(troop) : TroopConfig::GetUpgradeLevel(troop);
}

// --- tactics

int32_t GetHighestTacticLevel(TagEnum tactic) {
    const auto academy = TagQuery::First(TagEnum::war_academy);
    if (!academy || !academy->IsSpellUnlocked(tactic)) return 1;
    const int32_t allowed = std::max(Main::pm()->GetTotalMaxStat(Util::GetLevelKey(tactic)), 1);
    // An academy that can still be upgraded adds one level: 3 allowed gives 4, unless the tactic's
    // own maximum is 3.
    return std::min(academy->AtMaxUpgrades() ? allowed : allowed + 1, SpellConfig::Get(tactic)->GetMaxLevel());
}

int32_t GetTacticLevel(TagEnum tactic) {
    return std::min(Main::pm()->GetSpellLevel(tactic) + 1, GetHighestTacticLevel(tactic));
}

// --- buildings

bool CanBuildAnother(TagEnum kind) {
    return !MarketRules::CountStock(kind).IsFull();
}

EntityController* FindBuildingToUpgrade(TagEnum kind) {
    // An idle building is preferred, even if one being upgraded has a lower level.
    EntityController* idle = CanBuildAnother(kind) ? nullptr : FindLowest(kind, false);
    return idle ? idle : FindLowest(kind, true);
}

int32_t GetBuildingLevel(TagEnum kind) {
    const int32_t highest = Main::pm()->GetTotalMaxStat(Util::GetLevelKey(kind));
    const EntityController* building = FindBuildingToUpgrade(kind);
    // With a highest level of 10, a building at 4 gives 5, and a new one counts from 0 and gives
    // 1. With neither, 10 + 1 is cut back to 10.
    const int32_t level = building ? building->GetLevel() : CanBuildAnother(kind) ? 0 : highest;
    return std::min(level + 1, highest);
}

// --- the store

std::string GetPackageOnSale(const std::string& package) {
    const auto* house = std::ranges::find(HOUSE_OFFERS, Tag::GetTagFromString(package, true), &HouseOffer::offer);
    // A house offer is decided by ShouldShowStarterPack, and the estate is on sale until a citizen
    // estate stands. Any other package counts as sold and is returned unchanged.
    const bool isSold = house != std::end(HOUSE_OFFERS)
                            ? Util::ShouldShowStarterPack(house->offer)
                            : package != "purchased_estate" || !TagQuery::First(TagEnum::citizen_estate);
    return isSold ? package : "purchased_crowns_smalltest";
}

}  // namespace game::RecommendationRules
