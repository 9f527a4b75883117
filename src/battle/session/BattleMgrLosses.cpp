/*
 * Keeps the tallies of a battle's units. RecordTroopDeath and RecordDefenderDeath update
 * BattleState as units fall, and the getters derive the dead, the spent and the survivors from it.
 * A dead troop has to leave m_activeTroopList, because GenerateSurvivors counts those that are
 * still on it. SaveSurvivors generates the survivors first and then writes them to the attacker's
 * consumption history. The last functions rate the strength of both sides.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/defences/DefenderFactoryHelper.h"
#include "battle/session/BattleState.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAttacks.h"
#include "world/buildings/TownHallHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

// Units that die on either side, and the tallies of the dead, the spent and the survivors.
namespace game {
namespace {

using BattleSession::AddEventProgress;

void CreditKill(const EntityController& defender) {
    const bool isTank = defender.HasTag(TagEnum::defender_heavytank), isGeneral = defender.HasTag(TagEnum::general);
    const bool isCavalry = defender.HasTag(TagEnum::defender_cavalry);
    if (isTank) BattleSession::AddLifetimeStat(TagEnum::heavy_tanks_destroyed);
    // A general counts for an event shared with other targets, and any other defender for the
    // event named after its own entity.
    if (isGeneral)
        AddEventProgress(TagEnum::event_destroy_castles_cposts_generals, 1,
                         TagEnum::event_destroy_castles_cposts_generals_ww);
    else
        AddEventProgress(Tag::FindByParts({"event_kill_", ToText(defender.entityId)}));
    if (isCavalry) AddEventProgress(TagEnum::event_destroy_stables_and_cavalry);
    // The heavier kinds count 3 and the rest 1. The 3 is given once, even to a defender with two
    // of these tags.
    AddEventProgress(TagEnum::event_kill_defender_bonus_heavy, isTank || isGeneral || isCavalry ? 3 : 1,
                     TagEnum::event_kill_defender_bonus_heavy_ww);
    BattleSession::AddLifetimeStat(TagEnum::kill_defender);
    AddEventProgress(TagEnum::event_kill_defender, 1, TagEnum::event_kill_defender_ww);
    AddEventProgress(TagEnum::event_destroy_defenders_and_buildings);
}

void CountLostHousing(BattleState& battle, const EntityController& unit) {
    const int32_t cost = TroopConfig::GetQueueCost(*BattleMgr::GetAttackerModel(), unit.entityId, unit.GetLevel()) +
                         TroopConfig::GetMercenaryCost(unit.entityId, unit.GetLevel());
    // The reward depends on the running total, so it is read before and after the total grows, and
    // the difference is sent. If the reward were 10 at a total of 40 and 15 at 60, a unit costing
    // 20 would send 5.
    const int32_t rewardBefore = GlobalVars::GetDefenseReward(battle.m_troopsKilled);
    battle.m_troopsKilled += cost;
    ServerHVMREST::AHDTroopDestroyed(BattleSession::AttackerId(), BattleMgr::GetUniqueId(), cost,
                                     GlobalVars::GetDefenseReward(battle.m_troopsKilled) - rewardBefore);
}

// The lists are tried in turn, and the erase itself is the test: the first list that had the unit
// decides how it is counted. In a replay a minion isn't counted among the dead, but the damage it
// did as an active troop still is.
void RemoveDeadFromItsList(BattleState& battle, EntityController& unit) {
    if (std::erase(battle.m_activeTroopList, &unit) > 0) {
        if (!unit.IsMinionInReplay()) ++battle.m_deadTroops.GetOrAdd(unit.entityId);
        BattleSession::AddDamageDealt(unit);
        BattleMgr::OnTroopDeathEvent(unit.entityId);
    } else if (std::erase(battle.m_donatedTroopList, &unit) > 0) {
        if (!unit.IsMinionInReplay()) BattleSession::AddDonated(battle.m_deadDonatedTroops, unit);
    } else {
        // A summoned unit is taken off its summoner's list, with no entry among the dead.
        for (auto& [summoner, units] : battle.m_summonedTroopLists) std::erase(units, &unit);
    }
}

int32_t SpentOf(TagEnum kind, int32_t deployments) {
    const AirTroopBattleMgrHelper* aircraft = BattleMgr::GetAirTroopHelper(kind);
    // For a kind with an aircraft helper, its count of unique aircraft is used in place of the
    // number of deployments.
    return aircraft ? aircraft->MaxUniqueDeployed() : deployments;
}

int32_t CombatValueOfBuilding(const EntityController& building) {
    const int32_t damage = building.GetStats().Get(TagEnum::DAMAGE);
    // The period is at least 1, so the division below can't be by zero. A building with damage 50,
    // period 11 and health 400 is worth 50 * 22 / 11 + 400 = 500, and one without damage just its
    // health.
    const int32_t period = damage >= 1 ? std::max(1, building.GetStats().Get(TagEnum::ATTACK_SPEED)) : 1;
    return engine::RoundTowardZero(static_cast<float>(damage) * 22 / static_cast<float>(period) +
                                   building.GetMaxHealth());
}

int32_t CombatValueOfGarrison(const EntityController& building) {
    const auto* spawner = building.Get<DefenderFactoryHelper>();
    const auto config =
        spawner ? TroopConfig::GetLevelConfig(spawner->GetDefenderType(), spawner->GetDefenderLevel()) : nullptr;
    // A building without a garrison, or whose defenders have no usable attack speed, adds nothing.
    if (!config || config->attackSpeed <= 0) return 0;
    // One defender's value times the most that the building can send, not the number alive. Damage
    // 10, speed 22, health 90 and five defenders give (10 + 90) * 5 = 500.
    return engine::RoundTowardZero((config->damage * 22 / config->attackSpeed + config->maxHealth) *
                                   static_cast<float>(spawner->MaxDefenders()));
}

}  // namespace

void BattleSession::AddDonated(BattleMgr::DonatedCounts& counts, const EntityController& unit) {
    for (auto& [model, count] : counts) {
        // Donated units share an entry when type, level and nation all agree. The same type at
        // levels 3 and 4 makes two entries with a count of 1.
        if (model.troopType != unit.entityId || model.level != unit.GetLevel() || model.nation != unit.GetNation())
            continue;
        ++count;
        return;
    }
    counts.emplace_back(TroopModel(unit.entityId, unit.GetLevel(), unit.GetNation(), 1), 1);
}

void BattleSession::AddDamageDealt(const EntityController& unit) {
    // Adds the whole damage that the unit has done so far, so calling this twice for one unit
    // would count it twice.
    BattleMgr::State().m_troopsTotalDamage.GetOrAdd(unit.entityId) += unit.GetTotalDamageDealt();
}

void BattleSession::SaveSurvivors() {
    // Both lists must be generated before GetSurvivors is called below, because it just puts
    // together what they left in the state.
    BattleMgr::GenerateSurvivors();
    BattleMgr::GenerateAirUnitSurvivors(CountAirUnitsInUse());
    BattleConsumptionHistory& history = BattleMgr::GetAttackerModel()->battleConsumptionHistory;
    history.UpdateSurvivors(BattleMgr::GetSurvivors());
    history.defensiveBonus = true;
    SaveAttacker();
}

void BattleMgr::RecordDefenderCreation() {
    ++State().m_defendersCreated;
}

void BattleMgr::RecordGeneralDefenseActivation(EntityController& general) {
    // The entity's id is stored next to the reference, so the kind can be told without going
    // through the entity.
    State().m_generalActivation.push_back({&general, general.entityId});
}

void BattleMgr::RecordDefenderDeath(EntityController& defender) {
    ++State().m_defendersKilled;
    // The town hall is looked up for donated troops only, and is told of the death if the world
    // has one.
    if (EntityController* townHall =
            defender.HasTag(TagEnum::donated_troop) ? Util::GetCurrentWorldTownHall() : nullptr)
        townHall->Get<TownHallHelper>()->OnDonatedTroopDeath(defender);
    // Kills count for events and lifetime stats in a multiplayer attack, but not in the other
    // states, such as a replay.
    if (GetBattleState() == GamePlayState::Attack_Multi_Player) CreditKill(defender);
    BattleSession::LogDeath(defender);
}

void BattleMgr::RecordTroopDeath(EntityController& unit) {
    // Without an attacker there is nobody to charge the loss to, and the steps below all need the
    // model.
    if (!GetAttackerModel()) return;
    BattleState& battle = State();
    CountLostHousing(battle, unit);
    BattleSession::OnAircraftDestroyed(unit);
    RemoveDeadFromItsList(battle, unit);
    // CanSurvive and the exception for aircraft are the same tests as in GenerateSurvivors, so a
    // death is taken off the history for the kinds of unit that are counted there.
    if (battle.m_defensiveBonus && Main::ShouldSaveInBattle() && unit.CanSurvive() && !unit.IsAirUnit()) {
        GetAttackerModel()->battleConsumptionHistory.UpdateSurvivor(unit.entityId, -1);
        BattleSession::SaveAttacker();
    }
    BattleSession::LogDeath(unit);
}

int32_t BattleMgr::GetTroopsKilled() {
    return State().m_troopsKilled;
}

int32_t BattleMgr::GetDefendersKilled() {
    return State().m_defendersKilled;
}

bool BattleMgr::LivingDefender() {
    // Compares two running counts and looks at no entity, so a defender that isn't recorded on
    // creation would make this wrong.
    return State().m_defendersKilled < State().m_defendersCreated;
}

int32_t BattleMgr::GetDeadTroopsCount(TagEnum kind) {
    return CountIn(State().m_deadTroops, kind);
}

BattleMgr::Counts BattleMgr::GetDeadTroops(bool isEndOfGame) {
    const BattleState& battle = State();
    Counts dead = battle.m_deadTroops;
    if (!isEndOfGame) return dead;
    // Troops meant for a single battle count as lost at its end, even those still standing: with 5
    // deployed and 2 dead, the 2 is replaced by 5. The change is made in a copy, so the tally
    // itself stays as it was.
    for (const TagEnum kind : battle.m_deployedSingleBattleTroops)
        dead.Set(kind, SpentOf(kind, CountIn(battle.m_deployedCount, kind)));
    return dead;
}

const BattleMgr::DonatedCounts& BattleMgr::GetDeadDonatedTroops() {
    return State().m_deadDonatedTroops;
}

BattleMgr::Counts BattleMgr::GetSpentTroops() {
    Counts spent;
    for (const auto& [kind, count] : State().m_deployedCount) spent.Add(kind, SpentOf(kind, count));
    return spent;
}

BattleMgr::DonatedCounts BattleMgr::GetSpentDonatedTroops() {
    // Works on a copy, so the numbers of deployments in the state are kept.
    DonatedCounts spent = State().m_deployedDonatedCount;
    for (auto& [model, count] : spent) count = SpentOf(model.troopType, count);
    return spent;
}

const BattleMgr::Counts& BattleMgr::GetSpentMercenaries() {
    return State().m_deployedMercs;
}

std::vector<TagEnum> BattleMgr::GetTroopDamageKeys() {
    std::vector<TagEnum> kinds;
    for (const auto& [kind, damage] : State().m_troopsTotalDamage) kinds.push_back(kind);
    return kinds;
}

float BattleMgr::GetTroopTotalDamage(TagEnum kind) {
    // A kind with no damage recorded has no entry, and looking it up with Find doesn't create one.
    const float* damage = State().m_troopsTotalDamage.Find(kind);
    return damage ? *damage : 0;
}

void BattleMgr::GenerateSurvivors() {
    BattleState& battle = State();
    // Cleared first, so that a second call counts afresh and doesn't add to the first. Without the
    // defensive bonus the list stays empty.
    battle.m_survivors.Clear();
    if (!battle.m_defensiveBonus) return;
    // A reference on the list can be empty, and is skipped. Aircraft are left to
    // GenerateAirUnitSurvivors.
    for (const EntityRef& unit : battle.m_activeTroopList)
        if (unit && unit->CanSurvive() && !unit->IsAirUnit()) ++battle.m_survivors.GetOrAdd(unit->entityId);
}

void BattleMgr::GenerateAirUnitSurvivors(const Counts& inUse) {
    State().m_airSurvivors = GetDefensiveBonus() ? inUse : Counts();
}

BattleMgr::Counts BattleMgr::GetSurvivors() {
    Counts survivors = State().m_survivors;
    // Set would replace a troop count of the same kind. That does no harm as long as
    // GenerateSurvivors leaves aircraft out and the two lists have no kind in common, which
    // GetSurvivorCount relies on too when it adds them.
    for (const auto& [kind, count] : State().m_airSurvivors) survivors.Set(kind, count);
    return survivors;
}

int32_t BattleMgr::GetSurvivorCount(TagEnum kind) {
    return CountIn(State().m_survivors, kind) + CountIn(State().m_airSurvivors, kind);
}

int32_t BattleMgr::GetTotalNumSurvivors() {
    const Counts survivors = GetSurvivors();
    int32_t total = 0;
    for (const auto& [kind, count] : survivors) total += count;
    return total;
}

int32_t BattleMgr::GetAttackerCombatValue() {
    // Added up as a double and cut to 32 bits at the end, so many strong troops can't make the
    // value wrap.
    double value = 0;
    for (const BattleState::Deployment& troop : State().m_deployedTroops) value += troop.combatValue;
    return engine::SaturatingCast(value);
}

int32_t BattleMgr::GetDefenderCombatValue() {
    // Caps what walls add: a hundred walls of 500 health are worth 3,000, the same as six. A city
    // with fewer has them all counted.
    constexpr int32_t WALLS_COUNTED = 6;
    double value = 0;
    for (const EntityRef& building : TagQuery::All(TagEnum::building)) {
        value += CombatValueOfBuilding(*building);
        // A tower's garrison is added on top of the value of the building itself.
        if (building->HasTag(TagEnum::defender_tower_soldier)) value += CombatValueOfGarrison(*building);
    }
    const auto walls = TagQuery::All(TagEnum::wall);
    for (int32_t i = 0; i < std::min(WALLS_COUNTED, walls.Count()); ++i)
        value += engine::RoundTowardZero(walls[i]->GetMaxHealth());
    return engine::SaturatingCast(value);
}

}  // namespace game
