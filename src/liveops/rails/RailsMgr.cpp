/*
 * Runs the guided sequences: Go loads a rail into the single RailsRunner, NextStep schedules the
 * Advance task, and Advance ends the old step and starts the next one until the last step or one
 * tagged end_rails. Update draws the arrow and starts queued rails when the city is free, and
 * FixedUpdate handles forced steps, stuck rails and lost selections. The rail's id, current step
 * and step list belong together; an empty id means that no rail runs. A position stored in the
 * player's attributes lets LoadObject resume a rail after loading.
 */
#include "liveops/rails/RailsMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "liveops/rails/RailsRunner.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerRequests.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/ItemPurchaser.h"

namespace game {
namespace {

engine::Ref<RailsRunner> s_railsRunner;

// A delayed arrow has no arrow tag at first; it shows once enough taps have set DelayedArrowSeen.
bool WantsInterfaceArrow(const RailStep& step) {
    return step.HasTags(TagEnum::ui) && (step.HasTags(TagEnum::arrow) || step.DelayedArrowSeen);
}

bool IsCovered() {
    return WinMgr::IsLoadingWinActive() || WinMgr::IsLoadingGlobeWinActive();
}

// Whether the player can make the tap that the step asks for. Popups and requests are waited for: both end by
// themselves or by a tap.
bool CanBeTapped(const RailStep& step) {
    // Steps that need no tap, or leave the player free to do other things, can't be stuck in this
    // sense.
    if (!step.HasTags(TagEnum::click) || step.HasTags(TagEnum::allow_freedom)) return true;
    if (IsCovered() || WinMgr::IsPopupUp() || WinMgr::IsActive(WindowId::loadingSnakeWin)) return true;
    // A target in the world needs at least one living entity of its kind, and an open window would
    // keep the tap from reaching it.
    if (!step.HasTags(TagEnum::ui))
        return !TagQuery::AllAlive(step.GetTargetTag()).empty() && !WinMgr::IsAnyWindowActive();
    const engine::SceneObject* control = step.TryGetUITarget();
    return control && control->IsActive();
}

// Queued rails are about the city, so they wait until it is shown without a window. While the clouds of a search close
// over it they would begin in the opponent's city.
bool CanShowCityRail() {
    const bool isLeaving = GlobalVars::inFindingNextMatch || GlobalVars::inStartPlayerAttack || IsCovered();
    return RailsMgr::RailId().empty() && Main::IsAtPeacefulHome() && !isLeaving && !WinMgr::IsAnyWindowActive();
}

// The HUD has been set up for the tutorial, so it must be reset.
void SkipTutorial(PlayerModel& player) {
    // Go has just brought this stat down to 0, so it is 1 afterwards.
    player.SimAdd(TagEnum::STAT_FTUE_INITIAL_FINISHED, 1);
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->PrepareUIForDefaultPlay();
}

}  // namespace

// Creates the runner on first use. Functions that merely ask about the state use s_railsRunner or
// Existing instead, so that a question doesn't create one.
RailsRunner& RailsRunner::Instance() {
    if (!s_railsRunner) s_railsRunner = engine::SceneObject::Create("RailsMgr")->AddComponent<RailsRunner>();
    return *s_railsRunner;
}

RailsRunner* RailsRunner::Existing() {
    return s_railsRunner.Get();
}

// Steps are compared by identity, so two steps with equal contents stay distinct. A null step
// gives -1, and Advance uses that: -1 + 1 is the index of the first step.
int32_t RailsRunner::IndexOf(const Step& step) const {
    const auto found = std::ranges::find(m_currentSteps, step);
    return found == m_currentSteps.end() ? -1 : static_cast<int32_t>(found - m_currentSteps.begin());
}

// No step starts behind a loading screen: the entities that it is about aren't there yet.
engine::Task RailsRunner::Advance() {
    // The body runs at least once, so the code that called NextStep finishes with the old step
    // still current.
    do co_await engine::EndOfFrame();
    while (!GlobalVars::isWorldFinishedPopulating || IsCovered());
    // Cleared before steps end and start, so that a NextStep from within EndStep or StartStep
    // isn't dismissed as already pending.
    m_advance = {};
    // The rail may have been ended during the wait.
    if (m_railId.empty()) co_return;
    const Step ended = m_currentStep;
    if (ended) {
        EndStep(ended);
        if (m_currentStep != ended) co_return;  // its end has started another rail
        if (ended->HasTags(TagEnum::end_rails)) GameInputArbitrator::FTUEUnlockSelection();
        // A step tagged end_rails closes the rail even if more steps follow it. The comparison
        // with back() needs a non-empty list, which RailConfig::GetByXml ensures for the rails it
        // reads.
        if (ended->HasTags(TagEnum::end_rails) || ended == m_currentSteps.back()) co_return EndRail();
        m_previousStep = ended;
    }
    // After Go there is no ended step, so this picks index 0. After the step at index 2 it picks
    // index 3, which exists because the last step has returned above.
    m_currentStep = m_currentSteps[static_cast<size_t>(IndexOf(ended) + 1)];
    StartStep(m_currentStep);
}

// Doesn't call EndStep; that is up to the callers. The callback comes last and is taken out first:
// NextFTUE may start another rail, which must find the state cleared and may set a callback of its
// own.
void RailsRunner::EndRail() {
    m_enabled = false;
    m_currentStep = nullptr;
    m_railId.clear();
    pointer.HideArrow();
    if (const auto entity = std::exchange(m_ecCallBack, nullptr)) entity->NextFTUE();
}

// Whatever the step's target was, it won't come back: the player has left its window, or had done this before. The rail
// counts as seen, or it would begin again. The tutorial can't be left out, and waits; it holds saves back, also in its
// last step, which comes after it counts as finished. Time goes by frames: no stall of the machine ends a rail.
void RailsRunner::EndWhenStuck() {
    constexpr double PATIENCE = 5;  // seconds
    // The order of the conditions matters: the step and the player are checked for null before
    // they are used.
    const bool isStuck = m_currentStep && m_enabled && Main::pm() && !Main::pm()->IsInFTUE() &&
                         !RailsMgr::IsHoldingSaves() && !CanBeTapped(*m_currentStep);
    // A single moment in which the tap is possible restarts the count, so the five seconds must be
    // unbroken.
    if (!isStuck) return m_stuckSince.reset();
    if (!m_stuckSince) m_stuckSince = engine::Clock::Time();
    if (engine::Clock::Time() - *m_stuckSince < PATIENCE) return;
    DBG::Log("Rail {0} ends: nobody can tap the target of its step {1}.", DBG::WARN, DBG::Main, m_railId,
             IndexOf(m_currentStep));
    m_stuckSince.reset();
    // Goes over a copy, because ending a step can start another rail, and Go clears
    // m_currentSteps. Steps that haven't run yet are ended as well.
    for (const Step& step : std::vector(m_currentSteps)) EndStep(step);
    EndRail();
}

void RailsRunner::Update(float seconds) {
    if (m_currentStep && WantsInterfaceArrow(*m_currentStep))
        pointer.UpdatePositionAndRotationOfArrow(*m_currentStep, seconds);
    // At most one queued rail starts per call. Once it runs, RailId isn't empty and
    // CanShowCityRail holds the others back.
    if (m_queuedFtues.empty() || !CanShowCityRail()) return;
    // Taken out of the queue before the call, since Go receives a view of the text and may itself
    // erase entries from the queue.
    const std::string next = std::move(m_queuedFtues.front());
    m_queuedFtues.pop_front();
    RailsMgr::Go(next);
}

void RailsRunner::FixedUpdate() {
    if (m_forceStepTime && *m_forceStepTime < Main::getTime()) {
        // Reset first, so that the deadline forces one step and not another in each following
        // call.
        m_forceStepTime.reset();
        RailsMgr::NextStep();
    }
    EndWhenStuck();
    // Asked after EndWhenStuck, which may have ended the rail. If the tag is found, m_currentStep
    // isn't null.
    if (!RailsMgr::StepHas(TagEnum::ensure_selection)) return;
    const TagEnum wanted = m_currentStep->GetAttribTag("ENSURE_SELECT_OBJECT");
    if (RailsWorld::IsSelected(wanted)) return;
    GameInputArbitrator::DoUnselect(false);
    RailsWorld::SelectFirst(wanted);
}

// Changes the attributes in memory only; SavePosition and ErasePosition save the player
// afterwards.
void RailsRunner::StorePosition(std::string_view railId, int32_t index) {
    SimpleAttribs& attribs = Main::pm()->attribs;
    attribs.Set(PlayerModel::ATTRIB_RAIL_POSITION, std::to_string(index));
    attribs.Set(PlayerModel::ATTRIB_RAIL, railId);
}

const std::string& RailsMgr::RailId() {
    // Lets the function return a reference even when there is no runner.
    static const std::string none;
    return s_railsRunner ? s_railsRunner->m_railId : none;
}

// The pointer is borrowed from the runner, so it shouldn't be kept beyond the moment when the step
// changes.
const RailStep* RailsMgr::CurrentStep() {
    return s_railsRunner ? s_railsRunner->m_currentStep.get() : nullptr;
}

bool RailsMgr::IsEnabled() {
    return s_railsRunner && s_railsRunner->m_enabled;
}

bool RailsMgr::StepHas(TagEnum tag) {
    const RailStep* step = CurrentStep();
    return step && step->HasTags(tag);
}

bool RailsMgr::IsWantingUserAttention() {
    return !StepHas(TagEnum::allow_goals_blink) &&
           (StepHas(TagEnum::arrow) || StepHas(TagEnum::talking_head) || StepHas(TagEnum::talking_head_flip));
}

const RailPointer& RailsMgr::Pointer() {
    return RailsRunner::Instance().pointer;
}

void RailsMgr::Go(std::string_view railId, bool startNextStep, EntityController* ec) {
    if (railId == FIRST_RAIL) {
        PlayerModel& player = *Main::pm();
        // Subtracting the whole total brings the stat to 0, whatever it was, so the tutorial
        // counts as unfinished again.
        player.SimSubtract(TagEnum::STAT_FTUE_INITIAL_FINISHED,
                           player.GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED));
        // Position 0 is stored so that a player who leaves before the first SavePosition resumes
        // at the first step.
        skipAll ? SkipTutorial(player) : RailsRunner::StorePosition(railId, 0);
    }
    if (skipAll) return;
    // RailId is empty while no rail runs, so without the first test an empty id would be reported
    // as already in progress.
    if (!railId.empty() && railId == RailId())
        return DBG::LogNonShipbuild("Tried to start FTUE that is already in-progress (" + RailId() +
                                    "). Ignoring request.");
    const RailConfig* rail = RailConfig::GetRailConfig(railId);
    // Checked before the runner is touched, so an unknown id leaves the running rail as it is.
    if (!rail) return DBG::Log("tried to start nonexistent RailID: {0}", DBG::ERROR, DBG::Main, railId);

