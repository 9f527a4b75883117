#pragma once

namespace game::WinMgr {

void ShowAllianceLawWin();

}  // namespace game::WinMgr
