/*
 * Runs the course of a timed job, from taking citizens to giving them back. BeginJob takes them,
 * stamps m_startTime and requests the working state; SimTick lets the state machine enter it, and
 * EndJob frees the citizens and requests what follows. Until that step currentState and nextState
 * differ, so Is asks what runs now and WillBe what has been requested. Only nextState and
 * m_startTime are saved. The rest provides icons, popups and a progress bar for derived helpers.
 */
#include "world/citizens/CitizenJob.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/citizens/CitizenHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {

void CitizenJob::Reset() {
    m_stateMachine.currentState = m_stateMachine.nextState = m_restingState;
    m_startTime = 0;
    m_inSimulation = false;
}

void CitizenJob::SimTick() {
    if (m_inSimulation && Main::IsAtPeacefulHome()) m_stateMachine.Tick();
}

void CitizenJob::OnNewWorldWakeup() {
    // LoadObject puts the saved state into nextState, so that is what tells whether a job has to
    // go on.
    if (Main::IsAtPeacefulHome() && WillBe(m_workingState)) CitizenManager::ContinueCitizenJob(ec);
}

JsonValue CitizenJob::GetSaveObject() {
    return JsonValue::MakeMap({{"nextState", m_stateMachine.nextState}, {"m_startTime", NumberToText(m_startTime)}});
}

void CitizenJob::LoadObject(const JsonValue& save) {
    const std::string state = save["nextState"].ToText();
    const auto start = save["m_startTime"].To<double>();
    const bool isKnown = state != StateMachine::EMPTY_STATE && m_stateMachine.HasState(state);
    if (!start || (!isKnown && state != StateMachine::EMPTY_STATE))
        DBG::Log("The saved job of entity {0} can't be read: state \"{1}\"", DBG::ERROR, DBG::Main, ec.uniqueId(),
                 state);
    // The state counts only with a readable start, as the remaining time depends on it. A known
    // state without one is logged and becomes resting; an empty state with one becomes resting
    // silently.
    m_stateMachine.nextState = isKnown && start ? state : m_restingState;
    m_startTime = start.value_or(0);
    m_stateMachine.ReenterCurrentState();
}

engine::Bounds CitizenJob::GetJobSite() const {
    return ec.isobody ? ec.isobody->GetBounds() : engine::Bounds();
}

int CitizenJob::NumCitizensConsumed() const {
    // A ledger entry wins over the configured number: a job that holds 3 citizens still counts 3
    // when the configuration says 2. An answer of 0 leads back to the configuration.
    const int held = GlobalVars::UseCitizenLedger && ec.pm ? ec.pm->sm.GetCitizenUsed(m_target, ec.uniqueId()) : 0;
    return held != 0 ? held : GetConfigCitizens();
}

void CitizenJob::OnMoveStart(bool) {
    CitizenManager::OnJobMoveStart(ec);
}

void CitizenJob::OnMoveComplete(const MoveEnd& end) {
    if (end.saveEntity) Main::UpdateEntity(ec);
    CitizenManager::OnJobMoveComplete(ec);
}

double CitizenJob::GetElapsed() const {
    return Main::getTime() - m_startTime;
}

bool CitizenJob::HasFreeCitizens() const {
    return CitizenManager::GetNumCitizensAvailable() >= NumCitizensConsumed();
}

bool CitizenJob::BeginJob() {
    // The resting check comes first, so a second tap takes no citizens: nextState is the working
    // state already, even before the next step.
    if (!IsResting() || !CitizenManager::StartCitizenJob(ec, m_target, GetConfigCitizens())) return false;
    m_startTime = Main::getTime();
    m_stateMachine.nextState = m_workingState;
    // Comes last, since GetSaveObject reads the start and the requested state set above.
    Main::UpdateEntity(ec);
    return true;
}

void CitizenJob::EndJob(const char* nextState) {
    // The citizens are given back at once, while the state changes only in a later step.
    // m_startTime is left as it is.
    CitizenManager::StopCitizenJob(ec, m_target);
    m_stateMachine.nextState = nextState;
}

void CitizenJob::TellThatCitizensLack(const std::function<void()>& retry) const {
    Analytics::GetEvent<DialogEvent>().View("worker_finish_popup", ec.Name(), ec.GetLevel());
    WinMgr::ShowWorkerFinishPopup(CitizenManager::GetNumCitizensAvailable(), NumCitizensConsumed(), retry);
}

bool CitizenJob::PayBuyThrough(std::string_view category) {
    const int cost = ec.GetJobBuyThroughCost();
    // Exactly enough will do: 5 held pays a cost of 5. The job itself isn't ended here.
    if (!ec.pm || OwnerTotal(TagEnum::GEMS) < cost) return false;
    Analytics::SpendEvent(
        Analytics::SpendOf(ec, {.action = "finish", .category = category, .currency = TagEnum::GEMS, .cost = cost}));
    ec.pm->SimSubtract(TagEnum::GEMS, cost);
    return true;
}

ActionIconData& CitizenJob::AddIcon(Icons& list, const char* id, const char* icon, std::function<void()> action) const {
    list.push_back(ActionIconData::Make(id, icon));
    // The returned reference points into the list, so it is good only until the next icon is
    // added.
    list.back().action = std::move(action);
    return list.back();
}

void CitizenJob::AddFinishIcon(Icons& list) const {
    ActionIconData& finish = AddIcon(list, "action_finish", "finish", [self = engine::Ref(&ec)] {
        if (self) WinMgr::BuyThroughOrAskForCrowns(*self);
    });
    finish.costType = TagEnum::GEMS;
    finish.cost = static_cast<float>(ec.GetJobBuyThroughCost());
}

// The popup closes one second before the job ends.
void CitizenJob::AskToCancel(const std::string& question, std::function<std::string()> getQuestion) {
    const auto update = [self = engine::Ref(&ec), getQuestion = std::move(getQuestion)](PopupWinController& popup) {
        if (self && getQuestion) popup.bodyLabel->SetText(getQuestion());
    };
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_cancel"), question,
                           static_cast<float>(GetJobTimeLeft() - 1), update, [this, self = engine::Ref(&ec)] {
                               // The answer may come late. The entity must still exist before this
                               // helper is touched, and the job must be running with no other
                               // state requested, or a finished job would be cancelled.
                               if (self && Is(m_workingState) && WillBe(m_workingState)) CancelJob();
                           });
}

void CitizenJob::ShowBar(const char* icon, TagEnum kind) const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay) return;
    overlay->SetProgressBarActive(true, kind);
    overlay->SetProgressBarWorkers(ec);
    if (icon) overlay->SetProgressBarIcon(icon, "isSpriteSmall");
}

void CitizenJob::HideBar(TagEnum kind) const {
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->SetProgressBarActive(false, kind);
}

void CitizenJob::UpdateBar(double total, double left, bool emptiesItself) const {
    Overlay* overlay = ec.GetOverlayComponent();
    if (!overlay || !overlay->IsProgressBarActive() || total <= 0) return;
    // With 15 of 60 seconds left the share is 0.25: a bar that empties shows 0.25, one that fills
    // 0.75. Past the end, the share stays 0.
    const auto share = static_cast<float>(std::clamp(left / total, 0.0, 1.0));
    overlay->UpdateProgressBarSlider(emptiesItself ? share : 1 - share);
    overlay->UpdateProgressBarText(UIMarkup::GetTimeString(engine::RoundHalfEven(std::max(left, 0.0))));
}

}  // namespace game
