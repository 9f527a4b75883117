/*
 * Counts down while battle results are being sent, then swaps the progress container for the
 * connection error. FixedUpdate drives it: once the queue is empty it moves on to the results if
 * Show asked for that, and otherwise it refreshes the timer.
 */
#include "battle/session/windows/SendingBattleResultsController.h"

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/BattleSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "server/ServerHVMREST.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

void SendingBattleResultsController::Init() {
    WindowController::Init();
    Util::SetOnClick(homeButton, engine::Bind<&SendingBattleResultsController::Close>(this));
}

void SendingBattleResultsController::Show(bool autoCloseOnQueueEmpty) {
    AutoCloseOnQueueEmpty = autoCloseOnQueueEmpty;
    startTime = Main::getUnwarpedTime();
    // UpdateUI never sets this back to false, so a reopened window must clear it here.
    timeout = false;
    UpdateUI();
    WinMgr::HideSavingAnimation();
}

void SendingBattleResultsController::UpdateUI() {
    const double remaining = startTime + GlobalVars::sendingResultsTimeout - Main::getUnwarpedTime();
    timerLabel->SetText(MiscMessageMgr::GetWithLoc("sending_results_timeout", UIMarkup::GetTimeString(remaining)));
    // Trips within the last second: with a limit of 30 seconds, that is just after 29 have passed.
    timeout = timeout || remaining < 1;
    sendingResultsContainer->SetActive(!timeout);
    connectionErrorContainer->SetActive(timeout);
}

void SendingBattleResultsController::FixedUpdate() {
    if (!AutoCloseOnQueueEmpty || ServerHVMREST::GetQueueSize() > 0) return UpdateUI();
    // Calls the base directly, because this class's own Close refuses while battle data is valid
    // and time remains.
    WindowController::Close();
    BattleMgr::GoToResults();
}

// Without valid battle data there is nothing to wait for, so the window closes at once.
void SendingBattleResultsController::Close() {
    if (!BattleMgr::ValidBattleData()) return WindowController::Close();
    if (!timeout) return;
    WindowController::Close();
    DBG::Log("Battle Results Timeout", DBG::ERROR);  // a severe line would open an error popup over the way home
    BattleUI::ReturnHomeFromResult();
}

REGISTER_WINDOW(SendingBattleResultsController);

}  // namespace game
