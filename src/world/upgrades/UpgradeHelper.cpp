/*
 * Runs the upgrade job of an entity through a small state machine: idle, upgrading, and ready for
 * a new age. The job is stored as a start time, a total and a scale, and the time left is worked
 * out from the clock whenever it is asked for. Ticks end the job when nothing is left, and a
 * speed-up moves the start time instead of counting down. Around this, the simulation hooks apply
 * the stats of the level, register notifications and listen for alliance help. What they register
 * refers to this object, so it has to be withdrawn when the entity leaves.
 */
#include "world/upgrades/UpgradeHelper.h"

#include <cmath>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "ui/manager/WinMgr.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/roads/RoadMgr.h"
#include "world/upgrades/AllianceHelp.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// An entity's level and its upgrade job: life, states and time.
namespace game {

UpgradeHelper::UpgradeHelper(EntityController& entity) : EntityHelper(entity), m_stats(entity.GetStats()) {}

UpgradeHelper::~UpgradeHelper() {
    // The manager was given this very object, so it must forget it before the memory goes.
    LocalNotifManager::UnregisterNotifSource(*this);
}

const UpgradeHelperConfig* UpgradeHelper::Config() const {
    return ec.c ? ec.c->upgradeHelperConfig.Get() : nullptr;
}

const UpgradeConfig* UpgradeHelper::LevelConfig(int level) const {
    const UpgradeHelperConfig* config = Config();
    return config ? config->TryGetUpgradeConfigLevel(level) : nullptr;
}

void UpgradeHelper::InitOnceOnCreateNew() {
    if (const UpgradeHelperConfig* config = Config()) {
        nationSpecific = config->nationSpecific;
        nationLevel = config->nationLevel;
    }
    InitStateMachine();
}

void UpgradeHelper::InitStateMachine() {
    const auto on = [this](int32_t state, StateMachine2::StateAction action, void (UpgradeHelper::*handler)()) {
        m_stateMachine.Register(state, action, [this, handler] { (this->*handler)(); });
    };
    m_stateMachine.Register(STATE_IDLE2, StateMachine2::ON_ENTER, [this] {
        ec.UpdateDisplay();
        m_isTransitionState = false;
    });
    on(STATE_UPGRADING2, StateMachine2::ON_ENTER, &UpgradeHelper::EnterUpgrading);
    on(STATE_UPGRADING2, StateMachine2::ON_TICK, &UpgradeHelper::TickUpgrading);
    on(STATE_AGE_READY2, StateMachine2::ON_ENTER, &UpgradeHelper::EnterAgeReady);
    m_stateMachine.Register(STATE_AGE_READY2, StateMachine2::ON_EXIT, [this] {
        if (m_guitarPick) Util::DisableGameObject(&m_guitarPick->Object());
    });
}

// Writes both fields directly, so no change of state is left pending. Reset makes the machine
// enter the state again itself.
void UpgradeHelper::SetState(int32_t state) {
    m_stateMachine.currentState = m_stateMachine.nextState = state;
}

void UpgradeHelper::EnterUpgrading() {
    m_isTransitionState = false;
    ec.UpdateDisplay();
    if (Overlay* overlay = ec.GetOverlayComponent()) {
        overlay->SetProgressBarActive(true);
        overlay->SetProgressBarWorkers(ec);
        overlay->SetProgressBarIcon("upgrade", "isSpriteSmall");
    }
    if (ec.HasTag(TagEnum::road)) RoadMgr::SetUpgradingRoad(ec);
}

// While a speed-up is being sent, the server's reply decides when the job ends.
void UpgradeHelper::TickUpgrading() {
    if (GetJobTimeLeft() <= 0 && !IsSpeedUpInFlight()) FinishUpgrade(false, true);
}

void UpgradeHelper::EnterAgeReady() {
    m_isTransitionState = false;
    ec.UpdateDisplay();
    GuitarPickController* pick = EnsureGuitarPick(GuitarPick::Icon::Age);
    if (!pick) return;
    Util::EnableGameObject(&pick->Object());
    // The icon is that of the age to come: at level 3 it is "age4".
    pick->SetIcon("age" + std::to_string(GetLevel() + 1));
    // The game was closed before the player confirmed the new age. The window couldn't stay open while the city was
    // loading.
    if (m_needsAgeUpConfirmation && ec.pm == Main::pm() && !WinMgr::IsActive(WindowId::researchCompleteWin))
        WinMgr::ShowResearchCompleteAge(ec);
}

void UpgradeHelper::ClearJob() {
    // A new number marks the end of the old job: one noted earlier no longer matches.
    ++m_job;
    m_startTime = 0;
    // -1 stands for "no earlier start", which GetTimeSpent relies on.
    m_oldStartTime = -1;
    m_timeScale = 1;
    m_citizenUsed = 0;
    m_resourcesUsed = 0;
    m_rampingResource = TagEnum::NULL_TAG;
    m_copyNumber = 0;
    m_spedUpAt = 0;
    m_useAlternateResource = false;
}

void UpgradeHelper::Reset() {
    ClearJob();
    m_updatedLevelStats = 0;
    // The records of what was given are dropped here without being subtracted from the stats.
    // Whoever needs that undone has to take it back before the reset.
    m_givenToPlayer.clear();
    m_givenToItem.clear();
    m_givenToItemMax.clear();
    m_isTransitionState = m_fullRefund = m_needsAgeUpConfirmation = false;
    m_doRebate = true;
    m_stats.Set(TagEnum::level, 0);
    m_isTownHall = ec.HasTag(TagEnum::town_hall);
    SetState(STATE_IDLE2);
    // Comes after the level was set to 0, as entering the idle state updates the display.
    m_stateMachine.ReenterCurrentState();
    if (m_guitarPick) Util::DisableGameObject(&m_guitarPick->Object());
    m_guitarPick = nullptr;
}

void UpgradeHelper::FinalFactory() {
    // Taken back first, so that running this again doesn't add the same changes a second time.
    TakeBackFromItem();
    m_updatedLevelStats = 0;
    UpdateNonPersistentItemStats();
}

// Also runs when a moved building returns; its earlier stat changes are removed first.
void UpgradeHelper::OnPreAddedToSimulation() {
    TakeBackFromPlayer(false);
    m_updatedLevelStats = 0;
    UpdateNonPersistentPlayerStats(false);
}

void UpgradeHelper::OnAddedToSimulation() {
    if (ec.pm == Main::pm()) LocalNotifManager::RegisterNotifSource(*this);
    ec.UpdateDisplay();
    if (ec.HasTag(TagEnum::building)) UpdateRoadConnections(false);  // for roads RoadMgr does, once for a whole line
    // The callback holds this object, so OnRemovedFromSimulation stops listening under the same
    // condition.
    if (ec.IsBuilding())
        AllianceHelp::Listen(ec, AllianceSpeedupType::BUILDING, [this] { CheckAllianceSpeedUpGuitarPick(); });
}

void UpgradeHelper::OnRemovedFromSimulation() {
    LocalNotifManager::UnregisterNotifSource(*this);
    if (ec.IsBuilding()) AllianceHelp::StopListening(ec);
    m_guitarPick = nullptr;
}

void UpgradeHelper::OnNewWorldWakeup() {
    // Looks at nextState, so a job that was set but not yet entered counts too. One whose time has
    // run out is left to TickUpgrading, which finishes it.
    const bool isRunning = m_stateMachine.nextState == STATE_UPGRADING2 && GetJobTimeLeft() > 0;
    if (Main::IsAtPeacefulHome() && isRunning) CitizenManager::ContinueCitizenJob(ec);
}

void UpgradeHelper::SimTick() {
    m_stateMachine.Tick();
}

void UpgradeHelper::RenderTick() {
    if (m_stateMachine.currentState == STATE_UPGRADING2) UpdateProgressBar();
}

// A job counts from the moment it is requested. Once m_isTransitionState is set and another state
// is next, it no longer does, even though the machine hasn't left the upgrading state.
bool UpgradeHelper::IsUpgrading() const {
    return (m_stateMachine.currentState == STATE_UPGRADING2 && !m_isTransitionState) ||
           m_stateMachine.nextState == STATE_UPGRADING2;
}

// Not the opposite of IsUpgrading: while a transition leads out of the upgrading state, both
// return false.
bool UpgradeHelper::IsJobComplete() const {
    return m_stateMachine.currentState != STATE_UPGRADING2 && m_stateMachine.nextState != STATE_UPGRADING2;
}

void UpgradeHelper::DoHarvest(HarvestOptions) {
    WinMgr::ShowResearchCompleteAge(ec);
}

float UpgradeHelper::GetRange() const {
    return static_cast<float>(m_stats.Get(TagEnum::RANGE));
}

std::string UpgradeHelper::GetJobType() const {
    if (ec.HasTag(TagEnum::caravan)) return "GATHERING";
    return GetLevel() > 0 ? "UPGRADING" : "BUILDING";
}

engine::Bounds UpgradeHelper::GetJobSite() const {
    return ec.GetBounds();
}

double UpgradeHelper::GetJobTimeTotal(int) const {
    return GetUpgradeTime();
}

double UpgradeHelper::GetJobTimeLeft() const {
    // The scale speeds up the time that has passed, not the total. With a total of 600, a start at
    // 1000, the clock at 1100 and a scale of 2, it is 600 - 200 = 400. The result goes below 0
    // once the job is overdue.
    return GetUpgradeTime() - (Main::getTime() - static_cast<double>(m_startTime)) * m_timeScale;
}

double UpgradeHelper::GetTimeSpent() const {
    // A speed-up moves m_startTime, so the earlier start is used where one is known. The scale
    // plays no part here.
    return Main::getTime() - static_cast<double>(m_oldStartTime != -1 ? m_oldStartTime : m_startTime);
}

void UpgradeHelper::UpdateJobTime(double delta) {
    // A negative delta moves the start back and so shortens the job. A result that can't be stored
    // leaves the start as it was.
    m_startTime = JobSpeedUps::ToStoredTime(static_cast<double>(m_startTime) + delta).value_or(m_startTime);
}

bool UpgradeHelper::TrySetUpgradeStartTime(double startTime, double oldStartTime) {
    const auto start = JobSpeedUps::ToStoredTime(startTime);
    // A refusal arrives as -1 and ends here with nothing changed, as does a reply that comes when
    // no upgrade runs.
    if (!start || !IsUpgrading()) return false;
    m_startTime = *start;
    m_spedUpAt = Main::getTime();
    if (const auto old = JobSpeedUps::ToStoredTime(oldStartTime)) m_oldStartTime = *old;
    // Exactly 0 is left to the next tick, which finishes at 0 or below. Less than 0 is finished at
    // once, after the speed-up window has been updated.
    if (GetJobTimeLeft() >= 0) return true;
    WinMgr::UpdateShowMeSpeedUp();
    FinishUpgrade(false, true);
    return true;
}

// A building from the inventory has its level before it joins the city.
void UpgradeHelper::UpdateRoadConnections(bool showMessages) const {
    // For anything but a building this acts at level 0 only; buildings are checked at any level.
    if (GetLevel() == 0 || ec.HasTag(TagEnum::building)) TownHallHelper::CheckCurrentTownHall(showMessages);
}

// C++ wants a specialisation declared before the template is first used with that type, so this
// stands ahead of the registration.
template <>
inline constexpr bool TICKS_AT_HOME_ONLY<UpgradeHelper> = true;
REGISTER_HELPER(UpgradeHelper, UpgradeHelperConfig);

}  // namespace game
