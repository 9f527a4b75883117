/*
 * Carries one trade with the traveling merchant from the tap to the server's answer. Begin picks
 * the trade and turns away what cannot go ahead; then a video, a top-up popup or a consent popup
 * leads by callback to MakePurchase, which checks again and takes the lock s_trade. Paid trades
 * first ask the server; after that Exchange changes the local model, saves it and sends the
 * confirmation. The answer ends in Finish or FailExchange, which release the lock and refresh the
 * merchant window.
 */
#include "liveops/merchant/MerchantTrade.h"

#include <algorithm>
#include <memory>
#include <string>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/VideoSettings.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/MysteryBox.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/merchant/windows/TravelingMerchantWinController.h"
#include "liveops/merchant/windows/WinMgrMerchant.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/store/AdMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "progression/museum/Artifact.h"
#include "server/RequestLock.h"
#include "server/ServerHooks.h"
#include "server/requests/ServerStore.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/AdEvents.h"
#include "services/analytics/events/DialogEvents.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/ArchiveHelper.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableConfig.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilItemKeys.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilResourceMessages.h"

namespace game {
namespace {

// The trade that the player has tapped, and the visit that it belongs to.
struct ChosenTrade {
    // Shared ownership keeps the trade alive in popup, video and server callbacks, even when a
    // sync has dropped the visit that held it.
    std::shared_ptr<TravelingMerchantSaleItem> item;
    // The visit's hash at the time of the tap. InVisit compares it with the present one, because
    // another visit may use the same slot number for different goods.
    std::string visit;

    const TravelingMerchantSaleItem* operator->() const { return item.get(); }
    // As the present visit has it; null once it is over.
    TravelingMerchantSaleItem* InVisit() const {
        // The result can be another object than item, with a newer numPurchased. The visit owns
        // it, so use the pointer at once and don't keep it across a callback.
        const auto& config = Main::gameConfig().travelingMerchantConfig;
        return config && visit == GlobalVars::TravelingMerchantHash ? config->GetSaleItem(item->slotId).get() : nullptr;
    }
};

// Taken in MakePurchase and not in Begin, so an open popup or video doesn't block other trades. If
// several reach MakePurchase, the first one holds the lock and the later ones are dropped.
RequestLock s_trade;

void Say(const char* id) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id));
}
template <class... Args>
void Say(const char* id, const Args&... args) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(id, args...));
}

int32_t InStock(TagEnum currency) {
    return Main::pm()->GetTotalStat(currency);
}

// The goods as a message names them: an icon tells resources and trade goods.
std::string IconOrName(const TravelingMerchantSaleItem& trade) {
    const bool hasIcon = Util::IsResource(trade.tag) || Util::IsCollectible(trade.tag);
    return hasIcon ? UIMarkup::GetResourceTextIcon(trade.tag) : WinMgr::GetDisplayName(trade);
}

// The lock changes before the window is refreshed, so that IsUnderWay already gives the new state
// during the refresh.
void SetUnderWay(bool isUnderWay) {
    isUnderWay ? void(s_trade.TryHold()) : s_trade.Release();
    WinMgr::UpdateTravelingMerchantWin();
}

// Also serves the early checks of MakePurchase, which run before the lock is taken; the release
// then meets a free lock.
void Fail(const TravelingMerchantSaleItem& trade) {
    Say("traveling_merchant_trade_fail");
    Analytics::ErrorEvent("trade_merchant_error", "MakePurchase", trade.key);
    SetUnderWay(false);
}

// --- the exchange. Model and confirmation travel in one batch, so that a crash loses neither side of it.

int32_t GiveResource(const TravelingMerchantSaleItem& trade) {
    PlayerModel& player = *Main::pm();
    // Reported before SimAdd, so that wallet_size is the balance without the new goods.
    Analytics::EarnEvent({.action = "buy",
                          .category = "purchase",
                          .classification = "traveling_merchant",
                          .currency = trade.tag,
                          .free_amount = trade.amount,
                          .paid_amount = trade.amount,
                          .wallet_size = player.GetTotalStat(trade.tag),
                          .cap = player.GetTotalMaxStat(trade.tag)});
    // SimAdd's result is taken as the part that was not added. Of 500 bought with 120 left over,
    // 380 count as given, and only those go into the event progress and the refund record.
    const int32_t given = trade.amount - player.SimAdd(trade.tag, trade.amount);
    Util::UpdateResourceEventProgress(trade.tag, given);
    return given;
}

// Only warns; the trade goes on either way. Trades paid in GEMS get no warning.
void WarnOfFullArchive(const TravelingMerchantSaleItem& trade) {
    if (!Util::IsArchiveItem(trade.key) || trade.costKey == TagEnum::GEMS ||
        !Util::ArchiveOverCapacityCheck({trade.tag, trade.level}, trade.amount))
        return;
    const ConsumableConfig* item = ConsumableConfig::Get(trade.tag);
    Say("collectible_capacity_reached", "", UIMarkup::errorColor,
        item ? item->GetLevelDisplayName(trade.level) : std::string(), UIMarkup::endMarkup);
}

