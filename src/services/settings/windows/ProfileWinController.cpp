/*
 * Shows the player's level, read anew at each opening: ShowProfileWin calls Init every time, while
 * m_isSetUp lets the base class's set-up run only once.
 */
#include "services/settings/windows/ProfileWinController.h"

#include <utility>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "services/settings/windows/WinMgrSettings.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void ProfileWinController::Init() {
    if (!std::exchange(m_isSetUp, true)) WindowController::Init();
    if (Main::pm()) playerLevel->SetText(std::to_string(Main::pm()->GetLevel()));
}

void WinMgr::ShowProfileWin() {
    Open(ProfileWin(), OVER_OTHERS, [&](auto& win) { win.Init(); });
}

REGISTER_WINDOW(ProfileWinController);

}  // namespace game
