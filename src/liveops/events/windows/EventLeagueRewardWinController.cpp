/*
 * Fills a panel with a row for each rank bracket of a leaderboard, or for each reward of a stage.
 * Show does the whole job: it remembers the source, sets the titles and buttons, rebuilds the rows
 * from copies of one slot and activates the panel. The next and back buttons call Show again with
 * the other leaderboard. While the panel is enabled it is registered with the window manager as an
 * opened window.
 */
#include "liveops/events/windows/EventLeagueRewardWinController.h"

#include <iterator>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventStageConfig.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventLeagueRewardWinController> s_eventLeagueRewardWin(
    "EventLeagueRewardWinController");

}  // namespace

std::vector<std::string> EventLeagueRewardWinController::GetBracketLabels(
    const EventLeaderboardConfig::Brackets& brackets) {
    std::vector<std::string> labels;
    for (auto bracket = brackets.begin(); bracket != brackets.end(); ++bracket) {
        const auto next = std::next(bracket);
        std::string label = NumericFormatter::ToDelimitedString(bracket->first);
        // A bracket ends one rank before the next begins, and the last has no end. Keys 1, 2, 4
        // and 11 give "1", "2-3", "4-10" and "11+"; a bracket of one rank gets no dash.
        if (next == brackets.end())
            label += "+";
        else if (next->first - bracket->first > 1)
            label += "-" + NumericFormatter::ToDelimitedString(next->first - 1);
        labels.push_back(std::move(label));
    }
    return labels;
}

void EventLeagueRewardWinController::Init() {
    Util::OnTap(m_close, "event_league_reward_close_click", [this] { Object().SetActive(false); });
    Util::OnTap(m_next, "event_league_reward_next_click", [this] { NextButtonClick(); });
    Util::OnTap(m_back, "event_league_reward_back_click", [this] { NextButtonClick(); });
}

// The back key closes this first, and the event's window after it.
void EventLeagueRewardWinController::OnEnable() {
    WinMgr::AddOpenedWindowWithAction(&Object(), [self = engine::Ref(this)] {
        // The window manager keeps this action, so it goes through a Ref and does nothing if the
        // panel is gone by then.
        if (self) self->Object().SetActive(false);
    });
}

void EventLeagueRewardWinController::OnDisable() {
    WinMgr::RemoveOpenedWindow(&Object());
}

void EventLeagueRewardWinController::NextButtonClick() {
    // With just two leaderboards, next and back both come to the same switch.
    Show(m_rewardSource == EventRewardSource::GLOBAL_LEADERBOARD ? EventRewardSource::GROUP_LEADERBOARD
                                                                 : EventRewardSource::GLOBAL_LEADERBOARD);
}

void EventLeagueRewardWinController::Show(EventRewardSource source, int32_t stageId) {
    const auto& event = Main::gameConfig().eventConfig;
    // Without an event nothing changes, not even the remembered source.
    if (!event) return;
    m_rewardSource = source;
    const bool isStage = source == EventRewardSource::STAGE;
    // Null for a leaderboard; the title then names the event instead of a stage.
    const EventStageConfig* stage = isStage ? event->GetStageConfig(stageId) : nullptr;
    const auto& boards = event->leaderboardConfig;
    const bool canSwitch = !isStage && boards && boards->IsGroupLeaderboardEnabled();
    m_next->SetActive(canSwitch);
    m_back->SetActive(canSwitch);
    m_title->SetText(MiscMessageMgr::GetWithLoc("event_something_rewards_label",
                                                UIMarkup::Escape(stage ? stage->name : event->GetEventTitle())));
    m_board->SetText(MiscMessageMgr::GetWithLoc(isStage ? "event_stage_reward_description"
                                                : source == EventRewardSource::GROUP_LEADERBOARD
                                                    ? "event_leaderboard_group_title"
                                                    : "event_leaderboard_global_title"));
    Util::DestroyChildren(*m_list, true);
    const auto add = [this](const std::string& label, const std::vector<SaleItem>& rewards) {
        auto& row = Util::AddCopy(*m_slot, *m_list);
        row.Object().SetActive(true);
        row.Init(label);
        row.SetRewards(rewards);
    };
    if (stage) {
        for (const SaleItem& reward : stage->rewards) add(WinMgr::GetDisplayName(reward), {reward});
    } else if (boards) {
        const EventLeaderboardConfig::Brackets& brackets = boards->GetBrackets(source);
        const std::vector<std::string> labels = GetBracketLabels(brackets);
        auto label = labels.begin();
        // GetBracketLabels gives one label per bracket in the map's order, so the iterator keeps
        // step with this loop.
        for (const auto& [rank, rewards] : brackets) add(*label++, rewards);
    }
    Object().SetActive(true);
    // Show also runs while the panel is open, so a scroll position left from the other leaderboard
    // must not carry over.
    m_scroll->ResetPosition();
}

}  // namespace game
