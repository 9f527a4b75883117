#pragma once

#include <string_view>

#include "ui/manager/WinMgr.h"

// The build market, and the window that sells a resource that is missing. Hiding them is in WinMgrHiding.h.
namespace game {

enum class TagEnum : uint16_t;

namespace WinMgr {

void ShowMarket();
void ShowMarketCategory(std::string_view category);
void ShowMarketFor(TagEnum building);               // on the tab that sells it
void SetMarketCategory(std::string_view category);  // for its next opening
void HideMarket();                                  // a purchase that is being placed goes on
void RefreshMarketSlots();
void SetMarketScrollLock(bool on);

// onComplete runs once, when the window closes.
void ShowPurchaseResources(int amount, TagEnum resource, Action onComplete);
void HidePurchaseResources();

}  // namespace WinMgr
}  // namespace game
