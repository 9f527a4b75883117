/*
 * Turns the state of the current battle into records: one summary per battle, smaller ones for the
 * steps before it, and one per kind of unit or building for the details. Nearly all values are
 * read from the static managers at the moment of the call, so the events must be sent while those
 * still hold this battle. The helpers each add a group of parameters to a call that the public
 * method has created, and the method sends it last. The battle id links the summary with the
 * detail records.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "services/analytics/AddPlayerInfo.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/AnalyticsCall.h"
#include "social/alliance/AllianceModel.h"
#include "social/war/WorldWarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

namespace {

// The rating has a fraction that records leave out: 1234.9 is told as 1234.
int32_t Medals(const PlayerStatusModel& status) {
    return static_cast<int32_t>(std::trunc(status.rating));
}

int32_t AgeOf(const PlayerModel* player) {
    return player ? player->GetAge() : 0;
}

// The id -1 stands for a missing model, so callers can pass on a null without a check.
int32_t IdOf(const PlayerModel* player) {
    return player ? player->id() : -1;
}

// Puts the good alliance in the role of attacker and the bad one in that of defender. An alliance
// or dot that is not found leaves out its parameters, while the war id and both scores are set
// regardless.
void AddWar(OmniataCall& call) {
    const Alliance *attacker = WorldWarMgr::GetGoodAlliance(), *defender = WorldWarMgr::GetBadAlliance();
    call.Set("war_id", WorldWarMgr::GetWarID());
    if (attacker) call.Set("attacker_alliance_id", attacker->info.clanId);
    call.Set("attacker_score", WorldWarMgr::GetGoodStars());
    if (defender) call.Set("defender_alliance_id", defender->info.clanId);
    call.Set("defender_score", WorldWarMgr::GetBadStars());
    if (const WorldWarDotData* own = WorldWarMgr::GetMyDotData())
        call.Set({{"attacker_offense_score", own->offensiveLevel}, {"attacker_defense_score", own->defensiveLevel}});
    // Without a defender model the lookup runs with the id -1.
    if (const WorldWarDotData* enemy = WorldWarMgr::GetDot(IdOf(BattleMgr::GetDefenderModel())))
        call.Set(
            {{"defender_offense_score", enemy->offensiveLevel}, {"defender_defense_score", enemy->defensiveLevel}});
}

// The fighting, as both kinds of battle records tell it.
void AddFighting(OmniataCall& call) {
    // The home player is read without a check and must exist here; the attacker and defender may
    // be missing, in which case their age is told as 0.
    const PlayerModel* player = Main::pm();
    call.Set({{"duration", BattleMgr::GetBattleTimer()},
              {"food_available", BattleMgr::GetStartingFood()},
              {"gold_available", BattleMgr::GetStartingGold()},
              {"oil_available", BattleMgr::GetStartingOil()},
              {"food", player->GetResourceLooted(TagEnum::FOOD)},
              {"gold", player->GetResourceLooted(TagEnum::GOLD)},
              {"oil", player->GetResourceLooted(TagEnum::OIL)},
              {"stars", BattleMgr::GetVictoryCount()},
              {"damage", BattleMgr::GetDamagePercent()},
              {"attacker_age", AgeOf(BattleMgr::GetAttackerModel())},
              {"defender_age", AgeOf(BattleMgr::GetDefenderModel())},
              {"victory_time", BattleMgr::GetVictoryTime()},
              {"attacker_cv", BattleMgr::GetAttackerCombatValue()},
              {"defense_cv", BattleMgr::GetDefenderCombatValue()},
              {"battle_id", BattleMgr::GetBattleID()}});
    // The tag's name becomes the parameter's name, so a record has such a parameter just for the
    // messages that this battle has earned; a missing one means that it was not earned.
    for (const TagEnum star : BattleMgr::GetVictoryMessages()) call.Set(Tag::GetStringFromTag(star), "1");
}

void AddVictoryBonuses(OmniataCall& call) {
    const int32_t age = AgeOf(BattleMgr::GetDefenderModel());
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    // The tables of the Ostrance bonus depend on the attacker, whatever the kind of defender.
    const PlayerModel* byTable = GlobalVars::EnableOstranceBonus ? attacker : nullptr;
    // With the Ostrance bonus off, the stars are passed as 0 whatever the result of the battle.
    const int32_t stars = GlobalVars::EnableOstranceBonus ? BattleMgr::GetVictoryCount() : 0;
    if (BattleMgr::GetFoodBonus()) call.Set("bonus_food", GlobalVars::victoryFoodBonus(age, byTable, stars));
    if (BattleMgr::GetGoldBonus()) call.Set("bonus_gold", GlobalVars::victoryGoldBonus(age, attacker, stars));
    if (BattleMgr::GetOilBonus()) call.Set("bonus_oil", GlobalVars::victoryOilBonus(age, byTable, stars));
    if (BattleMgr::GetDefensiveBonus()) call.Set("troops_returned", BattleMgr::GetTotalNumSurvivors());
}

// Tells the medals of both sides before and after, computed from the points at stake. A win worth
// 30 takes an attacker from 1000 to 1030 and a defender from 10 to 0, since neither side goes
// below zero. A defeat that costs 20 takes an attacker from 15 to 0 and a defender from 500 to
// 520.
void AddMedals(OmniataCall& call) {
    const bool isWon = BattleMgr::GetVictoryCount() >= 1;
    // Signed from the attacker's side; the defender gets the same number with the opposite sign.
    // One star is enough for a win.
    const int32_t change = isWon ? BattleMgr::GetRatingPointsWin() : -BattleMgr::GetRatingPointsLose();
    const int32_t attacker = BattleMgr::GetStartingRating();  // the player's current rating already includes the result
    call.Set({{"attacker_trophies_before", attacker}, {"attacker_trophies_after", std::max(0, attacker + change)}});
    const PlayerStatusModel* status = BattleMgr::GetPlayerBeingAttackedStatusModel();
    // Without a status of the defender, the record keeps the attacker's medals alone.
    if (!status) return;
    const int32_t defender = Medals(*status);
    call.Set({{"defender_trophies_before", defender}, {"defender_trophies_after", std::max(0, defender - change)}});
}

void SendBattle(OmniataCall& call, double time) {
    AddPlayerInfo(call, Main::pm());
    // The record carries the time that the caller passes, in milliseconds since the epoch, instead
    // of the time of sending. A fraction of a millisecond is cut off.
    call.SetOverride("ts", FromEpochMilliseconds(static_cast<int64_t>(time)));
    call.Send();
}

// Reads the home player's status without a check, so callers have to make sure first that
// Main::psm() is not null.
void AddLootInReach(OmniataCall& call) {
    call.Set({{"attacker_trophies", Medals(*Main::psm())},
              {"defender_gold", BattleMgr::GetResource(TagEnum::GOLD)},
              {"defender_food", BattleMgr::GetResource(TagEnum::FOOD)},
              {"defender_oil", BattleMgr::GetResource(TagEnum::OIL)}});
}

const char* BattleType() {
    switch (BattleMgr::GetBattleState()) {
        case GamePlayState::Attack_Single_Player:
            return "pve";
        case GamePlayState::Attack_Friendly_Battle:
            return "friendly";
        // Any state other than the two above counts as a battle against a player.
        default:
            return "pvp";
    }
}

// One record for each kind of unit, tactic and coalition that the attacker has brought.
class BroughtRecords {
  public:
    // The time is converted once and kept, so all records sent through one object carry the same
    // time and can be grouped by it.
    BroughtRecords(double time, bool isWorldWar)
        : m_time(FromEpochMilliseconds(static_cast<int64_t>(time))), m_isWorldWar(isWorldWar) {}

    void Send(const char* type, TagEnum name, std::initializer_list<OmniataCall::Parameter> parameters) const {
        // A new call for each record keeps the parameters of one kind from showing up in the
        // record of the next, as the kinds do not all set the same ones.
        OmniataCall call(m_isWorldWar ? "om_war_battle_stats" : "om_battle_stats");
        call.Set({{"battle_id", BattleMgr::GetBattleID()}, {"battle_type", BattleType()}});
        if (m_isWorldWar) {
            call.Set("war_id", WorldWarMgr::GetWarID());
            if (const Alliance* alliance = WorldWarMgr::GetGoodAlliance())
                call.Set("attacker_alliance_id", alliance->info.clanId);
        }
        call.Set({{"type", type}, {"name", name}});
        call.Set(parameters);
        call.SetOverride("ts", m_time);
        call.Send();
    }

  private:
    DateTime m_time;
    bool m_isWorldWar;
};

// A unit without a configuration is told as an ordinary troop, like one of any other type.
const char* UnitType(TagEnum unit) {
    const std::shared_ptr<const TroopConfig> config = TroopConfig::Get(unit);
    if (config && config->type == TagEnum::general) return "general";
    return config && config->type == TagEnum::mercenary ? "mercenary" : "troop";
}

// One record for each kind of building that has hurt the attackers.
void SendDefence(TagEnum name, std::initializer_list<OmniataCall::Parameter> parameters) {
    OmniataCall call("om_battle_defense_stats");
    call.Set({{"battle_id", BattleMgr::GetBattleID()},
              {"name", name},
              {"battle_type", BattleType()},
              {"attacker_uid", IdOf(BattleMgr::GetAttackerModel())}});
    call.Set(parameters);
    // The record is about the defender, so its id replaces the one that sending would stamp; the
    // attacker is named in attacker_uid instead.
    call.SetOverride("uid", IdOf(BattleMgr::GetDefenderModel()));
    call.SetOverride("ts", Main::GetUnwarpedDateTime());
    call.Send();
}

}  // namespace

void Analytics::PVEBattleEvent(double time) {
    OmniataCall call("om_battle_pve");
    const std::string& map = BattleMgr::GetMapId();
    call.Set({{"campaign_name", CampaignMgr::GetCurrentCampaign()},
              {"dot_name", map},
              {"play_count", CampaignMgr::GetPlayCount(map)}});
    AddFighting(call);
    AddVictoryBonuses(call);
    SendBattle(call, time);
}

void Analytics::PVPBattleEvent(double time, bool isWorldWar) {
    OmniataCall call(isWorldWar ? "om_war_battle" : "om_battle_pvp");
    if (isWorldWar) AddWar(call);
    AddFighting(call);
    const PlayerModel* defender = BattleMgr::GetDefenderModel();
    const LeagueObj& league = Main::pm()->GetLeague();
    // Here just Attack_Multi_Player is told as pvp, and any other state as friendly.
    const bool isReal = BattleMgr::GetBattleState() == GamePlayState::Attack_Multi_Player;
    call.Set({{"defender_id", IdOf(defender)},
              {"crowns_awarded", GlobalVars::GetDefenseReward(BattleMgr::GetTroopsKilled())},
              {"attacker_league_id", league.id},
              {"attacker_league_division", league.division},
              {"battle_type", isReal ? "pvp" : "friendly"}});
    // A defender model with the id -1 is told by its name instead. If there is no model at all,
    // the -1 from IdOf stays.
    if (defender && defender->id() == -1) call.Set("defender_id", defender->GetPlayerID().name);
    AddVictoryBonuses(call);
    AddMedals(call);
    SendBattle(call, time);
    // Reported for each call of this method, in wars and friendly battles too.
    AdjustHandler::TrackEvent(AdjustHandler::EventType::PVPMatchInitiated);
}

void Analytics::BattleFunnelPvpEvent(std::string_view step, int32_t defenderId, bool isWorldWar) {
    const PlayerStatusModel* defender = BattleMgr::GetPlayerBeingAttackedStatusModel();
    // Sends nothing until both statuses and the defender's model are there; the lines below read
    // the statuses without further checks.
    if (!Main::psm() || !defender || !BattleMgr::GetDefenderModel()) return;
    OmniataCall call("om_battle_funnel_pvp");
    AddLootInReach(call);
    // In a war, the step "start" is told as "war_start", which keeps both funnels apart under one
    // event type.
    call.Set({{"step", (isWorldWar ? "war_" : "") + std::string(step)},
              {"defender_trophies", Medals(*defender)},
              {"defender_age", AgeOf(BattleMgr::GetDefenderModel())},
              {"defender_id", defenderId}});
    AddPlayerInfo(call, Main::pm());
    call.Send();
}

void Analytics::BattleFunnelPveEvent(std::string_view step, std::string_view name) {
    // AddLootInReach needs the home player's status, so this check has to come before it.
    if (!Main::psm() || !BattleMgr::GetDefenderModel()) return;
    OmniataCall call("om_battle_funnel_pve");
    AddLootInReach(call);
    call.Set({{"step", step}, {"dot_name", BattleMgr::GetMapId()}, {"name", name}});
    AddPlayerInfo(call, Main::pm());
    call.Send();
}

void Analytics::BattleLoadEvent(std::string_view step, std::string_view milliseconds, std::string_view defenderId,
                                int32_t sequence) {
    OmniataCall call("om_battle_load");
    call.Set({{"step", step}, {"elapsed_time", milliseconds}, {"defender_uid", defenderId}});
    // The default of -1 means that the step has no number, and the parameter is left out. A
    // sequence of 0 is sent.
    if (sequence != -1) call.Set("sequence", sequence);
    AddPlayerInfo(call, Main::pm());
    call.Send();
}

// Sends the attacker's side in four groups: own units, tactics, donated units and, in a war,
// coalitions. All of them go through one BroughtRecords, which adds what they have in common.
void Analytics::BattleStatsEvent(double time, bool isWorldWar) {
    const PlayerModel& player = *Main::pm();
    const BroughtRecords records(time, isWorldWar);
    for (const auto& [unit, count] : TroopMgr::GetCurrentTroops()) {
        const int32_t brought = TroopMgr::GetBroughtTroopsCount(unit);
        // The list can hold units that were not taken into this battle; they get no record.
        if (brought == 0) continue;
        records.Send(UnitType(unit), unit,
                     {{"level", player.GetTroopLevel(unit)},
                      {"brought", brought},
                      {"used", TroopMgr::GetSpentTroop(unit)},
                      {"returned", BattleMgr::GetSurvivorCount(unit)},
                      {"damage_dealt", BattleMgr::GetTroopTotalDamage(unit)}});
    }
    // Tactics are told with 0 returned, whether used or not.
    for (const auto& [tactic, brought] : BattleMgr::GetSpellsBrought())
        records.Send("war_tactic", tactic,
                     {{"level", player.GetSpellLevel(tactic)},
                      {"brought", brought},
                      {"used", BattleMgr::GetSpellUsed(tactic)},
                      {"returned", 0}});
    SmallerDictionary<TagEnum, int32_t> donated;
    // The list has one model per donated unit, so this counts them by type: three models of one
    // type become one record with 3 brought.
    for (const TroopModel& unit : player.GetDonatedTroops2()) ++donated.GetOrAdd(unit.troopType);
    // Donated units count as used all together or not at all. If an entity with the marker is
    // found, used equals brought for each type; otherwise it is 0.
    const bool areDonatedUsed = bool{TagQuery::First(TagEnum::donated_troops_marker)};
    for (const auto& [unit, brought] : donated)
        records.Send("donated_troop", unit,
                     {{"brought", brought}, {"used", areDonatedUsed ? brought : 0}, {"returned", 0}});
    // Coalitions exist for wars alone, so any other battle ends here, as does a war in which the
    // player has no dot.
    const WorldWarDotData* own = isWorldWar ? WorldWarMgr::GetGoodGuyDot(player.id()) : nullptr;
    if (!own) return;
    for (const TagEnum coalition : own->GetOffensiveCoalitions()) records.Send("coalition", coalition, {});
}

// Adds up the damage by kind of building or trap before sending, so that a kind gives one record
// however many of it there are.
void Analytics::DefenderBattleStatsEvent(bool isWorldWar) {
    struct Defence {
        float damage = 0;
        int32_t count = 0;
    };
    SmallerDictionary<TagEnum, Defence> defences;
    for (const TagEnum group : {TagEnum::building, TagEnum::trap}) {
        for (const engine::Ref<EntityController> entity : TagQuery::All(group)) {
            // An entity that is gone counts as harmless and is skipped with those that did no
            // damage. The quantity is thus the number that hurt someone: with damages of 120, 80
            // and 0, a kind is told with 200 and a quantity of 2.
            const float damage = entity ? entity->GetTotalDamageDealt() : 0;
            if (damage <= 0) continue;
            Defence& defence = defences.GetOrAdd(entity->entityId);
            defence.damage += damage;
            ++defence.count;
        }
    }
    for (const auto& [kind, defence] : defences)
        SendDefence(kind, {{"damage_dealt", defence.damage}, {"quantity", defence.count}});
    const WorldWarDotData* defender =
        isWorldWar ? WorldWarMgr::GetBadGuyDot(IdOf(BattleMgr::GetDefenderModel())) : nullptr;
    if (!defender) return;
    // Coalitions share the event type of the buildings but have no damage or quantity.
    for (const TagEnum coalition : defender->GetDefensiveCoalitions()) SendDefence(coalition, {});
}

}  // namespace game
