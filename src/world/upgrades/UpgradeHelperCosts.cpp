/*
 * Works out what the next level costs, how long it takes and how many citizens it needs, and
 * whether it can be started. The price getters go through BasePrice, which reads the config and
 * applies the player's bonuses. Durations and citizens also start from the config, but values
 * fixed for a job take precedence over it. The limit on levels comes from two sources: the
 * config's last level and the cap in the player's stats, which is cached.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/server/ServerModel.h"
#include "progression/wonders/UtilWonders.h"
#include "world/boosts/UtilBoosts.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// The next level's cost, duration and workers.
namespace game {

namespace {

TagEnum CostTypeOf(const UpgradeConfig& level, size_t place) {
    return place < level.persistentCostDeltas.size() ? level.persistentCostDeltas[place].tag : TagEnum::NULL_TAG;
}

// None for a level that isn't sold in this way.
const DeltaConfig* FindCost(const UpgradeConfig* level, size_t place) {
    return level && place < level->persistentCostDeltas.size() ? &level->persistentCostDeltas[place] : nullptr;
}

// The share that is left is rounded down, so the discount rounds up: from 300 to 200 leaves 66.67,
// cut to 66, and gives 34 percent. An original of 0 is caught before the division.
int PercentBelow(int original, int current) {
    if (!GlobalVars::TimeCitizenConfigEnabled || original == current || original <= 0) return 0;
    const float share = static_cast<float>(current) / static_cast<float>(original);
    return 100 - engine::RoundTowardZero(share * 100);
}

// A percentage below 0 counts as 0, so a bonus above 100 can't make a duration negative.
float ShareOf(float value, int percent) {
    return value * static_cast<float>(std::max(percent, 0)) / 100;
}

}  // namespace

// Roads pay their next level in the resource of the present one.
UpgradeHelper::Price UpgradeHelper::BasePrice(size_t place, bool original) const {
    const int levels = GetMaxLevel() + 1;
    // Without a config there are no levels, and the clamp below would get an upper limit of -1.
    if (levels == 0) return {};
    const int level = GetLevel() + (ec.HasTag(TagEnum::road) ? 0 : 1);
    // Clamping keeps a resource to name at the last level. With levels 0 to 5, an entity at level
    // 5 asks for 6 and gets the tag of 5, while the amount is 0.
    const UpgradeConfig* named = LevelConfig(std::clamp(level, 0, levels - 1));
    // The amount is the next level's even for roads; only the resource comes from the present one.
    const DeltaConfig* cost = FindCost(NextLevel(), place);
    // Without a sale only the amount is given.
    const int amount = !cost      ? 0
                       : original ? std::max(cost->GetOriginalAmount(), cost->GetAmount())
                                  : cost->GetAmount();
    return {CostTypeOf(*named, place),
            cost ? Util::GetAmountWithBonuses(amount, cost->tag, GetLevel(), *ec.c, ec.pm) : 0};
}

TagEnum UpgradeHelper::GetUpgradeType() const {
    return BasePrice(0, false).resource;
}

TagEnum UpgradeHelper::GetAlternateUpgradeType() const {
    return BasePrice(1, false).resource;
}

int UpgradeHelper::GetUpgradeAmount() const {
    return BasePrice(0, false).amount;
}

int UpgradeHelper::GetAlternateUpgradeAmount() const {
    return BasePrice(1, false).amount;
}

int UpgradeHelper::GetOriginalUpgradeAmount() const {
    return BasePrice(0, true).amount;
}

int UpgradeHelper::GetOriginalAlternateUpgradeAmount() const {
    return BasePrice(1, true).amount;
}

int UpgradeHelper::GetUpgradePercentDiscount() const {
    return PercentBelow(GetOriginalUpgradeAmount(), GetUpgradeAmount());
}

int UpgradeHelper::GetAlternatePercentDiscount() const {
    return PercentBelow(GetOriginalAlternateUpgradeAmount(), GetAlternateUpgradeAmount());
}

// The plain config price of level 1, without bonuses, whatever the level is now.
int UpgradeHelper::GetInitialCost() const {
    const DeltaConfig* cost = FindCost(LevelConfig(1), 0);
    return cost ? cost->GetAmount() : 0;
}

float UpgradeHelper::GetUpgradeTime() const {
    const UpgradeConfig* next = NextLevel();
    if (!next) return 0;
    // The config's minutes become seconds.
    float time = m_isTownHall && Util::HasInstantTownCenterUpgrade() ? 0 : next->time() * 60;
    // For a first build this replaces the time set above. The copy number noted at the start wins
    // over a fresh count, so copies added later don't change a running job.
    if (GetLevel() == 0 && MarketItemConfig::HasRampingBuildTimes(ec.entityId))
        time = static_cast<float>(MarketItemConfig::GetRampingBuildTime(
            ec.entityId, m_copyNumber > 0 ? m_copyNumber : Util::GetCopyNumber(ec)));
    return Util::GetTimeWithBonuses(time, *ec.c, ec.pm);
}

float UpgradeHelper::GetUpgradeTimeWithBurjBonus() const {
    // The bonus applies only to entities that are already built: with a bonus of 20, 100 seconds
    // become 80.
    return ShareOf(GetUpgradeTime(), 100 - (ec.IsConstructed() ? Util::GetBurjAlArabHouseBonus() : 0));
}

int UpgradeHelper::NumCitizensConsumed() const {
    const bool isTimed = GlobalVars::TimeCitizenConfigEnabled;
    // The ledger's entry comes first, then the number stored for the running job, and only then
    // the config. A running job thus keeps its number if config or discounts change.
    if (GlobalVars::UseCitizenLedger && ec.pm) {
        const int held = ec.pm->sm.GetCitizenUsed(CitizenLedgerInfo::TargetType::build, ec.uniqueId());
        if (held != 0) return held;
    }
    if (isTimed && m_citizenUsed > 0 && IsUpgrading()) return m_citizenUsed;
    const UpgradeConfig* next = NextLevel();
    if (!next) return 0;
    // A discount of 3 on 2 citizens gives 0, not -1.
    return std::max(0,
                    (isTimed ? next->overrideNumCitizens : next->numCitizens) - Util::GetCitizenDiscount(ec.entityId));
}

int UpgradeHelper::GetNumCitizenUsed() const {
    return GlobalVars::TimeCitizenConfigEnabled ? m_citizenUsed : NumCitizensConsumed();
}

int UpgradeHelper::GetOriginalCitizenAmount() const {
    // Neither the override nor the discount is applied here, unlike in NumCitizensConsumed.
    const UpgradeConfig* next = NextLevel();
    return next ? next->numCitizens : 0;
}

int UpgradeHelper::GetMaxLevel() const {
    const UpgradeHelperConfig* config = Config();
    return config ? config->GetMaxLevel() : -1;
}

int UpgradeHelper::GetMaxUpgradeLevel() const {
    // Without a player the cache stays at -1, so the cap is asked for again later; until then it
    // reads as 0. InvalidateCaches must run when the cap changes, or the old value stays.
    if (m_maxUpgradeLevel == -1 && ec.pm) m_maxUpgradeLevel = ec.pm->GetTotalMaxStat(Util::GetLevelKey(ec.entityId));
    return std::max(m_maxUpgradeLevel, 0);
}

bool UpgradeHelper::AtMaxUpgrades() const {
    // This compares with the player's cap, which may differ from the config's last level in
    // GetMaxLevel.
    return m_stats.Get(TagEnum::level) >= GetMaxUpgradeLevel();
}

bool UpgradeHelper::IsPlayerAtMaxAllowedAge() const {
    return ec.pm && ec.pm->GetAge() >= GlobalVars::GetMaximumAllowedAge();
}

bool UpgradeHelper::CanUpgrade(bool useAlternateResource) const {
    return CitizenManager::GetNumCitizensAvailable() >= NumCitizensConsumed() &&
           OwnerTotal(TypeOf(useAlternateResource)) >= AmountOf(useAlternateResource) && !AtMaxUpgrades() &&
           !ec.IsResearching() && !ec.IsOnExpedition();
}

}  // namespace game
