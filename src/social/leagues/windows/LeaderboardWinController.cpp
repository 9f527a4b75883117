#include "social/leagues/windows/LeaderboardWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerLeagues.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/windows/LeaderboardSlotController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/Age.h"

namespace game {
namespace {

using LeaderboardTab = LeaderboardWinController::Tab;

struct LeaderboardTabRow {
    LeaderboardTab tab;
    const char *button, *event;
};
// There is no tab of friends: on a desktop no login elsewhere names them.
constexpr LeaderboardTabRow LEADERBOARD_TABS[] = {
    {LeaderboardTab::Players, "topPlayerTab", "player_tab_pressed"},
    {LeaderboardTab::Alliances, "allianceTab", "alliance_tab_pressed"},
    {LeaderboardTab::Leagues, "leaguesTab", "leagues_tab_pressed"},
};

}  // namespace

void WinMgr::ShowLeaderboard(LeaderboardTab tab) {
    CloseUIs(true, true);
    LeaderboardWinController* window = leaderboardWin();
    if (!window) return;
    if (tab != LeaderboardTab::Last) window->SetTab(tab);
    Show(WindowId::leaderboardWin);
}

void LeaderboardWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    WindowController::Init();
    for (const LeaderboardTabRow& row : LEADERBOARD_TABS)
        Util::SetOnClick(Object().FindDescendant(row.button), engine::Callback<>(this, [this, &row] {
                             DBG::AddEventHistory(row.event);
                             if (row.tab != m_tab) OpenTab(row.tab);
                         }));
    m_list.OnCellActivated =
        m_leagueList.OnCellActivated = [this](int index, engine::SceneObject& row) { FillRow(index, row); };
    m_list.Init(*leaderboardContainer, *leaderboardSlot, BUFFERED_ROWS, 0, "leaderboard");
    m_leagueList.Init(*myLeagueLeaderboardContainer, *leagueSlot, BUFFERED_ROWS, 0, "myLeagueLeader");
    const auto refresh = engine::Callback<>(this, [this] { OpenTab(m_tab); });
    leagueProgressPanel->leagueProgressOkayButton->SetOnClick(refresh);
    leagueLevelPanel->levelsBackButton->SetOnClick(refresh);
    myLeaguePanel->leagueInfoButton->SetOnClick(engine::Callback<>(this, [this] {
        ShowPanel(leagueLevelPanel->Object());
        leagueLevelPanel->Show(true);
    }));
}

void LeaderboardWinController::OnEnable() {
    WindowController::OnEnable();
    OpenTab(m_tab);
}

void LeaderboardWinController::OnDisable() {
    WindowController::OnDisable();
    ++m_request;
    m_openId = -1;
}

void LeaderboardWinController::OpenTab(Tab tab) {
    m_tab = tab;
    m_openId = -1;
    ++m_request;
    for (const LeaderboardTabRow& row : LEADERBOARD_TABS)
        Object()
            .FindDescendant(row.button)
            ->GetComponent<engine::Button>()
            ->SetNormalSprite(row.tab == tab ? "tab_active" : "tab");
    loadSnake->SetActive(false);
    if (tab == Tab::Leagues) return ShowLeague();
    ShowPanel(*leaderboardPanel);
    allianceHeaders->SetActive(tab == Tab::Alliances);
    tab == Tab::Players ? ShowPlayers() : ShowAlliances();
}

void LeaderboardWinController::ShowPanel(const engine::SceneObject& shown) {
    for (engine::SceneObject* panel : {leaderboardPanel.Get(), &myLeaguePanel->Object(), &leagueProgressPanel->Object(),
                                       &leagueLevelPanel->Object()})
        panel->SetActive(panel == &shown);
}

void LeaderboardWinController::ShowOwnEntry(const std::string& name, const std::string& description, int32_t medals) {
    ownNameLabel->SetText(name);
    ownDescLabel->SetText(description);
    ownMedalsLabel->SetText(medals < 0 ? std::string() : "[trophy]" + NumericFormatter::ToDelimitedString(medals));
}

// --- the lists

void LeaderboardWinController::BeginLoading(RecyclingGrid& list) {
    m_players.clear();
    m_alliances.clear();
    list.SetNumTotalCells(0);
    list.Update();
    loadSnake->SetActive(true);
}

