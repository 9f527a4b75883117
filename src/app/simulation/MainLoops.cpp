/*
 * Drives the running game through Update, FixedUpdate and LateUpdate, all of which wait until the
 * game is started. FixedUpdate ticks the entities, takes out removed ones, and then does the work
 * that flags and queues in the shared context ask for: rewards, saves, battle inputs, managers and
 * logout. Update serves the server connection, resuming, idle checks and the entities' render
 * ticks, and LateUpdate closes the frame. Functions such as SchedulePlayerLevelUpRewards only
 * raise a flag; a later fixed step lowers it and acts.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/lifecycle/ScalabilityMgr.h"
#include "app/loading/MainContent.h"
#include "app/loading/MainSplash.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "app/saving/MarkedRecords.h"
#include "app/simulation/MainLoops.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/HealthBarMgr.h"
#include "battle/combat/Projectile.h"
#include "battle/paths/FloodSearchManager.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/ISequence.h"
#include "battle/session/MainBattle.h"
#include "battle/session/NoTroopsZoneManager.h"
#include "battle/training/UtilTraining.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ServerSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/ApplicationHooks.h"
#include "core/flow/ActionScheduler.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "engine/App.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "server/ServerSaves.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "social/alliance/AllianceModel.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/overlays/OffScreenNotifMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/SleepingEntities.h"
#include "world/roads/TollMgr.h"

// The two loops. The fixed step alone writes the simulation: input, windows and server replies only queue work for it.
namespace game {
namespace {

// Entities that are still in use are dismissed in a later step.
void DismissRemovedEntities(MainContext& main) {
    // Runs from the back, so erasing an element doesn't move those still to be visited. The test
    // comes before the decrement, which ends the unsigned count at 0.
    for (size_t i = main.entitiesToRemove.size(); i-- > 0;) {
        // Copied out of the list, because the erase below destroys the element itself.
        const Main::EntityRef entity = main.entitiesToRemove[i];
        // An entity in use stays listed and is asked again in the next step. Empty references pass
        // this test and are simply dropped.
        if (entity && !entity->IsSafeToDismiss()) continue;
        main.entitiesToRemove.erase(main.entitiesToRemove.begin() + static_cast<ptrdiff_t>(i));
        std::erase(main.entitiesInSimulation, entity);
        if (!entity) continue;
        // Another entity may be registered under this id by now; its entry must stay.
        if (Main::GetObjectByUniqueId(entity->uniqueId()) == entity.Get())
            main.entitiesByUniqueId.Remove(entity->uniqueId());
        // Comes last, when neither the simulation list nor the id table leads to the entity any
        // more.
        EntityFactory::DismissObject(*entity);
    }
}

// Entities and their helpers are scattered in memory, so a battle's step would wait for one cache miss after the other.
// While an entity ticks, the next ones that are awake are fetched: first the entity, some turns later its helpers.
class BattleLookahead {
  public:
    explicit BattleLookahead(const std::vector<Main::EntityRef>& entities) : m_entities(entities) {
        // Builds up the lead before the first tick: six awake entities are requested, and the
        // helpers of the first three.
        for (int i = 0; i < TURNS; ++i) FetchNext();
    }
    void FetchNext() {
        while (m_next < m_entities.size() && SleepingEntities::Contains(m_entities[m_next])) ++m_next;
        // Past the end of the list this yields null, but the turns go on, so that the helpers of
        // the last entities are still requested.
        const EntityController* entity = m_next < m_entities.size() ? m_entities[m_next++].Get() : nullptr;
        if (entity) {
            // Only an address is computed and a hint given, so this line doesn't itself wait for
            // the memory.
            __builtin_prefetch(&entity->InSimulation);
            __builtin_prefetch(&entity->m_buildingRegenerating);  // the helpers' addresses lie behind it
        }
        // The slots form a ring of three, so each holds the entity requested three turns ago. In
        // turn 6 the entity with index 6 is requested, and the helpers of the one with index 3.
        Main::EntityRef& oldest = m_fetched[m_turn++ % std::size(m_fetched)];
        if (oldest) oldest->FetchHelpers();
        // m_next has already moved on, so the entity just requested is one before it. Storing null
        // at the end keeps helpers from being requested twice.
        oldest = entity ? m_entities[m_next - 1] : nullptr;
    }

  private:
    static constexpr int TURNS = 6;
    // Refers to the live list and is read by index with a fresh bound, so the list may grow while
    // entities tick.
    const std::vector<Main::EntityRef>& m_entities;
    size_t m_next = 0, m_turn = 0;
    // Half the lead: the helpers are requested three turns after their entity and three before its
    // tick, by which time the entity itself should have arrived.
    Main::EntityRef m_fetched[TURNS / 2];
};

void TickEntities(MainContext& main) {
    const std::vector<Main::EntityRef>& entities = main.entitiesInSimulation;
    // At home sleeping entities are ticked too, and without the lookahead.
    if (Main::IsAtPeacefulHome()) {
        // By index: a tick may add or take out entities.
        for (size_t i = 0; i < entities.size(); ++i)
            if (EntityController* entity = entities[i].Get()) entity->SimTick(false);
        return;
    }
    BattleLookahead lookahead(entities);
    for (size_t i = 0; i < entities.size(); ++i) {
        // Skipped before FetchNext, which passes over sleepers as well, so each awake entity moves
        // the lookahead by one and the distance is kept.
        if (SleepingEntities::Contains(entities[i])) continue;
        lookahead.FetchNext();
        if (EntityController* entity = entities[i].Get()) entity->SimTick(false);
    }
}

// The server may have allowed it during a battle: the units need the buildings of the own city.
void RetrainInstantly(MainContext& main) {
    // The flag stays raised while a condition is missing, so the retraining is put off and not
    // lost.
    if (!main.instantRetrainPending || !main.pm || !GlobalVars::isWorldFinishedPopulating) return;
    if (main.blackout && main.blackout->IsActiveSelf()) return;
    main.instantRetrainPending = false;
    GlobalMessage::Add(Application().GetMessageText("retrain_instant"));
    Util::InstantRetrainAll(false);
}

void TickHome(MainContext& main) {
    if (!Main::IsAtPeacefulHome()) return;
    main.atHomeActionScheduler->Tick();
    if (!main.onHarvestSaveObjects.empty()) {
        // This counts down, and only while objects are waiting: from 1 with steps of 0.25, the
        // save comes in the fourth step.
        main.lastHarvestTime -= engine::Clock::FixedStep();
        if (main.lastHarvestTime <= 0) Main::ProcessOnHarvestSave();
    }
    RetrainInstantly(main);
}

void RunScheduledWork(MainContext& main) {
    Main::FinishDelayedRoadUpdate();
    // The flag is lowered before the call, so a request made during the refresh is kept for the
    // next step.
    if (std::exchange(main.needsNationDisplayRefresh, false)) Main::RefreshAllDisplays();
    // Leaving here doesn't touch the reward flag, so rewards scheduled during such a battle are
    // given after it.
    if (Main::IsInReplay() || Main::IsInFriendlyBattle()) return;  // nothing is saved there
    if (std::exchange(main.scheduledPlayerLevelUpRewards, false) && main.pm) main.pm->DoPlayerLevelUpRewards();
}

void ShowDailyVideoReward(MainContext& main) {
    if (!main.pm || !AdMgr::CanDisplayDailyVideo()) return;
    const auto [watched, completed] = main.pm->CompleteDailyVideo();
    DBG::Log("Daily videos: {0} watched, {1} completed", watched, completed);
    AdMgr::DisplayReward();
    if (WinMgr::IsActive(WindowId::dailyVideoWin)) Main::TrySecondVideoAdsFTUE();
}

// The first dirty step arms the save, the next one does it. An error on the way leaves it to be armed again.
void SaveIfDirty(MainContext& main) {
    if (!main.dirty) return;
    // Goes from false to true in the first step and back in the second, so changes made between
    // them share one save.
    main.saveObjectsFlag = !main.saveObjectsFlag;
    if (main.saveObjectsFlag) return;
    Main::SavePlayerState();
    Main::SaveWorld();
    main.dirty = false;
}

void TickManagers(MainContext& main) {
    if (std::exchange(main.needsMeshRebuild, false)) NoTroopsZoneManager::RebuildMesh();
    BattleMgr::FixedUpdate();
    // A local copy keeps the sequence alive even if its update clears currentSequence.
    if (const auto sequence = main.currentSequence) sequence->Update();  // held here: it may end itself
    // Until then InitializeNewWorld has the queue worked off in its own way.
    if (GlobalVars::isWorldFinishedPopulating) Main::ProcessAddToSimulationQueueNow();
    if (!main.delayedNavGridUpdates.empty()) Main::DoDelayedGridUpdates();
    TollMgr::FixedUpdate();
    SpecialDealMgr::FixedUpdate();
    LeagueMgr::FixedUpdate();
    FloodSearchManager::FixedUpdate();
    HealthBarMgr::FixedUpdate();
}

constexpr std::string_view LOGOUT_TIMER = "log out";

// Serves both as the platform's failure callback and as the way out when saving takes too long.
// Withdrawing the request makes the next LogOutOfPlatform clear its own mark too.
void StayLoggedIn(const std::string& status, const std::string& message) {
    DBG::Log("KITE: ERROR:{0} ,{1}", DBG::WARN, DBG::Main, status, message);
    Main::RequestKiteLogoutAndReboot(false);
    SocialNetworkMgr::SetPreference(SocialNetwork::HVKITE, true);
    Util::GenericPopup(MiscMessageMgr::GetWithLoc("settings_account"),
                       MiscMessageMgr::GetWithLoc("platform_login_failed"));
}

// The settings window asks for it; the platform answers some time later. The next login is another player's, and drops
// the saves that the server hasn't got by then, so the logout waits for them.
void LogOutOfPlatform(MainContext& main) {
    constexpr float SECONDS_TO_SAVE = 10;
    // A withdrawn request also clears the mark of a started logout, so that a later request can
    // start a new one.
    if (!main.requestKiteLogoutAndReboot) {
        main.loggingOutKite = false;
        return;
    }
    if (!main.loggingOutKite) {
        // Each step looks again until nothing is left to save. After more than ten seconds since
        // the request, the logout is given up and the player stays logged in.
        if (ServerSaves::IsKeepingAny()) {
            if (Util::GetTimePassed(LOGOUT_TIMER) > SECONDS_TO_SAVE) StayLoggedIn("-1", "the city isn't saved");
            return;
        }
        // Set before the call, so the following steps don't start a second logout while the answer
        // is awaited.
        main.loggingOutKite = true;
        GlobalVars::EventId = "0";
        KiteHelper::logout([] { DBG::Log("KITE: LOGGED IN AS GUEST"); }, &StayLoggedIn);
    }
    // The success callback only logs; the end of the login is noticed by asking for its type in
    // each step.
    if (KiteHelper::GetLoginType() != ZelLoginType::ZelLoginTypeNotLogined) return;
    // Both marks go down before the reset, or the restarted game would find the request and log
    // out again.
    main.requestKiteLogoutAndReboot = main.loggingOutKite = false;
    Main::SoftReset();
}

}  // namespace

void Main::Driver::Update(float seconds) {
    MainContext& main = Context();
    if (!main.isStarted) return;
    ScalabilityMgr::Update(seconds, GlobalVars::isWorldFinishedPopulating && WinMgr::IsLoadingWinActive() &&
                                        WinMgr::IsLoadingGlobeWinActive());
    ServerHVMREST::Update();
    engine::App::LetPicturesRest(IsAtPeacefulHome());
    // Resuming is only flagged when it happens and is carried out here, once for each time it is
    // found raised.
    if (std::exchange(main.triggerApplicationResumeLogic, false)) OnApplicationResume();
    const double now = engine::Clock::RealTime();
    if (now - main.lastIdleCheckTime > GlobalVars::IDLE_CHECK_HEARTBEAT_SECONDS) {
        CheckForIdle();
        // Noted after the check, so at least the heartbeat's length lies between two checks.
        main.lastIdleCheckTime = now;
    }
    OffScreenNotifMgr::OnUpdate();
    if (main.pm) main.pm->am.PlayerData.OnUpdate();
    // Goes by index and reads the size again each time, as in TickEntities, since a render tick
    // might change the list.
    for (size_t i = 0; i < main.entitiesInSimulation.size(); ++i)
        if (EntityController* entity = main.entitiesInSimulation[i].Get()) entity->RenderTick();
}

void Main::Driver::FixedUpdate() {
    MainContext& main = Context();
    if (!main.isStarted) return;
    // Lifted before the rest of the step, since RetrainInstantly holds back under an active
    // blackout. During a video ad it stays.
    if (main.blackout && main.blackout->IsActiveSelf() && !AdMgr::InVideoAd) DisableBlackout();
    // Stands above the next return, so it goes on while the simulation is paused or still being
    // set up.
    BundleSyncTick();
    if (!IsSimulationRunning() || !main.initAssetsComplete || !main.initLocComplete) return;
    Projectile::StepTick();
    if (ShouldFixedUpdateEntities()) TickEntities(main);
    // Follows the ticks, so no entity is dismissed in the middle of the loop over them, and those
    // removed by a tick can go in the same step.
    DismissRemovedEntities(main);
    TickHome(main);
    RunScheduledWork(main);
    QuestMgr::Update();
    ParticleEffectsMgr::StepTick();
    ShowDailyVideoReward(main);
    // Comes after ticks, rewards and quests, so that what they mark as dirty is seen in the same
    // step.
    SaveIfDirty(main);
    // Runs before the count goes up, so inputs see the number of steps completed before this one.
    RunBattleInputs();
    ++main.fixedUpdateCount;
    TickManagers(main);
    // May reset the whole game, so it waits until the managers are done with this step.
    LogOutOfPlatform(main);
    if (GlobalVars::FLUSH_ON_EACH_FIXED_UPDATE && IsAtPeacefulHome()) ServerHVMREST::FlushAllBatches();
}

void Main::Driver::LateUpdate(float seconds) {
    if (!Context().isStarted) return;
    GameInputArbitrator::EndOfFrameUpdate(seconds);
    MarkedRecords::Write();
}

bool Main::RequestKiteLogoutAndReboot() {
    return Context().requestKiteLogoutAndReboot;
}

void Main::RequestKiteLogoutAndReboot(bool value) {
    Context().requestKiteLogoutAndReboot = value;
    if (!value) return;
    // Starts the time that LogOutOfPlatform measures its ten seconds against; the flush then sends
    // waiting batches so that saves can arrive within them.
    Util::StartRecordTime(LOGOUT_TIMER);
    ServerHVMREST::FlushAllBatches();
}

// Several calls before the next step that runs scheduled work lead to a single call for the
// rewards.
void Main::SchedulePlayerLevelUpRewards() {
    Context().scheduledPlayerLevelUpRewards = true;
}

void Main::RefreshNationSpecificDisplays() {
    Context().needsNationDisplayRefresh = true;
}

}  // namespace game
