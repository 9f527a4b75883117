/*
 * Holds the one shared war state and keeps it in step with the server. The heartbeat and the war
 * button start loads; ServerLoadData joins its callers onto one running request, and
 * WorldWarLoads::End finally runs them and refreshes the windows if asked. The pointer war.load
 * identifies the current load, so Reset can drop a request by clearing it, and the late reply is
 * not read. A successful search for an opponent resets the old war and enters the searching state.
 */
#include "social/war/WorldWarMgr.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/collections/CoalitionData.h"
#include "server/requests/ServerWar.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgrState.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarDonateTroopsWinController.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"

// The war's life: its state, the polling of the server, and the search for an opponent. What a reply holds is read in
// WorldWarMgrData.cpp; attacks are in WorldWarMgrAttacks.cpp, and queries in WorldWarMgrScore.cpp.
namespace game {
namespace {

constexpr double SECONDS_BETWEEN_BUTTON_LOADS = 30;
constexpr TagEnum WAR_LOOT[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::RUBIES};

int32_t OwnAllianceId() {
    return Main::pm() ? Main::pm()->GetClanId2() : -1;
}

WorldWarState StateWithoutWar() {
    return OwnAllianceId() == -1 ? WorldWarState::NOT_IN_ALLIANCE : WorldWarState::IDLE;
}

void RefreshHudNotification() {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->UpdateWorldWarNotifPanel();
}

void ShowWarIsDown() {
    if (!WinMgr::IsWorldWarActive()) return;
    WinMgr::HideWorldWar();
    WinMgr::ShowConfirmPopup(
        MiscMessageMgr::GetWithLoc("error_worldwar_down_title"), MiscMessageMgr::GetWithLoc("error_worldwar_down_body"),
        [] {}, MiscMessageMgr::GetWithLoc("popup_ok"));
}

// Tells the player of the experience bonuses that the alliance has reached since the last load.
void AnnounceExperience(const WorldWarMgrState& war) {
    // Compares with the snapshot that End took after the previous load. With 100 from territories
    // already announced and 150 earned now, the message says 50.
    const WorldWarExperience &now = war.experience, &before = war.announcedExperience;
    if (now.hasFortyPercent != before.hasFortyPercent)
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("alliance_xp_earned_forty", GlobalVars::alliance_xp_war_40pct_stars_bonus));
    if (now.hasSixtyPercent != before.hasSixtyPercent)
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("alliance_xp_earned_sixty", GlobalVars::alliance_xp_war_60pct_stars_bonus));
    if (const int32_t earned = WorldWarMgr::GetTotalTerritoryEarnedXP(); earned > before.ofTerritories)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_xp_earned_territory", earned - before.ofTerritories));
}

void RefreshWarWindows() {
    if (!WinMgr::IsWorldWarActive()) return RefreshHudNotification();
    if (WorldWarMgr::GetState() == WorldWarState::BATTLE_DAY && GlobalVars::WorldWarAXPEnabled)
        AnnounceExperience(WorldWarMgr::State());
    WinMgr::RefreshWorldWarMap();
    if (WinMgr::IsWorldWarDonateTroopsWinActive()) WinMgr::worldWarDonateTroopsWin()->OnArmyChanged();
}

void AskForStatus(std::function<void(std::optional<WorldWarState>)> OnComplete) {
    ServerHVMREST::GetWorldWarStatus(
        OwnAllianceId(), [OnComplete = std::move(OnComplete)](const JsonValue& data, bool isInMaintenance) {
            // Stored before the callback runs. The callback gets an empty optional in maintenance
            // or when ReadState yields none, and callers then treat the state as unchanged.
            WorldWarMgr::State().m_inMaintenance = isInMaintenance;
            OnComplete(isInMaintenance ? std::nullopt : WorldWarLoads::ReadState(data["war_state"].ToText()));
        });
}

// With the map open, a beat reloads the whole war. With it closed, or during a search, it asks
// only for the state and loads the war when that differs from the local one. The cooldown moves
// along while the map is open, so a button load doesn't repeat the beat's request.
void Beat() {
    WorldWarMgrState& war = WorldWarMgr::State();
    if (!Main::IsAtPeacefulHome()) return;
    const bool isMapOpen = WinMgr::IsWorldWarActive();
    if (isMapOpen) war.cooldown = Main::getTime();
    if (OwnAllianceId() == -1) {
        if (isMapOpen) WorldWarMgr::AllianceCheck();
        return;
    }
    if (isMapOpen && war.m_state != WorldWarState::SEARCHING) return WorldWarMgr::ServerLoadData();
    AskForStatus([](std::optional<WorldWarState> state) {
        if (state && *state != WorldWarMgr::GetState()) WorldWarMgr::ServerLoadData();
    });
}

