/*
 * Ends the battle in two stages: StopFighting halts the action and enters Finishing, and then
 * FinishBattle settles the results, enters Finished and opens the result, or FinishUnseen settles
 * them with no screen. For the defender, DoRefundCheck works out the share of loot to give back,
 * and the Configure methods grant a peace treaty by stars or by damage. The battle phase,
 * m_refundGiven and m_shieldEvent keep repeated calls from doing the same thing twice.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/rules/UtilBattleBonuses.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "server/requests/ServerAttacks.h"
#include "services/analytics/Analytics.h"
#include "social/leagues/LeagueConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"

// The end of the fighting, and the defender's refund and peace treaty.
namespace game {
namespace {

using BattleSession::HasEarned;

constexpr int32_t RATING_POINTS_WITHOUT_DELTAS = 16;

// Counts one use of each defence blessing and power plant. Returns the percentage of the loot that is refunded.
int64_t UseDefenceBlessings() {
    int64_t percent = 0;
    for (const BattleMgr::EntityRef& blessing : Main::GetSimulationObjectsUsingTag(TagEnum::defense_blessing)) {
        // The amount is read before UpdateDefenseUses counts the use. Other blessings add nothing
        // to the percentage but are still used.
        if (blessing->entityId == TagEnum::boost_storage_refund)
            percent += blessing->GetBoostAmount(TagEnum::boost_storage_refund);
        blessing->UpdateDefenseUses();
    }
    for (const BattleMgr::EntityRef& plant : Main::GetSimulationObjectsUsingTag(TagEnum::power_plant))
        plant->UpdateDefenseUses();
    return percent;
}

// The names are shifted by one step: the medium treaty takes the MAJOR stat and the major one
// MAXIMUM. Other treaties get NULL_TAG.
TagEnum BonusHoursStatOf(TagEnum treaty) {
    switch (treaty) {
        case TagEnum::treaty_battle_minor:
            return TagEnum::TECH_MINOR_PEACE_TREATY_BONUS_HOURS;
        case TagEnum::treaty_battle_medium:
            return TagEnum::TECH_MAJOR_PEACE_TREATY_BONUS_HOURS;
        case TagEnum::treaty_battle_major:
            return TagEnum::TECH_MAXIMUM_PEACE_TREATY_BONUS_HOURS;
        default:
            return TagEnum::NULL_TAG;
    }
}

// Stars are never lost, so the treaty only ever grows.
TagEnum TreatyEarned() {
    // The highest result is tested first, since a city that is fully destroyed can have earned the
    // lower ones as well.
    if (HasEarned(TagEnum::victory_100)) return TagEnum::treaty_battle_major;
    if (HasEarned(TagEnum::victory_50)) return TagEnum::treaty_battle_medium;
    return HasEarned(TagEnum::victory_civic) ? TagEnum::treaty_battle_minor : TagEnum::NULL_TAG;
}

void GrantTreaty(TagEnum treaty, bool isHidden) {
    // Recorded before the length is known, so a treaty of no length still counts as given and is
    // not tried again.
    BattleMgr::State().m_shieldEvent = treaty;
    const double seconds = BattleMgr::GetTreatyLength(treaty, *BattleMgr::GetDefenderModel(), !isHidden);
    if (seconds <= 0) return;
    BattleMgr::UpdatePlayerStatusModelShields(Main::getUnwarpedTime() + seconds, isHidden);
    Analytics::ShieldEvent("on", "defense", seconds, BattleMgr::GetDefenderModel());
}

}  // namespace

void BattleSession::StopFighting() {
    if (BattleMgr::IsFinishingBattle()) return;
    BattleMgr::EndStreamedReplayRecording();
    BattleState& battle = BattleMgr::State();
    Enter(BattlePhase::Finishing);
    battle.m_endingFixedUpdateCount = Main::GetFixedUpdateCount();
    BattleMgr::isSearching = false;
    Scheduler().Reset();
    StopBattleNoise();
    BattleMgr::TroopsClearPersistentBattleFx();
    BattleMgr::TroopsIdle();
}

void BattleMgr::FinishBattle(bool finishImmediate) {
    if (!Main::IsInAttackState() || GlobalVars::battlePhase >= BattlePhase::Finished) return;
    if (!finishImmediate && !ShouldGoToBattleVictoryScreen()) return;
    SettleResults();
    BattleSession::Enter(BattlePhase::Finished);
    MarkBattleEnd();  // after the last change to the city: from here on its owner may come back
    BattleSession::LogEndingResources();
    if (!Main::IsLoggedIn()) return TryToGoToBattleResultScreen();

    if (Replay* replay = Main::GetReplay()) FillInReplaySummary(replay->summary);
    TryShowSendingBattleResultsWin(false);
    // The result opens when the record arrives. InThisBattle ties the callback to this battle,
    // which lets NextGeneration in FinishUnseen shut out a late answer.
    Main::SaveReplayAndAttackResult(BattleSession::InThisBattle([](std::shared_ptr<AttackHistoryData> record) {
        State().m_replay_attack_history_data = std::move(record);
        TryToGoToBattleResultScreen();
    }));
}

void BattleSession::FinishUnseen() {
    if (Main::IsInAttackState()) NextGeneration();  // a late answer would open the result, and nobody would see it
    const bool isFought = BattleMgr::IsBattleRaging() || BattleMgr::ShouldGoToBattleVictoryScreen();
    if (!isFought || !Main::IsInAttackState() || !Main::ShouldSaveInBattle() || !BattleMgr::DidPlayerStartAttack())
        return;
    BattleMgr::SettleResults();
    Enter(BattlePhase::Finished);
    BattleMgr::MarkBattleEnd();
}

// With deltas {5, 12, 20}, 2 stars give 12; 0 stars, or more stars than entries, give 0. Without
// deltas the fixed number applies whatever the stars.
int32_t BattleMgr::GetRatingPointsWin() {
    const std::vector<int32_t>& deltas = GetRatingDeltas();
    if (deltas.empty()) return RATING_POINTS_WITHOUT_DELTAS;
    const auto stars = static_cast<size_t>(GetVictoryCount());
    return stars >= 1 && stars <= deltas.size() ? deltas[stars - 1] : 0;
}

int32_t BattleMgr::GetRatingPointsLose() {
    if (GetStartingRating() < GlobalVars::PLAYER_STARTING_TROPHIES || !DidPlayerStartAttack()) return 0;
    return GetRatingDeltas().empty() ? RATING_POINTS_WITHOUT_DELTAS : GetLossRatingDelta();
}

const std::vector<int32_t>& BattleMgr::GetRatingDeltas() {
    static const std::vector<int32_t> NONE;
    return HasBattleConfig() ? GetBattleConfig()->rating_deltas : NONE;
}

int32_t BattleMgr::GetLossRatingDelta() {
    return HasBattleConfig() ? GetBattleConfig()->loss_rating_delta : 0;
}

void BattleMgr::DoRefundCheck() {
    BattleState& battle = State();
    // The exchange stands last so that the flag is set only when the other tests pass: a call made
    // too early, with too little damage, leaves the refund open for a later one.
    if (!ShouldGetHiddenShield() || !GetDefenderModel() || std::exchange(battle.m_refundGiven, true)) return;
    int64_t percent = IsWorldWar() ? 0 : UseDefenceBlessings();
    // Negative stats count as 0: a blessing of 20 with stats of 10, -5 and 0 gives 30, which is
    // then held to the maximum.
    for (const TagEnum stat :
         {TagEnum::LOOT_REFUND, TagEnum::KOREAN_LOOT_REFUND, TagEnum::artifactMod_ResourceRefund_DefensiveLoot})
        percent += std::max(0, GetDefenderModel()->GetTotalStat(stat));
    battle.m_boostStorageRefund =
        engine::RoundTowardZero(std::clamp<float>(static_cast<float>(percent), 0, GlobalVars::MAX_COST_DISCOUNT));
    if (!Main::IsInFriendlyBattle())
        ServerHVMREST::AHDRefundUpdate(BattleSession::AttackerId(), GetUniqueId(), battle.m_boostStorageRefund);
}

void BattleMgr::ConfigureShield() {
    const TagEnum treaty = TreatyEarned();
    // A repeated call with the same treaty does nothing, while a rise from minor to medium grants
    // the new one.
    if (treaty != TagEnum::NULL_TAG && treaty != State().m_shieldEvent) GrantTreaty(treaty, false);
}

void BattleMgr::ConfigureHiddenShield() {
    // The hidden treaty is for battles that have no treaty yet. A star earned afterwards still
    // replaces it through ConfigureShield, but not the other way round.
    if (State().m_shieldEvent == TagEnum::NULL_TAG && ShouldGetHiddenShield()) GrantTreaty(TagEnum::treaty_loot, true);
}

bool BattleMgr::ShouldGetHiddenShield() {
    // Strictly above: damage equal to the threshold gives neither the hidden treaty nor the
    // refund.
    return GetDamagePercent() > GlobalVars::blessingDamageThreshold;
}

double BattleMgr::GetTreatyLength(TagEnum treaty, const PlayerModel& player, bool useBonus) {
    const int32_t ownSeconds = player.GetTotalStat(treaty);
    // A player whose own stat for this treaty is 0 gets the configured length, or 0 if there is no
    // config.
    if (treaty != TagEnum::treaty_loot && ownSeconds == 0) {
        const PeaceTreatyConfig* config = PeaceTreatyConfig::Get(treaty);
        return config ? config->GetTreatyLength(player, useBonus) : 0;
    }
    // With 28800 seconds of its own and 2 bonus hours this is 36000; a bonus of 10 percent makes
    // it 36000 * 110 / 100 = 39600.
    const double seconds = 3600.0 * player.GetTotalStat(BonusHoursStatOf(treaty)) + ownSeconds;
    return useBonus ? seconds * (Util::GetPeaceTreatyBonus(player) + 100) / 100 : seconds;
}

void BattleMgr::UpdatePlayerStatusModelShields(double endTime, bool hidden) {
    if (!BattleSession::ChangesDefendersStatus()) return;
    PlayerStatusModel& status = *GetPlayerBeingAttackedStatusModel();
    status.shieldEndTime = endTime;
    status.shieldHidden = hidden;
    PlayerStatusQuery::Update(status, {});
}

void BattleMgr::SaveCampaignData() {
    // The remaining resources are handed over first, so that the save that follows can include
    // them.
    CampaignMgr::SaveResources(BattleSession::RemainingMapResources());
    Main::SaveCampaignData();
}

}  // namespace game
