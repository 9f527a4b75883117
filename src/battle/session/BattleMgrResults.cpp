/*
 * Takes a finished attack through its two last phases. Settling stops the fighting, works out
 * survivors, rating, defender and spent army, and saves them. While the phase is Finished, the
 * player may see a window for results still being sent, and then the result window, where the
 * phase becomes Settled. Replays take a shorter way that settles nothing. The phase and the stored
 * outcome are the guards against doing any of this twice.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "social/war/WorldWarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Settles an attack when its fighting ends, and leads to its result window, which only shows what is settled.
namespace game {
namespace {

// A general that is gone or has no health left gives 0. The maximum is cut to a whole number
// first: 50.5 of 120.9 counts as 50.5 / 120, about 42.08, and gives 42.
int32_t HealthPercentOf(const BattleMgr::EntityRef& general) {
    const float most = general ? std::trunc(general->GetMaxHealth()) : 0;
    return most > 0 ? engine::RoundTowardZero(std::max(0.0f, general->GetHealth()) / most * 100) : 0;
}

// A general is sought in the castle first, and only if it isn't there at the posts where it is
// active. Without a castle no general is rested.
void RestGenerals(const BattleState& battle) {
    const BattleMgr::EntityRef castle = TagQuery::First(TagEnum::castle);
    if (!castle) return;
    for (const auto& [unit, kind] : battle.m_generalActivation) {
        if (castle->GetTroopCount(kind) > 0) {
            castle->DeactivateAndRecooldownGeneral(kind, HealthPercentOf(unit));
            continue;
        }
        for (const BattleMgr::EntityRef& post : TagQuery::All(TagEnum::general_defender))
            if (std::ranges::count(post->GetActiveGenerals(), kind))
                post->DeactivateAndRecooldownGeneral(kind, HealthPercentOf(unit));
    }
}

// The server moves the rating by itself; this is what the player sees until the next login.
void SettleRating(double& rating, bool isVictory) {
    // A win adds its points in full, while a loss stops at the starting rating: 7 above it, a loss
    // worth 20 takes only 7. RatingLossAt applies the same floor to the attack record.
    rating = isVictory
                 ? rating + BattleMgr::GetRatingPointsWin()
                 : std::max<double>(GlobalVars::PLAYER_STARTING_TROPHIES, rating - BattleMgr::GetRatingPointsLose());
}

// Rests the city's generals, refunds loot and saves the defender.
void SettleDefender(const BattleState& battle) {
    // A war attack leaves the defender's city as it was: no rest for generals, no refund, no save.
    if (BattleMgr::IsWorldWar()) return;
    RestGenerals(battle);
    BattleMgr::DoRefundCheck();
    for (const BattleMgr::EntityRef& container : TagQuery::All(TagEnum::road_loot_container))
        container->ProcessLootTaken();
    // The defender is saved only if MarkDefenderUnderAttack has marked the battle, and after the
    // refund and the loot containers, so that the save includes them.
    if (BattleSession::ChangesDefendersStatus() &&
        BattleMgr::GetPlayerBeingAttackedStatusModel()->isActuallyUnderAttack)
        Main::SavePlayerModel(*BattleMgr::GetDefenderModel());
}

// Writes into the attacker's consumption history, so it has to run before the player model is
// saved.
void SaveWhatIsLeftOfArmy(const BattleState& battle, PlayerModel& attacker, const BattleMgr::Counts& airUnitsInUse) {
    BattleConsumptionHistory& history = attacker.battleConsumptionHistory;
    history.UpdateActiveAirUnits(airUnitsInUse);
    history.UpdateDeadAirUnits(battle.m_deadAirUnits);
    if (battle.m_defensiveBonus) history.UpdateSurvivors(BattleMgr::GetSurvivors());
    if (Main::IsAttackingRealPerson())
        attacker.UpdateLifetimeQuestStat(TagEnum::surviving_troops, BattleMgr::GetTotalNumSurvivors());
    Util::RememberLosses(attacker, TroopMgr::GetSpentTroops());
}

void EndCampaignAttack(const BattleState& battle, PlayerModel& attacker) {
    CampaignMgr::EndAttack(BattleSession::RemainingMapResources());
    Main::SaveCampaignData();
    // Until this stat reaches 1 the tactics used aren't noted on the player. The campaign itself
    // has been saved by then.
    if (attacker.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    std::vector<TagEnum> tactics;
    for (const auto& [tactic, level] : battle.m_troopTacticsUsed) tactics.push_back(tactic);
    attacker.SetTroopTacticsUsed(std::move(tactics));
}

}  // namespace

// Campaign battles and practices have no result to send: their saves reach the server in their own time.
bool BattleMgr::TryShowSendingBattleResultsWin(bool autoCloseOnQueueEmpty) {
    const bool hasResult = !Main::IsInSinglePlayerAttack() && !BattleSession::IsPractice();
    if (!GlobalVars::EnableSendingBattleResultsScreen || !hasResult) return false;
    // With an empty queue there is nothing to wait for, and false lets the caller go on to the
    // results.
    if (autoCloseOnQueueEmpty && ServerHVMREST::GetQueueSize() < 1) return false;
    BattleScreens::HideBattleWin();
    BattleScreens::ShowSendingResults(autoCloseOnQueueEmpty);
    return true;
}

// If requests are still queued, this stops at the sending window, and another call has to lead on
// to the results.
void BattleMgr::TryToGoToBattleResultScreen() {
    if (GlobalVars::battlePhase != BattlePhase::Finished || TryShowSendingBattleResultsWin(true)) return;
    BattleScreens::HideSendingResults();
    GoToResults();
}

// Both ways enter Settled, so a second call does nothing.
void BattleMgr::GoToResults() {
    if (GlobalVars::battlePhase != BattlePhase::Finished) return;
    if (!Main::IsInFriendlyBattle()) return GotoBattleResultScreen();
    BattleSession::Enter(BattlePhase::Settled);
    BattleScreens::HideBattleWin();
    BattleScreens::ShowReplayResult(*GetBattleConfig());
}

void BattleMgr::GotoBattleResultScreen() {
    AudioMgr::Stream(GetVictoryCount() > 0 ? TagEnum::battle_victory : TagEnum::battle_defeat);
    RailsMgr::OnFinishBattle();
    RailsMgr::OnFinishBattleStartRail();
    RailsMgr::OnFinishBattleEndRail();
    // Has to come before the phase changes, because ReportToWar does nothing unless the phase is
    // Finished.
    BattleSession::ReportToWar();
    BattleSession::Enter(BattlePhase::Settled);
    if (std::optional<BattleOutcome> outcome = BattleOutcome::Read(*GetAttackerModel())) {
        // Written back before the save below, so that the saved player already knows the result
        // was seen.
        outcome->isResultSeen = true;
        outcome->Write(*GetAttackerModel());
    }
    Main::SavePlayerModel();
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    BattleScreens::HideBattleWin();
    BattleScreens::ShowBattleResult();
}

// The war's own record has the replay's address from the server's answer, if it came.
void BattleSession::ReportToWar() {
    if (GlobalVars::battlePhase == BattlePhase::Finished && BattleMgr::IsWorldWar() && Main::ShouldSaveInBattle())
        WorldWarMgr::ReportAttack(BattleMgr::GetVictoryCount(), *BattleMgr::GetDefenderModel());
}

// The order matters: the city's resources are read before the refund check, the outcome is noted
// before the rating moves, and saving comes after all changes to the attacker.
void BattleMgr::SettleResults() {
    BattleSession::StopFighting();
    PlayerModel* attacker = GetAttackerModel();
    if (!attacker || !Main::ShouldSaveInBattle() || !DidPlayerStartAttack()) return;
    // Without a noted outcome, or with one already settled, nothing more is done, so loot and
    // rating can't be booked twice.
    if (const auto outcome = BattleOutcome::Read(*attacker); !outcome || outcome->isSettled) return;
    BattleState& battle = State();
    battle.m_endingGold = GetResource(TagEnum::GOLD);
    battle.m_endingFood = GetResource(TagEnum::FOOD);
    battle.m_endingOil = GetResource(TagEnum::OIL);

    for (const auto& [kind, aircraft] : battle.m_airTroopHelpers) aircraft.BookSpent();
    // Taken once and used both for the survivors and for the army's history, so the two agree.
    const Counts airUnitsInUse = BattleSession::CountAirUnitsInUse();
    GenerateSurvivors();
    GenerateAirUnitSurvivors(airUnitsInUse);
    // Adds the damage of units still on the active list; entries whose unit is gone are skipped.
    for (const EntityRef& unit : battle.m_activeTroopList)
        if (unit) BattleSession::AddDamageDealt(*unit);

    // The server's rolls may still be on their way.
    if (Main::IsInMultiplayerPlayerAttack()) BattleSession::ChooseCoalitionBonus();
    BattleOutcome::Note();
    // War attacks don't move the rating, just as FillInRatings leaves both sides' changes alone
    // for them.
    if (Main::IsInMultiplayerPlayerAttack() && !IsWorldWar())
        SettleRating(Main::psm()->rating, battle.m_victoryCount > 0);
    SettleDefender(battle);
    battle.m_bonusCollectible = BattleOutcome::Count(*attacker);
    SaveWhatIsLeftOfArmy(battle, *attacker, airUnitsInUse);
    if (Main::IsInSinglePlayerAttack()) EndCampaignAttack(battle, *attacker);
    attacker->sm.ResetTroopTacticsDeployCount();
    // Saves first and flushes afterwards, so that what was just saved goes out with the rest.
    Main::SavePlayerModel();
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    CreateStatEvent();
}

// Every state other than the single player attack counts as PvP here. The last event is tracked
// only for players who qualify as new users.
void BattleMgr::CreateStatEvent() {
    const bool isPvp = GetBattleState() != GamePlayState::Attack_Single_Player;
    const double time = Main::GetUnwarpedTimeMilliseconds();
    if (isPvp)
        Analytics::PVPBattleEvent(time, IsWorldWar());
    else
        Analytics::PVEBattleEvent(time);
    Analytics::BattleStatsEvent(time, IsWorldWar());
    Analytics::DefenderBattleStatsEvent(IsWorldWar());
    using Event = AdjustHandler::EventType;
    if (Main::pm()->PlayerQualifiesForNewUserAnalytics())
        AdjustHandler::TrackEvent(isPvp ? Event::PvPBattlesStarted : Event::PvEBattlesStarted);
}

void BattleMgr::EndReplay() {
    const Replay* replay = Main::GetReplay();
    if (!Main::IsInReplay() || !replay || IsFinishingBattle()) return;
    // The end command comes before its step's scheduled actions, so with a frame offset of 1 they
    // are still due. They must run before the fighting is stopped, or the replay would end without
    // them.
    if (replay->data.GetFrameOffset() > 0) BattleSession::Scheduler().Tick();
    BattleSession::StopFighting();
    BattleSession::Enter(BattlePhase::Finished);
    BattleSession::LogEndingResources();
    BattleScreens::HideReplayHud();
    // A streamed replay goes home directly, without a result window.
    if (GlobalVars::isInStreamingReplayMode)
        Main::GoHomeFromBattle();
    else
        BattleScreens::ShowReplayResult(*GetBattleConfig());
}

}  // namespace game
