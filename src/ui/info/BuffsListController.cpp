/*
 * Runs the window that lists bonuses by category. A tap on one of four tabs stores the category's
 * name, and the four groups are then switched by comparing that name with the constants. The
 * entries inside the groups work by themselves: each one opens and closes its own panel.
 */
#include "ui/info/BuffsListController.h"

#include "app/Main.h"
#include "core/log/DBG.h"
#include "engine/Callback.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<BuffSlotController> s_buffSlot("BuffSlotController");

}  // namespace

void BuffsListController::Init() {
    WindowController::Init();
    // The close button and both building buttons share one click name, so that name alone doesn't
    // tell which of them was tapped.
    Util::OnTap(closeButton, "buffswin_close_click", WinMgr::HideBuffsWin);
    Util::OnTap(universityButton, "buffswin_close_click", [] { WinMgr::LeaveBuffsWin("university"); });
    Util::OnTap(libraryButton, "buffswin_close_click", [] { WinMgr::LeaveBuffsWin("library"); });
    Util::OnTap(offenseButton, "buffs_win_offense_click", [this] { SetCategory(OFFENSE); });
    Util::OnTap(defenseButton, "buffs_win_defense_click", [this] { SetCategory(DEFENSE); });
    Util::OnTap(economyButton, "buffs_win_economy_click", [this] { SetCategory(ECONOMY); });
    Util::OnTap(miscButton, "buffs_win_misc_click", [this] { SetCategory(MISC); });
}

void BuffsListController::SetCategory(std::string_view category) {
    // The name must be stored before the groups are switched, because SetSelectedSprite reads it.
    m_category = category;
    SetSelectedSprite();
}

void BuffsListController::SetSelectedSprite() {
    // At most one group is active: "defense" leaves just the second one on, and an empty or
    // unknown name turns off all four.
    offenseSelectedSprite->SetActive(m_category == OFFENSE);
    defenseSelectedSprite->SetActive(m_category == DEFENSE);
    economySelectedSprite->SetActive(m_category == ECONOMY);
    miscSelectedSprite->SetActive(m_category == MISC);
}

void BuffSlotController::Init() {
    infoPanel->SetActive(false);
    Util::SetOnClick(&Object(), engine::Bind<&BuffSlotController::ToggleInfoWindow>(this));
}

void BuffSlotController::ToggleInfoWindow() {
    // The panel's own state is the only record of whether it is open, so there is no flag to keep
    // in step.
    infoPanel->SetActive(!infoPanel->IsActiveSelf());
}

void WinMgr::ShowBuffsWin() {
    Open(buffsWin(), DROP_INPUT, [](auto&) {});
}

REGISTER_WINDOW(BuffsListController);

}  // namespace game
