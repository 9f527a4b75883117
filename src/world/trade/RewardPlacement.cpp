/*
 * Runs the placement of a purchased thing on the map, from opening the confirmation overlay to
 * paying and completing. Start hands the callbacks to the overlay, whose confirm and cancel taps
 * lead back to Confirm and Cancel; the purchaser's current item tells whether a placement is open.
 */
#include "world/trade/RewardPlacement.h"

#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Ref.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/ConfirmationOverlay.h"

namespace game {

RewardPlacement::RewardPlacement() : m_itemPurchaser(std::make_unique<ItemPurchaser>()) {}
RewardPlacement::~RewardPlacement() = default;

void RewardPlacement::Start(EntityController& seller, TagEnum kind, std::function<bool()> pay,
                            std::function<void()> onPlaced) {
    Cancel();
    ConfirmationOverlay* overlay = m_itemPurchaser->StartPurchase(kind, true);
    if (!overlay) return;
    const engine::Ref owner(&seller);
    // The callbacks capture this, which lives only as long as the seller, so they check the
    // seller's reference before touching it.
    overlay->SetConfirmationAction([this, owner, pay = std::move(pay), onPlaced = std::move(onPlaced)] {
        if (owner) Confirm(pay, onPlaced);
    });
    overlay->SetCancelVisibility(!(RailsMgr::IsEnabled() && RailsMgr::NoCancel()));
    overlay->SetCancelAction([this, owner] {
        if (owner) Cancel();
    });
}

void RewardPlacement::Cancel() {
    if (m_itemPurchaser->ItemToPurchase()) m_itemPurchaser->CancelPurchase(true);
}

void RewardPlacement::Confirm(const std::function<bool()>& pay, const std::function<void()>& onPlaced) {
    if (!m_itemPurchaser->ItemToPurchase()) return;  // the second tap of a double tap
    if (!m_itemPurchaser->IsPurchaseAllowed())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("global_cant_place"));
    // Payment comes after the check of the place and before completion, so a forbidden spot costs
    // nothing and leaves the placement open.
    if (!pay()) return Cancel();
    const auto finish = onPlaced;  // completing the purchase destroys the overlay that holds the callbacks
    m_itemPurchaser->CompletePurchase();
    finish();
}

}  // namespace game