// Takes the price. Returns the refund that the server owes if it refuses the trade; for crowns it includes their
// origin.
JsonValue Pay(const TravelingMerchantSaleItem& trade) {
    PlayerModel& player = *Main::pm();
    // Nothing is taken for a video, so the empty map records no refund.
    if (trade.IsVideoTrade()) return JsonValue::MakeMap();
    if (trade.costKey == TagEnum::RUBIES) {  // which the server holds
        if (!GlobalVars::EnableAllianceCurrency)
            DBG::Log(
                "[ERROR] Alliance currency is turned off but there's a traveling merchant sale that uses Rubies! "
                "SlotID={0}",
                DBG::ERROR, DBG::Player, trade.slotId);
        // The map stays empty here too, although rubies have been taken: FailExchange adds them
        // back itself.
        player.sm.SimSub(trade.costKey, trade.costAmount);
        return JsonValue::MakeMap();
    }
    return RefusedPayments::Pay(trade.costKey, trade.costAmount);
}

// Has to run before Pay, since wallet_size reads the stock of the currency as it is before the
// price is taken.
void ReportTrade(const TravelingMerchantSaleItem& trade) {
    if (!trade.IsVideoTrade())
        Analytics::SpendEvent({.action = "buy",
                               .category = "sale",
                               .classification = "traveling_merchant",
                               .currency = trade.costKey,
                               .cost = trade.costAmount,
                               .objectName = trade.key,
                               .objectLevel = trade.level,
                               .wallet_size = InStock(trade.costKey),
                               .cap = Main::pm()->GetTotalMaxStat(trade.costKey)});
    auto& popup = Analytics::GetEvent<PopupEvent>(WinMgr::TravelingMerchantWin(Load::Never));
    popup.SetDetails(std::to_string(trade.slotId), trade.key);
    popup.Click("trade");
}

// What the player's own storages have paid and got, the server's refund has put right.
void FailExchange(const TravelingMerchantSaleItem& trade) {
    // The counterpart of the SimSub in Pay. Any change to how rubies are taken there needs the
    // same change here.
    if (trade.costKey == TagEnum::RUBIES) Main::pm()->sm.SimAdd(trade.costKey, trade.costAmount);
    Fail(trade);
}

// Suppose countBefore is 2. If no sync has come, the count rises from 2 to 3; if a sync has
// already brought 3, the maximum keeps it at 3 instead of making it 4. When the visit is over
// there is no count to correct, but the statistics and the message still follow.
void Finish(const ChosenTrade& trade, int32_t countBefore) {
    QuestMgr::AddLifetimeStat(TagEnum::merchant_trades_made, 1);
    Main::pm()->UpdateEventProgress(TagEnum::event_merchant_trades_made, 1);
    // A sync may have counted it already.
    if (TravelingMerchantSaleItem* counted = trade.InVisit())
        counted->numPurchased = std::max(counted->numPurchased, countBefore + 1);
    Say(Util::IsConsumable(trade->tag) ? "traveling_merchant_trade_success_archive"
                                       : "traveling_merchant_trade_success",
        trade->GetDisplayNameWithAmount());
    // Comes after the new count is set, so that the refreshed window can show how many trades are
    // left.
    SetUnderWay(false);
    Main::SavePlayerModel();
}

void Exchange(const ChosenTrade& trade) {
    ReportTrade(*trade.item);
    const bool isResource = Util::IsResource(trade->tag);
    if (!isResource) WarnOfFullArchive(*trade.item);
    // Pay comes before AddGiven because it creates the refund record to which the given resources
    // are then added.
    JsonValue spend = Pay(*trade.item);
    // Goods other than resources are not added to the model here, so they also leave no entry in
    // the refund record.
    const int32_t given = isResource ? GiveResource(*trade.item) : 0;
    if (given > 0) RefusedPayments::AddGiven(spend, trade->tag, given);
    // The model is saved and its queue flushed before the confirmation is added; FlushAllBatches
    // below then sends what has gathered. Moving the confirmation ahead of these lines would break
    // that order.
    Main::SavePlayerState();
    Main::SavePlayerModel();
    Main::FlushPersistenceQueues();
    // Prefers the present visit, since a sync may have replaced the tapped object and left its
    // count behind.
    const int32_t countBefore = trade.InVisit() ? trade.InVisit()->numPurchased : trade->numPurchased;
    // The callback copies the whole ChosenTrade, although trade is a reference here, so it can
    // outlive this call.
    ServerHVMREST::ConfirmMerchantPurchase(trade->slotId, trade.visit, spend,
                                           [=](const JsonValue& data, bool isDeclined) {
                                               // The answer may come when there is no player model
                                               // any more, and both outcomes below need one.
                                               if (!Main::pm()) return;
                                               // Mail is taken over before the outcome is looked
                                               // at, so mail that comes with a refusal arrives as
                                               // well.
                                               if (const JsonValue& mail = data["mailbox"]["mail"]; mail.IsList())
                                                   ServerLayer().UpdatePlayerMailInventory(mail);
                                               isDeclined ? FailExchange(*trade.item) : Finish(trade, countBefore);
                                           });
    ServerHVMREST::FlushAllBatches();
}

