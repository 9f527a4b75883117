/*
 * Sells the current package of a sale, from the tap to the windows that follow. Begin splits by
 * resource type: crowns go through a confirmation, a payment taken locally and an answer from the
 * server, while money goes to CashPurchase, which calls back with success or failure. No one owns
 * a purchase but the callbacks that capture it, so it lives as long as one of them does. Crown
 * purchases share one lock, held from the payment to the answer. Purchases resumed after a restart
 * have no such object and find their offer again by its token.
 */
#include "liveops/offers/SalePurchase.h"

#include <optional>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "server/RequestLock.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerOffers.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrQueries.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

// Taken in PayCrowns and released in OnCrownsAnswered. It is shared by all offers, so a payment
// for one sale also holds up crown purchases of the others.
RequestLock s_crownPayment;

void Say(const char* id) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id));
}

struct Contents {
    int32_t crowns = 0;
    bool hasOther = false;  // than crowns and VIP points
};

// Amounts of several crown items add up, and VIP points count as neither: 500 crowns, 200 crowns
// and VIP points give crowns = 700 and hasOther = false.
Contents SumUp(const PromoConfig& sale) {
    Contents contents;
    for (const SaleItem& item : sale.GetAllSaleItems()) {
        if (item.tag == TagEnum::GEMS)
            contents.crowns += item.amount;
        else
            contents.hasOther |= item.tag != TagEnum::vip_points;
    }
    return contents;
}

// Reopens the offers window, which was closed for the purchase.
void ReturnToOffers(const std::string& hash) {
    // The hash is captured by value because the purchase may be gone when the wait ends. The
    // conditions are tested inside the callback, since the player may have opened another window
    // in the meantime.
    Util::WaitForUI([hash] {
        if (Main::IsAtPeacefulHome() && !WinMgr::IsAnyWindowOpen() && !RailsMgr::IsEnabled())
            WinMgr::ShowPromoWin({.displaySaleHash = hash});
    });
}

// The first purchase leads to where the goods are, once for each player.
void TryPurchaseFTUE(bool isAgeUpDeal) {
    // Either stat above 0 rules out both flows: a player who has had the one for a sale won't get
    // the other for an age-up deal.
    const PlayerModel& player = *Main::pm();
    if (player.GetTotalStat(TagEnum::SALE_PURCHASE_FTUE) > 0 ||
        player.GetTotalStat(TagEnum::STAT_AGE_UP_DEAL_PURCHASE_FTUE) > 0 || RailsMgr::IsEnabled() ||
        WinMgr::IsWorldWarActive() || !Main::IsAtPeacefulHome())
        return;
    WinMgr::CloseUIs();
    if (isAgeUpDeal)
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_AGE_UP_DEAL_PURCHASE_FTUE, "age_up_deal_purchase_ftue");
    else
        RailsMgr::GoOnceIfIdle(TagEnum::SALE_PURCHASE_FTUE, "sale_purchase_ftue");
}

// Returns a copy of the offer with the bought package as the current one.
std::optional<PromoConfig> FindByToken(const std::string& token) {
    // An empty token would equal that of any package without one and return an offer that nobody
    // bought.
    if (token.empty()) return std::nullopt;
    const GameConfig& config = Main::gameConfig();
    if (config.ageUpDealConfig && config.ageUpDealConfig->GetToken() == token) return *config.ageUpDealConfig;
    for (const auto* sales : {&config.saleConfigs, &config.conditionalSaleConfigs})
        for (const auto& [hash, sale] : *sales)
            for (int32_t i = 0; i < sale->NumSalePackages(); ++i)
                if (sale->packages[static_cast<size_t>(i)].GetToken() == token) {
                    // The index is set on a copy. Writing it to the shared config would change the
                    // current package for everything else that reads the sale.
                    PromoConfig bought = *sale;
                    bought.curSaleIdx = i;
                    return bought;
                }
    return std::nullopt;
}

}  // namespace