    RailsRunner& runner = RailsRunner::Instance();
    // "emissary_bronze_and_peace_treaty" also tells what a queued "peace_treaty" would tell again.
    std::erase_if(runner.m_queuedFtues,
                  [&rail](const std::string& queued) { return rail->id.ends_with("_and_" + queued); });
    runner.ClearStepDisplay();
    runner.m_railId = rail->id;
    // Replaces the former rail's callback without calling it: an entity hears of the end of its
    // rail only if no other rail has taken its place.
    runner.m_ecCallBack = ec;
    if (!GameInputArbitrator::IsFTUESelectionLocked()) GameInputArbitrator::FTUEUnlockSelection();
    // A null current step tells Advance to begin with the first step.
    runner.m_currentStep = nullptr;
    runner.m_currentSteps.clear();
    // Fresh RailStep objects start with counts of 0, while the configs behind them are shared and
    // stay unchanged.
    for (const auto& step : rail->railSteps) runner.m_currentSteps.push_back(std::make_shared<RailStep>(step));
    if (!std::ranges::count(SoftPromptWhiteList, rail->id)) WinMgr::Hide(WindowId::DownloadBundleWin);
    // If an Advance from the former rail is still waiting, this request is ignored, but that task
    // reads the new state when it wakes and starts the new rail's first step.
    if (startNextStep) NextStep();
}

