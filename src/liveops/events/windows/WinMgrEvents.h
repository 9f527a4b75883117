#pragma once

#include "ui/manager/WinMgr.h"

namespace game::WinMgr {

void ShowEventWin();  // nothing without a live event

}  // namespace game::WinMgr
