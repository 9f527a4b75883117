/*
 * Carries a tap on a market card through to the purchase. OnClickHandler filters the tap and
 * checks the requirements, then branches: packages and treaties paid in crowns ask a question
 * first, other packages go to the store, and wonders and buildings go through an overlay that is
 * confirmed on the map. Much of this ends in callbacks that run later, so they hold the card by
 * engine::Ref and test it before use, and conditions are checked again where time may have passed.
 * m_itemPurchaser holds the placement in progress, which must be completed or cancelled.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "config/TagQuery.h"
#include "content/MiscMessageMgr.h"
#include "core/DBG.h"
#include "core/NumericFormatter.h"
#include "core/UtilSplunk.h"
#include "core/UtilWaits.h"
#include "engine/Pending.h"
#include "liveops/PromoConfig.h"
#include "liveops/PurchaseMgr.h"
#include "liveops/SpecialDealMgr.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "player/PlayerStatusModel.h"
#include "progression/RailsMgr.h"
#include "services/Analytics.h"
#include "services/CountryMgr.h"
#include "services/KiteHelper.h"
#include "ui/ConfirmationOverlay.h"
#include "ui/GlobalMessage.h"
#include "ui/MarketSlotController.h"
#include "ui/MarketWinController.h"
#include "ui/UIMarkup.h"
#include "ui/WinMgrHiding.h"
#include "ui/WinMgrMarket.h"
#include "ui/WinMgrPopups.h"
#include "ui/WinMgrShowing.h"
#include "ui/WinMgrUpgrade.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/ItemPurchaser.h"
#include "world/MarketItemConfig.h"
#include "world/PeaceTreatyConfig.h"
#include "world/UtilInventoryBuildings.h"
#include "world/UtilItemKinds.h"
#include "world/UtilUnlocks.h"

// What a tap on a card leads to.
namespace game {

namespace {

// For refusals that are to stand out: the message is wrapped in the error color, which SayWhyNot
// doesn't do.
void RefuseInMarket(const std::string& message) {
    GlobalMessage::Add(std::string(UIMarkup::errorColor) + message + std::string(UIMarkup::endMarkup));
}

// How the platform says that the player didn't confirm an age.
constexpr int32_t AGE_NOT_CONFIRMED = 10102, AGE_NOT_CONFIRMED_AGAIN = 10103;

// An empty text has been dealt with already.
void SayWhyNot(const std::string& refusal) {
    if (!refusal.empty()) GlobalMessage::Add(refusal);
}

// Gates hang on the walls beside them.
void RefreshGates() {
    for (const auto& gate : TagQuery::All(TagEnum::gate_base)) gate->ForcedUpdateDisplay();
}

}  // namespace

void MarketSlotController::OnClickHandler() {
    DBG::AddEventHistory("market slot click:" + m_name);
    // A tap on the back of a card only turns it over. While the rails are enabled, the same tap
    // also goes on to the purchase.
    if (m_isFlipped) {
        FlipCard();
        if (!RailsMgr::IsEnabled()) return;
    }
    if (!m_enabled) {
        // A disabled card ignores the tap, except that a card for real money explains itself while
        // purchasing is unavailable.
        if (m_costType == TagEnum::CASH && GlobalVars::purchasingUnavailable)
            WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("popup_purchase_unavailable_title"),
                                     MiscMessageMgr::GetWithLoc("popup_purchase_unavailable_body"), {},
                                     MiscMessageMgr::GetWithLoc("popup_ok"));
        return;
    }
    if (m_costType == TagEnum::CASH) Analytics::PaymentEvent("click_package", m_name);
    if (!CheckPurchaseRequirements(true, 0, false)) return;
    // The market stays open behind the question, so this path leaves without EndClick; the
    // callback for the answer yes calls it.
    if (m_costType == TagEnum::GEMS && (IsResourcePackage() || IsTreaty())) return AskBeforePayingCrowns();
    BeginPurchase();
    EndClick();
}

void MarketSlotController::EndClick() {
    WinMgr::HideMarket();
    WinMgr::HidePurchaseCrowns();
    // Load::Never asks for the market window only if it is there already, so that ending a click
    // doesn't load it.
    if (auto* market = WinMgr::marketWin(Load::Never)) market->ResetFlippedCards();
    UpdateUI();
}

void MarketSlotController::AskBeforePayingCrowns() {
    const std::string& type = marketItemConfig->purchaseType;
    // The card may be gone when the answer comes. It is tested again before EndClick because the
    // purchase and the closing of the window lie in between.
    const auto buy = [slot = engine::Ref(this)] {
        if (!slot) return;
        if (slot->IsTreaty())
            slot->BeginTreatyPurchase();
        else
            slot->BeginResourcePackagePurchase({});
        WinMgr::HidePurchaseResources();
        if (slot) slot->EndClick();
    };
    // The purchase type is the first part of the text keys, so a new type that is sold for crowns
    // needs its own "_popup_buy_confirm_title" and "_popup_buy_confirm_body".
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc(type + "_popup_buy_confirm_title", m_displayName),
                           MiscMessageMgr::GetWithLoc(type + "_popup_buy_confirm_body", m_displayName,
                                                      NumericFormatter::ToDelimitedString(m_costAmount),
                                                      UIMarkup::GetResourceTextIcon(TagEnum::GEMS)),
                           buy);
}

void MarketSlotController::BeginPurchase() {
    PENDING("the windows of the offer wall, the daily videos and the crown dock");
    if (IsOfferWall() || IsWatchVideo() || IsTreasurePass()) return;
    // Packages paid in crowns have left through AskBeforePayingCrowns, so those that arrive here
    // are paid through the store.
    if (IsResourcePackage()) return BeginCashPurchase({});
    if (IsBoughtAs(WONDER)) return TryWonder();
    TryBeginUpgradeableBuildingPurchase(true);
}

// --- packages

// In Japan, a notice comes first, and who is too young can't go on.
void MarketSlotController::BeginCashPurchase(std::string_view token) {
    const int storeId = m_marketItem ? m_marketItem->GetStoreId() : -1;
    const PurchaseMgr::ItemDescription* item = storeId == -1 ? nullptr : PurchaseMgr::GetItemDescription(storeId);
    // The notice needs all three: the country, the switch and a known store item, whose title and
    // price it shows. If one is missing, the store purchase starts at once.
    if (!CountryMgr::IsJapan() || !GlobalVars::jpAgeConfirm || !item) return StartStorePurchase(token);
    KiteHelper::showSettlementFund(
        item->title, item->price,
        [slot = engine::Ref(this), token = std::string(token)] {
            if (slot) slot->StartStorePurchase(token);
        },
        [](int32_t status, const std::string&) {
            if (status == AGE_NOT_CONFIRMED || status == AGE_NOT_CONFIRMED_AGAIN)
                WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("jp_purchase_confirm_age_canceled_title"),
                                         MiscMessageMgr::GetWithLoc("jp_purchase_confirm_age_canceled_body"), {},
                                         MiscMessageMgr::GetWithLoc("popup_ok"));
        });
}

void MarketSlotController::StartStorePurchase(std::string_view token) {
    ItemPurchaser::BeginCashPurchase(
        m_type,
        [slot = engine::Ref(this)](const std::string& transaction) {
            if (slot) slot->OnPurchaseSuccess(transaction);
        },
        &MarketSlotController::OnPurchaseFail, token);
}

void MarketSlotController::OnPurchaseSuccess(const std::string& transactionId) {
    if (SuccessCallback) SuccessCallback();
    // The goods are granted for each package; what follows concerns only the types listed as
    // special deals.
    BeginResourcePackagePurchase(transactionId);
    if (std::ranges::count(GlobalVars::HouseBuyWinSpecialDeals, m_type) == 0) return;
    // Logged before the deal is handled and reset, so the entry is made whatever these two calls
    // do.
    Util::ForceSplunkLog("[SpecialDeal] Special Deal Purchase Success! Origin: MarketSlotController", true,
                         DBG::SEVERE);
    SpecialDealMgr::HandlePurchaseSuccess(transactionId);
    SpecialDealMgr::ResetDeal();
}

void MarketSlotController::OnPurchaseFail(bool cancelled) {
    // A player who cancelled knows why nothing was bought, so only real failures are reported.
    if (!cancelled)
        Util::GenericPopup(MiscMessageMgr::GetWithLoc("popup_purchase_fail_title"),
                           MiscMessageMgr::GetWithLoc("popup_purchase_fail"));
}

void MarketSlotController::BeginResourcePackagePurchase(const std::string& transactionId) {
    // A variable package is granted by the amount the card holds. Others are granted by type with
    // the transaction, whose id is empty when the package was paid in crowns.
    if (Util::IsVariablePackage(m_type))
        ItemPurchaser::PurchaseResourcePackage(m_type, m_resourceAmount);
    else
        ItemPurchaser::PurchaseResourcePackage(m_type, transactionId);
}

// --- treaties

void MarketSlotController::BeginTreatyPurchase() {
    PlayerModel* player = Main::pm();
    const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
    // The question may have been open for a while.
    if (!player || !treaty || !Main::psm() || !CheckTreatyPurchaseRequirements()) return;
    const double length = treaty->GetTreatyLength(*player, true);
    // Reported before the price is taken, so wallet_size is the balance the player had before
    // paying.
    Analytics::SpendEvent({.action = "buy",
                           .category = "treaty",
                           .currency = m_costType,
                           .cost = m_costAmount,
                           .objectName = m_name,
                           .wallet_size = player->GetTotalStat(m_costType),
                           .cap = player->GetTotalMaxStat(m_costType)});
    player->SimSubtract(m_costType, m_costAmount);
    // The start is kept as a stat named after the card, and TreatyCooldownLeft reads it under the
    // same name. The two names must stay alike, or the card shows no cooldown.
    player->SetTreatyStartTime(Tag::GetTagFromString(m_name + "_cooldown_start"),
                               engine::RoundTowardZero(Main::getTime()));
    Main::SavePlayerModel();
    treaty->Begin(*player);
    Analytics::ShieldEvent("on", "purchase", length);
}

// --- buildings

void MarketSlotController::TryBeginUpgradeableBuildingPurchase(bool first) {
    // A building that is part of the age-up deal brings a warning first, and the purchase goes on
    // only from the callback. Other buildings start directly.
    if (!PromoConfig::IsBuildingInAgeUpDeal(m_type)) return BeginUpgradeableBuildingPurchase(first);
    WinMgr::ShowAgeUpDealWarning(m_displayName, "action_build", [slot = engine::Ref(this), first] {
        if (slot) slot->BeginUpgradeableBuildingPurchase(first);
    });
}

void MarketSlotController::BeginUpgradeableBuildingPurchase(bool firstPlacement) {
    const bool inInventory = Util::IsBuildingInInventory(m_type);
    // The limit is tested before the inventory, so a stored building can't be claimed beyond it
    // either. A placement that may still be in progress, as in a line of walls, is cancelled
    // before the refusal is shown.
    if (GetNumberOnWorld(m_type, 0, CountModifierOf(m_type)) >= MaxOf(m_type, true)) {
        m_itemPurchaser->CancelPurchase(true);
        return RefuseInMarket(MiscMessageMgr::GetWithLoc("global_object_limit"));
    }
    if (inInventory) return BeginInventoryClaim();
    ConfirmationOverlay* overlay = m_itemPurchaser->StartPurchase(m_type, firstPlacement);
    // Without an overlay there is nothing to confirm, so the attempt ends here.
    if (!overlay) return;
    overlay->SetConfirmationAction([slot = engine::Ref(this), firstPlacement] {
        if (slot) slot->ConfirmPlacement(firstPlacement);
    });
    // Cancelling is hidden only if the rails are enabled and forbid it.
    overlay->SetCancelVisibility(!RailsMgr::IsEnabled() || !RailsMgr::NoCancel());
    overlay->SetCancelAction([slot = engine::Ref(this)] {
        if (slot) slot->m_itemPurchaser->CancelPurchase(true);
    });
}

// Completes the placement when the player confirms it. The first piece of a line goes through
// CompletePurchase, and ContinueLine then starts the next one with firstPlacement false, so later
// pieces come back here and go through DraggablePurchaseComplete.
void MarketSlotController::ConfirmPlacement(bool firstPlacement) {
    // Much may have happened since the card was tapped. The price of a line is checked with its length.
    const auto again = [slot = engine::Ref(this), firstPlacement] {
        if (slot) slot->ConfirmPlacement(firstPlacement);
    };
    // CheckPrice is given this same confirmation as a callback, so the placement can be taken up
    // again without a new tap on the card. God mode skips the check.
    if (firstPlacement && !Main::GodMode() && !CheckPrice(true, again)) return;
    Places bought;
    const ItemPurchaser::Refusal refusal = !firstPlacement && m_draggablePurchase
                                               ? m_itemPurchaser->DraggablePurchaseComplete(&bought)
                                               : m_itemPurchaser->CompletePurchase(&bought);
    // A refusal that holds a value means that nothing was bought, even if its text is empty; the
    // line and the age-up deal are then left alone.
    if (refusal) return SayWhyNot(*refusal);
    if (m_draggablePurchase) ContinueLine(bought);
    if (PromoConfig::IsBuildingInAgeUpDeal(m_type)) WinMgr::EndAgeUpDeal();
}

// The next piece follows until there may be no more.
void MarketSlotController::ContinueLine(const Places& bought) {
    if (m_type == TagEnum::wall) {
        // At least one wall is counted: an empty list counts as 1, a list of 4 pieces as 4.
        Main::pm()->UpdateConditional(ConditionalID::BuildingWall, std::max(static_cast<int>(bought.size()), 1), {},
                                      true);
        // The gates are redrawn one frame later, when the new walls have had time to take their
        // places.
        Util::WaitForNextFrame(&RefreshGates);
    }
    // The number of pieces just bought is passed on for the check. If it fails, the placement in
    // progress is cancelled, as no further piece will be confirmed.
    if (CheckPurchaseRequirements(false, static_cast<int>(bought.size()), true))
        BeginUpgradeableBuildingPurchase(false);
    else
        m_itemPurchaser->CancelPurchase(true);
}

// --- wonders: one for each age

void MarketSlotController::TryWonder() {
    // Once the age has its wonder, a tap can only lead to replacing it. That window needs a
    // standing wonder of this card's type; if there is none, or the rails forbid a change, the tap
    // does nothing.
    if (HasWonderBeenBuiltForAge(Util::GetAgeRequirement(m_type, 0, true))) {
        EntityController* wonder = TagQuery::First(m_type).Get();
        if (wonder && !(RailsMgr::IsEnabled() && RailsMgr::NoWonderChange())) WinMgr::ShowWonderReplaceWin(*wonder);
        return;
    }
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_wonder_title", m_displayName),
                           MiscMessageMgr::GetWithLoc("popup_wonder_body", m_displayName), [slot = engine::Ref(this)] {
                               if (slot) slot->BeginWonderPurchase();
                           });
}

void MarketSlotController::BeginWonderPurchase() {
    // A wonder counts as a first placement and has no line to continue, so its overlay needs only
    // the two actions.
    ConfirmationOverlay* overlay = m_itemPurchaser->StartPurchase(m_type, true);
    if (!overlay) return;
    overlay->SetConfirmationAction([slot = engine::Ref(this)] {
        if (slot) slot->ConfirmWonder();
    });
    overlay->SetCancelAction([slot = engine::Ref(this)] {
        if (slot) slot->m_itemPurchaser->CancelPurchase(true);
    });
}

void MarketSlotController::ConfirmWonder() {
    // Asked before the purchase completes, since the new wonder could change the answer. For age 3
    // the stat raised below is AGE_3_WONDER_BUILT; a refused purchase leaves it untouched.
    const int age = Util::GetAgeRequirement(m_type, 0, true);  // the same question as before the purchase
    if (const ItemPurchaser::Refusal refusal = m_itemPurchaser->CompletePurchase()) return SayWhyNot(*refusal);
    Main::pm()->SimAdd(Tag::GetTagFromString("AGE_" + std::to_string(age) + "_WONDER_BUILT"), 1);
    Main::SavePlayerModel();
}

}  // namespace game
