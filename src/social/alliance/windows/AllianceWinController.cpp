/*
 * Runs the tabs of the alliance window, each a button paired with a view. OpenTab and ShowAlliance
 * both go through Show, which records the tab and switches views and sprites, and then tell the
 * alliance view which alliance to load. An id left by SetClanToView is used up by the next
 * OnEnable, so it must be set before the window opens.
 */
#include "social/alliance/windows/AllianceWinController.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceRank.h"
#include "social/alliance/windows/AllianceViewController.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "world/items/UtilInventoryBuildings.h"

namespace game {
namespace {

using AllianceTab = AllianceWinController::Tab;

struct AllianceTabRow {
    AllianceTab tab;
    const char *button, *view;
};
// A tab without a row here would have neither a tap handler nor a view to show.
constexpr AllianceTabRow ALLIANCE_TABS[] = {{AllianceTab::Alliance, "allianceTab", "allianceView"},
                                            {AllianceTab::Search, "searchTab", "searchView"},
                                            {AllianceTab::Create, "createTab", "createView"},
                                            {AllianceTab::Bookmarks, "bookmarksTab", "bookmarksView"}};

}  // namespace

void AllianceWinController::Init() {
    WindowController::Init();
    // The handler may keep a reference to row because it refers to the table itself, which lasts
    // as long as the program.
    for (const AllianceTabRow& row : ALLIANCE_TABS)
        Util::OnTap(Object().FindDescendant(row.button), std::string("alliancemgr") + row.view + "_click",
                    [this, &row] { OpenTab(row.tab); });
    Util::OnTap(backButton, "alliancemgr_back_click", [this] { OpenTab(m_cameFrom); });
}

void AllianceWinController::OnEnable() {
    WindowController::OnEnable();
    if (!Main::pm()) return;
    UpdateUI();
    // Reading the id also resets it, so it counts for one opening only.
    const int32_t alliance = std::exchange(m_clanToView, OWN);
    OpenTab(Tab::Alliance);
    // This follows OpenTab so that m_cameFrom becomes the alliance tab and the back button leads
    // to the player's own alliance, which OpenTab has already requested.
    if (alliance != OWN && alliance != Main::pm()->GetClanId2()) ShowAlliance(alliance);
}

void AllianceWinController::Close() {
    if (RailsMgr::IsEnabled()) return;
    DBG::AddEventHistory("alliancemgr_close_click");
    WinMgr::CloseAllianceManagerWin();
    RailsMgr::TryAllianceFTUE();
}

// Members below the leader lose the create tab; for the leader it serves to change the alliance.
// Main::pm() must exist here.
void AllianceWinController::UpdateUI() {
    const PlayerModel& player = *Main::pm();
    const bool isLeader = player.IsInAlliance() && player.GetAllianceRank() == AllianceRank::LEADER;
    engine::SceneObject& create = *Object().FindDescendant("createTab");
    create.SetActive((!player.IsInAlliance() || isLeader) && Util::HasRepairedAllianceGate());
    create.GetComponentInChildren<engine::Label>(true)->SetText(
        MiscMessageMgr::GetWithLoc(isLeader ? "alliance_update_tab" : "alliance_create_tab"));
}

void AllianceWinController::Show(Tab tab) {
    m_tab = tab;
    for (const AllianceTabRow& row : ALLIANCE_TABS) {
        Object().FindDescendant(row.view)->SetActive(row.tab == tab);
        Object()
            .FindDescendant(row.button)
            ->GetComponent<engine::Button>()
            ->SetNormalSprite(row.tab == tab ? "tab_active" : "tab");
    }
}

void AllianceWinController::OpenTab(Tab tab) {
    backButton->SetActive(false);
    Show(tab);
    if (tab == Tab::Alliance) RefreshAllianceView(Main::pm()->GetClanId2());
}

void AllianceWinController::ShowAlliance(int32_t allianceId) {
    // Must come before Show, which overwrites m_tab: coming from Search, m_cameFrom keeps Search
    // while m_tab becomes Alliance.
    m_cameFrom = m_tab;
    Show(Tab::Alliance);
    backButton->SetActive(true);
    RefreshAllianceView(allianceId);
}

void AllianceWinController::RefreshAllianceView(int32_t allianceId) {
    Object().FindDescendant("allianceView")->GetComponent<AllianceViewController>()->Show(allianceId);
}

REGISTER_WINDOW(AllianceWinController);

}  // namespace game
