#pragma once

#include <cstdint>
#include <vector>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "liveops/events/EventLeaderboardData.h"
#include "liveops/events/EventRewardSource.h"
#include "liveops/events/windows/EventPage.h"

namespace game {

// A player on a leaderboard of the event.
class EventLeaderboardSlotController : public engine::Controller {
  public:
    void Init(const EventLeaderboardData& data, bool isSelf);

  private:
    engine::Bound<engine::Label> m_rank{this, "rankLabel"}, m_player{this, "playerLabel"}, m_sub{this, "subLabel"};
    engine::Bound<engine::Label> m_xp{this, "xpLabel"};
    engine::Bound<engine::SceneObject> m_ownMark{this, "ownMark"};
};

// The event's leaderboards: of all players, and of the player's group. Each is asked for once while the window is open.
class EventBoardPage final : public EventPage {
  public:
    void Init() override;
    void Open() override;
    void Refresh() override;
    void Close() override;

    void UpdateLeaderboard();  // asks for what is missing

  private:
    struct Board {
        std::vector<EventLeaderboardData> rows;
        int32_t rank = 0, position = 0;
        bool isAsked = false;
    };

    void SwitchBoard();
    void AskForBoard();
    void OnReceived(bool isGlobal, int32_t opening, const JsonValue* records);
    void ShowTopReward();
    void ShowTip();
    void ShowRows();
    void AddRow(engine::SceneObject& list, const EventLeaderboardData& data, bool isSelf);
    static bool CanClaim();
    void OnViewRewards();
    Board& Shown() { return m_showGlobal ? m_global : m_group; }
    EventRewardSource Source() const {
        return m_showGlobal ? EventRewardSource::GLOBAL_LEADERBOARD : EventRewardSource::GROUP_LEADERBOARD;
    }

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Text m_header{this, "boardHeader"}, m_tip{this, "boardTip"};
    Part m_next{this, "boardNext"}, m_back{this, "boardBack"}, m_spinner{this, "boardSpinner"};
    Part m_viewRewards{this, "viewRewardsButton"};
    Part m_topReward{this, "topReward"}, m_topRewardTile{this, "topRewardTile"};
    engine::Bound<engine::ScrollView> m_scroll{this, "boardScroll"};
    Part m_heads{this, "boardHeads"}, m_list{this, "boardList"}, m_ownList{this, "boardOwnList"};
    engine::Bound<EventLeaderboardSlotController> m_slot{this, "boardSlot"};
    Board m_global, m_group;
    bool m_showGlobal = true;
    int32_t m_opening = 0;  // counts openings of the window, so that late replies are dropped
};

}  // namespace game
