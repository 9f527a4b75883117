#pragma once

namespace game::WinMgr {

void OpenCoalitionsWin();  // of the embassy, or a banner that it has to be built first

}  // namespace game::WinMgr
