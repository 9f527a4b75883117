/*
 * Works out what an upgrade costs in resources and citizens. A resource cost comes from the
 * level's cost entry, and ReductionPercent gathers the player's bonuses, which ModifyByPercent
 * applies in one step. Citizen numbers are read straight from the level; the citizen discount is a
 * separate query that the caller has to combine with them.
 */
#include "world/UtilUpgradeCosts.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/Math.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "world/CostReductions.h"
#include "world/EntityConfig.h"
#include "world/UpgradeConfig.h"

namespace game::Util {
namespace {

// The percentages are added together, not compounded. The town hall returns early, so it gets its
// own two reductions and none of the general ones below.
int ReductionPercent(int level, const EntityConfig& config, const PlayerModel& pm) {
    int percent = config.HasTag(TagEnum::food_mine) ? pm.GetTotalStat(TagEnum::FARM_COST_DISCOUNT) : 0;
    if (config.HasTag(TagEnum::town_hall))
        return percent + pm.GetTotalStat(TagEnum::TECH_AGE_COST_REDUCTION) +
               pm.GetTotalStat(TagEnum::TECH_TOWNCENTER_UPGRADE_COST);
    percent += pm.GetTotalStat(TagEnum::TECH_UPGRADE_COST_REDUCTION);
    if (level >= 1) percent += pm.GetTotalStat(TagEnum::boost_upgrade_cost_reduction_no_level_1);
    if (config.tag == TagEnum::alliance_gate) percent += pm.GetTotalStat(TagEnum::alliance_gate_cost_reduction);
    // A building with several of these tags collects the reduction of each.
    for (const CostReduction& reduction : COST_REDUCTIONS)
        if (config.HasTag(reduction.tag)) percent += pm.GetTotalStat(reduction.stat);
    return percent;
}

// The level is used as an index into the list, so it counts from 0; outside the list the result is
// null.
const UpgradeConfig* FindLevel(TagEnum kind, int level) {
    const auto& levels = UpgradeConfigsOf(kind);
    return level >= 0 && level < static_cast<int>(levels.size()) ? &levels[static_cast<size_t>(level)] : nullptr;
}

}  // namespace

// A negative percent lowers the value: 10 at -25 gives 7.5 and so 8, while 10 at -75 gives 2.5 and
// so 2. Below -100 the result stays at 0.
int ModifyByPercent(float originalValue, float percent) {
    const float factor = percent / 100.0f + 1.0f;
    return std::max(0, engine::RoundHalfEven(factor * originalValue));
}

int GetUpgradeResourceAmount(int level, const EntityConfig& config, const PlayerModel& pm, bool original,
                             bool alternate) {
    const UpgradeHelperConfig* upgrades = config.upgradeHelperConfig.Get();
    const UpgradeConfig* reached = upgrades ? upgrades->TryGetUpgradeConfigLevel(level) : nullptr;
    // The second cost entry is the alternate resource; a level with too few entries costs 0.
    const size_t place = alternate ? 1 : 0;
    if (!reached || reached->persistentCostDeltas.size() <= place) return 0;
    const DeltaConfig& cost = reached->persistentCostDeltas[place];
    // The reduction is negated because ModifyByPercent takes an increase as positive.
    return ModifyByPercent(static_cast<float>(original ? cost.GetOriginalAmount() : cost.GetAmount()),
                           static_cast<float>(-ReductionPercent(level, config, pm)));
}

int GetNumCitizensConsumed(TagEnum kind, int level) {
    const UpgradeConfig* config = FindLevel(kind, level);
    // The override can only lower the number, since the smaller of the two counts.
    return config ? std::min(config->numCitizens, config->overrideNumCitizens) : 0;
}

int GetOriginalNumCitizens(TagEnum kind, int level) {
    const UpgradeConfig* config = FindLevel(kind, level);
    return config ? config->numCitizens : 0;
}

int GetCitizenDiscount(TagEnum kind) {
    const PlayerModel* pm = Main::pm();
    if (!pm) return 0;
    switch (kind) {
        case TagEnum::alliance_gate:
            return pm->GetTotalStat(TagEnum::alliance_gate_citizen_reduction);
        case TagEnum::fort:
            return pm->GetTotalStat(TagEnum::TECH_REDUCE_CITIZEN_FORT);
        case TagEnum::spell_factory:
        case TagEnum::war_academy:
            return pm->GetTotalStat(TagEnum::TECH_REDUCE_CITIZEN_WAR_ACADEMY);
        default:
            return 0;
    }
}

PENDING("upgrade manuals: their cost for a level, and applying them");

}  // namespace game::Util
