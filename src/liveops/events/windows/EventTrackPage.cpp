/*
 * Builds the reward track and keeps it in step with the player's points. Open makes a slot for
 * each position, refreshes them, scrolls to the first reward that waits, and may then point out
 * the points held back for the pass; Refresh can be repeated without a rebuild. The positions
 * derive from the event's thresholds, at a common distance if that doesn't take too many.
 * m_rewards refers to the copies under m_grid, so both are emptied together.
 */
#include "liveops/events/windows/EventTrackPage.h"

#include <algorithm>
#include <numeric>
#include <string>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/Tween.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/EventWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventTrackPage> s_eventTrackPage("EventTrackPage");

// Ascending; rewards that need no points are left out.
std::vector<int32_t> GetThresholds(const EventConfig& event) {
    std::vector<int32_t> thresholds;
    for (const auto& [points, rewards] : event.rewards)
        if (points > 0) thresholds.push_back(points);
    std::ranges::sort(thresholds);
    return thresholds;
}

// Thresholds 100, 250 and 400 have a spacing of 50, which gives 50, 100, 150 and so on up to 400.
// An empty list has a spacing of 0 and comes back unchanged, so back() is never called on it.
std::vector<int32_t> GetPositions(const std::vector<int32_t>& thresholds) {
    const int32_t spacing = EventTrackPage::GetSpacing(thresholds);
    if (spacing == 0) return thresholds;
    std::vector<int32_t> positions;
    for (int32_t points = spacing; points < thresholds.back(); points += spacing) positions.push_back(points);
    positions.push_back(thresholds.back());
    return positions;
}

void OnArticleTap(engine::SceneObject* button, const char* history, const char* article) {
    EventTaps::OnTap(button, history, [article] { WinMgr::eventWin()->ShowArticle(article); });
}

}  // namespace

int32_t EventTrackPage::GetSpacing(std::span<const int32_t> thresholds) {
    constexpr int32_t MOST_POSITIONS = 200;
    // The spacing is the greatest common divisor; starting from 0 is neutral, since gcd(0, a) is
    // a. For 100, 250 and 400 it is 50, and 400 / 50 = 8 positions are fine. For 7 and 1000 it is
    // 1, and 1000 positions are too many, so the result is 0.
    const int32_t spacing =
        std::accumulate(thresholds.begin(), thresholds.end(), 0, [](int32_t a, int32_t b) { return std::gcd(a, b); });
    // The test for a positive spacing comes first: it guards both the division and back() on an
    // empty span.
    return spacing > 0 && thresholds.back() / spacing <= MOST_POSITIONS ? spacing : 0;
}

void EventTrackPage::Init() {
    OnArticleTap(m_trackInfo, "event_rewards_header_info_click", "encyclopedia_entry_new_events_reward_points");
    OnArticleTap(m_passInfo, "event_rewards_pass_header_info_click",
                 "encyclopedia_entry_new_events_event_pass_rewards");
    EventTaps::OnTap(m_activatePass, "event_pass_banner_buy_click",
                     [] { WinMgr::eventWin()->eventPassBanner->InitiatePurchase(); });
}

void EventTrackPage::Open() {
    PlayerModel& player = *Main::pm();
    if (EventConfig::HasStartedInActive() && player.ShouldShowEventPassPip())
        player.eventPassPipLastSeenTime(Main::getUnwarpedTime());
    m_passMessage->SetActive(false);
    // The order matters: Refresh and the scrolling both go through the slots that BuildTrack
    // makes.
    BuildTrack();
    Refresh();
    AutoScrollReward();
    ShowPointsForPass();
}

void EventTrackPage::BuildTrack() {
    Util::DestroyChildren(*m_grid, true);
    m_rewards.clear();
    const auto& event = Main::gameConfig().eventConfig;
    const std::vector<int32_t> thresholds = event ? GetThresholds(*event) : std::vector<int32_t>();
    if (thresholds.empty()) return;
    // Each slot's stretch starts where the previous one ends, the first at 0, so the bars join up
    // without gaps.
    int32_t before = 0;
    for (const int32_t points : GetPositions(thresholds)) {
        auto& slot = Util::AddCopy(*m_slot, *m_grid);
        slot.Object().SetName("track" + std::to_string(points));
        slot.Object().SetActive(true);
        slot.Init(before, points, event->rewards.Find(points));
        slot.SetIsLastSlot(points == thresholds.back());
        m_rewards.emplace_back(&slot);
        before = points;
    }
}

