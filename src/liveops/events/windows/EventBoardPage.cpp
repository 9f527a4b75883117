/*
 * Shows one of the event's two leaderboards, global or group, and switches between them.
 * UpdateLeaderboard clears the lists and then shows a tip to a player who can't be ranked, draws
 * the rows it already holds, or asks the server for them. The reply arrives in OnReceived, which
 * stores the rows and draws them if their board is still in view. Open picks the board to start
 * with; Close empties both and raises the counter that ties replies to an opening, so rows last
 * for one opening and survive a switch of boards.
 */
#include "liveops/events/windows/EventBoardPage.h"

#include <algorithm>
#include <string>

#include "app/Main.h"
#include "battle/session/windows/BattleUI.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/windows/EventLeagueRewardSlotController.h"
#include "liveops/events/windows/EventTaps.h"
#include "liveops/events/windows/EventWinController.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "server/requests/ServerEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

// Exists for the effect of its constructor, which runs at static initialization and ties the class
// to this name.
const engine::TemplateComponent<EventLeaderboardSlotController> s_eventLeaderboardSlot(
    "EventLeaderboardSlotController");
const engine::TemplateComponent<EventBoardPage> s_eventBoardPage("EventBoardPage");

constexpr const char* OWN_COLOR = "[2f7d32]";

}  // namespace

// The color for the player's own row is applied to the name and the line below it; rank and XP
// look the same in all rows.
void EventLeaderboardSlotController::Init(const EventLeaderboardData& data, bool isSelf) {
    const auto show = [isSelf](engine::Label& label, const std::string& text) {
        label.SetText(isSelf ? Extensions::Colorized(text, OWN_COLOR, true) : text);
    };
    m_rank->SetText(NumericFormatter::ToDelimitedString(data.rank));
    m_xp->SetText(NumericFormatter::ToDelimitedString(data.eventXP) + std::string(UIMarkup::eventXPIcon));
    show(*m_player, BattleUI::SafeName(data.name));
    show(*m_sub, Age::GetAgeName(data.age) + " - " + NationConfig::GetDisplayName(data.nation));
    m_ownMark->SetActive(isSelf);
}

void EventBoardPage::Init() {
    // With two boards, next and back both lead to the other one, so they share SwitchBoard. A
    // third board would need a direction.
    EventTaps::OnTap(m_next, "event_leaderboard_next_click", [this] { SwitchBoard(); });
    EventTaps::OnTap(m_back, "event_leaderboard_back_click", [this] { SwitchBoard(); });
    EventTaps::OnTap(m_viewRewards, "event_view_rewards_click", [this] { OnViewRewards(); });
}

// Opens on the player's group if their global rank is unknown or too low to be listed.
void EventBoardPage::Open() {
    const auto& event = Main::gameConfig().eventConfig;
    // Without a leaderboard configuration the page is left as it is: no arrows, list or button are
    // touched.
    if (!event || !event->leaderboardConfig) return;
    const EventLeaderboardConfig& boards = *event->leaderboardConfig;
    const bool hasGroup = boards.IsGroupLeaderboardEnabled();
    const int32_t rank = Main::pm()->sm.GetEventGlobalRank();
    // With globalNumToDisplay at 100, a rank of 99 opens the global board, while 100 or a
    // negative, unknown rank opens the group's. Without groups the global board is the one choice.
    m_showGlobal = !hasGroup || (rank >= 0 && rank < boards.globalNumToDisplay);
    m_next->SetActive(hasGroup);
    m_back->SetActive(hasGroup);
    UpdateLeaderboard();
    Refresh();
}

// Touches nothing but the button's text, so a refresh neither asks the server nor moves the list.
void EventBoardPage::Refresh() {
    m_viewRewards->GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(CanClaim() ? "event_claim_rewards_label" : "event_view_rewards_label"));
}

void EventBoardPage::Close() {
    // Resets isAsked along with the rows, so the next opening asks the server again.
    m_global = m_group = {};
    // A request sent while this was 3 finds 4 when its reply arrives, and OnReceived drops it.
    ++m_opening;
}

void EventBoardPage::SwitchBoard() {
    m_showGlobal = !m_showGlobal;
    UpdateLeaderboard();
}

// Decides both the button's text in Refresh and its action in OnViewRewards, so the two have to go
// on sharing this test. The text dates from the last Refresh, while a click tests anew.
bool EventBoardPage::CanClaim() {
    return EventConfig::HasStartedClaimPeriod() && EventConfig::HasRewardsToClaim() && !EventConfig::HasClaimedReward();
}

// The button claims the rewards if there are any; otherwise it shows them.
void EventBoardPage::OnViewRewards() {
    EventWinController& window = *WinMgr::eventWin();
    CanClaim() ? window.ClaimLeaderboardRewards() : window.leagueRewardWin->Show(Source());
}

void EventBoardPage::UpdateLeaderboard() {
    m_header->SetText(
        MiscMessageMgr::GetWithLoc(m_showGlobal ? "event_leaderboard_global_title" : "event_leaderboard_group_title"));
    ShowTopReward();
    // ShowRows only appends, so the rows of the board shown before have to go first.
    Util::DestroyChildren(*m_list, true);
    Util::DestroyChildren(*m_ownList, true);
    const bool isRanked = Main::pm()->sm.CanBeOnEventLeaderboards();
    m_tip->Object().SetActive(!isRanked);
    m_heads->SetActive(isRanked);
    m_spinner->SetActive(isRanked && Shown().rows.empty());
    if (!isRanked) return ShowTip();
    Shown().rows.empty() ? AskForBoard() : ShowRows();
}