// Find() must still return a record here, which Begin has checked just before.
SalePurchase::SalePurchase(const OfferEntry& sale)
    : m_entry(sale), m_sale(std::make_shared<const PromoConfig>(*sale.Find())) {}

// The template is tested first, so a conditional sale that is also a charge-up event goes to the
// server as "conditional".
const char* SalePurchase::TypeOf(const PromoConfig& sale) {
    if (sale.conditionalTemplate) return "conditional";
    return sale.IsChargeUpEvent() ? "chargeUp" : "sale";
}

bool SalePurchase::IsPayingCrowns() {
    return s_crownPayment.IsHeld();
}

bool SalePurchase::Begin(const OfferEntry& entry) {
    const auto sale = entry.Find();
    // A stale, invalid or locked offer ignores the tap without a message.
    if (!sale || !entry.IsValid() || sale->IsChargeUpSaleLocked()) return false;
    DBG::AddEventHistory("sale_" + sale->title + "_do_click");
    Analytics::GetEvent<PaymentEvent>().ProductStep(ToText(TagEnum::sale_item), "click_package");
    // The constructor is private, so make_shared can't reach it. The object must belong to a
    // shared_ptr before either branch runs, as both call shared_from_this.
    const std::shared_ptr<SalePurchase> purchase(new SalePurchase(entry));
    if (sale->GetResourceType() == TagEnum::CASH) return purchase->BeginForMoney();
    // Sales for any other resource are ignored, and so are taps while an earlier crown payment
    // awaits its answer.
    if (sale->GetResourceType() != TagEnum::GEMS || IsPayingCrowns()) return false;
    // Counts as started even if the player is short of crowns, because a popup then takes over and
    // can lead back to the offers.
    purchase->BeginForCrowns();
    return true;
}

// --- for crowns

void SalePurchase::BeginForCrowns() {
    const int32_t cost = m_sale->GetCostAmount();
    // A free package needs no confirmation, but still passes the checks in PayCrowns and needs the
    // server's answer.
    if (cost == 0) return PayCrowns();
    const auto goBack = [hash = m_entry.hash] { ReturnToOffers(hash); };
    // Having exactly the price is enough: with a cost of 500, 500 crowns lead to the confirmation
    // and 499 to the popup about missing crowns.
    if (cost > Main::pm()->GetTotalStat(TagEnum::GEMS)) {
        WinMgr::NotEnoughCrowns(
            [hash = m_entry.hash] { WinMgr::ShowPromoWin({.displaySaleHash = hash, .shouldSendAnalytics = true}); },
            false, goBack);
        return PopupWinController::LetBackKeyRefuse();
    }
    // The yes callback holds the whole purchase and so keeps it alive while the popup is open.
    // Refusing needs only the hash.
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("purchase_confirm_title"),
        MiscMessageMgr::GetWithLoc("purchase_confirm_resources", NumericFormatter::ToDelimitedString(cost),
                                   UIMarkup::GetResourceTextIcon(TagEnum::GEMS)),
        [self = shared_from_this()] { self->PayCrowns(); }, goBack);
    PopupWinController::LetBackKeyRefuse();
}

void SalePurchase::PayCrowns() {
    PlayerModel* player = Main::pm();
    const int32_t cost = m_sale->GetCostAmount();
    // The popup may have been open for a while, so everything is checked again: another payment
    // may be under way, the crowns may be spent or the offer may have ended.
    if (!player || IsPayingCrowns()) return;
    if (cost > player->GetTotalStat(TagEnum::GEMS) || !m_entry.IsValid()) return CashPurchase::ShowFailure();
    // Checks that can return belong above this line. The lock is released only when the server
    // answers, so leaving between here and the request would block further crown purchases.
    s_crownPayment.TryHold();
    // The crowns leave the local balance before the server is asked, and the result goes along
    // with the request as proof of the payment.
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GEMS, cost);
    Main::SavePlayerModelImmediate();
    ServerHVMREST::ConfirmResourceSalePurchase({m_sale->GetPackageId(), m_sale->saleId, TypeOf(*m_sale)}, spend,
                                               [self = shared_from_this()](const JsonValue& data, bool isDeclined) {
                                                   self->OnCrownsAnswered(data, isDeclined);
                                               });
    // Sends the batch now. The lock stays held until the answer, so waiting for a later flush
    // would only prolong it.
    ServerHVMREST::FlushAllBatches();
}