// Runs some time after the tap, from popups and videos, so everything is checked again.
void MakePurchase(const ChosenTrade& trade) {
    if (s_trade.IsHeld()) return;
    // The limit is judged by the present visit, whose count may be newer, while price and goods
    // stay those the player tapped.
    const TravelingMerchantSaleItem* present = trade.InVisit();
    // A video has no balance to compare, so the stock check is left out for it.
    const bool isPaid = trade->IsVideoTrade() || InStock(trade->costKey) >= trade->costAmount;
    if (!present || !present->HasTradesLeft() || !isPaid) return Fail(*trade.item);
    SetUnderWay(true);
    if (trade->IsVideoTrade()) return Exchange(trade);
    // Sends waiting changes first, among them goods that BuyThroughGoods has just added, before
    // the server is asked about the trade.
    Main::FlushPersistenceQueues();
    ServerHVMREST::FlushAllBatches();
    ServerHVMREST::TravelingMerchantMakePurchase(trade->slotId, [trade](bool isGood) {
        if (!Main::pm()) return;
        // The stock is read again because it may have changed while the server was answering.
        // Until here nothing has been taken, so Fail has nothing to give back.
        const bool canPay = isGood && InStock(trade->costKey) >= trade->costAmount;
        canPay ? Exchange(trade) : Fail(*trade.item);
    });
}

// --- what is missing of the price

void BuyThroughGoods(const ChosenTrade& trade) {
    PlayerModel& player = *Main::pm();
    // Worked out anew, because the stock may have changed while the popup was open. If nothing is
    // missing any more, no crowns are spent.
    const int32_t missing = trade->costAmount - InStock(trade->costKey);
    if (missing < 1 || !trade.InVisit()) return MakePurchase(trade);  // which refuses when the merchant has left
    // Multiplied in 64 bits: 50,000 missing goods at 50,000 crowns each make 2.5 billion, more
    // than an int32_t holds. Once the next check passes, the sum is no larger than the player's
    // stock, so the cast back to 32 bits below loses nothing.
    const int64_t crowns = int64_t{missing} * Collectible::GetCrownValue(trade->costKey);
    if (InStock(TagEnum::GEMS) < crowns) return WinMgr::NotEnoughCrowns();
    Analytics::EarnEvent({.action = "buy",
                          .category = "rare",
                          .classification = "traveling_merchant",
                          .currency = trade->costKey,
                          .base_amount = missing,
                          .objectName = trade->key,
                          .objectLevel = 1,
                          .paid_amount = missing,
                          .wallet_size = InStock(trade->costKey),
                          .cap = player.GetTotalMaxStat(trade->costKey)});
    Analytics::SpendEvent({.action = "finish",
                           .category = "recipe",
                           .classification = "traveling_merchant",
                           .currency = TagEnum::GEMS,
                           .cost = crowns,
                           .objectName = trade->key,
                           .objectLevel = 1,
                           .wallet_size = InStock(TagEnum::GEMS)});
    // From here the goods belong to the player, and they stay so even if MakePurchase then refuses
    // the trade.
    player.SimAdd(trade->costKey, missing);
    player.SimSubtract(TagEnum::GEMS, static_cast<int32_t>(crowns));
    Main::SavePlayerModel();
    MakePurchase(trade);
}

void OfferMissingGoods(const ChosenTrade& trade, int32_t missing) {
    // Without room for the missing goods no offer is made, and the trade ends here.
    if (!Collectible::CapacityCheck(trade->costKey, missing)) return;
    // Only for the text of the popup; BuyThroughGoods works out the charge again when the player
    // agrees.
    const int64_t crowns = int64_t{missing} * Collectible::GetCrownValue(trade->costKey);
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_goods_insufficient"),
                           MiscMessageMgr::GetWithLoc(
                               "popup_goods_use_crowns", UIMarkup::GetResourceTextIcon(trade->costKey),
                               trade->GetDisplayNameWithAmount(), crowns, UIMarkup::GetResourceTextIcon(TagEnum::GEMS)),
                           [trade] { BuyThroughGoods(trade); });
}

