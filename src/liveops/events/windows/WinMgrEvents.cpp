#include "liveops/events/windows/WinMgrEvents.h"

#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgrHiding.h"

namespace game::WinMgr {

// The last of the windows that greet a player; what the alliance has to say follows it.
void HideEventWin() {
    if (!IsActive(WindowId::eventWin)) return;
    Hide(WindowId::eventWin);
    CloseEventPassInfoWin();
    ShowDailyAllianceWin();
}

}  // namespace game::WinMgr
