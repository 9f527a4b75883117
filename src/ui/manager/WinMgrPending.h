#pragma once

#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

// Stand-ins for operations on windows that aren't built yet. Opening the others is in Showing.inc.
namespace game::WinMgr {

// Why the window of offers opens, and with which of them.
struct PromoRequest {
    bool fromSpecialDeal = false;
    int specialDealID = -1;
    bool fromAgeUpDeal = false;
    Action closeCallBack{};
    bool fromTravelingMerchant = false;
    std::string displaySaleHash{};
    bool fromSupplyDrop = false, fromTreasurePass = false;
    std::string supplyDropHash{}, displayPromoHash{};
    bool shouldSendAnalytics = false, setupFromPopupPriority = false, setupFromPopupPriorityDaily = false;
};

PENDING("windows: offers, the deal for more citizens, the live event, the alliance war");
inline void ShowPromoWin(const PromoRequest&) {}
inline bool CheckApplicableWorkerSpecialDeal() {  // true: it shows
    return false;
}
inline void ShowTreasurePassOffer(const std::string& /*passId*/) {}
inline void ShowWorldWar(bool /*returningFromBattle*/) {}

PENDING("store: the window that sells crowns, with what follows a purchase");
inline void ShowPurchaseCrowns(const Action& /*onPurchaseSuccess*/) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("purchase_system_not_available"));
}

}  // namespace game::WinMgr
