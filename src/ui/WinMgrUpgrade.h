#pragma once

#include <string>

#include "ui/WinMgrShowing.h"

// The window of the next level, and what comes after it.
namespace game::WinMgr {

void RefreshUpgradeUI();  // what it shows has changed

// What the player is about to buy is part of the offer for the new age, which ends with buying it all the same. The
// label is that of the button that does so.
void ShowAgeUpDealWarning(const std::string& displayName, const char* buyLabel, Action buy);
void EndAgeUpDeal();

// The town hall is ready for the next age: the player agrees.
void ShowResearchCompleteAge(EntityController& townHall);

}  // namespace game::WinMgr
