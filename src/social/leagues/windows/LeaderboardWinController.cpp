/*
 * Runs the leaderboard window with its tabs for players, alliances and leagues. OpenTab is the
 * centre: it is called when the window is enabled, on a change of tab and by the back buttons, and
 * it picks the panel and starts the request. Each request remembers the value of m_request, and an
 * answer is dropped if that number has moved on or the window is gone. Answers land in m_players
 * or m_alliances, and the recycling grids then ask FillRow for the visible rows. The open info
 * panel is remembered by id in m_openId, not by row.
 */
#include "social/leagues/windows/LeaderboardWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerLeagues.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

using LeaderboardTab = LeaderboardWinController::Tab;

struct LeaderboardTabRow {
    LeaderboardTab tab;
    const char *button, *event;
};
// Links each tab to its button and its tap event. Init and OpenTab both go through this table, and
// the tap actions keep references to its rows, so it has to outlive the window.
constexpr LeaderboardTabRow LEADERBOARD_TABS[] = {
    {LeaderboardTab::Players, "topPlayerTab", "player_tab_pressed"},
    {LeaderboardTab::Alliances, "allianceTab", "alliance_tab_pressed"},
    {LeaderboardTab::Leagues, "leaguesTab", "leagues_tab_pressed"},
};

// Builds the entry from the local model, so it can be shown before the server answers. No alliance
// is filled in.
LeaderboardData DescribeOwnPlayer() {
    const PlayerModel& player = *Main::pm();
    const LeagueObj& league = player.GetLeague();
    LeaderboardData data;
    data.id = player.id();
    data.name = player.GetShownName();
    data.xp = player.GetTotalStat(TagEnum::XP);
    data.age = player.GetAge();
    data.trophies = static_cast<int32_t>(Main::psm()->rating);
    data.nation = player.GetNation();
    data.league = league.id;
    data.division = league.division;
    data.season = league.season;
    return data;
}

// A gate that is still under construction doesn't count.
bool HasAllianceGate() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    return gate && gate->IsConstructed();
}

}  // namespace

void WinMgr::ShowLeaderboard(LeaderboardTab tab) {
    CloseUIs();
    LeaderboardWinController* window = leaderboardWin();
    if (!window) return;
    // Has to come before Show, because enabling the window opens the current tab. Last keeps the
    // tab that was open before.
    if (tab != LeaderboardTab::Last) window->SetTab(tab);
    Show(WindowId::leaderboardWin);
}

void LeaderboardWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    WindowController::Init();
    for (const LeaderboardTabRow& row : LEADERBOARD_TABS)
        Util::OnTap(Object().FindDescendant(row.button), row.event, [this, &row] {
            // A tap on the current tab would otherwise drop the running request and load the same
            // list again.
            if (row.tab == m_tab) return;
            OpenTab(row.tab);
            if (row.tab == Tab::Alliances) Main::pm()->DoGloryFtue("glory");
        });
    // Both grids share FillRow, which tells by m_tab what to show.
    m_list.OnCellActivated =
        m_leagueList.OnCellActivated = [this](int index, engine::SceneObject& row) { FillRow(index, row); };
    m_list.Init(*leaderboardContainer, *leaderboardSlot, BUFFERED_ROWS, 0, "leaderboard");
    m_leagueList.Init(*myLeagueLeaderboardContainer, *leagueSlot, BUFFERED_ROWS, 0, "myLeagueLeader");
    // Reopens the current tab. After the progress panel this leads to the league's list, because
    // ShowLeague has cleared the news by then.
    const auto refresh = [this] { OpenTab(m_tab); };
    Util::OnTap(&leagueProgressPanel->leagueProgressOkayButton->Object(), "leagues_hide_promo_pressed", refresh);
    Util::OnTap(&leagueLevelPanel->levelsBackButton->Object(), "leaderboard_levels_back_click", refresh);
    Util::OnTap(&myLeaguePanel->leagueInfoButton->Object(), "leaderboard_info_click", [this] {
        ShowPanel(leagueLevelPanel->Object());
        leagueLevelPanel->Show(true);
    });
    // Either of the two can stand in the place above the list, so both get the same action.
    for (engine::SceneObject* own : {&ownEntry->Object(), noAllianceCard.Get()})
        Util::OnTap(own, "leaderboard_own_entry_click", [this] { OnOwnEntryTapped(); });
}

void LeaderboardWinController::Close() {
    DBG::AddEventHistory("leaderboard_close_click");
    WinMgr::HideLeaderboard();
}