void SalePurchase::OnCrownsAnswered(const JsonValue& data, bool isDeclined) {
    // Released before anything can return, so neither a declined purchase nor a missing player
    // leaves the lock held.
    s_crownPayment.Release();
    PlayerModel* player = Main::pm();
    if (!player) return;
    if (isDeclined) return CashPurchase::ShowFailure();
    // Both parts of the answer are optional. The server's crowns are applied before the analytics
    // event, so that wallet_size shows the balance after the purchase.
    if (data["crownsAndStarter"].IsMap())
        player->SetServerStats(data["crownsAndStarter"]["serverCrowns"].ToInt(),
                               data["crownsAndStarter"]["serverDeals"]);
    if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList()) ServerLayer().UpdatePlayerMailInventory(mail);
    const int32_t cost = m_sale->GetCostAmount();
    Analytics::SpendEvent({.action = "buy",
                           .category = "crown_sale",
                           .classification = m_sale->GetPackageId(),
                           .currency = TagEnum::GEMS,
                           .cost = cost,
                           .objectName = m_sale->GetPackageId(),
                           .wallet_size = player->GetTotalStat(TagEnum::GEMS)});
    Say(cost == 0 ? "purchase_free_successful" : "purchase_successful");
    // The purchase is recorded before the window is refreshed, so that the refresh already sees
    // it.
    player->PurchasedSale(m_entry.hash, m_sale.get());
    WinMgr::ReinitPromoWin();
    ReturnToOffers(m_entry.hash);
}

// --- for money

bool SalePurchase::BeginForMoney() {
    // Both callbacks share ownership, because Begin drops its own reference as soon as this
    // returns.
    const auto self = shared_from_this();
    const bool begins = CashPurchase::Begin({.storeId = m_sale->GetStoreId(),
                                             .funnelObject = ToText(TagEnum::sale_item),
                                             .token = m_sale->GetToken(),
                                             .onSuccess = [self](const StorePurchase& bought) { self->OnPaid(bought); },
                                             .onFail = [self](bool isCancelled) { self->OnFailed(isCancelled); }});
    // Set only for a purchase that has really begun. OnFailed resets it, and OnPaid does so before
    // it ends the deal.
    if (begins && m_entry.IsAgeUpDeal()) PromoWinController::isPurchasingAUD = true;
    return begins;
}

// The server has paid out the goods.
void SalePurchase::OnPaid(const StorePurchase& bought) {
    PlayerModel* player = Main::pm();
    if (!player) return;
    // Asked before EndAgeUpDeal, as the answer is needed once more at the end, when the deal may
    // be gone.
    const bool isAgeUpDeal = m_entry.IsAgeUpDeal();
    Contents contents = SumUp(*m_sale);
    if (m_sale->IsAdvancementRewards()) {
        // The payout for the player's age replaces the sum of the items, it isn't added to it.
        contents.crowns = AdvancementRewardsConfig::GetInitialPurchasePayout(player->GetAge());
        Analytics::EarnEvent({.action = "advancement_reward",
                              .category = "purchase",
                              .classification = "economy",
                              .currency = TagEnum::GEMS,
                              .objectName = "emissary",
                              .objectLevel = 1,
                              .paid_amount = contents.crowns,
                              .wallet_size = player->GetTotalStat(TagEnum::GEMS),
                              .cap = player->GetTotalMaxStat(TagEnum::GEMS)});
    }
    // The cost is in hundredths: 499 is reported as 4.99. Dividing by 100.0 rather than 100 keeps
    // the fraction.
    CashPurchase::ReportRevenue(bought, {.total = m_sale->GetCostAmount() / 100.0,
                                         .crownsPurchased = contents.crowns,
                                         .sale = m_sale->saleId,
                                         .package = m_sale->GetPackageId()});
    CashPurchase::CountPaidCrowns(contents.crowns, contents.crowns);
    Say(contents.hasOther ? "purchase_successful" : "purchase_successful_generic");
    if (isAgeUpDeal) {
        player->lastPurchasedAgeUpDealCost = m_sale->GetCostAmount();
        PromoWinController::isPurchasingAUD = false;
        WinMgr::EndAgeUpDeal();
    }
    player->PurchasedSale(m_entry.hash, m_sale.get());
    WinMgr::ReinitPromoWin();
    // Comes last because it may close all windows. Crowns and VIP points alone lead nowhere.
    if (contents.hasOther) TryPurchaseFTUE(isAgeUpDeal);
}

