#pragma once

namespace game::WinMgr {

void UpdateExpeditionWin();  // if it is open

}  // namespace game::WinMgr
