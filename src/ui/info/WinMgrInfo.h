#pragma once

#include <string>

#include "ui/info/InfoReturnTarget.h"
#include "ui/manager/WinMgrShowing.h"

// The window that explains things; Showing.inc has the ways to open it.
namespace game::WinMgr {

// Where closing it returns to: said right after another page was opened from the one that showed.
void SetInfoWinCloseOverride(InfoReturnTarget target);
std::string GetMoreInfoKey();  // what its details panel explains; empty when there is no more to say

}  // namespace game::WinMgr
