#include "ui/info/BuffsListController.h"

#include "app/Main.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<BuffSlotController> s_buffSlot("BuffSlotController");

void OnBuffsButton(engine::SceneObject* button, std::string event, std::function<void()> action) {
    Util::SetOnClick(button, engine::Callback<>([event = std::move(event), action = std::move(action)] {
                         DBG::AddEventHistory(event);
                         action();
                     }));
}

}  // namespace

void BuffsListController::Init() {
    WindowController::Init();
    OnBuffsButton(closeButton, "buffswin_close_click", WinMgr::HideBuffsWin);
    OnBuffsButton(universityButton, "buffswin_close_click", [] { WinMgr::LeaveBuffsWin("university"); });
    OnBuffsButton(libraryButton, "buffswin_close_click", [] { WinMgr::LeaveBuffsWin("library"); });
    OnBuffsButton(offenseButton, "buffs_win_offense_click", [this] { SetCategory(OFFENSE); });
    OnBuffsButton(defenseButton, "buffs_win_defense_click", [this] { SetCategory(DEFENSE); });
    OnBuffsButton(economyButton, "buffs_win_economy_click", [this] { SetCategory(ECONOMY); });
    OnBuffsButton(miscButton, "buffs_win_misc_click", [this] { SetCategory(MISC); });
}

void BuffsListController::SetCategory(std::string_view category) {
    m_category = category;
    if (PlayerModel* player = Main::pm()) player->SetStoreTab(category);
    SetSelectedSprite();
}

void BuffsListController::SetSelectedSprite() {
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
    infoPanel->SetActive(!infoPanel->IsActiveSelf());
}

REGISTER_WINDOW(BuffsListController);

}  // namespace game
