/*
 * Passes two requests on to the info window's controller: setting the return target may load the
 * window, reading its key does not.
 */
#include "ui/info/WinMgrInfo.h"

#include "ui/info/InfoWinController.h"
#include "ui/manager/WinMgr.h"

namespace game {

void WinMgr::SetInfoWinCloseOverride(InfoReturnTarget target) {
    if (InfoWinController* window = infoWin()) window->SetInfoWinCloseOverride(std::move(target));
}

std::string WinMgr::GetMoreInfoKey() {
    const InfoWinController* window = infoWin(Load::Never);
    return window ? window->GetMoreInfoKey() : std::string();
}

}  // namespace game