engine::Task BeatForever() {
    // The wait is the loop's step, not its start, so the first beat comes at once.
    for (;; co_await engine::RealSeconds(Main::WORLD_WAR_HEARTBEAT_TIME)) Beat();
}

}  // namespace

// --- life

WorldWarMgrState& WorldWarMgr::State() {
    // Never deleted, so references to it stay valid until the program ends. Reset changes the
    // object in place and keeps them valid too.
    static auto* state = new WorldWarMgrState;
    return *state;
}

WorldWarSide& WorldWarMgr::Side(bool good) {
    return good ? State().good : State().bad;
}

void WorldWarSide::ResetTotals() {
    attackCount = battlesWon = battlesLost = 0;
    averageDamage = 0;
    bestAttacks.clear();
}

// Leaves announcedExperience alone, so that the next load's figures can still be compared with it.
// ResetData clears that as well and replaces both sides.
void WorldWarMgrState::ResetTotals() {
    warHistory.clear();
    good.ResetTotals();
    bad.ResetTotals();
    gloryDeltaWin = gloryDeltaLose = gloryDeltaDraw = earnedXP = 0;
    isLegacyGlory = bonusXPActive = false;
    experience = {};
    for (const TagEnum resource : WAR_LOOT) warLootBonusPercentage.Set(resource, 0);
}

void WorldWarMgr::Init() {
    Reset();
    State().m_map = WorldWarMap::HUNDRED;
}

void WorldWarMgr::Reset() {
    WorldWarMgrState& war = State();
    // Gives up a running load: its reply no longer matches war.load and isn't read.
    war.load = nullptr;
    war.cooldown = 0;
    war.m_warID = war.m_dataFrame = -1;
    war.m_inMaintenance = war.m_searchInFlight = war.m_cancelInFlight = war.m_awayAtWar = false;
    war.m_requestingAttackLock = war.m_inGracePeriod = false;
    war.lockedBase = -1;
    // Depends on the player's current alliance id, so LeaveAlliance ends in NOT_IN_ALLIANCE only
    // if that id is already -1.
    war.m_state = StateWithoutWar();
    war.m_map = WorldWarMap::NONE;
    ResetData();
}

void WorldWarMgr::ResetData() {
    WorldWarMgrState& war = State();
    war.ResetTotals();
    war.good = war.bad = {};
    war.m_myDotData = nullptr;
    war.startTime = war.warEndTime = -1;
    war.myAttackCount = 0;
    war.announcedExperience = {};
    for (const TagEnum resource : WAR_LOOT) war.myLoot.Set(resource, 0);
}

void WorldWarMgr::StartWorldWarHeartbeat() {
    engine::TaskHandle& heartbeat = State().heartbeat;
    heartbeat.Stop();
    heartbeat = Main::GetInstance()->StartTask(BeatForever());
}

void WorldWarMgr::CreateAlliance() {
    State().m_state = WorldWarState::IDLE;
    WinMgr::RefreshWorldWarMap();
}

void WorldWarMgr::LeaveAlliance() {
    Reset();
    WinMgr::RefreshWorldWarMap();
    RefreshHudNotification();
}

// --- loading

void WorldWarMgr::ServerLoadData(const Action& OnComplete) {
    WorldWarMgrState& war = State();
    if (GlobalVars::inPersistenceError) return;
    // Read before the load is created, because afterwards war.load is set either way. Calls made
    // during a load only add their completion or their wish for a refresh, so three calls make one
    // request. In a persistence error nothing starts and OnComplete doesn't run.
    const bool isRunning = war.load != nullptr;
    if (!isRunning) war.load = std::make_shared<WorldWarMgrState::Load>();
    if (OnComplete)
        war.load->callers.push_back(OnComplete);
    else
        war.load->refreshesWindows = true;
    if (isRunning) return;
    ServerHVMREST::GetWorldWar(OwnAllianceId(), [load = war.load](const ServerHVMREST::WorldWarReply& reply) {
        WorldWarMgrState& war = State();
        // The captured pointer keeps the old load alive and tells it from a newer one. A stale
        // reply leaves the war's data untouched, yet its callers are still run.
        if (war.load != load) return WorldWarLoads::End(load);  // meanwhile the player has left that alliance
        war.m_inMaintenance = reply.isInMaintenance;
        if (reply.isInMaintenance) ShowWarIsDown();
        const bool isLoaded = reply.success && !reply.hasNoResult && LoadWorldWarData(reply.data);
        if (isLoaded && war.HasWar()) return WorldWarLoads::AskForMembers(load);
        WorldWarLoads::End(load);
    });
}

