/*
 * Turns the numbers from the configs into what an upgrade takes from a player: resources, seconds,
 * citizens or archive manuals. The resource and time functions sum percentages from the player's
 * stats first and apply the sum in one step, so bonuses add up and do not compound. The manual
 * functions start from the player's archive building and give an empty ManualCost without one. A
 * caller gets a cost from one of them, asks HasManuals whether the player can pay it, and then
 * starts ApplyUpgradeManual, which ends in a callback after the server has answered.
 */
#include "world/upgrades/UtilUpgradeCosts.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/StoreSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ConsumableConfig.h"
#include "world/market/MarketItemConfig.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game::Util {
namespace {

// Player stats that reduce the price of buying and upgrading entities with a tag, in percent.
struct CostReduction {
    // Matched with HasTag, so a row also covers every entity that carries the tag beside its own.
    TagEnum tag;
    TagEnum stat;
};

// clang-format off
constexpr CostReduction COST_REDUCTIONS[] = {
    {TagEnum::defender_tower_archer, TagEnum::TECH_TOWER_UPGRADE_COST},
    {TagEnum::defender_tower_heavy, TagEnum::TECH_BALLISTA_UPGRADE_COST},
    {TagEnum::cannon, TagEnum::TECH_CANNON_UPGRADE_COST},
    {TagEnum::defender_tower_cavalry, TagEnum::TECH_DEFENDER_TOWER_CAVALRY_UPGRADE_COST},
    {TagEnum::defender_tower_soldier, TagEnum::TECH_DEFENDER_TOWER_SOLDIER_UPGRADE_COST},
    {TagEnum::food_mine, TagEnum::TECH_FARM_UPGRADE_COST},
    {TagEnum::food_storage, TagEnum::TECH_MILL_UPGRADE_COST},
    {TagEnum::wall, TagEnum::TECH_WALL_GATE_UPGRADE_COST},
    {TagEnum::caravan, TagEnum::TECH_CARAVAN_UPGRADE_COST},
    {TagEnum::gold_mine, TagEnum::TECH_MARKET_UPGRADE_COST},
    {TagEnum::tower_redoubt, TagEnum::TECH_REDOUBT_UPGRADE_COST},
    {TagEnum::tower_silo, TagEnum::TECH_MISSILE_SILO_UPGRADE_COST_BONUS},
    {TagEnum::trap, TagEnum::TECH_TRAP_UPGRADE_COST},
    {TagEnum::museum, TagEnum::TECH_MUSEUM_UPGRADE_COST},
};
// clang-format on

const UpgradeConfig* FindLevel(TagEnum kind, int level) {
    // The level is an index into the list. A level outside it, negative or past the end, gives
    // null, which the citizen functions turn into 0.
    const auto& levels = UpgradeConfigsOf(kind);
    return level >= 0 && level < static_cast<int>(levels.size()) ? &levels[static_cast<size_t>(level)] : nullptr;
}

// By how many percent the player's technologies and laws make the upgrade of such an entity cheaper.
int GetUpgradeReduction(int level, const EntityConfig& config, const PlayerModel& pm) {
    // The farm discount is read before the town hall branch, and the general reductions come after
    // it. A town hall therefore leaves early with its two own stats and gets neither the general
    // reduction nor the table.
    int percent = config.HasTag(TagEnum::food_mine) ? pm.GetTotalStat(TagEnum::FARM_COST_DISCOUNT) : 0;
    if (config.HasTag(TagEnum::town_hall))
        return percent + pm.GetTotalStat(TagEnum::TECH_AGE_COST_REDUCTION) +
               pm.GetTotalStat(TagEnum::TECH_TOWNCENTER_UPGRADE_COST);
    percent += pm.GetTotalStat(TagEnum::TECH_UPGRADE_COST_REDUCTION);
    // Level 0 is the first building of something, which this boost leaves at its price.
    if (level >= 1) percent += pm.GetTotalStat(TagEnum::boost_upgrade_cost_reduction_no_level_1);
    if (config.tag == TagEnum::alliance_gate) percent += pm.GetTotalStat(TagEnum::alliance_gate_cost_reduction);
    // There is no break: an entity with several of these tags collects the stat of each. With 10
    // from one row and 5 from another, percent grows by 15.
    for (const CostReduction& reduction : COST_REDUCTIONS)
        if (config.HasTag(reduction.tag)) percent += pm.GetTotalStat(reduction.stat);
    return percent;
}

// The fixed amount that alliance laws take off the price, before the percentages. Walls have a percentage instead.
int GetFlatAllianceLawDiscount(const EntityConfig& kind, TagEnum resource, const PlayerModel& owner) {
    // This compares the entity's own tag, not the tags it carries.
    if (kind.tag == TagEnum::wall || kind.tag == TagEnum::gate) return 0;
    const int townHall = kind.townHallHelperConfig ? owner.GetTotalStat(TagEnum::reduce_city_center_upgrade_cost) : 0;
    // The stat is found by a name put together from the market category, so a new category needs a
    // tag of the same pattern. A price in OIL looks up the name that ends in "_oil".
    const std::string category = MarketItemConfig::GetCategory(kind.tag);
    if (category.empty()) return townHall;
    const char* suffix = resource == TagEnum::OIL ? "_oil" : "";
    return townHall + owner.GetTotalStat(Tag::FindByParts({"reduce_", category, "_building_cost", suffix}));
}

}  // namespace