// Returns whether the player can pay. If not, offers the missing amount, or explains how to get it.
bool HasPrice(const ChosenTrade& trade) {
    // With a price of 120 and 90 in stock, 30 are missing; a stock of 120 or more gives zero or
    // less, and the trade can be paid.
    const int32_t missing = trade->costAmount - InStock(trade->costKey);
    if (missing < 1) return true;
    if (Util::IsCollectible(trade->costKey)) {
        OfferMissingGoods(trade, missing);
    } else if (trade->costKey != TagEnum::RUBIES) {
        // Like the offer of goods, this popup leads straight to MakePurchase, without the question
        // of AskForConsent.
        WinMgr::ShowResourceBuyPopup(missing, trade->costKey, [trade] { MakePurchase(trade); },
                                     {"travelingMerchant", {}, 1});
    } else {
        // Rubies are not sold here. With 30 missing and 40 pending, the player is told to collect
        // them; with only 20 pending, that they are not enough.
        const bool isWaiting = Main::pm()->sm.GetCurrencyPending(TagEnum::RUBIES) >= missing;
        Say(isWaiting ? "traveling_merchant_collect_war_loot" : "traveling_merchant_not_enough_resource",
            UIMarkup::rubiesIcon);
    }
    return false;
}

void AskForConsent(const ChosenTrade& trade) {
    const std::string amount = NumericFormatter::ToDelimitedString(trade->amount), goods = IconOrName(*trade.item);
    // Decides the word order: several consumables give the name and then "x15", other goods the
    // amount and then the icon or name.
    const bool isSeveral = trade->amount > 1 && Util::IsConsumable(trade->tag);  // "Wall manual x15", as on the card
    WinMgr::ShowOkCancelPopup(
        MiscMessageMgr::GetWithLoc("action_trade"),
        MiscMessageMgr::GetWithLoc("traveling_merchant_confirm", NumericFormatter::ToDelimitedString(trade->costAmount),
                                   UIMarkup::GetResourceTextIcon(trade->costKey), isSeveral ? goods : amount,
                                   isSeveral ? "x" + amount : goods),
        [trade] { MakePurchase(trade); }, {});
}

void WatchVideo(const ChosenTrade& trade) {
    if (AdMgr::InVideoAd) return;
    const auto watch = [trade] {
        Analytics::GetEvent<FyberEvent>().MerchantVideoClick(trade->key);
        // A true result ends the matter here: MakePurchase is left to the callback, and the model
        // is saved.
        if (AdMgr::ShowVideo(
                GlobalVars::MerchantIronSourcePlacement, [trade] { MakePurchase(trade); },
                &WinMgr::UpdateTravelingMerchantWin))
            return Main::SavePlayerModel();
        // The error message is kept for the case that no video is available; if one is, the failed
        // start passes silently.
        if (AdMgr::IsVideoAvailable()) return;
        Analytics::GetEvent<FyberEvent>().VideoNotAvailable(FyberEvent::Place::Merchant);
        Say("video_ad_error");
    };
    AdMgr::CheckATTStatus(watch, "traveling_merchant", false);
}

}  // namespace

void MerchantTrade::Begin(int32_t slotId) {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    // Without a visit the item is null, which the check below reports. The fields of trade must
    // not be read before that check.
    const ChosenTrade trade{visit ? visit->GetSaleItem(slotId) : nullptr, GlobalVars::TravelingMerchantHash};
    if (s_trade.IsHeld()) return;
    if (!trade.item) {
        DBG::Log("Traveling Merchant: sale item was null slot id: {0}", DBG::SEVERE, DBG::Player, slotId);
        return Say("traveling_merchant_trade_fail");
    }
    if (!trade->HasTradesLeft()) return Say("traveling_merchant_too_many", WinMgr::GetDisplayName(*trade.item));
    // Either side of the trade is enough to require the embassy, whether the national goods are
    // received or paid.
    if ((Util::IsNationalCollectible(trade->tag) || Util::IsNationalCollectible(trade->costKey)) &&
        !Util::HasActiveEmbassy())
        return Say("inventory_national_trade_goods_embassy_error");
    // Filling the storage exactly is allowed: with a maximum of 1,000 and 950 in stock, 50 pass
    // and 100 are refused. The sum is made in 64 bits so that it cannot overflow.
    if (Util::IsResource(trade->tag) &&
        Main::pm()->GetMaxResourceQuantity(trade->tag) < int64_t{InStock(trade->tag)} + trade->amount)
        return Util::ShowCantHoldResourceMessage(trade->tag);
    if (trade->IsVideoTrade()) return WatchVideo(trade);
    // When HasPrice returns false, it has already shown the player an offer or a reason, so
    // nothing more is said here.
    if (HasPrice(trade)) AskForConsent(trade);
}

// Stays false while a popup or video is still open, since the lock is taken only in MakePurchase.
bool MerchantTrade::IsUnderWay() {
    return s_trade.IsHeld();
}

}  // namespace game