void LeaderboardWinController::FinishLoading(RecyclingGrid& list, size_t count) {
    loadSnake->SetActive(false);
    list.SetNumTotalCells(static_cast<int>(count));
    list.Update();
}

void LeaderboardWinController::ShowPlayers() {
    const PlayerModel& player = *Main::pm();
    ShowOwnEntry(player.GetLeagueIcon() + " " + BattleUI::SafeName(player.GetPlayerName()),
                 Age::GetAgeName(player.GetAge()), static_cast<int32_t>(Main::psm()->rating));
    BeginLoading(m_list);
    ServerHVMREST::GetLeaderboardData(
        [self = engine::Ref(this), request = m_request](const std::vector<LeaderboardData>& players) {
            if (!self || self->m_request != request) return;
            self->m_players = players;
            self->FinishLoading(self->m_list, players.size());
        });
}

// The own alliance comes first: the list may be older than its glory.
void LeaderboardWinController::ShowAlliances() {
    BeginLoading(m_list);
    const int32_t own = Main::pm()->GetClanId2();
    if (own == -1) {
        ShowOwnEntry(MiscMessageMgr::GetWithLoc("leaderboard_no_alliance"), {}, -1);
        return AskForAlliances(-1);
    }
    ServerHVMREST::GetAllianceMembers(own, [self = engine::Ref(this), request = m_request](const Alliance* alliance) {
        if (!self || self->m_request != request) return;
        alliance ? self->ShowOwnEntry(BattleUI::SafeName(alliance->info.clanName),
                                      UIMarkup::Escape(alliance->info.motto), alliance->info.rating)
                 : self->ShowOwnEntry({}, {}, -1);
        self->AskForAlliances(alliance ? alliance->info.glory : -1);
    });
}

void LeaderboardWinController::AskForAlliances(int32_t ownGlory) {
    ServerHVMREST::GetAlliancesList(
        {}, [self = engine::Ref(this), request = m_request, ownGlory](const std::vector<Clan2>* alliances) {
            if (!self || self->m_request != request) return;
            std::vector<Clan2>& list = self->m_alliances;
            if (alliances) list = *alliances;
            for (Clan2& alliance : list)
                if (alliance.clanId == Main::pm()->GetClanId2() && ownGlory >= 0) alliance.glory = ownGlory;
            std::ranges::stable_sort(list, std::greater(),
                                     [](const Clan2& alliance) { return std::pair(alliance.glory, alliance.rating); });
            self->FinishLoading(self->m_list, list.size());
        });
}

void LeaderboardWinController::ShowLeague() {
    const bool hasChanged = LeagueMgr::GetLeagueChange();
    if (!LeagueMgr::IsInLeague()) {
        ShowPanel(leagueLevelPanel->Object());
        leagueLevelPanel->Show(false);
        leagueLevelPanel->demotionPopupPanel->SetActive(hasChanged);
        return;
    }
    if (hasChanged) {
        LeagueMgr::ClearLeagueChange();
        ShowPanel(leagueProgressPanel->Object());
        return leagueProgressPanel->Show();
    }
    ShowPanel(myLeaguePanel->Object());
    myLeaguePanel->Show();
    BeginLoading(m_leagueList);
    ServerHVMREST::GetLeagueData(
        [self = engine::Ref(this), request = m_request](const std::vector<LeaderboardData>& players) {
            if (!self || self->m_request != request) return;
            self->m_players = players;
            self->FinishLoading(self->m_leagueList, players.size());
        });
}

// --- rows

void LeaderboardWinController::FillRow(int index, engine::SceneObject& row) {
    const auto place = static_cast<size_t>(index);
    auto& slot = *row.GetComponent<LeaderboardSlotController>();
    if (m_tab == Tab::Alliances && place < m_alliances.size())
        slot.ShowAlliance(m_alliances[place], index + 1);
    else if (m_tab != Tab::Alliances && place < m_players.size())
        slot.ShowPlayer(m_players[place], index + 1);
    else
        return;
    slot.OpenInfo(slot.Id() == m_openId);
    Util::SetOnClick(&row, engine::Callback<>(this, [this, id = slot.Id()] { OnRowTapped(id); }));
}

void LeaderboardWinController::OnRowTapped(int32_t id) {
    DBG::AddEventHistory("leaderboard_inspect_click");
    m_openId = m_openId == id ? -1 : id;
    List().Update(false);
}

REGISTER_WINDOW(LeaderboardWinController);

}  // namespace game