// The fixed discount comes off before the percentage. With an amount of 1000, a law worth 100 and
// 20 percent in all, the price is 900 * 0.8 = 720; the other order would give 700. The VIP bonus
// counts even without an owner, while the other reductions need one.
int GetAmountWithBonuses(int amount, TagEnum resource, int level, const EntityConfig& kind, const PlayerModel* owner) {
    int64_t percent = engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(TagEnum::BUILD_UPGRADE_COST_REDUCTION));
    int64_t reduced = amount;
    if (owner) {
        percent += GetUpgradeReduction(level, kind, *owner);
        if (kind.HasTag(TagEnum::wall)) percent += owner->GetTotalStat(TagEnum::reduce_wall_upgrade_cost);
        reduced -= GetFlatAllianceLawDiscount(kind, resource, *owner);
    }
    return ModifyByPercent(static_cast<float>(reduced), static_cast<float>(-percent));
}

// Without an owner the time stays as it is. The reductions are added before use: 30 from
// UPGRADE_BONUS and 10 for a trap leave 60 percent, so 600 seconds become 360. Sums above 100 end
// at 0 and not at a negative time.
float GetTimeWithBonuses(float seconds, const EntityConfig& kind, const PlayerModel* owner) {
    if (!owner) return seconds;
    int percent = 100 - owner->GetTotalStat(TagEnum::UPGRADE_BONUS);
    if (kind.HasTag(TagEnum::trap)) percent -= owner->GetTotalStat(TagEnum::TECH_TRAP_UPGRADE_TIME);
    if (kind.HasTag(TagEnum::alliance_gate)) percent -= owner->GetTotalStat(TagEnum::alliance_gate_time_reduction);
    if (kind.HasTag(TagEnum::museum)) percent -= owner->GetTotalStat(TagEnum::TECH_MUSEUM_UPGRADE_TIME);
    return seconds * static_cast<float>(std::max(percent, 0)) / 100;
}

// A reduction is passed as a negative percent. An original value of 5 at -50 gives 2.5 and so 2,
// while 7 at -50 gives 3.5 and so 4.
int ModifyByPercent(float originalValue, float percent) {
    const float factor = percent / 100.0f + 1.0f;
    return std::max(0, engine::RoundHalfEven(factor * originalValue));
}

// The first entry of persistentCostDeltas is the normal cost and the second the alternate one, so
// a level with one entry has no alternate cost. Unlike GetAmountWithBonuses, this leaves out the
// VIP bonus and the alliance laws. For the original price the higher of the two amounts is taken,
// so it is never shown below the current one.
int GetUpgradeResourceAmount(int level, const EntityConfig& config, const PlayerModel& pm, bool original,
                             bool alternate) {
    const UpgradeHelperConfig* upgrades = config.upgradeHelperConfig.Get();
    const UpgradeConfig* reached = upgrades ? upgrades->TryGetUpgradeConfigLevel(level) : nullptr;
    const size_t place = alternate ? 1 : 0;
    if (!reached || reached->persistentCostDeltas.size() <= place) return 0;
    const DeltaConfig& cost = reached->persistentCostDeltas[place];
    return ModifyByPercent(
        static_cast<float>(original ? std::max(cost.GetOriginalAmount(), cost.GetAmount()) : cost.GetAmount()),
        static_cast<float>(-GetUpgradeReduction(level, config, pm)));
}

// The override can lower the number but not raise it: 5 citizens with an override of 3 take 3,
// with an override of 8 still 5.
int GetNumCitizensConsumed(TagEnum kind, int level) {
    const UpgradeConfig* config = FindLevel(kind, level);
    return config ? std::min(config->numCitizens, config->overrideNumCitizens) : 0;
}

int GetOriginalNumCitizens(TagEnum kind, int level) {
    const UpgradeConfig* config = FindLevel(kind, level);
    return config ? config->numCitizens : 0;
}

// GetNumCitizensConsumed does not take this discount off. The spell factory and the war academy
// share one stat.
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

// --- manuals

namespace {

// Null when the player has no archive; the callers take that as "no manuals".
const EntityController* FindArchive() {
    return TagQuery::First(TagEnum::archive).Get();
}

// The archive has a stat under the manual's own tag, and its value is the highest level of that
// manual it permits.
bool CanArchiveUse(const EntityController& archive, TagEnum consumable, int level) {
    return archive.GetStats().Get(consumable) >= level;
}

// Walls take fewer with the player's bonus, but at least one.
int ManualCount(const ConsumableConfig& manual, int level, const PlayerModel* pm) {
    // A cost below 1 means that there is none and must stay so; the lower bound of 1 would turn it
    // into a price. With a bonus of 7, a cost of 5 becomes 1, but a cost of 0 stays 0.
    const int cost = manual.GetCostForLevel(level);
    if (manual.id != TagEnum::archive_upgrade_wall || cost < 1) return cost;
    return std::max(cost - (pm ? pm->GetTotalStat(TagEnum::reduce_wall_upgrade_cost_manual) : 0), 1);
}

}  // namespace

