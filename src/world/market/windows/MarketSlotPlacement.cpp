#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/windows/ConfirmationOverlay.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// Buildings and wonders are placed before they are paid.
namespace game {

namespace {

// An empty refusal means that the player has already been told.
void SayWhyNot(const std::string& refusal) {
    if (!refusal.empty()) GlobalMessage::Add(refusal);
}

// The display of a gate depends on the walls beside it.
void RefreshGates() {
    for (const auto& gate : TagQuery::All(TagEnum::gate_base)) gate->ForcedUpdateDisplay();
}

}  // namespace

void MarketSlotController::TryBeginUpgradeableBuildingPurchase(bool first) {
    if (!PromoConfig::IsBuildingInAgeUpDeal(m_type)) return BeginUpgradeableBuildingPurchase(first);
    const auto build = Later(&MarketSlotController::BeginUpgradeableBuildingPurchase, first);
    WinMgr::ShowAgeUpDealWarning({.displayName = m_displayName, .buyLabel = "action_build", .buy = build});
}

void MarketSlotController::BeginUpgradeableBuildingPurchase(bool firstPlacement) {
    if (MarketRules::CountStock(m_type).IsFull()) {
        CancelPlacement();
        return Refuse(MiscMessageMgr::GetWithLoc("global_object_limit"));
    }
    if (Util::IsBuildingInInventory(m_type)) return BeginInventoryClaim();
    ConfirmationOverlay* overlay = m_itemPurchaser->StartPurchase(m_type, firstPlacement);
    if (!overlay) return;
    overlay->SetConfirmationAction(Later(&MarketSlotController::ConfirmPlacement, firstPlacement));
    overlay->SetCancelVisibility(!RailsMgr::IsEnabled() || !RailsMgr::NoCancel());
    overlay->SetCancelAction(Later(&MarketSlotController::CancelPlacement));
}

void MarketSlotController::CancelPlacement() {
    m_itemPurchaser->CancelPurchase(true);
}

void MarketSlotController::ConfirmPlacement(bool firstPlacement) {
    // The price is checked again, as it may have changed since the tap. For a line this happens later, once its length
    // is known.
    const auto again = Later(&MarketSlotController::ConfirmPlacement, firstPlacement);
    if (firstPlacement && !Main::GodMode() && !CheckPrice(true, again)) return;
    Places bought;
    const ItemPurchaser::Refusal refusal = !firstPlacement && m_draggablePurchase
                                               ? m_itemPurchaser->DraggablePurchaseComplete(&bought)
                                               : m_itemPurchaser->CompletePurchase(&bought);
    if (refusal) return SayWhyNot(*refusal);
    if (m_draggablePurchase) ContinueLine(bought);
    if (PromoConfig::IsBuildingInAgeUpDeal(m_type)) WinMgr::EndAgeUpDeal();
}

// Begins to place the next piece, unless the limit has been reached.
void MarketSlotController::ContinueLine(const Places& bought) {
    if (CheckPurchaseRequirements(false, static_cast<int>(bought.size()), true))
        BeginUpgradeableBuildingPurchase(false);
    else
        CancelPlacement();
    if (m_type != TagEnum::wall) return;
    // Only now, as an offer that it brings waits while the player places walls.
    Main::pm()->UpdateConditional(ConditionalID::BuildingWall, std::max(static_cast<int>(bought.size()), 1), {}, true);
    Util::WaitForNextFrame(&RefreshGates);
}

// --- wonders: one for each age

void MarketSlotController::TryWonder() {
    if (MarketRules::HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, 0, true))) {
        EntityController* wonder = TagQuery::First(m_type).Get();
        const bool isForbidden = RailsMgr::IsEnabled() && RailsMgr::NoWonderChange();
        const auto* stages = wonder ? wonder->Get<WonderHelper>() : nullptr;
        if (stages && stages->CanBeExchanged() && !isForbidden && !wonder->IsSpeedUpInFlight())
            WinMgr::ShowWonderReplaceWin(*wonder);
        return;
    }
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_wonder_title", m_displayName),
                           MiscMessageMgr::GetWithLoc("popup_wonder_body", m_displayName),
                           Later(&MarketSlotController::BeginWonderPurchase));
}

void MarketSlotController::BeginWonderPurchase() {
    ConfirmationOverlay* overlay = m_itemPurchaser->StartPurchase(m_type, true);
    if (!overlay) return;
    overlay->SetConfirmationAction(Later(&MarketSlotController::ConfirmWonder));
    overlay->SetCancelAction(Later(&MarketSlotController::CancelPlacement));
}

void MarketSlotController::ConfirmWonder() {
    const int age = Util::GetAgeRequirement(m_type, 0, true);  // the same question as before the purchase
    if (const ItemPurchaser::Refusal refusal = m_itemPurchaser->CompletePurchase()) return SayWhyNot(*refusal);
    Main::pm()->SimAdd(MarketRules::WonderStatOfAge(age), 1);
    Main::SavePlayerModel();
}

}  // namespace game
