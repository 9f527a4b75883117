#pragma once

#include "engine/Pending.h"
#include "ui/manager/WinMgr.h"

namespace game::WinMgr {

PENDING("live events: their window");
inline void ShowEventWin() {}

}  // namespace game::WinMgr