void RailsMgr::GoOrQueue(std::string_view railId) {
    const RailsRunner* runner = RailsRunner::Existing();
    const bool isQueued = runner && std::ranges::count(runner->m_queuedFtues, railId) > 0;
    // A rail that is queued already keeps its place and isn't started here. A new one starts at
    // once if the city is free, without regard to what else is queued.
    if (!isQueued && CanShowCityRail()) return Go(railId);
    if (isQueued || railId == RailId())
        return DBG::LogNonShipbuild("Tried to start/queue FTUE that is already in-progress or queued (" +
                                    std::string(railId) + "). Ignoring request.");
    RailsRunner::Instance().m_queuedFtues.emplace_back(railId);
}

bool RailsMgr::CheckAndGo(TagEnum railTag, std::string_view railId, bool startNextStep) {
    if (Main::pm()->GetTotalStat(railTag) > 0) return false;
    Go(railId, startNextStep);
    // Counted once Go returns, whatever it did: with skipAll, or for an unknown id, the rail is
    // recorded as seen too. The immediate save keeps it from being shown again after a restart.
    Main::pm()->SimAdd(railTag, 1);
    Main::SavePlayerModelImmediate();
    return true;
}

bool RailsMgr::GoOnceIfIdle(TagEnum railTag, std::string_view railId) {
    // A refusal because another rail runs leaves the stat as it is, so a later call can still show
    // this one.
    if (!RailId().empty() || Main::pm()->GetTotalStat(railTag) > 0) return false;
    Go(railId);
    Main::pm()->SimAdd(railTag, 1);
    Main::SavePlayerModel();
    return true;
}

