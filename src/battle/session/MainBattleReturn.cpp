/*
 * Takes the player home from a battle, replay or visit, and counts what the battle meant for the
 * home city. GoHomeFromBattle settles a running attack, puts up the loading screen, abandons the
 * battle's state and calls GoBackHome, which switches the game state and has RebuildHome restore
 * the city. The statistics are added once home stands again but before CleanupFromBattle resets
 * the battle, because they read its outcome. GoHomeAfterFailure is the short way for a load that
 * failed before home was left. The last functions look after the single entity that holds a city's
 * ground.
 */
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/MainSplash.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleScreens.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GuideSettings.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "social/war/WorldWarMgr.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/overlays/BubbleText.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// The way home from a battle, a replay or a visit, and what a battle adds to the player's statistics.
namespace game {
namespace {

// Starting and finishing the loading step must use the same name, or the step would stay open.
constexpr const char* GO_HOME_STEP = "go_home_from_battle";

// Counts what matters only at home; BattleMgr::SettleResults has counted the rest of the outcome.
void CountReturn(PlayerModel& home) {
    // Reads the outcome from BattleMgr, so it has to run before CleanupFromBattle. One case at
    // most applies: a combat test, a won multiplayer attack or a lost friendly battle.
    const GamePlayState battle = BattleMgr::GetBattleState();
    const bool isVictory = BattleMgr::GetVictoryCount() > 0;
    if (Main::InCombatTest()) {
        home.SimAdd(TagEnum::CAMPAIGN_VICTORIES, 1);
        QuestMgr::AddLifetimeStat(TagEnum::campaign_victory, 1);
        // Cleared here, so the same test isn't counted on the next return.
        Main::InCombatTest(false);
    } else if (battle == GamePlayState::Attack_Multi_Player && isVictory) {
        home.AddNonPersistent(TagEnum::return_from_multiplayer_victory, 1);
    } else if (battle == GamePlayState::Attack_Friendly_Battle && !isVictory) {
        QuestMgr::AddLifetimeStat(TagEnum::current_loss_streak, 1);
    }
}

void AdviseAfterDefeats(PlayerModel& home) {
    if (BattleMgr::IsWorldWar() || home.GetAge() >= GlobalVars::FTUEUpgradeArmyAgeThreshold) return;
    // The stat that is raised at the end of this method stops the advice from being given again.
    if (home.GetTotalStat(TagEnum::STAT_FTUE_LOSS_STREAK) > 0) return;
    // At least one defeat is needed even with a threshold of 0. With a threshold of 3, a streak of
    // 2 returns here and a streak of 3 gets the advice.
    if (home.GetLifetimeQuestStat(TagEnum::current_loss_streak) < std::max(1, GlobalVars::FTUEUpgradeArmyThreshold))
        return;
    RailsMgr::Go("upgrade_your_army", true);
    home.SimAdd(TagEnum::STAT_FTUE_LOSS_STREAK, 1);
}

// Leaving a city without fighting doesn't count as a defeat.
void DoPostBattleBookkeeping() {
    PlayerModel& home = *Main::pm();
    // Counted before AdviseAfterDefeats, so that a defeat from this battle already belongs to the
    // streak it reads, and before the save, which then includes it.
    if (BattleMgr::DidPlayerStartAttack() && !GlobalVars::noOpponentFound) CountReturn(home);
    Main::FTUEOnGoHome();
    AdviseAfterDefeats(home);
    home.ValidateRetrainArmy();
    home.ValidateRetrainSpells();
    Main::SavePlayerModel();
    ServerHVMREST::FlushAllBatches();  // the last changes to the other city
    if (!GlobalVars::isResetting()) Main::SavePlayerState();
}

// Three steps in a chain of callbacks: clear the world, restore the home objects, initialize the
// world with them. The flag wasFighting is handed along because the game state has already changed
// to Home and can't tell any more.
void RebuildHome(bool wasFighting, Main::Action OnComplete) {
    Main::ResetForNewWorldLoad();
    Main::RestoreHomeObjects([wasFighting, OnComplete](Main::Entities entities) {
        Main::InitializeNewWorld(Main::Context().pm, std::move(entities), [wasFighting, OnComplete] {
            if (wasFighting) DoPostBattleBookkeeping();
            Main::CleanupFromBattle();
            if (OnComplete) OnComplete();
        });
    });
}

// Settles the attack before the battle's state is reset.
void PackUpAfterAttack(MainContext& main) {
    PlayerModel& home = *main.pm;
    // The player is leaving an attack that is still running, so it is finished first; the war
    // report and the star bonus below rely on a settled result.
    if (BattleMgr::IsBattleRaging() && BattleMgr::DidPlayerStartAttack()) BattleMgr::FinishBattle(true);
    if (BattleMgr::ShouldGoToBattleVictoryScreen()) BattleMgr::FinishBattle(false);
    BattleSession::ReportToWar();
    // The war has been told by now; the star bonus and the war introduction are skipped for a
    // battle that isn't saved.
    if (!Main::ShouldSaveInBattle()) return;

    if (Main::IsInMultiplayerPlayerAttack() && !BattleMgr::IsWorldWar() && !home.IsStarBonusOnCooldown()) {
        home.AddStarBonusProgress(BattleMgr::GetVictoryCount());
        BattleScreens::RefreshVictoryStars();
    }
    // Kept in the context because BattleMgr is reset before home appears. One of the two stats
    // below 1 is enough, so a player with glory but no war loot still qualifies.
    main.willSeeWarFTUE = BattleMgr::IsWorldWar() && (home.GetTotalStat(TagEnum::STAT_FTUE_GLORY) < 1 ||
                                                      home.GetTotalStat(TagEnum::STAT_FTUE_WORLD_WAR_VICTORY_LOOT) < 1);
}

void ShowWayHome(const PlayerModel& home) {
    // The battle or replay may have run at another speed.
    engine::Clock::SetTimeScale(1);
    BattleSession::StopBattleNoise();
    AudioMgr::Stream(home.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1 ? TagEnum::ftue_home_music
                                                                                : TagEnum::home_music);
    WinMgr::RegisterLoadingBar(5);
    WinMgr::SetLoadingWinActive(true);
    WinMgr::ShowHudWin();
    GameInputArbitrator::OnEndAttack();
    NoTroopsZoneManager::Hide();
}

// The new generation makes pending replies and timers of the old battle do nothing.
void AbandonBattle() {
    // GoHomeFromBattle and GoBackHome both call this, so it runs twice on the usual way. Clearing
    // inStartPlayerAttack lets BeginEntry accept the next battle.
    BattleSession::NextGeneration();
    BattleMgr::isSearching = false;
    GlobalVars::battlePhase = BattlePhase::Scouting;
    GlobalVars::isInReplayInitialization = GlobalVars::isInReplayPausedState = GlobalVars::inStartPlayerAttack =
        GlobalVars::inFindingNextMatch = false;
}

}  // namespace

void Main::GoHomeFromBattle(Action OnComplete) {
    if (GlobalVars::isInSoftReset()) return;
    MainContext& main = Context();
    if (IsAtPeacefulHome()) {
        if (GlobalVars::isWorldFinishedPopulating) GoHomeAfterFailure(std::move(OnComplete));
        return;  // otherwise home is being loaded already
    }
    // Remembered now, because the state is Home by the time the callback below runs.
    const bool wasVisiting = IsVisiting();
    if (IsInAttackState() && BattleMgr::ValidBattleData()) PackUpAfterAttack(main);
    // A friendly battle or replay that began on the way home from a raid mustn't hold back the raid's loot and costs.
    const BattleConsumptionHistory& raid = main.pm->battleConsumptionHistory;
    // All three must hold: this battle isn't saved, the raid isn't marked as returning, and no
    // match cost is open. An open cost of 500 makes it false.
    main.byPassBattleConsumptionHistory =
        !ShouldSaveInBattle() && !raid.returningFromBattle && raid.findNextMatchCost == 0;
    GlobalVars::returningFromBattle = !IsInReplay() && !wasVisiting;
    ShowWayHome(*main.pm);
    FlushPersistenceQueues();
    AbandonBattle();
    BattleScreens::ReleaseOpponents();

    // A streamed replay doesn't rebuild home here; its onReplayComplete takes over. The action is
    // copied first, so it survives even if it resets the configuration that held it.
    if (GlobalVars::isInStreamingReplayMode && IsInReplay()) {
        main.replay.reset();
        if (const Action done = BattleMgr::GetBattleConfig()->onReplayComplete) done();
        return;
    }
    WinMgr::StartLoadingBarStep(GO_HOME_STEP, 5);
    // These steps need the home city, so they wait until GoBackHome reports that it is done.
    GoBackHome([wasVisiting, OnComplete] {
        WinMgr::FinishLoadingBarStep(GO_HOME_STEP);
        pm()->TryLoadCommandPostLoot();
        WorldWarMgr::GoHomeFromWar();
        if (wasVisiting) RailsMgr::TryAllianceFTUE();
        SpecialDealMgr::refreshSpecialDealsFlag = true;
        if (OnComplete) OnComplete();
    });
}

void Main::GoHomeAfterFailure(Action OnComplete) {
    // Once the world has been left, failing is the same as going home from a battle.
    if (!IsAtPeacefulHome()) return GoHomeFromBattle(std::move(OnComplete));
    // The home city was never left.
    AbandonBattle();
    if (WorldWarMgr::IsAwayAtWar()) WorldWarMgr::RestoreAttackBlessings();
    WorldWarMgr::GoHomeFromWar();
    CleanupFromBattle();
    BattleScreens::ReleaseOpponents();
    WinMgr::SetLoadingWinActive(false);
    WinMgr::SetLoadingGlobeWinActive(false);
    WinMgr::PrepareUIForDefaultPlay();
    if (OnComplete) OnComplete();
}

void Main::GoBackHome(Action OnComplete) {
    MainContext& main = Context();
    // The raid took place in the player's own city, so nothing has to be loaded: the sequence is
    // stopped, the battle is reset and the caller is told at once.
    if (State() == GamePlayState::Home_Defense) {
        SetCurrentPlayState(GamePlayState::Home);
        StopSequence();
        BattleMgr::Reset();
        if (OnComplete) OnComplete();
        return;
    }
    // Must be read before the state is set to Home below, after which it would be false.
    const bool wasFighting = IsInAttackState();
    AbandonBattle();
    ChangeTileset("default");
    WinMgr::PrepareUIForDefaultPlay();
    // The queued saves belong to the other city, and keep the times of its battle.
    FlushPersistenceQueues();
    SetCurrentPlayState(GamePlayState::Home);
    if (main.replay)  // the entities of the shown city still refer to them
        for (const auto& owner : {main.replay->data.attackerModel, main.replay->data.defenderModel})
            main.formerPlayers.push_back(owner);
    // The models were put in formerPlayers just before, as this may drop the last other reference
    // to them.
    main.replay.reset();
    GlobalVars::useWorldWarLayout = false;

    // A restart loads the home city from the server, after the login that its caller starts.
    if (GlobalVars::isInSoftReset()) {
        // This branch skips RebuildHome, and with it the statistics after a battle.
        GlobalVars::returningFromBattle = main.byPassBattleConsumptionHistory = false;
        ResetForNewWorldLoad();
        CleanupFromBattle();
        main.currentBattleConfig.reset();
        if (OnComplete) OnComplete();
        return;
    }
    if (wasFighting && IsLoggedIn()) LoadAttackAndDefenseHistory({});
    RebuildHome(wasFighting, std::move(OnComplete));
}

void Main::CleanupFromBattle() {
    BattleMgr::Reset();
    BattleMgr::ResetBattleConfig();
    SpellMgr::Reset();
}

void Main::DestroyBubbleTexts() {
    BubbleText::DestroyAll();
}

EntityController* Main::GetExtraMapDataController() {
    const Entities keepers = GetSimulationObjectsUsingTag(TagEnum::tilesetter);
    // Only a single keeper is accepted; with none or with several the result is null, and
    // InitExtraMapDataController puts that right.
    return keepers.size() == 1 ? keepers.front().Get() : nullptr;
}

void Main::InitExtraMapDataController() {
    const Entities keepers = GetSimulationObjectsUsingTag(TagEnum::tilesetter);
    // One that waits in the queue counts as well, or a second call before the queue is processed
    // would make a duplicate.
    if (keepers.size() == 1 || IsInAddToSimulationQueue(TagEnum::tilesetter)) return;
    if (!keepers.empty())
        DBG::Log("More than one extra map data object detected, deleting all and remaking", DBG::SEVERE);
    // With several keepers all are removed, as nothing tells which one is right. With none the
    // loop does nothing.
    for (const EntityRef& keeper : keepers) {
        RemoveFromSimulation(keeper.Get());
        DeleteGameObject(*keeper);
    }
    if (!EntityConfig::Get(TagEnum::tilesetter)) return;
    EntityController* keeper = EntityFactory::CreateEntityByConfig(TagEnum::tilesetter, *pm());
    if (keeper->isobody) keeper->isobody->MarkPositionSafeForPersistence();
    keeper->SetTileset("default");
    AddToSimulation(keeper);
    // Processing the queue at once puts the keeper into the simulation before InsertEntity, and
    // lets GetExtraMapDataController find it right after this call.
    ProcessAddToSimulationQueueNow();
    InsertEntity(*keeper);
}

}  // namespace game
