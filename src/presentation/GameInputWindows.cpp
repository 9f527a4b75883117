#include "presentation/GameInputWindows.h"

#include "engine/Pending.h"
#include "ui/HudWinController.h"
#include "ui/MarketWinController.h"
#include "ui/WinMgr.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrQueries.h"

namespace game {

bool GameInputWindows::IsLawsCameraInUse() {
    return WinMgr::IsAllianceLawWinActive() || WinMgr::IsLibraryWinActive();
}

void GameInputWindows::OnHomeTap() {
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->ClearDetailWins();
    WinMgr::HideAchieveGoalsWin();
}

void GameInputWindows::CancelPurchases() {
    PENDING("attack history: end the claims under way");
    MarketWinController* market = WinMgr::marketWin(Load::Never);
    if (!market) return;
    market->itemPurchaser().CancelPurchase(true);
    market->CancelInventoryClaim();
}

}  // namespace game
