/*
 * Shows one stage of the event as locked, active or ready to reward. Init binds the stage's id,
 * its taps, its first reward and a row for each goal; UpdateUI then picks the panel from the start
 * time and the progress. The stage is found again by its id on each call, so no pointer to
 * progress data is kept. If it can't be found, both methods leave the slot as it is.
 */
#include "liveops/events/windows/EventStageSlotController.h"

#include <chrono>
#include <utility>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventStageConfig.h"
#include "liveops/events/windows/EventWinController.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventStageSlotController> s_eventStageSlot("EventStageSlotController");

}  // namespace

const EventStageData* EventStageSlotController::GetData() const {
    const EventData* data = Main::pm()->sm.GetEventData();
    return data ? data->GetStageDataById(m_stageId) : nullptr;
}

void EventStageSlotController::Init(int32_t stageId, std::function<void(EventStageSlotController&)> onSelectStage) {
    m_stageId = stageId;
    m_onSelectStage = std::move(onSelectStage);
    const EventStageData* stage = GetData();
    if (!stage) return;
    // The slot and its goal rows share this handler, so a tap on a goal selects the stage too.
    const auto select = engine::Callback<>(this, [this] { m_onSelectStage(*this); });
    Util::SetOnClick(&Object(), select);
    m_title->SetText(UIMarkup::Escape(stage->Config->name));

    const std::vector<SaleItem>& rewards = stage->Config->rewards;
    m_infoButton->SetActive(!rewards.empty());
    // The slot has room for the first reward only; the info button opens the window for the whole
    // stage.
    if (!rewards.empty()) m_rewardSlot->Init(rewards.front(), {.source = EventRewardSource::STAGE, .id = stageId});
    Util::OnTap(m_infoButton, "event_stage_info_click",
                [stageId] { WinMgr::eventWin()->leagueRewardWin->Show(EventRewardSource::STAGE, stageId); });

    // The old rows go together with the references to them, so a repeated Init doesn't add the
    // goals twice.
    Util::DestroyChildren(*m_goalsTable, true);
    m_goals.clear();
    for (size_t i = 0; i < stage->GoalProgress.size(); ++i) {
        auto& row = Util::AddCopy(*m_goalSlot, *m_goalsTable);
        row.Object().SetActive(true);
        row.Init(stageId, i);
        Util::SetOnClick(&row.Object(), select);
        m_goals.emplace_back(&row);
    }
}

void EventStageSlotController::UpdateUI() {
    if (const EventStageData* stage = GetData()) ShowState(*stage);
}

void EventStageSlotController::ShowState(const EventStageData& stage) {
    // Seconds until the start: 90 means locked for another minute and a half, zero or less means
    // open.
    const double wait = std::chrono::duration<double>(stage.Config->startTime - Main::GetUnwarpedDateTime()).count();
    const bool isLocked = wait > 0;
    // A complete stage without rewards stays on the active panel, as the rewards panel would have
    // nothing to offer. Exactly one of the three panels is on.
    const bool isDone = !isLocked && stage.IsComplete() && !stage.Config->rewards.empty();
    m_lockedPanel->SetActive(isLocked);
    m_activePanel->SetActive(!isLocked && !isDone);
    m_rewardsPanel->SetActive(isDone);
    m_redCross->SetActive(stage.HasExpiredIncompleteGoals());
    m_count->SetText(NumericFormatter::ToDelimitedString(stage.GetNumCompletedGoals()) + "/" +
                     std::to_string(stage.GoalProgress.size()));
    if (isLocked)
        m_timer->SetText(MiscMessageMgr::GetWithLoc(
            "event_stage_unlocks_in_label", UIMarkup::Escape(stage.Config->name), UIMarkup::GetTimeString(wait)));
    if (isDone) m_rewardSlot->UpdateUI();
    for (const auto& goal : m_goals) goal->UpdateUI();
}

void EventStageSlotController::SetFaded(bool isFaded) {
    m_fade->SetActive(isFaded);
}

}  // namespace game
