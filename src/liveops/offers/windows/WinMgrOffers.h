#pragma once

#include <string>

#include "ui/manager/WinMgr.h"

// The window of promotions and sales. It opens at the peaceful home only; elsewhere nothing happens.
namespace game::WinMgr {

// Which offer it opens on. Without any, it is the first that the player may see.
struct PromoRequest {
    bool fromSpecialDeal = false;
    int specialDealID = -1;
    bool fromAgeUpDeal = false;
    Action closeCallBack{};  // once the player closes it
    bool fromTravelingMerchant = false;
    std::string displaySaleHash{};
    bool fromSupplyDrop = false, fromTreasurePass = false;
    std::string supplyDropHash{}, displayPromoHash{};
    bool shouldSendAnalytics = false;
    // The offer that the player has seen the least; as the daily popup it shows nothing else.
    bool setupFromPopupPriority = false, setupFromPopupPriorityDaily = false;
};
void ShowPromoWin(const PromoRequest& request);
void ReinitPromoWin();  // once loaded
void ShowSaleWin();
void ShowStepUpPromoAfterRails();  // the next step of the sale that was bought last

}  // namespace game::WinMgr