void EventTrackPage::Refresh() {
    const PlayerModel& player = *Main::pm();
    const EventData* data = player.sm.GetEventData();
    const int32_t points = player.sm.GetEventRP();
    const int32_t most = m_rewards.empty() ? 0 : m_rewards.back()->GetPoints();
    const bool hasPass = player.HasPurchasedEventPass();
    // With 120 points and 80 that wait for the pass, the paler bar reaches 200. With the pass, or
    // before the first point, both bars get the same value.
    const int32_t withPass = hasPass || !data || points < 1 ? points : points + data->GetEventPassRP();
    for (const auto& slot : m_rewards) slot->UpdateUI(points, withPass);
    const auto& event = Main::gameConfig().eventConfig;
    m_activatePass->SetActive(!hasPass && event && event->eventPass);
    if (hasPass) m_passMessage->SetActive(false);
    // The number stops at the end of the track: 950 points show as 800 if the last position is at
    // 800, and as 0 if there is no track.
    m_points->SetText(NumericFormatter::ToDelimitedString(std::min(points, most)) + std::string(UIMarkup::eventRPIcon));
}

void EventTrackPage::AutoScrollReward() {
    // The slots have only just been added, so they are laid out before the scroll view is
    // positioned over them.
    engine::Canvas::LayoutAll();
    m_scroll->ResetPosition();
    const auto first = std::ranges::find_if(m_rewards, [](const auto& slot) { return slot->HasUnclaimedReward(); });
    if (first == m_rewards.end()) return;
    constexpr float POSITIONS_IN_VIEW = 5;
    // With 25 positions the divisor is 20: a reward at index 10 scrolls to 0.5, one at index 22 is
    // capped at 1. The lower limit of 1 avoids a division by zero or less on tracks of five
    // positions or fewer.
    const float last = std::max(1.0f, static_cast<float>(m_rewards.size()) - POSITIONS_IN_VIEW);
    m_scroll->SetShare(std::min(1.0f, static_cast<float>(first - m_rewards.begin()) / last), 0);
}

// --- points that wait for the pass

void EventTrackPage::ShowPointsForPass() {
    PlayerModel& player = *Main::pm();
    const EventData* data = player.sm.GetEventData();
    if (player.HasPurchasedEventPass() || player.sm.GetEventRP() < 1 || !data || data->GetEventPassRP() <= 0 ||
        EventConfig::HasStartedInSummary())
        return;
    // The guide shows the same message at its end, and then raises this stat.
    if (player.GetTotalStat(TagEnum::STAT_FTUE_GHOST_RP_BAR) < 1) {
        // Players whose stat is still below 1 get the guide instead of the plain message, and
        // nothing if another guide is running.
        if (!RailsMgr::IsEnabled()) RailsMgr::Go("ghost_rp_bar");
    } else if (player.CheckShowDailyEventsGhostBarPopup()) {
        ShowEventPassRPTextBox();
    }
}

void EventTrackPage::ShowEventPassRPTextBox() {
    constexpr float SHOWN_SECONDS = 6, FADE_SECONDS = 0.5f;
    const EventData* data = Main::pm()->sm.GetEventData();
    if (!data) return;
    m_passMessage->SetActive(true);
    m_passMessageLabel->SetText(MiscMessageMgr::GetWithLoc(
        "event_pass_ghost_bar_message", NumericFormatter::ToDelimitedString(data->GetEventPassRP())));
    auto* panel = m_passMessage->GetComponent<engine::Widget>();
    // An earlier showing ends with the panel faded to 0, so it has to be made opaque again before
    // it can be seen.
    panel->SetColor(panel->GetColor().WithAlpha(1));
    engine::Tween::Fade(m_passMessage.Get(), 0, FADE_SECONDS).Delay(SHOWN_SECONDS).OnComplete([this] {
        m_passMessage->SetActive(false);
    });
}

}  // namespace game
