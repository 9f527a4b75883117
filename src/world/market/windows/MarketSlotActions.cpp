/*
 * Carries a tap on a market card through to its purchase. OnClickHandler deals with flipped and
 * disabled cards, runs the checks, and then goes one of two ways: packages and treaties priced in
 * GEMS wait for a yes in a popup, and the rest go straight to BeginPurchase, which picks the path
 * by purchase type. Both ways lead to EndClick, which closes the windows. As the card may be gone
 * when an answer comes, the callbacks hold copies or a Ref that is tested first.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "core/text/NumericFormatter.h"
#include "liveops/events/passes/WinMgrPasses.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/CashPurchase.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/PlayerStatusModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/rules/UtilItemKinds.h"

// Taps on a card.
namespace game {

namespace {

void OnCashPurchaseSuccess(TagEnum kind, const StorePurchase& bought) {
    const SpecialDealConfig* deal = SpecialDealConfig::GetByTag(kind);
    if (!deal) {
        CashPurchase::HandOut(kind, bought);
        return;
    }
    Util::ForceSplunkLog("[SpecialDeal] Special Deal Purchase Success! Origin: MarketSlotController", true,
                         DBG::SEVERE);
    SpecialDealMgr::HandlePurchaseSuccess(deal->id, bought);
}

// Reopens the window that closed for a purchase which the player then declined.
void ReturnToStore(bool isCrownStore, const std::function<void()>& onPurchaseSuccess) {
    // Both tests run after the wait and not at the call, as the player may have left home or
    // opened another window by then.
    Util::WaitForUI([=] {
        if (!Main::IsAtPeacefulHome() || WinMgr::IsAnyWindowOpen()) return;
        if (isCrownStore)
            WinMgr::ShowPurchaseCrowns(onPurchaseSuccess);
        else
            WinMgr::ShowMarket();
    });
}

}  // namespace

void MarketSlotController::OnClickHandler() {
    DBG::AddEventHistory("market slot click:" + m_name);
    // The tap that turns a card back does nothing more, except in a guided sequence, where it also
    // goes on to buy.
    if (m_isFlipped) {
        FlipCard();
        if (!RailsMgr::IsEnabled()) return;
    }
    if (!m_enabled) {
        if (m_costType == TagEnum::CASH && GlobalVars::purchasingUnavailable)
            ShowStorePopup("popup_purchase_unavailable_title", "popup_purchase_unavailable_body");
        return;
    }
    // Counted before the checks, so taps that are then refused are in the funnel too.
    if (m_costType == TagEnum::CASH) Analytics::GetEvent<PaymentEvent>().ProductStep(m_name, "click_package");
    if (!CheckPurchaseRequirements(true, 0, false)) return;
    // The popup's answer finishes the purchase, so EndClick must not run yet: it would close the
    // windows while the question is still open.
    if (m_costType == TagEnum::GEMS && (IsResourcePackage() || IsTreaty())) return AskBeforePayingCrowns();
    BeginPurchase();
    EndClick();
}

void MarketSlotController::EndClick() {
    WinMgr::HideMarket();
    WinMgr::HidePurchaseCrowns();
    // With Load::Never, a market window that was not loaded is not loaded just to turn its cards
    // back.
    if (auto* market = WinMgr::marketWin(Load::Never)) market->ResetFlippedCards();
    UpdateUI();
}

void MarketSlotController::AskBeforePayingCrowns() {
    const std::string& type = marketItemConfig->purchaseType;
    const PeaceTreatyConfig* treaty = IsTreaty() ? PeaceTreatyConfig::Get(m_type) : nullptr;
    const auto buy = [slot = engine::Ref(this), shown = m_costAmount] {
        if (!slot) return;
        slot->UpdateUI();  // a storage may have grown since
        // If the price went from 120 to 150 while the popup was open, nothing is paid: the tap
        // starts over and asks again with 150.
        if (slot->m_costAmount != shown) return slot->OnClickHandler();
        if (slot->IsTreaty())
            slot->BeginTreatyPurchase();
        else
            slot->BeginResourcePackagePurchase();
        WinMgr::HidePurchaseResources();
        // Tested again, as the purchase or the closing of the window may have removed the card.
        if (slot) slot->EndClick();
    };
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(type + "_popup_buy_confirm_title", m_displayName),
                           MiscMessageMgr::GetWithLoc(type + "_popup_buy_confirm_body", m_displayName,
                                                      NumericFormatter::ToDelimitedString(m_costAmount),
                                                      UIMarkup::GetResourceTextIcon(TagEnum::GEMS),
                                                      treaty ? TreatyLengthText(*treaty) : std::string()),
                           buy);
}

void MarketSlotController::BeginPurchase() {
    if (IsOfferWall()) return WinMgr::OpenOfferWall();
    if (IsWatchVideo()) return OpenDailyVideoWin();
    if (IsTreasurePass()) return OpenCrownDock();
    if (IsResourcePackage()) return BeginCashPurchase();
    if (IsBoughtAs(WONDER)) return TryWonder();
    TryBeginUpgradeableBuildingPurchase(true);
}

void MarketSlotController::OpenDailyVideoWin() {
    WinMgr::ToggleDailyVideoWin();
    Main::TryVideoAdsFTUE();
}

void MarketSlotController::OpenCrownDock() {
    if (const auto dock = TagQuery::First(TagEnum::crown_dock))
        WinMgr::ShowCrownPassWin(*dock, {.fromMarketWin = true});
}

// --- packages

void MarketSlotController::BeginCashPurchase() {
    // The result can come after EndClick has closed the windows, so the callbacks copy what they
    // need instead of using the card. For the same reason isInStore is read now, while the store's
    // window is still open.
    CashPurchase::Begin(
        {.storeId = m_marketItem ? m_marketItem->GetStoreId() : -1,
         .funnelObject = m_name,
         .onSuccess =
             [kind = m_type, then = SuccessCallback](const StorePurchase& bought) {
                 OnCashPurchaseSuccess(kind, bought);
                 if (then) then();
             },
         .onFail =
             [isInStore = WinMgr::IsActive(WindowId::purchaseCrownWin), then = SuccessCallback](bool isCancelled) {
                 // Only a cancelled purchase brings the window back; after another failure nothing
                 // happens here.
                 if (isCancelled) ReturnToStore(isInStore, then);
             }});
}

void MarketSlotController::BeginResourcePackagePurchase() const {
    // A variable package is sold by the unit, so the amount from SetBuyRemaining goes along; other
    // packages take no amount from the card.
    if (Util::IsVariablePackage(m_type))
        ItemPurchaser::PurchaseResourcePackage(m_type, m_resourceAmount);
    else
        ItemPurchaser::PurchaseResourcePackage(m_type, StorePurchase());
}

// --- treaties

void MarketSlotController::BeginTreatyPurchase() {
    PlayerModel* player = Main::pm();
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    // The question may have been open for a while.
    if (!player || !treaty || !Main::psm() || !CheckTreatyPurchaseRequirements()) return;
    const double length = treaty->GetTreatyLength(*player, true);
    // Sent before SimSubtract so that wallet_size is the balance before the payment: with 500 in
    // hand and a price of 100 it reports 500.
    Analytics::SpendEvent({.action = "buy",
                           .category = "treaty",
                           .currency = m_costType,
                           .cost = m_costAmount,
                           .objectName = m_name,
                           .wallet_size = player->GetTotalStat(m_costType),
                           .cap = player->GetTotalMaxStat(m_costType)});
    player->SimSubtract(m_costType, m_costAmount);
    player->SetTreatyStartTime(Tag::GetTagFromString(m_name + "_cooldown_start"),
                               engine::RoundTowardZero(Main::getTime()));
    treaty->Begin(*player);
    // Comes after the payment, the start time and the treaty are all in the model, so that a
    // single save holds them together.
    Main::SavePlayerModelImmediate();
    ServerHVMREST::FlushAllBatches();
    Analytics::ShieldEvent("on", "purchase", length);
}

}  // namespace game
