/*
 * Works out what a generator makes per hour, how much it can hold and how much is waiting, from
 * the entity's max stats, its owner's bonuses and the time since the last harvest. The waiting
 * amount isn't counted up over time: each call derives it again from m_lastTimeHarvested and
 * m_storedResources. Bonus percentages are added together first and applied to the base rate once.
 * Boosts in range are kept for one fixed update step.
 */
#include <algorithm>
#include <cmath>
#include <iterator>

#include "app/Main.h"
#include "liveops/store/VipBonusConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/production/HarvestHelper.h"

// How much a generator makes and holds.
namespace game {

namespace {

struct HarvestStats {
    TagEnum resource, law, artifact, tech, storage;
};
// A resource without a row here still gets its VIP bonus, but no law, artifact, tech or storage
// bonus.
constexpr HarvestStats HARVEST_STATS[] = {
    {TagEnum::FOOD, TagEnum::food_production_increase, TagEnum::artifactMod_IncreasedResources_Farm,
     TagEnum::HARVEST_FOOD_BONUS, TagEnum::food_storage_increase},
    {TagEnum::GOLD, TagEnum::gold_production_increase, TagEnum::artifactMod_IncreasedResources_GoldCaravan,
     TagEnum::HARVEST_GOLD_BONUS, TagEnum::gold_storage_increase},
    {TagEnum::OIL, TagEnum::oil_production_increase, TagEnum::artifactMod_IncreasedResources_OilWell,
     TagEnum::HARVEST_OIL_BONUS, TagEnum::oil_storage_increase},
};

const HarvestStats* FindHarvestStats(TagEnum resource) {
    const auto found = std::ranges::find(HARVEST_STATS, resource, &HarvestStats::resource);
    return found == std::end(HARVEST_STATS) ? nullptr : found;
}

}  // namespace

// Nothing is produced during a battle, so the time ends at its start.
double HarvestHelper::GetHarvestDeltaTime() const {
    const bool isInBattle = Main::IsInAttackState() || Main::IsInReplay();
    // In seconds, which is why the callers divide by 3600.
    return (isInBattle ? Main::GetOriginalBattleStartTime() : Main::getTime()) - m_lastTimeHarvested;
}

HarvestHelper::Bonuses HarvestHelper::GetBonuses() const {
    const HarvestStats* stats = FindHarvestStats(GetHarvestResourceType());
    const int vip = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(Config().resourceRate));
    return stats ? Bonuses{OwnerTotal(stats->law), OwnerTotal(stats->artifact), OwnerTotal(stats->tech), vip}
                 : Bonuses{.vip = vip};
}

// Returns a reference to the cached member, which is overwritten on the first call in a later
// step, so don't keep it across steps.
const BoostsInRange& HarvestHelper::GetBoostHarvestAmounts() const {
    if (const int step = Main::GetFixedUpdateCount(); step != m_boostsStep) {
        m_boosts = BoostsInRange::OfHarvest(ec, GetHarvestResourceType());
        m_boostsStep = step;
    }
    return m_boosts;
}

int HarvestHelper::GetBonusPercent() const {
    const Bonuses bonuses = GetBonuses();
    return bonuses.law + bonuses.artifact + bonuses.tech + bonuses.vip + GetBoostHarvestAmounts().Sum();
}

int HarvestHelper::GetBaseMaxResourceRate() const {
    return ec.GetMaxStats().Get(Config().resourceRate);
}

float HarvestHelper::GetMaxResourceRate() const {
    // Widened before multiplying: a base of 30,000,000 at 150 percent would pass the 32-bit range.
    // The division drops the fraction, so 101 with a 15 percent bonus gives 116.
    return static_cast<float>(int64_t{GetBaseMaxResourceRate()} * (100 + GetBonusPercent()) / 100);
}

int HarvestHelper::GetMaxResourceAmountUnBoosted() const {
    return ec.GetMaxStats().Get(Config().maxResourceKey);
}

int HarvestHelper::GetMaxResourceAmount() const {
    const TagEnum resource = GetHarvestResourceType();
    const HarvestStats* stats = FindHarvestStats(resource);
    const int bonus = (stats ? OwnerTotal(stats->storage) : 0) +
                      (resource == TagEnum::OIL ? OwnerTotal(TagEnum::TECH_OIL_WELL_CAPACITY_BONUS) : 0);
    // Adding 0.5 before cutting rounds to the nearest: 250 with a 25 percent bonus is 312.5 and
    // becomes 313.
    return engine::RoundTowardZero(
        static_cast<float>(100 + bonus) / 100.0f * static_cast<float>(GetMaxResourceAmountUnBoosted()) + 0.5f);
}

int HarvestHelper::GetHarvestResourceAvailable() const {
    if (ec.IsUpgrading()) return 0;
    const float made = GetMaxResourceRate() * static_cast<float>(GetHarvestDeltaTime()) / 3600;
    // Thefts lower m_storedResources, so the sum is kept from going below zero. With 1200 per
    // hour, half an hour and 50 stored, 650 are waiting, but a capacity of 500 limits the result
    // to 500.
    const float waiting = std::floor(std::max(0.0f, made + static_cast<float>(m_storedResources)));
    return engine::RoundTowardZero(std::min(waiting, static_cast<float>(GetMaxResourceAmount())));
}

// Splits the waiting amount by its origins. They fill the capacity in this order, so the last ones may get less.
HarvestHelper::Origins HarvestHelper::GetOrigins() const {
    if (ec.IsUpgrading()) return {};
    const Bonuses bonuses = GetBonuses();
    const BoostsInRange& boosts = GetBoostHarvestAmounts();
    const double hours = GetHarvestDeltaTime() / 3600;
    const int64_t rate = GetBaseMaxResourceRate();
    double room = GetMaxResourceAmount();
    // Gives an origin as much as still fits and shrinks the room for the next. With room for 500,
    // a base of 450 leaves 50, so a tech share of 100 gets 50 and the later ones nothing.
    const auto take = [&room](double amount) {
        const double taken = std::clamp(amount, 0.0, room);
        room -= taken;
        return engine::RoundTowardZero(taken);
    };
    // The bonus is cut to a whole amount per hour before the time is applied: 15 percent of 50
    // counts as 7.
    const auto made = [&](int percent) { return static_cast<double>(rate * percent / 100) * hours; };
    Origins origins;
    origins.base = take(std::floor(static_cast<double>(rate) * hours + m_storedResources));
    origins.tech = take(made(bonuses.tech));
    origins.artifact = take(made(bonuses.artifact));
    origins.boost = take(made(boosts.boost + boosts.funky));
    return origins;
}

double HarvestHelper::GetTimeUntilCap() const {
    const double rate = GetMaxResourceRate();
    // In seconds: 1200 at 600 per hour take 7200, less the time already passed. Without a rate the
    // cap is never reached, hence infinity instead of a division by zero.
    return rate > 0 ? GetMaxResourceAmount() / rate * 3600 - GetHarvestDeltaTime() : INFINITY;
}

int HarvestHelper::GetFillPercent() const {
    const int capacity = GetMaxResourceAmount();
    // Rounded down, so 499 of 500 is 99 and only a full generator shows 100.
    return capacity == 0 ? 0 : static_cast<int>(int64_t{GetHarvestResourceAvailable()} * 100 / capacity);
}

}  // namespace game
