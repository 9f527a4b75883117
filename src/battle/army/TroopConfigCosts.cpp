/*
 * Works out what the home player pays and waits for a troop's next level, and how long a unit
 * trains and how much room it takes. Research prices start from a level's config: a consumable
 * cost is taken from the consumable itself, while a resource amount is lowered first by funding
 * and then by a percentage. The overloads without a config look up the next level and pass it on.
 * Queue costs accept any player's model, with shortcuts for the home player.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopBonusRules.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/GuideSettings.h"
#include "engine/Math.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "world/items/ConsumableConfig.h"

// The costs of researching a troop's next level, and of training and housing a unit.
namespace game {

namespace {

// Unlike the health and damage tables, these totals aren't percentages: GetQueueCost subtracts
// them directly from the unit's room.
constexpr TroopBonusRule TROOP_ROOM_TECHS[] = {
    {TroopBonusRule::KIND, TagEnum::supplywagon, TagEnum::TECH_SUPPLYWAGON_POP_BONUS},
    {TroopBonusRule::KIND, TagEnum::rangedsiege, TagEnum::TECH_RANGEDSIEGE_POP_BONUS},
    {TroopBonusRule::KIND, TagEnum::commando, TagEnum::TECH_COMMANDO_POP_BONUS},
    {TroopBonusRule::KIND, TagEnum::heavytank, TagEnum::TECH_HEAVY_TANK_POP_BONUS},
};

// Returns 0 when the condition fails, so callers can add optional stats in one expression.
float HomeTotalIf(bool applies, TagEnum stat) {
    return applies ? TotalAsReal(*Main::pm(), stat) : 0;
}

// Percentage points that add up: a general discount of 10 and an apc discount of 15 make 25. A
// flying general gets the general discount and not the air one. The library check covers those
// two, but not the first and last terms.
float TroopResearchPercentOff(TagEnum troop) {
    const bool hasTechs = !TroopConfig::ShouldTroopIgnoreLibraryTechs(troop);
    const bool isGeneral = TroopConfig::GetType(troop) == TagEnum::general;
    return TotalAsReal(*Main::pm(), TagEnum::UNIT_UPGRADE_DISCOUNT) +
           HomeTotalIf(hasTechs && isGeneral, TagEnum::TECH_GENERAL_UPGRADE_COST) +
           HomeTotalIf(hasTechs && !isGeneral && TroopConfig::IsAir(troop), TagEnum::TECH_AIR_UNIT_UPGRADE_COST) +
           HomeTotalIf(troop == TagEnum::apc, TagEnum::TECH_APC_UPGRADE_COST);
}

// An amount of the resource, not percent.
float TroopResearchFunding(TagEnum troop, TagEnum resource) {
    // Funding needs the right pair of resource and troop group, so an airstrip unit priced in food
    // gets nothing from the airstrip stat. Any resource other than oil and food yields 0.
    const bool isOil = resource == TagEnum::OIL, isFood = resource == TagEnum::FOOD;
    return HomeTotalIf(isOil && Util::IsFactoryUnit(troop), TagEnum::military_funding_factory) +
           HomeTotalIf(isOil && Util::IsAirUnit(troop), TagEnum::military_funding_airstrip) +
           HomeTotalIf(isFood && Util::IsBarracksUnit(troop), TagEnum::military_funding_barracks) +
           HomeTotalIf(isFood && Util::IsGeneral(troop), TagEnum::military_funding_generals);
}

// For a consumable the passed amount is ignored and no discount applies. The current and original
// prices are then equal, and the percent discount comes out as 0.
int32_t TroopResearchPrice(TagEnum troop, const TroopLevelConfig& level, int32_t amount) {
    if (const ConsumableConfig* consumable = ConsumableConfig::Get(level.researchCostType))
        return consumable->GetCostForLevel(level.level);
    return TroopConfig::ApplyResearchCostDiscount(troop, level.researchCostType, amount);
}

bool IsTroopFullyResearched(TagEnum troop) {
    return Main::pm()->IsTroopUnlocked(troop) && TroopConfig::UnitAtMaxLevel(troop);
}

// A locked troop starts at level 1; one at upgrade level 4 yields 5. There is no cap, so callers
// check IsTroopFullyResearched first to avoid asking for a level past the last.
int32_t TroopLevelToResearch(TagEnum troop) {
    return Main::pm()->IsTroopUnlocked(troop) ? TroopConfig::GetUpgradeLevel(troop) + 1 : 1;
}

}  // namespace

// NULL_TAG as nation stands for the current nation.
const TroopLevelConfig& TroopConfig::NextLevel(TagEnum troop, TagEnum nation) {
    return Level(troop, nation == TagEnum::NULL_TAG ? CurrentNation() : nation, GetNextLevel(troop));
}

TagEnum TroopConfig::GetResearchCostType(TagEnum troop, TagEnum nation) {
    return NextLevel(troop, nation).researchCostType;
}

int32_t TroopConfig::GetResearchCostAmount(TagEnum troop, TagEnum nation) {
    return GetResearchCostAmount(troop, NextLevel(troop, nation));
}

int32_t TroopConfig::GetResearchCostAmount(TagEnum troop, const TroopLevelConfig& nextLevelConfig) {
    return TroopResearchPrice(troop, nextLevelConfig, nextLevelConfig.researchCostAmount);
}

int32_t TroopConfig::GetOriginalResearchCostAmount(TagEnum troop, TagEnum nation) {
    return GetOriginalResearchCostAmount(troop, NextLevel(troop, nation));
}

// The original amount goes through the same funding and percentage as the current one. What
// separates the two prices is the config's two amounts, not the player's discounts.
int32_t TroopConfig::GetOriginalResearchCostAmount(TagEnum troop, const TroopLevelConfig& nextLevelConfig) {
    return TroopResearchPrice(troop, nextLevelConfig, nextLevelConfig.originalResearchCostAmount);
}

// Funding comes off before the percentage. For 1000 with 200 funding and 25 percent off, 800 *
// 0.75 gives 600; the other order would give 550. Both steps stop at 0, so excess funding or a
// discount above 100 makes the research free instead of negative.
int32_t TroopConfig::ApplyResearchCostDiscount(TagEnum troop, TagEnum resourceCostType, int32_t researchCostAmount) {
    const float factor = std::max(100 - TroopResearchPercentOff(troop), 0.0f) / 100;
    const float unfunded = static_cast<float>(researchCostAmount) - TroopResearchFunding(troop, resourceCostType);
    return engine::RoundTowardZero(factor * std::max(unfunded, 0.0f));
}

int32_t TroopConfig::GetResearchCostPercentDiscount(TagEnum troop, TagEnum nation) {
    return GetResearchCostPercentDiscount(troop, &NextLevel(troop, nation));
}

int32_t TroopConfig::GetResearchCostPercentDiscount(TagEnum troop, const TroopLevelConfig* nextLevelConfig) {
    const TroopLevelConfig& next = nextLevelConfig ? *nextLevelConfig : NextLevel(troop, TagEnum::NULL_TAG);
    const int32_t original = GetOriginalResearchCostAmount(troop, next), price = GetResearchCostAmount(troop, next);
    // Besides hiding a price rise, this returns early when both amounts are 0, which keeps the
    // division below from dividing by zero.
    if (price >= original) return 0;
    // Cutting the remaining share rounds the discount up: 667 of 1000 is 66.7 percent, cut to 66,
    // so 34 is returned.
    return 100 - engine::RoundTowardZero(static_cast<float>(price) / static_cast<float>(original) * 100);
}

// A fully researched troop takes no time, even if a config is passed. Otherwise 3600 with a
// discount of 25 becomes 2700, and a discount above 100 gives 0.
double TroopConfig::GetResearchTime(TagEnum troop, const TroopLevelConfig* nextLevelConfig) {
    if (IsTroopFullyResearched(troop)) return 0;
    const TroopLevelConfig& next = nextLevelConfig ? *nextLevelConfig : Level(troop, TroopLevelToResearch(troop));
    return std::max(next.researchTime * ((100.0 - GetResearchTimeDiscount(troop)) / 100), 0.0);
}

float TroopConfig::GetResearchTimeDiscount(TagEnum troop) {
    return TotalAsReal(*Main::pm(), TagEnum::TECH_ARMORY_RESEARCH_TIME_BONUS) +
           HomeTotalIf(Util::IsGeneral(troop), TagEnum::TECH_GENERAL_UPGRADE_TIME) +
           HomeTotalIf(troop == TagEnum::apc, TagEnum::TECH_APC_UPGRADE_TIME);
}

// 1 is the neutral scale for a troop with no level left to research.
double TroopConfig::GetResearchTimeScale(TagEnum troop) {
    return IsTroopFullyResearched(troop) ? 1 : Level(troop, TroopLevelToResearch(troop)).researchTimeScale;
}

double TroopConfig::GetBuildTime(TagEnum troop, TagEnum nation, int32_t level) {
    // The tutorial's fixed time replaces the config's for whatever troop, nation and level is
    // asked.
    if (RailsMgr::IsEnabled() && RailsMgr::UseFTUETrainTime()) return GlobalVars::FTUETrainTime;
    return Level(troop, nation, level).buildTime;
}

int32_t TroopConfig::GetQueueCost(const PlayerModel& pm, TagEnum troop, TagEnum nation, int32_t level) {
    const int32_t room = Level(troop, nation, level).popValue;
    if (ShouldTroopIgnoreLibraryTechs(troop)) return room;
    return room - engine::RoundTowardZero(TroopBonusRule::Sum(TROOP_ROOM_TECHS, pm, troop));
}

int32_t TroopConfig::GetQueueCost(const PlayerModel& pm, TagEnum troop, int32_t level) {
    return GetQueueCost(pm, troop, CurrentNation(), level);
}

int32_t TroopConfig::GetQueueCost(TagEnum troop, TagEnum nation, int32_t level) {
    return GetQueueCost(*Main::pm(), troop, nation, level);
}

int32_t TroopConfig::GetQueueCost(TagEnum troop, int32_t level) {
    return GetQueueCost(*Main::pm(), troop, level);
}

}  // namespace game
