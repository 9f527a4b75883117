#pragma once

#include "engine/Pending.h"
#include "ui/WinMgr.h"

// What the start of the game asks of windows that aren't built yet. Opening the others is in Showing.inc.
namespace game::WinMgr {

PENDING("windows: terms of service; the alliance's new level; the store for valued customers");
inline void ShowTOSWin(const Action& OnAccept) {
    OnAccept();
}
inline void TryAllianceLevelUpWin() {}  // if one waits to be shown
inline bool ShowVipStore() {            // false: there is none to show
    return false;
}

}  // namespace game::WinMgr