void EventBoardPage::ShowTopReward() {
    // An empty key means that the board has no top reward, and its panel is hidden.
    const SaleItem top = EventLeaderboardConfig::GetTopReward(Source());
    m_topReward->SetActive(!top.key.empty());
    if (!top.key.empty()) ShowRewardTiles(*m_topReward, *m_topRewardTile, {&top, 1});
}

void EventBoardPage::ShowTip() {
    const EventData* data = Main::pm()->sm.GetEventData();
    const auto& event = Main::gameConfig().eventConfig;
    const int32_t least = event && event->leaderboardConfig ? event->leaderboardConfig->eventMinXP : 0;
    // Without event data the player counts as not banned and reads the locked text; without a
    // leaderboard configuration the XP named there is 0.
    m_tip->SetText(data && data->Banned ? MiscMessageMgr::GetWithLoc("event_leaderboard_banned")
                                        : MiscMessageMgr::GetWithLoc("event_leaderboard_locked_label",
                                                                     NumericFormatter::ToDelimitedString(least) +
                                                                         std::string(UIMarkup::eventXPIcon)));
}

// --- the list

void EventBoardPage::AskForBoard() {
    // Marks the board as asked and leaves if it already was, so switching to and fro during a
    // request doesn't send a second one. OnReceived clears the mark, so after a failure the next
    // UpdateLeaderboard can ask again.
    if (std::exchange(Shown().isAsked, true)) return;
    // The reply may come when the page is gone or the other board is in view. Hence the Ref, which
    // is tested before use, and the copies of the board and the opening as they were when the
    // request was sent.
    const auto onSuccess = [self = engine::Ref(this), isGlobal = m_showGlobal,
                            opening = m_opening](const JsonValue& records) {
        if (self) self->OnReceived(isGlobal, opening, &records);
    };
    const auto onFailure = [self = engine::Ref(this), isGlobal = m_showGlobal, opening = m_opening] {
        if (self) self->OnReceived(isGlobal, opening, nullptr);
    };
    const ServerModel& progress = Main::pm()->sm;
    m_showGlobal ? ServerHVMREST::GetEventGlobalLeaderboard(progress.GetEventXP(), onSuccess, onFailure)
                 : ServerHVMREST::GetEventGroupLeaderboard(progress.GetEventLeaderboardGroupId(), onSuccess, onFailure);
}

void EventBoardPage::OnReceived(bool isGlobal, int32_t opening, const JsonValue* records) {
    // Comes before any change: a reply to an earlier opening must not clear the isAsked of a
    // request that the present one has sent.
    if (opening != m_opening) return;
    Board& board = isGlobal ? m_global : m_group;
    board.isAsked = false;
    if (records) {
        auto [rows, rank, position] = EventLeaderboardData::GetLeaderboardData(*records);
        board = {.rows = std::move(rows), .rank = rank, .position = position};
        // The next Open reads the global rank back from here to choose its board.
        isGlobal ? Main::pm()->sm.SetEventGlobalRank(rank) : Main::pm()->sm.SetEventGroupRank(rank);
    } else {
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc(isGlobal ? "event_leaderboard_global_error" : "event_leaderboard_group_error"));
    }
    // The rows are kept even if the other board is in view; SwitchBoard then finds them and draws
    // them without a request.
    if (isGlobal != m_showGlobal || !IsShown()) return;
    m_spinner->SetActive(false);
    // The list is still empty here, as a request is sent only after UpdateLeaderboard has cleared
    // it and found no rows.
    if (records) ShowRows();
}

// A player below the listed ranks gets a row of their own under the list.
void EventBoardPage::ShowRows() {
    constexpr float ROWS_IN_VIEW = 5;
    const Board& board = Shown();
    const auto& event = Main::gameConfig().eventConfig;
    // How many rows go to the main list; the rest go below it. A negative count is raised to 0
    // first, since the cast to size_t would make it huge. On the group's board INT32_MAX lets all
    // rows into the list.
    const auto shown = static_cast<size_t>(m_showGlobal && event && event->leaderboardConfig
                                               ? std::max(event->leaderboardConfig->globalNumToDisplay, 0)
                                               : INT32_MAX);
    const int32_t own = Main::GetUserId();
    for (size_t i = 0; i < board.rows.size(); ++i)
        AddRow(i < shown ? *m_list : *m_ownList, board.rows[i], board.rows[i].userId == own);
    // The new rows need their places before the list can be scrolled to one of them.
    engine::Canvas::LayoutAll();
    m_scroll->ResetPosition();
    // Puts the player's row near the middle of the view. With 100 rows listed and position 50,
    // last is 95 and place 47.5, which gives a share of 0.5; position 0 gives -2.5, clamped to 0.
    const float last = static_cast<float>(std::min(shown, board.rows.size())) - ROWS_IN_VIEW;
    const float place = static_cast<float>(board.position) - ROWS_IN_VIEW / 2;
    // With five rows or fewer there is nothing to scroll, and the test also avoids a division by
    // zero. A player below the list leaves it at the top, and so does a negative position, which
    // becomes huge in the cast.
    if (last > 0 && static_cast<size_t>(board.position) < shown)
        m_scroll->SetShare(0, std::clamp(place / last, 0.0f, 1.0f));
}

void EventBoardPage::AddRow(engine::SceneObject& list, const EventLeaderboardData& data, bool isSelf) {
    auto& row = Util::AddCopy(*m_slot, list);
    // The copy is switched on here, so the slot it is made from can stay hidden.
    row.Object().SetActive(true);
    row.Init(data, isSelf);
}

}  // namespace game