void LeaderboardWinController::OnEnable() {
    WindowController::OnEnable();
    OpenTab(m_tab);
}

void LeaderboardWinController::OnDisable() {
    WindowController::OnDisable();
    // Makes answers that are still on their way stale, so that they don't fill a hidden window.
    ++m_request;
    m_openId = -1;
}

void LeaderboardWinController::OpenTab(Tab tab) {
    m_tab = tab;
    m_openId = -1;
    // A request sent as number 4 finds 5 here after a change of tab and is ignored. Without this,
    // a late list of players could end up under the alliances.
    ++m_request;
    for (const LeaderboardTabRow& row : LEADERBOARD_TABS)
        Object()
            .FindDescendant(row.button)
            ->GetComponent<engine::Button>()
            ->SetNormalSprite(row.tab == tab ? "tab_active" : "tab");
    // The dropped answer won't hide the loading sign any more, so it has to be done here. The list
    // that loads next shows it again.
    loadSnake->SetActive(false);
    if (tab == Tab::Leagues) return ShowLeague();
    ShowPanel(*leaderboardPanel);
    ShowHeads(tab == Tab::Alliances);
    tab == Tab::Players ? ShowPlayers() : ShowAlliances();
}

// Compares addresses, so the argument has to be one of these four objects. Any other would hide
// them all.
void LeaderboardWinController::ShowPanel(const engine::SceneObject& shown) {
    for (engine::SceneObject* panel : {leaderboardPanel.Get(), &myLeaguePanel->Object(), &leagueProgressPanel->Object(),
                                       &leagueLevelPanel->Object()})
        panel->SetActive(panel == &shown);
}

void LeaderboardWinController::ShowHeads(bool areAlliances) {
    allianceHeaders->SetActive(areAlliances);
    nameHeader->SetText(MiscMessageMgr::GetWithLoc(areAlliances ? "alliance_title_alliance" : "alliance_title_player"));
    bannerTipLabel->SetText(
        MiscMessageMgr::GetWithLoc(areAlliances ? "leaderboard_alliances_tip" : "leaderboard_players_tip"));
    // On the alliance tab the entry stays hidden until ShowOwnAlliance has something to put in it.
    Util::SetActive(ownEntry, !areAlliances);
    noAllianceCard->SetActive(false);
}

// --- the player's own entry, or that of their alliance

void LeaderboardWinController::ShowOwnAlliance(const Clan2* alliance) {
    // The entry needs a loaded alliance, but the card needs a player without one. If loading the
    // player's own alliance fails, neither is shown.
    Util::SetActive(ownEntry, alliance != nullptr);
    noAllianceCard->SetActive(Main::pm()->GetClanId2() == -1);
    noAllianceLabel->SetText(MiscMessageMgr::GetWithLoc(HasAllianceGate() ? "world_war_req" : "chat_gate_message"));
    if (alliance) ownEntry->ShowAlliance(*alliance, 0);
}

void LeaderboardWinController::OnOwnEntryTapped() {
    if (m_tab != Tab::Alliances) return;
    WinMgr::HideLeaderboard();
    // Members and players with a finished gate go to the alliance window. Otherwise the camera
    // turns to the unfinished gate, if there is one.
    if (Main::pm()->GetClanId2() != -1 || HasAllianceGate()) return WinMgr::ShowAllianceManagerWin();
    if (const auto gate = TagQuery::First(TagEnum::alliance_gate)) Util::LookAt(*gate);
}

// --- the lists

void LeaderboardWinController::BeginLoading(RecyclingGrid& list) {
    // Both stores are emptied along with the grid, because the tabs for players and alliances
    // share m_list and the old rows must not stay under new headings.
    m_players.clear();
    m_alliances.clear();
    list.SetNumTotalCells(0);
    list.Update();
    loadSnake->SetActive(true);
}

void LeaderboardWinController::FinishLoading(RecyclingGrid& list, size_t count) {
    loadSnake->SetActive(false);
    // The data has to be stored before this call, since updating the grid makes FillRow read it.
    list.SetNumTotalCells(static_cast<int>(count));
    list.Update();
}

void LeaderboardWinController::ShowPlayers() {
    ownEntry->ShowPlayer(DescribeOwnPlayer(), 0);
    BeginLoading(m_list);
    ServerHVMREST::GetLeaderboardData(
        [self = engine::Ref(this), request = m_request](const std::vector<LeaderboardData>& players) {
            // The reference is tested first, because the window may have been destroyed while the
            // request was running.
            if (!self || self->m_request != request) return;
            self->m_players = players;
            self->FinishLoading(self->m_list, players.size());
        });
}

