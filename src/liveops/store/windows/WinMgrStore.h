#pragma once

#include <cstdint>
#include <string>

#include "ui/manager/WinMgr.h"

// The windows that sell for real money, and those of the rewarded videos.
namespace game::WinMgr {

// The window that sells crowns. The action runs after each purchase there; while the window is open already, it takes
// the place of the last one.
void ShowPurchaseCrowns(const Action& onPurchaseSuccess);

void ShowVipWin(const Action& onClose);
bool ShowVipStore();  // false: it can't be shown now

void ShowSpecialDeal(int32_t id);
bool CheckApplicableWorkerSpecialDeal();  // for a player who lacks citizens. False: there is nothing to offer

void ToggleDailyVideoWin();
void UpdateDailyVideoWin();                                          // if it is open
bool ShowDailyVideoReward(const std::string& item, int32_t amount);  // false: it isn't open
void OpenOfferWall();

}  // namespace game::WinMgr
