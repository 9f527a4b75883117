#include "liveops/offers/windows/WinMgrOffers.h"

#include "engine/Pending.h"

namespace game::WinMgr {

PENDING("promotions: opening their window");
void ShowPromoWin(const PromoRequest&) {}

void ShowSaleWin() {
    ShowPromoWin({.shouldSendAnalytics = true});
}

}  // namespace game::WinMgr