void RailsMgr::NextStep() {
    RailsRunner& runner = RailsRunner::Instance();
    // At most one Advance is pending, so several events in one frame move the rail by a single
    // step.
    if (!GlobalVars::inPersistenceError && !runner.m_advance.IsRunning())
        runner.m_advance = runner.StartTask(runner.Advance());
}

void RailsMgr::Finish() {
    RailsRunner& runner = RailsRunner::Instance();
    runner.pointer.HideArrow();
    if (!runner.m_currentStep || !runner.m_enabled) return;
    // A copy for the same reason as in EndWhenStuck: EndStep may lead to a Go that clears the
    // list.
    for (const RailsRunner::Step& step : std::vector(runner.m_currentSteps)) runner.EndStep(step);
    // Dropped before EndRail, so that a rail cut short doesn't call NextFTUE on its entity.
    runner.m_ecCallBack = nullptr;
    runner.EndRail();
}

void RailsMgr::Reset() {
    FinishedInitialFTUEThisSession = false;
    RailsRunner* runner = RailsRunner::Existing();
    if (!runner) return;
    // Saves that a step has held back are dropped: the player resumes from the last checkpoint.
    if (IsHoldingSaves()) ServerRequests::DropOwnBatch();
    runner->ClearStepDisplay();
    // Stops a waiting Advance too, which could otherwise act on a rail that is started after the
    // reset.
    runner->StopAllTasks();
    // Must precede EndRail, which would call NextFTUE and could begin a new rail in the middle of
    // the reset.
    runner->m_ecCallBack = nullptr;
    runner->EndRail();
    runner->m_queuedFtues.clear();
    runner->m_needsUpdating = true;
    if (PlayerModel* player = Main::pm()) {
        player->attribs.Remove(PlayerModel::ATTRIB_RAIL_POSITION);
        player->attribs.Remove(PlayerModel::ATTRIB_RAIL);
    }
    Util::UnlockCamera();
    ItemPurchaser::baseSqueezeEnabled = false;
    HudWinController* hud = WinMgr::hudWin(Load::Never);
    if (!hud) return;
    hud->anchorBottomLeft->SetActive(true);
    hud->anchorBottomRight->SetActive(true);
    WinMgr::ShowAddButtons(true);
    // During the tutorial the alliance button and the later buttons are left as they are, as the
    // first steps bring them in.
    if (!Main::pm() || Main::pm()->IsInFTUE()) return;
    hud->allianceButton->SetActive(true);
    hud->ShowButtonsAfterFirstSteps();
    hud->UpdateButtons();
}

void RailsMgr::SavePosition() {
    const RailsRunner& runner = RailsRunner::Instance();
    // Without a current step IndexOf gives -1, which LoadObject takes as nothing to resume.
    RailsRunner::StorePosition(runner.m_railId, runner.IndexOf(runner.m_currentStep));
    Main::SavePlayerModel();
}

void RailsMgr::ErasePosition() {
    RailsRunner::StorePosition({}, -1);
    Main::SavePlayerModel();
}

void RailsMgr::LoadObject() {
    if (!Main::IsAtPeacefulHome() || skipAll) return;
    const SimpleAttribs& attribs = Main::pm()->attribs;
    // A copy, because Go writes this attribute again for FIRST_RAIL and a view could lose its
    // text.
    const std::string railId(attribs.Get(PlayerModel::ATTRIB_RAIL));
    const std::string_view position = attribs.Get(PlayerModel::ATTRIB_RAIL_POSITION);
    if (railId.empty() || position.empty() || position == "-1") return;
    // Read before Go, which stores 0 over the position for FIRST_RAIL. Malformed text becomes -1
    // and is rejected below.
    const int32_t index = Util::ParseInt(position, -1);
    const RailConfig* rail = RailConfig::GetRailConfig(railId);
    // For a rail of 4 steps the positions 0 to 3 are valid. A stored 4, possible if the configured
    // rail has become shorter, is erased so that it isn't tried again at each load.
    if (!rail || index < 0 || index >= std::ssize(rail->railSteps)) {
        DBG::Log("Rail {0} has no position {1}; it isn't resumed.", DBG::WARN, DBG::Main, railId, position);
        return ErasePosition();
    }
    DBG::Log("Resuming rail {0} at position {1}.", railId, index);
    // Passes false, since NextStep would begin with the first step instead of the stored one.
    Go(railId, false);
    RailsRunner& runner = RailsRunner::Instance();
    runner.m_advance.Stop();  // it may belong to a rail that was started during loading
    // The previous step is set to the same object, not left pointing into another rail.
    // OnSummonTroops recognises this case and adds no surplus.
    runner.m_previousStep = runner.m_currentStep = runner.m_currentSteps[static_cast<size_t>(index)];
    runner.StartStep(runner.m_currentStep);
}

}  // namespace game
