/*
 * Turns each fallen building into damage, stars, resource bonuses and event progress while a
 * battle rages. BattleMgr::RecordDeath drives it: it credits the ruin, adds its health to the
 * damage, recounts the stars and then settles the bonuses. The order matters, because the stars
 * read the new percentage and the resource bonuses can read the new star count. Results are kept
 * in BattleState, from which the getters at the end answer.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "config/settings/BattleSettings.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAttacks.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"

// A building falls: damage, stars and the bonuses for whole groups of buildings.
namespace game {
namespace {

using BattleSession::AddEventProgress;
using BattleSession::HasEarned;

struct RuinEvent {
    TagEnum tag, alsoTag;  // the building has both; NULL_TAG: no second one
    // Both go to AddEventProgress together. Rows without a war counterpart leave warStat empty.
    TagEnum stat, warStat;
};

// clang-format off
constexpr RuinEvent RUIN_EVENTS[] = {
    {TagEnum::building, {}, TagEnum::event_destroy_buildings, {}},
    {TagEnum::building, {}, TagEnum::event_destroy_defenders_and_buildings, {}},
    {TagEnum::defensive_building, TagEnum::fort, TagEnum::event_castle_tower_destroyed, {}},
    {TagEnum::defensive_building, TagEnum::fort, TagEnum::event_destroy_castles_cposts_generals, TagEnum::event_destroy_castles_cposts_generals_ww},
    {TagEnum::defensive_building, TagEnum::defender_tower_archer, TagEnum::event_castle_tower_destroyed, {}},
    {TagEnum::defensive_building, TagEnum::defender_tower_heavy, TagEnum::event_castle_tower_destroyed, {}},
    {TagEnum::defensive_building, TagEnum::defender_tower_cavalry, TagEnum::event_destroy_stables_and_cavalry, {}},
    {TagEnum::defensive_building, {}, TagEnum::event_defensive_buildings_destroyed, TagEnum::event_defensive_buildings_destroyed_ww},
    {TagEnum::event_econ_building, {}, TagEnum::event_economic_buildings_destroyed, {}},
    {TagEnum::military_building, {}, TagEnum::event_army_buildings_destroyed, {}},
    {TagEnum::command_post, {}, TagEnum::event_destroy_castles_cposts_generals, TagEnum::event_destroy_castles_cposts_generals_ww},
    {TagEnum::defender_spawner, {}, TagEnum::event_destroy_defender_spawners, TagEnum::event_destroy_defender_spawners_ww},
};
// clang-format on

void CreditRuin(const EntityController& ruin) {
    // These two stats are reported from any kind of battle, while the table below counts for
    // multiplayer attacks only.
    if (ruin.entityId == TagEnum::defender_tower_elite) BattleSession::AddLifetimeStat(TagEnum::bunkers_destroyed);
    if (ruin.entityId == TagEnum::tower_silo) BattleSession::AddLifetimeStat(TagEnum::missile_silo_destroyed);
    if (BattleMgr::GetBattleState() != GamePlayState::Attack_Multi_Player) return;
    // A ruin is credited for each row that it matches, not just the first. A fort tagged as
    // building and defensive_building matches at least five rows.
    for (const RuinEvent& event : RUIN_EVENTS)
        if (ruin.HasTag(event.tag) && (event.alsoTag == TagEnum::NULL_TAG || ruin.HasTag(event.alsoTag)))
            AddEventProgress(event.stat, 1, event.warStat);
}

// A building counts with the health that it added at the start, so that the last ruin makes exactly 100 percent.
void AddRuinToDamage(BattleState& battle, const EntityController& ruin) {
    // The entry is set to zero once it is counted, so a second report of the same ruin adds
    // nothing. An entity without an entry adds nothing either.
    if (int32_t* health = battle.healthAtStart.Find(ruin.battleId)) battle.m_damageDone += std::exchange(*health, 0);
    const int32_t before = battle.m_damagePercent;
    // The fraction is dropped: 2,999 of 4,000 health makes 74 percent, so the star for 75 has to
    // wait. Without any starting health the percentage stays as it was, which avoids a division by
    // zero.
    if (battle.m_startingHP > 0)
        battle.m_damagePercent = static_cast<int32_t>(battle.m_damageDone * 100 / battle.m_startingHP);
    // The server gets the increase, not the total. It can be 0 when a small ruin doesn't reach the
    // next whole percent.
    ServerHVMREST::AHDDamageUpdate(BattleSession::AttackerId(), BattleMgr::GetUniqueId(),
                                   battle.m_damagePercent - before);
}

// An entity that is already gone leaves an empty reference, which counts as down.
bool IsDown(const BattleMgr::EntityRef& building) {
    return !building || building->IsDead();
}

// True for an empty list as well. A caller that wants no reward for a missing group must test for
// that itself.
bool AreAllDown(const BattleMgr::Entities& buildings) {
    return std::ranges::all_of(buildings, IsDown);
}

bool IsWithinQuickVictoryTime(const BattleState& battle) {
    return battle.m_battleTimer < static_cast<float>(GlobalVars::QUICK_VICTORY_TIME + Util::GetQuickVictoryTimeBonus());
}

void CountStar(BattleState& battle, TagEnum kind) {
    // The count rises on every call, since RecountStars starts again from zero. The message, the
    // events and the server report below are for a kind that hasn't been earned yet.
    ++battle.m_victoryCount;
    AudioMgr::Play(TagEnum::battle_star_earned);
    if (HasEarned(kind)) return;
    std::vector<TagEnum>& kinds = battle.m_victoryMessages;
    // The clock star is listed second, right behind the first star. That position needs a list
    // with at least one kind in it, which is why the clock is counted after another star.
    kinds.insert(kind == TagEnum::victory_clock ? kinds.begin() + 1 : kinds.end(), kind);
    if (Main::IsAttackingRealPerson()) {
        if (kind == TagEnum::victory_100) AddEventProgress(TagEnum::event_total_destruction);
        if (kind == TagEnum::victory_clock) AddEventProgress(TagEnum::event_quickvic, 1, TagEnum::event_quickvic_ww);
    }
    ServerHVMREST::AHDStarUpdate(BattleSession::AttackerId(), BattleMgr::GetUniqueId(), 1, kind);
}

// Builds the count anew from the current state instead of adding to it. At 80 percent with a civic
// goal still standing that makes two stars, or three with the clock star.
void RecountStars(BattleState& battle) {
    battle.m_victoryCount = 0;
    if (battle.m_damagePercent >= 50) CountStar(battle, TagEnum::victory_50);
    if (battle.m_damagePercent >= 75) CountStar(battle, TagEnum::victory_75);
    if (battle.m_damagePercent >= 100) CountStar(battle, TagEnum::victory_100);
    // A civic building that was never finished doesn't stand in the way of this star.
    if (std::ranges::all_of(battle.m_civicBuildings,
                            [](const auto& civic) { return IsDown(civic) || !civic->IsConstructed(); }))
        CountStar(battle, TagEnum::victory_civic);
    // Without a star there is no early end to offer, and the clock star can't come alone.
    if (battle.m_victoryCount == 0) return;

    if (!Main::IsInReplay()) BattleScreens::SetEndBattleButtonGreen();
    // The flag stays set once it holds, so later recounts keep the clock star after the time has
    // passed. What has to come in time is the first star.
    battle.m_clockCheck |= IsWithinQuickVictoryTime(battle);
    if (battle.m_clockCheck) CountStar(battle, TagEnum::victory_clock);
    // A negative value means that no star has been won yet, so this keeps the time of the first
    // one.
    if (battle.m_victoryTime < 0) battle.m_victoryTime = battle.m_battleTimer;
}

void UpdateResourceBonuses(BattleState& battle) {
    // With this setting a single star in a multiplayer attack earns the bonuses, and the goal
    // buildings don't matter. Otherwise each resource needs its own group of goals in ruins.
    if (GlobalVars::EnableOstranceBonus) {
        if (!Main::IsInMultiplayerPlayerAttack() || battle.m_victoryCount == 0) return;
        battle.m_foodBonus = battle.m_goldBonus = true;
        battle.m_oilBonus = Util::ShouldShowOil(true);
        return;
    }
    const auto isEarned = [](const BattleMgr::Entities& goal) {
        // The test for an empty group comes first, because AreAllDown would call it fallen and
        // give the bonus away.
        return !goal.empty() && !Main::IsCampaignMap() && AreAllDown(goal);
    };
    battle.m_foodBonus = isEarned(battle.m_foodBuildings);
    battle.m_goldBonus = isEarned(battle.m_goldBuildings);
    battle.m_oilBonus = isEarned(battle.m_oilBuildings);
}

// Granted once per battle. The survivors are saved at that moment, and not again with later ruins.
void UpdateDefensiveBonus(BattleState& battle) {
    if (battle.m_defensiveBonus || !AreAllDown(battle.m_defensiveBuildings)) return;
    battle.m_defensiveBonus = true;
    if (Main::ShouldSaveInBattle()) BattleSession::SaveSurvivors();
}

}  // namespace

void BattleMgr::RecordDeath(EntityController& entity) {
    // Deaths of other entities, such as troops, and deaths outside the fighting change nothing
    // here.
    if (!IsBattleRaging() || !(entity.HasTag(TagEnum::building) || entity.HasTag(TagEnum::shipment))) return;
    BattleState& battle = State();
    // RecountStars resets the count, so the old value has to be kept for the comparison below.
    const int32_t starsBefore = battle.m_victoryCount;
    battle.m_isTownHallDestroyed |= entity.HasTag(TagEnum::town_hall);
    CreditRuin(entity);
    AddRuinToDamage(battle, entity);
    RecountStars(battle);
    if (BattleSession::ChangesDefendersStatus()) ConfigureShield();
    UpdateResourceBonuses(battle);
    UpdateDefensiveBonus(battle);
    // Note copies the stars and the bonuses into the player's record, so it has to follow all the
    // updates above.
    BattleOutcome::Note();
    DoRefundCheck();
    // A star is sent at once, so that no crash can take it.
    if (battle.m_victoryCount > starsBefore && Main::ShouldSaveInBattle()) {
        Main::FlushPersistenceQueues();
        ServerHVMREST::FlushAllBatches();
    }
    BattleSession::LogDeath(entity);
}

int32_t BattleMgr::GetDamagePercent() {
    return State().m_damagePercent;
}

int32_t BattleMgr::GetVictoryCount() {
    return State().m_victoryCount;
}

const std::vector<TagEnum>& BattleMgr::GetVictoryMessages() {
    return State().m_victoryMessages;
}

float BattleMgr::GetVictoryTime() {
    return State().m_victoryTime;
}

bool BattleMgr::DidTownHallGetDestroyed() {
    return State().m_isTownHallDestroyed;
}

bool BattleMgr::GetFoodBonus() {
    return State().m_foodBonus;
}

bool BattleMgr::GetGoldBonus() {
    return State().m_goldBonus;
}

bool BattleMgr::GetOilBonus() {
    return State().m_oilBonus;
}

bool BattleMgr::GetDefensiveBonus() {
    return State().m_defensiveBonus;
}

}  // namespace game
