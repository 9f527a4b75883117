#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopMgr.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/collections/Collectible.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "social/war/WorldWarMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Books everything that depends on a battle's final outcome, and leads to its result window.
namespace game {
namespace {

using BattleSession::AddEventProgress;
using BattleSession::AddLifetimeStat;

void CreditWinningUnits(const BattleState& battle, const BattleMgr::Counts& airUnitsInUse) {
    const auto credit = [](TagEnum kind, int32_t count) {
        AddEventProgress(Tag::FindByParts({"event_win_battle_", ToText(kind)}), count);
    };
    for (const BattleState::Deployment& troop : battle.m_deployedTroops)
        if (!troop.isAir) credit(troop.kind, 1);
    for (const auto& [kind, count] : airUnitsInUse) credit(kind, count);
    for (const auto& [kind, count] : battle.m_deadAirUnits) credit(kind, count);
}

int32_t HealthPercentOf(const BattleMgr::EntityRef& general) {
    const float most = general ? std::trunc(general->GetMaxHealth()) : 0;
    return most > 0 ? engine::RoundTowardZero(std::max(0.0f, general->GetHealth()) / most * 100) : 0;
}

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

// Counts the part of the loot that came from stealing bonuses other than the nation's own.
void CreditStealingBonus(const PlayerModel& attacker) {
    int32_t bonus = attacker.GetTotalStat(TagEnum::STEALING_BONUS);
    if (attacker.GetNation() == TagEnum::ENGLAND)
        bonus -= NationConfig::GetNationPowerBonusAmount(TagEnum::ENGLAND, TagEnum::STEALING_BONUS);
    if (bonus <= 0) return;
    const float plainShare = 100 / static_cast<float>(bonus + 100);
    int32_t owed = 0;
    for (const int32_t looted : {attacker.GetFoodLooted(), attacker.GetGoldLooted(), attacker.GetOilLooted()})
        owed += looted - engine::RoundTowardZero(std::ceil(plainShare * static_cast<float>(looted)));
    AddLifetimeStat(TagEnum::raiding_resources_boost_collected, owed);
}

void CreditStolenResources(const PlayerModel& attacker) {
    const int32_t food = attacker.GetFoodLooted(), gold = attacker.GetGoldLooted(), oil = attacker.GetOilLooted();
    AddLifetimeStat(TagEnum::food_stolen, food);
    AddLifetimeStat(TagEnum::gold_stolen, gold);
    AddLifetimeStat(TagEnum::oil_stolen, oil);
    AddEventProgress(TagEnum::event_foodGold_stolen, food + gold);
    AddEventProgress(TagEnum::event_oil_stolen, oil);
}

void GrantBonusTradeGoods(BattleState& battle, PlayerModel& attacker) {
    if (battle.m_victoryCount >= 3) battle.m_bonusCollectible = Collectible::CombatRoll(battle.m_victoryCount, true);
    if (battle.m_victoryCount <= 1)
        attacker.UpdateConditional(BattleMgr::IsWorldWar() ? ConditionalID::BadBattleWar : ConditionalID::BadBattle);

    const auto [good, count] = BattleMgr::GetNationCollectibles();
    if (count < 1 || good == TagEnum::NULL_TAG) return;
    if (const TagEnum extra = battle.m_bonusCoalitionCollectible.first; extra != TagEnum::NULL_TAG)
        attacker.OnResourceLooted(extra, 1);
    attacker.OnResourceLooted(good, count);
}

void SaveWhatIsLeftOfArmy(const BattleState& battle, PlayerModel& attacker, const BattleMgr::Counts& airUnitsInUse) {
    BattleConsumptionHistory& history = attacker.battleConsumptionHistory;
    history.UpdateActiveAirUnits(airUnitsInUse);
    history.UpdateDeadAirUnits(battle.m_deadAirUnits);
    if (battle.m_defensiveBonus) history.UpdateSurvivors(BattleMgr::GetSurvivors());
    if (Main::IsAttackingRealPerson())
        attacker.UpdateLifetimeQuestStat(TagEnum::surviving_troops, BattleMgr::GetTotalNumSurvivors());
    attacker.SetRetrainArmy(TroopMgr::GetCurrentTroops(), TroopMgr::GetSpentTroops());
    attacker.SetRetrainSpells();
    Main::SavePlayerModel();
}

void EndCampaignAttack(const BattleState& battle, PlayerModel& attacker) {
    CampaignMgr::EndAttack(battle.m_victoryCount > 0, BattleSession::RemainingMapResources());
    if (attacker.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    std::vector<TagEnum> tactics;
    for (const auto& [tactic, level] : battle.m_troopTacticsUsed) tactics.push_back(tactic);
    attacker.SetTroopTacticsUsed(std::move(tactics));
}

}  // namespace

void BattleSession::SettleDefender() {
    if (BattleMgr::IsWorldWar()) return;
    RestGenerals(BattleMgr::State());
    BattleMgr::DoRefundCheck();
    for (const BattleMgr::EntityRef& container : TagQuery::All(TagEnum::road_loot_container))
        container->ProcessLootTaken();
    if (ChangesDefendersStatus() && BattleMgr::GetPlayerBeingAttackedStatusModel()->isActuallyUnderAttack)
        Main::SavePlayerModel(*BattleMgr::GetDefenderModel());
}

// A campaign battle has nothing to wait for: its saves reach the server in their own time.
bool BattleMgr::TryShowSendingBattleResultsWin(bool autoCloseOnQueueEmpty) {
    if (!GlobalVars::EnableSendingBattleResultsScreen || Main::IsInSinglePlayerAttack()) return false;
    if (autoCloseOnQueueEmpty && ServerHVMREST::GetQueueSize() < 1) return false;
    BattleScreens::HideBattleWin();
    BattleScreens::ShowSendingResults(autoCloseOnQueueEmpty);
    return true;
}

void BattleMgr::TryToGoToBattleResultScreen() {
    if (GlobalVars::battlePhase != BattlePhase::Finished || TryShowSendingBattleResultsWin(true)) return;
    BattleScreens::HideSendingResults();
    GoToResults();
}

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
    SettleResults();
    BattleScreens::HideBattleWin();
    BattleScreens::ShowBattleResult();
}

void BattleMgr::SettleResults() {
    BattleState& battle = State();
    if (GlobalVars::battlePhase != BattlePhase::Finished || !Main::ShouldSaveInBattle()) return;
    BattleSession::Enter(BattlePhase::Settled);
    PlayerModel& attacker = *GetAttackerModel();
    const int32_t stars = battle.m_victoryCount;
    battle.m_endingGold = GetResource(TagEnum::GOLD);
    battle.m_endingFood = GetResource(TagEnum::FOOD);
    battle.m_endingOil = GetResource(TagEnum::OIL);

    const Counts airUnitsInUse = BattleSession::CountAirUnitsInUse();
    GenerateSurvivors();
    GenerateAirUnitSurvivors(airUnitsInUse);
    for (const EntityRef& unit : battle.m_activeTroopList)
        if (unit) BattleSession::AddDamageDealt(*unit);

    if (battle.m_isUnderdog && stars > 0) AddLifetimeStat(TagEnum::underdog_victory);
    if (IsWorldWar()) AddLifetimeStat(TagEnum::world_war_stars_earned, stars);
    if (Main::IsInMultiplayerPlayerAttack()) {
        if (stars > 0) CreditWinningUnits(battle, airUnitsInUse);
        CreditStolenResources(attacker);
    }
    CreditStealingBonus(attacker);
    if (battle.m_battleState == GamePlayState::Attack_Multi_Player) GrantBonusTradeGoods(battle, attacker);
    BattleSession::CountOutcome();
    SaveWhatIsLeftOfArmy(battle, attacker, airUnitsInUse);
    if (Main::IsInSinglePlayerAttack()) EndCampaignAttack(battle, attacker);
    if (IsWorldWar()) WorldWarMgr::ReportAttack(stars, *GetDefenderModel());
    attacker.sm.ResetTroopTacticsDeployCount();
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    CreateStatEvent();
}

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
    if (replay->data.GetFrameOffset() > 0) BattleSession::Scheduler().Tick();
    BattleSession::StopFighting();
    BattleSession::Enter(BattlePhase::Finished);
    BattleSession::LogEndingResources();
    BattleScreens::HideReplayHud();
    if (GlobalVars::isInStreamingReplayMode)
        Main::GoHomeFromBattle();
    else
        BattleScreens::ShowReplayResult(*GetBattleConfig());
}

}  // namespace game
