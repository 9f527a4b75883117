#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/RecordedBattle.h"
#include "battle/replay/Replay.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleOutcome.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/io/UtilFiles.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/collections/Collectible.h"
#include "server/requests/ServerAttacks.h"
#include "services/analytics/Analytics.h"
#include "services/devtools/ReplayTester.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/GlobalMessage.h"

// Reports to the server at the start and the end of a live attack. No battle rule depends on them.
namespace game {
namespace {

using BattleSession::AttackerId;

void OnAttackRolls(const std::vector<int32_t>& tradeGoods, const std::vector<int32_t>& fragments) {
    BattleState& battle = BattleMgr::State();
    battle.m_nationalTradeGoodChance = {0};
    battle.m_nationalTradeGoodChance.insert(battle.m_nationalTradeGoodChance.end(), tradeGoods.begin(),
                                            tradeGoods.end());
    battle.m_mysteriousFragmentChance = fragments;
    BattleSession::ChooseCoalitionBonus();
}

// The fighting may be over before the refusal comes. Then its results are taken back at home. The server has them
// already and wants the loot back, so it is told that none of it came home.
void UndoResults(PlayerModel& home) {
    const BattleConsumptionHistory& spoils = home.battleConsumptionHistory;
    TagCounts loot = spoils.GetTradeGoodsLooted();
    loot.Set(TagEnum::GOLD, spoils.goldLooted);
    loot.Set(TagEnum::FOOD, spoils.foodLooted);
    loot.Set(TagEnum::OIL, spoils.oilLooted);
    BattleSession::NoteLostLoot(home, loot);
    home.ResetRetrain();
    Main::psm()->rating = BattleMgr::GetStartingRating();
    BattleScreens::HideSendingResults();
}

// The city's owner came home during the look, or somebody else was faster. There is no raid then, and the player gets
// back what has been spent on it.
void AbandonRefusedRaid(const BattleConfig& config, const TagCounts& tactics) {
    if (GlobalVars::battlePhase == BattlePhase::Settled) return;
    PlayerModel& home = *config.attackerModel;
    if (BattleMgr::IsFinishingBattle()) UndoResults(home);
    BattleSession::Enter(BattlePhase::Settled);
    BattleConsumptionHistory& spent = home.battleConsumptionHistory;
    const int32_t searches = spent.findNextMatchCost - (config.isRevenge ? 0 : home.GetNextMatchCost());
    spent.Reset();
    spent.findNextMatchCost = searches;
    home.GetSpellInventory() = tactics;
    BattleOutcome::Forget(home);
    BattleMatchmaker::RestoreOwnTreaty();
    Main::SavePlayerModelImmediate();
    BattleMgr::State().m_playerStartedAttack = false;
    BattleMgr::State().m_victoryCount = 0;
    Main::GoHomeFromBattle([] { GlobalMessage::Add(MiscMessageMgr::GetWithLoc("attack_unable_error")); });
}

void MarkDefenderUnderAttack(const BattleConfig& config) {
    PlayerStatusModel& status = *config.defenderStatusModel;
    status.attackerId = config.attackerModel->GetPlayerID();
    status.currentAttackerTime = Main::getUnwarpedTime();
    status.isActuallyUnderAttack = true;
    PlayerStatusQuery::Update(
        status, {.battleStarted = true,
                 .flushBatch = true,
                 .OnRefused = BattleSession::InThisBattle([tactics = config.attackerModel->GetSpellInventory()] {
                     AbandonRefusedRaid(*BattleMgr::GetBattleConfig(), tactics);
                 })});
}

}  // namespace

bool BattleSession::ChangesDefendersStatus() {
    return BattleMgr::State().playerAttack && Main::IsInMultiplayerPlayerAttack() && !BattleMgr::IsWorldWar() &&
           BattleMgr::GetPlayerBeingAttackedStatusModel();
}

void BattleSession::ChooseCoalitionBonus() {
    auto& [good, count] = BattleMgr::State().m_bonusCoalitionCollectible;
    if (count > 0 || BattleMgr::GetAttackerModel()->GetTotalStat(TagEnum::TECH_LEADER_COALITION_COLLECTIBLE) < 1)
        return;
    good = Collectible::GetRandomCoalitionCollectible();
    count = 1;
    ServerHVMREST::AHDBonusNationalTradeGood(AttackerId(), BattleMgr::GetUniqueId(), good);
}

void BattleSession::ReportBattleStart(BattleMgr::BattleStartReason reason) {
    BattleState& battle = BattleMgr::State();
    const BattleConfig& config = *BattleMgr::GetBattleConfig();
    battle.m_battleActiveStart = Main::getUnwarpedTime();
    if (Replay* replay = Main::GetReplay())
        replay->data.SetBattleStart(battle.m_startingFixedUpdateCount, reason == BattleMgr::BattleStartReason::Timer);

    if (Main::IsInMultiplayerPlayerAttack()) {
        config.attackerModel->battleConsumptionHistory.isWorldWar = config.isWorldWar;
        battle.m_isUnderdog = config.defenderStatusModel && config.defenderStatusModel->rating > Main::psm()->rating;
        Analytics::BattleFunnelPvpEvent("start_battle", config.defenderModel->id(), config.isWorldWar);
    } else if (Main::IsInFriendlyBattle()) {
        Analytics::BattleFunnelPvpEvent("start_friendly_battle", config.defenderModel->id(), false);
    }
    if (config.isWorldWar && Main::IsInMultiplayerPlayerAttack()) WorldWarMgr::OnBattleStart();
    if (ChangesDefendersStatus()) MarkDefenderUnderAttack(config);
    ServerHVMREST::FlushAllBatches();  // the server takes the start of a battle only after that mark
    ServerHVMREST::AttackInitiated(AttackerId(), BattleMgr::GetUniqueId(), InThisBattle(&OnAttackRolls));
}

void BattleMgr::MarkBattleEnd() {
    if (!BattleSession::ChangesDefendersStatus() || GlobalVars::battlePhase == BattlePhase::Scouting) return;
    PlayerStatusModel& status = *GetPlayerBeingAttackedStatusModel();
    if (!status.isActuallyUnderAttack) return;  // the server never heard of a battle
    status.currentAttackerTime = Main::getUnwarpedTime() - Main::ATTACK_WAIT_TIME;
    PlayerStatusQuery::Update(status, {.battleEnded = true, .flushBatch = true});
}

// The fighting ends after a whole step. The replay runs that step's entities, then the end command, then the step's
// scheduled actions: that is what the frame offset of 1 asks for.
void BattleMgr::EndStreamedReplayRecording() {
    constexpr int32_t FRAME_OFFSET = 1;
    Replay* replay = Main::GetReplay();
    if (Main::IsInReplay() || !replay || std::exchange(State().m_didSendEndStreamedReplayRecording, true)) return;
    const auto end = std::make_shared<EndBattleCommand>(BattleSession::IsLogging(), FRAME_OFFSET);
    const int32_t time = std::max(0, Main::GetFixedUpdateCount() - FRAME_OFFSET);
    replay->data.AddCommand(end, time);
    ServerHVMREST::AHDAddReplayCommand(AttackerId(), GetUniqueId(), *end, time);
    if (BattleSession::IsLogging()) ReplayTester::LogReplayInfo();
    // A campaign's loot follows from its place on the map, which no replay knows.
    if (Util::HasDeveloperTools() && ReplayTester::Trace() && !Main::IsInSinglePlayerAttack())
        Util::saveToFile(RecordedBattle::OfCurrentBattle().ToText(), "last-battle", "Battles");
}

}  // namespace game
