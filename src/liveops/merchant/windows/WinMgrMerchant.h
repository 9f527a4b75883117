#pragma once

#include "ui/manager/WinMgr.h"

namespace game::WinMgr {

// The traveling merchant's trades, during a visit. The action runs once the player closes the window.
void ShowTravelingMerchantWin(const Action& onClose);
void UpdateTravelingMerchantWin();  // if it is open

}  // namespace game::WinMgr