// The first manual in the order of the config that covers the kind, is permitted by the archive
// and has a positive count wins. One that fails on any of these does not end the search.
ManualCost GetManualUpgradeCostForLevel(TagEnum kind, int nextLevel) {
    const EntityController* archive = FindArchive();
    if (!archive) return {};
    for (const auto& manual : Main::gameConfig().consumables) {
        if (manual->category != TagEnum::upgrade_manual || !manual->IsEntityIncluded(kind)) continue;
        const int count = CanArchiveUse(*archive, manual->id, 1) ? ManualCount(*manual, nextLevel, Main::pm()) : 0;
        if (count >= 1) return std::pair(Consumable{manual->id}, count);
    }
    return {};
}

// One kind of manual has to serve the whole group; costs are not split between kinds. The
// references are used without a test, so they must be alive.
ManualCost GetManualUpgradeCost(std::span<const engine::Ref<EntityController>> entities) {
    const EntityController* archive = FindArchive();
    if (!archive) return {};
    for (const auto& manual : Main::gameConfig().consumables) {
        if (manual->category != TagEnum::upgrade_manual || !CanArchiveUse(*archive, manual->id, 1)) continue;
        // Counted afresh for each manual, because a search broken off halfway leaves a partial
        // sum. The sum is 64 bits wide and is cut to the range of an int at the end. An empty
        // group passes all_of, but its count of 0 keeps it from getting a cost.
        int64_t count = 0;
        const bool servesAll = std::ranges::all_of(entities, [&](const auto& entity) {
            if (!manual->IsEntityIncluded(*entity)) return false;
            count += ManualCount(*manual, entity->GetLevel() + 1, entity->pm);
            return true;
        });
        if (servesAll && count >= 1)
            return std::pair(Consumable{manual->id}, engine::SaturatingCast<int>(static_cast<double>(count)));
    }
    return {};
}

bool CanShowSpeedUpActionForJob(int buythroughCost, AllianceSpeedupRequestUtility::SpeedupType speedupType) {
    return GlobalVars::InstantToSpeedUpOverride && buythroughCost > 0 &&
           (AllianceSpeedupRequestUtility::MeetsRequestPrereqs(speedupType) || HasActiveArchive());
}

// A manual that is missing from the inventory counts as none held. The level of the manual is
// checked here against the archive, while the cost searches ask for level 1.
bool HasManuals(const ManualCost& cost) {
    const EntityController* archive = FindArchive();
    if (!cost || !archive || !Main::player()) return false;
    const auto& [manual, count] = *cost;
    const int32_t* held = Main::player()->GetArchiveInventory().Find(manual);
    return held && *held >= count && CanArchiveUse(*archive, manual.id, manual.level);
}

// Meant for a manual that covers the entity: any other is logged as an error and gives nothing.
// The given manual is returned as it came, with its level.
ManualCost GetSingleUpgradeManualCost(const EntityController& entity, const Consumable& manual) {
    const ConsumableConfig* config = ConsumableConfig::Get(manual.id);
    const int count =
        config && config->IsEntityIncluded(entity) ? ManualCount(*config, entity.GetLevel() + 1, entity.pm) : 0;
    if (count > 0) return std::pair(manual, count);
    DBG::Log("Unabled to get {0} cost of entity {1}", DBG::ERROR, DBG::World, manual.id, entity.entityId);
    return {};
}

void ApplyUpgradeManual(TagEnum targetType, const std::string& targetId, const Consumable::Counts& consumablesUsed,
                        std::function<void(int newLevel)> onComplete, std::function<void()> onFailure) {
    // The claim is made before the request goes out, so it already stands while the answer is
    // awaited.
    if (Player* player = Main::player()) player->ClaimConsumables(consumablesUsed);
    // The player is looked up again when the answer comes, since the one from the start may be
    // gone by then. The counts are captured by value because the caller's reference need not live
    // that long.
    const auto endClaim = [consumablesUsed] {  // after a failure the next list of the inventory brings them back
        if (Player* player = Main::player()) player->FinishConsumableClaim(consumablesUsed);
    };
    // Success and failure both end the claim, and they do so before the caller's callback, which
    // may then read the inventory. Either callback may be empty.
    ServerHVMREST::ApplyUpgradeManual(
        Main::GetUserId(), ToText(targetType), targetId, Consumable::GetSaveObject(consumablesUsed),
        [endClaim, onComplete = std::move(onComplete)](int newLevel) {
            endClaim();
            if (onComplete) onComplete(newLevel);
        },
        [endClaim, onFailure = std::move(onFailure)] {
            endClaim();
            if (onFailure) onFailure();
        });
}

}  // namespace game::Util