// Loads the player's own alliance first, because the list may have older values for it.
void LeaderboardWinController::ShowAlliances() {
    BeginLoading(m_list);
    const int32_t own = Main::pm()->GetClanId2();
    // Without an alliance there is nothing to load first. The -1 passed on means that no glory
    // needs correcting.
    if (own == -1) {
        ShowOwnAlliance(nullptr);
        return AskForAlliances(-1);
    }
    ServerHVMREST::GetAllianceMembers(own, [self = engine::Ref(this), request = m_request](const Alliance* alliance) {
        if (!self || self->m_request != request) return;
        self->ShowOwnAlliance(alliance ? &alliance->info : nullptr);
        // The list is requested even if the player's own alliance couldn't be loaded. It then
        // keeps the glory that the server's list gives.
        self->AskForAlliances(alliance ? alliance->info.glory : -1);
    });
}

void LeaderboardWinController::AskForAlliances(int32_t ownGlory) {
    ServerHVMREST::GetAlliancesList(
        {}, [self = engine::Ref(this), request = m_request, ownGlory](const std::vector<Clan2>* alliances) {
            if (!self || self->m_request != request) return;
            std::vector<Clan2>& list = self->m_alliances;
            // On failure the list stays empty, as BeginLoading left it, and loading still
            // finishes.
            if (alliances) list = *alliances;
            for (Clan2& alliance : list)
                if (alliance.clanId == Main::pm()->GetClanId2() && ownGlory >= 0) alliance.glory = ownGlory;
            // Sorts after the correction, because the newer glory can change the order: if the
            // list has 900 for the own alliance but 950 was loaded, it moves above one with 920.
            // Equal glory is decided by rating, and entries equal in both keep the server's order.
            std::ranges::stable_sort(list, std::greater(),
                                     [](const Clan2& alliance) { return std::pair(alliance.glory, alliance.rating); });
            self->FinishLoading(self->m_list, list.size());
        });
}

void LeaderboardWinController::ShowLeague() {
    const bool hasChanged = LeagueMgr::GetLeagueChange();
    // Outside a league the panel of levels takes the place of a list. With news pending, the popup
    // about demotion appears on it.
    if (!LeagueMgr::IsInLeague()) {
        ShowPanel(leagueLevelPanel->Object());
        leagueLevelPanel->Show(false);
        leagueLevelPanel->demotionPopupPanel->SetActive(hasChanged);
        return;
    }
    if (hasChanged) {
        // Cleared before the panel is shown, so that its button, which opens the tab again, gets
        // past this branch to the list.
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
            // Shares m_players with the players' tab. That works because a change of tab empties
            // it or makes this answer stale.
            self->m_players = players;
            self->FinishLoading(self->m_leagueList, players.size());
        });
}

// --- rows

void LeaderboardWinController::FillRow(int index, engine::SceneObject& row) {
    // A negative index turns into a huge number and fails the size checks below.
    const auto place = static_cast<size_t>(index);
    auto& slot = *row.GetComponent<LeaderboardSlotController>();
    if (m_tab == Tab::Alliances && place < m_alliances.size())
        slot.ShowAlliance(m_alliances[place], index + 1);
    else if (m_tab != Tab::Alliances && place < m_players.size())
        slot.ShowPlayer(m_players[place], index + 1);
    else
        return;
    // Rows are reused while scrolling, so the panel is opened or closed on each fill. Otherwise it
    // would stay open on a row that now shows someone else. The slot has to be filled first, since
    // that sets its id.
    slot.OpenInfo(slot.Id() == m_openId);
    // Bound anew on each fill with the id copied, as the same row object later stands for another
    // entry.
    Util::SetOnClick(&row, engine::Callback<>(this, [this, id = slot.Id()] { OnRowTapped(id); }));
}

void LeaderboardWinController::OnRowTapped(int32_t id) {
    DBG::AddEventHistory("leaderboard_inspect_click");
    // At most one panel is open. Tapping entry 7 opens it, tapping 7 again sets -1 and closes it,
    // and tapping 9 instead moves the panel there.
    m_openId = m_openId == id ? -1 : id;
    List().Update(false);
}

REGISTER_WINDOW(LeaderboardWinController);

}  // namespace game
