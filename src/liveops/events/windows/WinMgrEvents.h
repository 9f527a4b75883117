#pragma once

#include "ui/manager/WinMgr.h"

namespace game::WinMgr {

void ShowEventWin();  // nothing without a live event
void ShowEventPassInfoWin(const Action& onClose);

}  // namespace game::WinMgr
