/*
 * Answers what touches of the world need to know from the windows, and passes taps and
 * cancellations on to them. Windows are asked for with Load::Never and may be null, so each is
 * checked before use.
 */
#include "presentation/GameInputWindows.h"

#include "battle/AttackHistoryWinController.h"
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
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->OnHomeTap();
    WinMgr::HideAchieveGoalsWin();
}

// The market and the attack history are handled independently: one being absent doesn't keep the
// other from cancelling.
void GameInputWindows::CancelPurchases() {
    if (MarketWinController* market = WinMgr::marketWin(Load::Never)) {
        market->itemPurchaser().CancelPurchase(true);
        market->CancelInventoryClaim();
    }
    if (AttackHistoryWinController* history = WinMgr::attackHistoryWin(Load::Never)) history->CancelClaims();
}

}  // namespace game
