/*
 * Keeps an entity's stored resources against its capacity and decides whether it can take more.
 * Amounts live in m_stats and base capacities in m_maxStats; GetMaxResource adds percentage
 * bonuses to the base, and the fill level and PSCAdd build on that result. The PSC methods move
 * shares of the player's resources and return what could not be moved. IsFull picks a rule by kind
 * of building, and for factories it sums the queues of all buildings with the same tag, not just
 * this one.
 */
#include <algorithm>

#include "battle/army/TroopMgr.h"
#include "battle/training/TroopFactoryHelperConfig.h"
#include "config/settings/ArmySettings.h"
#include "core/log/DBG.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/HelperKinds.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"

// An entity's stored resources and free capacity.
namespace game {

int EntityController::GetResourceAvailable(TagEnum type) const {
    return m_stats->Get(type);
}

void EntityController::AddResource(TagEnum type, int amount) {
    m_stats->Add(type, amount);
}

void EntityController::SetResource(TagEnum type, int amount) {
    m_stats->Set(type, amount);
}

void EntityController::RemoveResource(TagEnum type, int amount) {
    m_stats->Remove(type, amount);
}

int EntityController::GetMaxResource(TagEnum type) const {
    const int base = m_maxStats->Get(type);
    float bonus = VipBonusConfig::GetLevelBonus(type);  // percent
    // A command post adds its owner's foundation bonuses to the VIP percentage, so they are summed
    // and do not compound.
    if (entityId == TagEnum::command_post) {
        if (type == TagEnum::GOLD) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_gold));
        if (type == TagEnum::FOOD) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_food));
        if (type == TagEnum::OIL) bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_oil));
        if (type == TagEnum::RUBIES)
            bonus += static_cast<float>(OwnerTotal(TagEnum::command_foundations_ruby) +
                                        OwnerTotal(TagEnum::TECH_RUBY_STORAGE_BONUS_PERCENTAGE));
    }
    // The bonus is a share of the base, rounded down: a base of 10 with 25 percent gives 10 + 2 =
    // 12.
    return base + engine::RoundDown(bonus / 100 * static_cast<float>(base));
}

int EntityController::GetPercentFull(TagEnum type) const {
    // The product is computed in 64 bits, because 30,000,000 times 100 no longer fits a 32-bit
    // int. Zero capacity gives 0 instead of a division by zero.
    const int64_t capacity = GetMaxResource(type);
    return capacity == 0 ? 0 : static_cast<int>(int64_t{GetResourceAvailable(type)} * 100 / capacity);
}

bool EntityController::HasResourceType(TagEnum type) const {
    const EntityHelper* container = Find(HelperKind::ResourceContainerHelper);
    return container && container->HasResourceType(type);
}

bool EntityController::IsPlayerStatContainer(TagEnum statName) const {
    // Holding the resource is not enough; a generator without the storage tag does not count.
    return HasTag(TagEnum::storage) && HasResourceType(statName);
}

// Only entities with levels, and wonders, can store a share of the player's resources.
static bool CanHoldPlayerStats(const EntityController& entity) {
    if (entity.Has<UpgradeHelper>() || entity.Has<WonderHelper>()) return true;
    DBG::WriteToConsole(DBG::INFO, "Trying to resource edit non upgrade/wonder");
    return false;
}

int EntityController::PSCGet(TagEnum statName) const {
    return CanHoldPlayerStats(*this) ? m_stats->Get(statName) : 0;
}

int EntityController::PSCAdd(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    // With 80 stored, room for 100 and 50 offered, 20 are added and 30 returned, so a caller can
    // offer the rest to the next container.
    const int fit = std::min(amount, GetMaxResource(statName) - GetResourceAvailable(statName));
    m_stats->Add(statName, fit);
    return amount - fit;
}

int EntityController::PSCRemove(TagEnum statName, int amount) {
    if (!CanHoldPlayerStats(*this)) return 0;
    // Asked for 50 with 30 stored, it removes 30 and returns 20, the part still to be found
    // elsewhere.
    const int taken = std::min(m_stats->Get(statName), amount);
    m_stats->Remove(statName, taken);
    return amount - taken;
}

// Sums over all buildings with the tag.
template <class Factory, class Count>
static int SumOfQueues(TagEnum tag, const Count& count) {
    int sum = 0;
    // A building that has the tag but not the factory helper adds 0.
    for (const EntityController::Ref& building : TagQuery::All(tag)) sum += AskFirst<Factory>(*building, 0, count);
    return sum;
}

bool EntityController::IsFull() const {
    // A building under upgrade is reported as not full, whatever its queues or stores hold.
    if (IsUpgrading()) return false;
    const bool isFort = HasTag(TagEnum::fort), isAirstrip = HasTag(TagEnum::air_barracks);
    const auto areBarracksFull = [this](TagEnum tag) {
        const TagEnum cap = c->troopFactoryHelperConfig->capStat;
        const int enqueued =
            SumOfQueues<TroopFactoryHelper>(tag, [](auto& factory) { return factory.GetEnqueuedTroopPopulation(); });
        // Queued troops count as if they were already housed: 20 queued and 180 present fill a
        // capacity of 200. The sum is widened to 64 bits so that it cannot overflow.
        return int64_t{enqueued} + TroopMgr::GetTotalTroopPopulation(cap) >= TroopMgr::GetTroopCapacity(cap);
    };
    // Forts and airstrips are held back even if they have a troop factory, because their own rules
    // come further down.
    if (Has<TroopFactoryHelper>() && !isFort && !isAirstrip) return areBarracksFull(TagEnum::ground_factory);
    if (Has<SpellFactoryHelper>()) {
        const int enqueued = SumOfQueues<SpellFactoryHelper>(
            TagEnum::spell_factory, [](auto& factory) { return factory.GetEnqueuedSpellCount(); });
        // Spells queued in all factories and spells already owned are measured together against
        // this one factory's queue capacity.
        return AskFirst<SpellFactoryHelper>(*this, false, [enqueued](auto& factory) {
            return enqueued + factory.Entity().pm->GetTotalSpellCount() >= factory.GetQueueCapacity();
        });
    }
    if (Has<TroopSpellContainerHelper>())
        return AskFirst<TroopSpellContainerHelper>(*this, false,
                                                   [](auto& store) { return store.IsAtTroopSpellCapacity(); });
    if (HasTag(TagEnum::mercenary_camp)) {
        // Mercenaries take up room in blocks.
        const int block = std::max(1, GlobalVars::MercArmyBlockSize);
        // Comparing whole blocks makes a camp full when no further block fits: with blocks of 5, a
        // population of 12 and a cap of 14 give 2 and 2. The minimum block of 1 prevents division
        // by zero.
        return TroopMgr::GetTotalMercenaryPopulation() / block >= GetMercenaryCap() / block;
    }
    if (isFort) {
        const auto count = AskFirst<GeneralHelper, GeneralDefenderHelper>(
            *this, size_t{0}, [](auto& generals) { return generals.GetActiveGenerals().size(); });
        // Without a player model there is no limit to compare with, so the fort is not full.
        return pm && static_cast<int>(count) >= pm->GetTotalMaxStat(TagEnum::GENERALS);
    }
    // Kinds that no rule above has caught end here and are not full, unless they are airstrips,
    // which use the barracks test with their own tag.
    return isAirstrip && areBarracksFull(TagEnum::air_barracks);
}

}  // namespace game
