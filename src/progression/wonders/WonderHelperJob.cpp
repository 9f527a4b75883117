/*
 * Runs the timed work on a wonder, the building of a stage as well as a replacement, which share
 * one start time, time scale and state machine. StartJob reserves the citizens and sets the clock.
 * Crowns end a job at once, and a speed-up ends it by moving the start so far back that no time is
 * left; FinishJob then hands over to FinishWork or FinishReplace. m_job changes at each start and
 * end, so that a late speed-up reply can be told from one for the present job.
 */
#include <optional>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "services/analytics/Analytics.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"
#include "world/citizens/TendHelper.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/JobSpeedUps.h"

// A wonder's timed jobs, the work of a stage and a replacement: citizens, time, and what ends them sooner.
namespace game {
namespace {

constexpr auto WONDER_JOB = CitizenLedgerInfo::TargetType::wonder;
constexpr auto BUILDING_HELP = AllianceSpeedupRequestUtility::SpeedupType::BUILDING;

}  // namespace

// Goes by nextState, so a job counts as running as soon as NextState is called with a working
// state, even before the machine has entered it.
bool WonderHelper::IsJobComplete() const {
    return m_stateMachine.nextState != STATE_WORKING2 && m_stateMachine.nextState != STATE_REPLACING2;
}

// Stricter than a running job: the machine must also have arrived in the working state before
// crowns can end it.
bool WonderHelper::IsUpgrading() const {
    return !IsJobComplete() && m_stateMachine.currentState == m_stateMachine.nextState;
}

// --- citizens

int WonderHelper::NumCitizensConsumed() const {
    // The ledger's count wins unless it is 0. Next comes the number recorded at the start, then
    // the configured one, so this also tells what a job would need before it begins.
    if (GlobalVars::UseCitizenLedger && ec.pm)
        if (const int32_t used = ec.pm->sm.GetCitizenUsed(WONDER_JOB, ec.uniqueId()); used != 0) return used;
    if (!GlobalVars::TimeCitizenConfigEnabled) return Config().numCitizens;
    return m_citizenUsed >= 1 ? m_citizenUsed : Config().overrideNumCitizens;
}

// With TimeCitizenConfigEnabled this is 0 between jobs, because EndJob clears the recorded number.
int WonderHelper::GetNumCitizenUsed() const {
    return GlobalVars::TimeCitizenConfigEnabled ? m_citizenUsed : NumCitizensConsumed();
}

int WonderHelper::GetOriginalCitizenAmount() const {
    return Config().numCitizens;
}

// --- time

double WonderHelper::GetWorkTime() const {
    return static_cast<double>(Config().workTime);
}

// Started at 1000 with a scale of 2, a job has 120 behind it at 1060, so 180 of a work time of 300
// are left.
double WonderHelper::GetScaledElapsed() const {
    return (Main::getTime() - static_cast<double>(m_startTime)) * m_timeScale;
}

double WonderHelper::GetJobTimeTotal(int) const {
    return m_stateMachine.nextState == STATE_REPLACING2 ? GetReplaceTerms().time : GetWorkTime();
}

// Goes below 0 once a running job is over. The speed-up code relies on that sign to see that it
// must finish the job.
double WonderHelper::GetJobTimeLeft() const {
    return IsJobComplete() ? 0 : GetJobTimeTotal(0) - GetScaledElapsed();
}

// A positive delta moves the start later and so lengthens the job. If the sum can't be stored as a
// time, the old start stays.
void WonderHelper::UpdateJobTime(double delta) {
    m_startTime = JobSpeedUps::ToStoredTime(static_cast<double>(m_startTime) + delta).value_or(m_startTime);
    SaveWonder();
}

engine::Bounds WonderHelper::GetJobSite() const {
    return ec.GetBounds();
}

// --- begin and end

bool WonderHelper::StartJob(int32_t state) {
    const int32_t citizens = NumCitizensConsumed();
    // Citizens come before any change: when they can't be had, clock and state stay as they were,
    // and ContributeResources stops before it takes a payment.
    if (!CitizenManager::StartCitizenJob(ec, WONDER_JOB, citizens)) return false;
    ++m_job;
    m_startTime = static_cast<int64_t>(Main::getTime());
    // Number and scale are kept for the length of the job, so a changed configuration doesn't
    // alter one that is under way.
    if (GlobalVars::TimeCitizenConfigEnabled) {
        m_citizenUsed = citizens;
        m_timeScale = Config().timeScale;
    }
    m_stateMachine.NextState(state);
    m_stateMachine.ReenterCurrentState();  // the last job may have ended in this very step
    CheckAllianceSpeedUpGuitarPick();
    return true;
}

// Also ends what allies have done for it. The state is the caller's to change.
void WonderHelper::EndJob() {
    // The state tells whether citizens are at work, so callers must call this before NextState. A
    // stage finished without a timed job skips the release.
    if (!IsJobComplete()) {
        CitizenManager::StopCitizenJob(ec, WONDER_JOB);
        m_timeScale = 1;
        m_citizenUsed = 0;
    }
    // From here a pending reply no longer matches its job and will be dropped, so the mark and the
    // spinner have to be cleared here.
    ++m_job;
    if (IsSpeedUpInFlight()) SetSpeedUpInFlight(false);
    if (auto* tends = ec.Get<TendHelper>()) tends->ResetTends();
    AllianceSpeedupRequestUtility::CancelCurrentRequest(std::to_string(ec.uniqueId()));
}

void WonderHelper::FinishJob() {
    m_stateMachine.nextState == STATE_REPLACING2 ? FinishReplace() : FinishWork(false);
}

// --- crowns

bool WonderHelper::CanBuyThrough() const {
    return IsUpgrading() && !IsSpeedUpInFlight() && OwnerTotal(TagEnum::GEMS) >= ec.GetJobBuyThroughCost();
}

// Ends within the call, so that the price and the end are saved together.
void WonderHelper::DoJobBuyThrough() {
    if (!CanBuyThrough()) return;
    const int32_t cost = ec.GetJobBuyThroughCost();
    Analytics::SpendEvent(Analytics::SpendOf(ec, {.action = "finish",
                                                  .category = "building",
                                                  .classification = "wonder",
                                                  .currency = TagEnum::GEMS,
                                                  .cost = cost,
                                                  .objectLevel = NumStagesComplete() + 1}));
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    FinishJob();
}

// --- items, and the help of allies

bool WonderHelper::IsSpeedUpInFlight() const {
    return JobSpeedUps::IsInFlight(ec);
}

void WonderHelper::SetSpeedUpInFlight(bool inFlight) {
    JobSpeedUps::SetInFlight(ec, {}, inFlight);
    if (Overlay* overlay = ec.GetOverlayComponent())
        inFlight ? overlay->ShowBuildingSpinner() : overlay->HideBuildingSpinner();
}

void WonderHelper::ApplySpeedUp(const Consumable::Counts& consumablesUsed, std::function<void()> onComplete) {
    // One request at a time. CanBuyThrough also refuses while one is in flight, so crowns aren't
    // spent on a job that the reply may end.
    if (IsJobComplete() || IsSpeedUpInFlight() || !ec.pm) return;
    SetSpeedUpInFlight(true);
    JobSpeedUps::Send(
        ec, "wonder", std::to_string(ec.uniqueId()), consumablesUsed,
        [this, job = m_job, onComplete = std::move(onComplete)](std::optional<int64_t> startTime) {
            // The numbers differ if the job has ended or another has begun since the request. The
            // reply must not touch that later state.
            if (job == m_job) OnSpeedUpReply(startTime, onComplete);
        },
        [begun = m_startTime](EntityController& successor, std::optional<int64_t> startTime) {
            // This callback works on the successor it is given and keeps just the old start time.
            // A successor that started at 1500 is left alone if the request was made for a start
            // at 1000; an equal or earlier start passes as the same job.
            auto* wonder = successor.Get<WonderHelper>();
            if (!wonder || wonder->m_startTime > begun) return;  // another job
            wonder->SetSpeedUpInFlight(false);
            if (startTime) wonder->TrySetWonderStartTime(static_cast<double>(*startTime));
        });
}

void WonderHelper::OnSpeedUpReply(std::optional<int64_t> startTime, const std::function<void()>& onComplete) {
    SetSpeedUpInFlight(false);
    if (!startTime)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", ec.GetDisplayName()));
    m_startTime = *startTime;
    // With exactly 0 left the job still counts as running. onComplete is called in this branch
    // alone, not when the speed-up ends the job.
    if (GetJobTimeLeft() >= 0) {
        if (onComplete) onComplete();
        return;
    }
    JobSpeedUps::ShowEnd(ec);
    FinishJob();
}

// False means that the time can't be stored or that no job runs. True covers both a shortened job
// and one that this call has finished.
bool WonderHelper::TrySetWonderStartTime(double startTime) {
    const auto start = JobSpeedUps::ToStoredTime(startTime);
    if (!start || IsJobComplete()) return false;
    m_startTime = *start;
    if (GetJobTimeLeft() >= 0) return true;
    WinMgr::UpdateShowMeSpeedUp();
    FinishJob();
    return true;
}

// While allies can be asked to help, an icon says so, in the place of the one for a power.
void WonderHelper::CheckAllianceSpeedUpGuitarPick() {
    if (!GlobalVars::EnableAllianceRequests || !Main::IsAtPeacefulHome()) return;
    if (!IsJobComplete() && AllianceSpeedupRequestUtility::CanRequestForType(BUILDING_HELP)) {
        if (GuitarPickController* pick = EnsurePick(GuitarPick::Icon::Speed_Up)) ShowHelpPick(*pick);
    } else if (m_guitarPick && m_guitarPick->icon == GuitarPick::Icon::Speed_Up) {
        Util::DisableGameObject(&m_guitarPick->Object());
        // Must be cleared first, since EnsureGuitarPick keeps an icon that is already there and
        // would not make the one for a power.
        m_guitarPick = nullptr;
        EnsureGuitarPick();
    }
}

void WonderHelper::ShowHelpPick(GuitarPickController& pick) {
    // An icon that is already up keeps its action, and the player's selection isn't dropped again
    // at each check.
    if (pick.Object().IsActiveSelf()) return;
    Util::EnableGameObject(&pick.Object());
    pick.ShowEnabledBackground();
    if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    Util::SetOnClick(&pick.Object(), engine::Callback<>(&ec, [this] { WinMgr::ShowSpeedUpUseWin(ec); }));
}

}  // namespace game
