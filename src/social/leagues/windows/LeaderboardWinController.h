#pragma once

#include <vector>

#include "social/alliance/AllianceRecord.h"
#include "social/leagues/LeaderboardData.h"
#include "social/leagues/windows/LeaderboardSlotController.h"
#include "social/leagues/windows/LeaguePanels.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

// The best players, the best alliances, and the player's league. Every opening asks for the list anew; the open tab
// outlasts a closing. A desktop knows no social network, so there is no tab of friends.
class LeaderboardWinController final : public WindowController {
  public:
    enum class Tab : uint8_t { Players, Alliances, Leagues, Last };

    void Init() override;
    void OnEnable() override;
    void OnDisable() override;
    void Close() override;
    void SetTab(Tab tab) { m_tab = tab; }
    void OpenTab(Tab tab);

  private:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    void ShowPanel(const engine::SceneObject& panel);
    void ShowHeads(bool areAlliances);
    void ShowOwnAlliance(const Clan2* alliance);  // null: in none, or it can't be read
    void OnOwnEntryTapped();
    void ShowPlayers();
    void ShowAlliances();
    void AskForAlliances(int32_t ownGlory);
    void ShowLeague();
    void BeginLoading(RecyclingGrid& list);
    void FinishLoading(RecyclingGrid& list, size_t count);
    void FillRow(int index, engine::SceneObject& row);
    void OnRowTapped(int32_t id);
    RecyclingGrid& List() { return m_tab == Tab::Leagues ? m_leagueList : m_list; }

    Part leaderboardPanel{this, "leaderboardPanel"}, leaderboardContainer{this, "leaderboardContainer"};
    Part leaderboardSlot{this, "leaderboardSlot"}, leagueSlot{this, "leagueSlot"}, loadSnake{this, "loadSnake"};
    Part allianceHeaders{this, "allianceHeaders"}, noAllianceCard{this, "noAllianceCard"};
    Text bannerTipLabel{this, "bannerTipLabel"}, nameHeader{this, "nameHeader"};
    Text noAllianceLabel{this, "noAllianceLabel"};
    engine::Bound<LeaderboardSlotController> ownEntry{this, "ownEntry"};
    Part myLeagueLeaderboardContainer{this, "myLeagueLeaderboardContainer"};
    engine::Bound<LeaguePanel> myLeaguePanel{this, "myLeaguePanel"};
    engine::Bound<LeagueProgressPanel> leagueProgressPanel{this, "leagueProgressPanel"};
    engine::Bound<LeagueLevelPanel> leagueLevelPanel{this, "leagueLevelPanel"};

    InfiniteScrollingGridHelper m_list, m_leagueList;
    std::vector<LeaderboardData> m_players;  // of the tab
    std::vector<Clan2> m_alliances;
    Tab m_tab = Tab::Leagues;
    int m_request = 0;      // the last one: what comes for an earlier one is dropped
    int32_t m_openId = -1;  // of the row whose panel is open
};

namespace WinMgr {
void ShowLeaderboard(LeaderboardWinController::Tab tab);  // Last: the tab that was open before
}

}  // namespace game
