#include "liveops/offers/SpecialDealMgr.h"

#include <algorithm>

#include "engine/Pending.h"
#include "liveops/store/PurchaseMgr.h"

namespace game {
namespace {

struct DealState {
    int32_t currentDealID = SpecialDealMgr::NO_DEAL;
    bool isWaitingForSync = true;
    std::vector<TagEnum> pendingPurchaseObjects;
};

DealState& Deals() {
    static auto* state = new DealState;
    return *state;
}

}  // namespace

PENDING("special deals: their rotation, which shares the HUD's buttons with sales");
void SpecialDealMgr::FixedUpdate() {}
void SpecialDealMgr::RefreshSpecialDeals() {}
void SpecialDealMgr::HandlePurchaseSuccess(int32_t, const StorePurchase&) {}
bool SpecialDealMgr::HasMetSpecialDealRequirements(int32_t) {
    return false;
}

void SpecialDealMgr::ResetDeal() {
    Deals().currentDealID = NO_DEAL;
}

int32_t SpecialDealMgr::GetCurrentDealID() {
    return Deals().currentDealID;
}

bool SpecialDealMgr::IsWaitingForSync() {
    return Deals().isWaitingForSync;
}
void SpecialDealMgr::SetWaitingForSync() {
    Deals().isWaitingForSync = true;
}
void SpecialDealMgr::ResetWaitingForSync() {
    Deals().isWaitingForSync = false;
}

void SpecialDealMgr::AddPendingPurchaseObject(TagEnum kind) {
    Deals().pendingPurchaseObjects.push_back(kind);
}
int32_t SpecialDealMgr::GetNumPendingPurchaseObjects(TagEnum kind) {
    return static_cast<int32_t>(std::ranges::count(Deals().pendingPurchaseObjects, kind));
}
void SpecialDealMgr::ClearPendingPurchaseObjects() {
    Deals().pendingPurchaseObjects.clear();
}

}  // namespace game