void SalePurchase::TellConditionalSales(PlayerModel& player, const PromoConfig& bought) {
    // A sale with two or more packages reports each as a package, one with a single package
    // reports itself as a sale. Both calls must use the same kind of condition and the same id.
    const bool hasSteps = bought.NumSalePackages() >= 2;
    const std::string id = bought.GetPurchasedSaleId();
    player.UpdateConditional(hasSteps ? ConditionalID::PackagePurchased : ConditionalID::SalePurchased, 1, id);
    player.UpdateConditional(hasSteps ? ConditionalID::PackageExpired : ConditionalID::SaleExpired, 2, id);
    // The sale may offer its next package by now, and is gone after the last one.
    const std::string current = hasSteps ? PromoConfig::GetCurrentPackageIdByTargetId(bought.GetPackageId()) : "";
    if (!current.empty()) player.UpdateCurrentPackageId(current);
}

// For purchases that a restart has interrupted. The server has delivered their goods and counted them already.
void SalePurchase::RegisterCallbacks() {
    PurchaseMgr::RegisterPurchaseCallback("offer_", &SalePurchase::OnResumed, {});
}

// Static, because the SalePurchase that began this didn't survive the restart. All that is known
// comes from the store's record and from the offer found by token, if it still exists.
void SalePurchase::OnResumed(const StorePurchase& bought) {
    const std::optional<PromoConfig> offer = FindByToken(bought.token);
    // The crowns are taken from the store's record and not from the sale, so they are right even
    // when the offer is gone. Without an offer, the revenue goes out with an empty record.
    CashPurchase::ReportRevenue(bought, offer ? RevenueRecord{.total = offer->GetCostAmount() / 100.0,
                                                              .crownsPurchased = bought.crowns,
                                                              .sale = offer->saleId,
                                                              .package = offer->GetPackageId()}
                                              : RevenueRecord{});
    Say("purchase_successful_generic");
    PlayerModel* player = Main::pm();
    if (!player) return;
    CashPurchase::CountPaidCrowns(bought.crowns, bought.crowns);
    if (!offer) return Main::SavePlayerModel();  // bought out
    TellConditionalSales(*player, *offer);
    const auto& deal = Main::gameConfig().ageUpDealConfig;
    // Compares tokens because another deal may have taken the place of the bought one, and that
    // must stay open.
    if (deal && deal->GetToken() == bought.token) WinMgr::EndAgeUpDeal();
    Main::SavePlayerModel();
}

void SalePurchase::OnFailed(bool isCancelled) const {
    if (m_entry.IsAgeUpDeal()) PromoWinController::isPurchasingAUD = false;
    const bool isByRestart = Main::Context().coversSoftReset;  // which cancels purchases, too
    // Only a player who cancelled is led back to the offers. Other failures, and cancellations
    // caused by a restart, open no window here.
    if (isCancelled && !isByRestart) ReturnToOffers(m_entry.hash);
}

}  // namespace game
