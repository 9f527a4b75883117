#pragma once

namespace game::WinMgr {

void ShowArchiveWin();
void RefreshArchiveWin();  // if it is open

}  // namespace game::WinMgr
