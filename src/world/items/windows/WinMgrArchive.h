#pragma once

namespace game::WinMgr {

void ShowArchiveWin();

}  // namespace game::WinMgr
