#pragma once

#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "liveops/events/windows/WinMgrEvents.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

// Stand-ins for operations on windows that aren't built yet. Opening the others is in Showing.inc.
namespace game::WinMgr {

PENDING("windows: the deal for more citizens");
inline bool CheckApplicableWorkerSpecialDeal() {  // true: it shows
    return false;
}
inline void ShowTreasurePassOffer(const std::string& /*passId*/) {}

PENDING("store: the window that sells crowns, with what follows a purchase");
inline void ShowPurchaseCrowns(const Action& /*onPurchaseSuccess*/) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("purchase_system_not_available"));
}

}  // namespace game::WinMgr