void WorldWarLoads::End(const LoadPtr& load) {
    WorldWarMgrState& war = WorldWarMgr::State();
    const bool isCurrent = war.load == load;
    // Cleared before the callers run, so that they find the data ready and may start another load.
    if (isCurrent) war.load = nullptr;
    if (GlobalVars::inPersistenceError)
        return DBG::Log("Skipping on complete due to persistence error in world war mgr", DBG::ERROR, DBG::World);
    // The list is moved out first, so that a caller can't change it while it is being walked.
    for (const WorldWarMgr::Action& OnComplete : std::exchange(load->callers, {})) OnComplete();
    if (!isCurrent) return;
    if (load->refreshesWindows) RefreshWarWindows();
    // Must follow the refresh, which compares with the old snapshot; the other way round no bonus
    // would be announced. After the message for 40 %, this copy keeps the next beat silent.
    war.announcedExperience = war.experience;
    war.announcedExperience.ofTerritories = WorldWarMgr::GetTotalTerritoryEarnedXP();
}

void WorldWarMgr::ButtonLoadData(const Action& OnComplete) {
    WorldWarMgrState& war = State();
    // 20 seconds after the last stamp OnComplete runs at once on the present data; after 30 a
    // request may go out. The stamp is set before any reply, so a failed request uses up the wait
    // too. OnComplete must not be empty here.
    if (Main::getTime() - war.cooldown < SECONDS_BETWEEN_BUTTON_LOADS) return OnComplete();
    war.cooldown = Main::getTime();
    if (OwnAllianceId() == -1) return AllianceCheck(OnComplete);
    if (war.m_state != WorldWarState::SEARCHING) return ServerLoadData(OnComplete);
    AskForStatus([OnComplete](std::optional<WorldWarState> state) {
        if (state && *state != GetState()) return ServerLoadData(OnComplete);
        OnComplete();
    });
}

void WorldWarMgr::AllianceCheck(const Action& OnComplete) {
    WorldWarMgrState& war = State();
    const bool isIn = OwnAllianceId() != -1;
    if (isIn && war.m_state == WorldWarState::NOT_IN_ALLIANCE) {
        war.m_state = WorldWarState::IDLE;
        return ServerLoadData(OnComplete);
    }
    if (!isIn) war.m_state = WorldWarState::NOT_IN_ALLIANCE;
    if (OnComplete) OnComplete();
}

void WorldWarMgr::SetDirty() {
    State().m_dataFrame = -1;
}
int32_t WorldWarMgr::GetDataFrame() {
    return State().m_dataFrame;
}
bool WorldWarMgr::WorldWarDataReadyToBeUsed() {
    return !State().load;
}
bool WorldWarMgr::InMaintenance() {
    return State().m_inMaintenance;
}
bool WorldWarMgr::IsDebugMode() {
    return GetConfig().debugMode;
}

// --- the search for an opponent

void WorldWarMgr::BeginSearchForOpponent(const std::vector<int32_t>& participants) {
    // Sets the flag and tests its old value in one step, so a second call before the reply sends
    // nothing.
    if (std::exchange(State().m_searchInFlight, true)) return;
    ServerHVMREST::StartWorldWarSearch(participants, [participants](bool success) {
        WorldWarMgrState& war = State();
        if (success) {
            // Comes before the assignments, because it sets a state of its own. It also drops a
            // running load, whose reply could otherwise replace SEARCHING.
            Reset();
            war.m_state = WorldWarState::SEARCHING;
            war.warParticipants = participants;
            WinMgr::RefreshWorldWarMap();
        }
        // Needed after a failed start, when Reset hasn't cleared the flag.
        war.m_searchInFlight = false;
        WinMgr::RefreshWorldWarHud();
    });
}

void WorldWarMgr::CancelSearchForOpponent() {
    State().m_cancelInFlight = true;
    ServerHVMREST::CancelWorldWarSearch([](bool success) {
        // Lowered whatever the answer is; after a refusal the state remains as it was and only the
        // HUD is refreshed.
        State().m_cancelInFlight = false;
        if (success) {
            State().m_state = WorldWarState::IDLE;
            WinMgr::RefreshWorldWarMap();
            ServerLoadData();  // the last war's results are back
        }
        WinMgr::RefreshWorldWarHud();
    });
}

bool WorldWarMgr::IsSearchInFlight() {
    return State().m_searchInFlight;
}
bool WorldWarMgr::IsCancelInFlight() {
    return State().m_cancelInFlight;
}
const std::vector<int32_t>& WorldWarMgr::GetWarParticipants() {
    return State().warParticipants;
}

}  // namespace game
