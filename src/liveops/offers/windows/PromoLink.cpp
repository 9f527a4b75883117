/*
 * Turns a promo link into the open offers window or a message of refusal. OpenLinkedOffer, listed
 * under the action "promo", first turns away players who are busy elsewhere, then builds an entry
 * from promoType and id. The entry's own IsValid decides between Open and Refuse, and the branch
 * that built the entry may have picked a more fitting reason. Open shows the window before it
 * counts and reports the view, because the report reads from the window.
 */
#include <string>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/StoreEvents.h"
#include "services/platform/DeepLinkHandler.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

// Links to an offer, such as city://open/type=promo&promoType=sale&id=abc. The link only names it: what it is, and
// whether it can be had, say its record and the time.
namespace game {
namespace {

using Kind = OfferEntry::Kind;

// The reason is a text key: its text is looked up first and then put into the general message.
void Refuse(const char* reason) {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("deep_link_error_message", MiscMessageMgr::GetWithLoc(reason)));
}

// Returns the error text for a deal that has expired, or for which the player doesn't qualify.
const char* WhyNoDeal(int32_t id) {
    const auto& deals = Main::gameConfig().specialDeals;
    const int32_t turn = Main::pm()->GetSpecialDealIndex();
    // A turn outside the list counts as 0: with 5 deals, turn 3 stays 3, while -1 and 5 become 0.
    // In an empty list index 0 isn't below the size, so the next line doesn't read an element.
    const size_t index = turn < 1 || turn >= static_cast<int32_t>(deals.size()) ? 0 : static_cast<size_t>(turn);
    const bool isItsTurn = index < deals.size() && deals[index]->id == id;
    const bool hasExpired = Main::pm()->GetSpecialDealExpireTime() < Main::getUnwarpedTime();
    return isItsTurn && !SpecialDealMgr::HasMetSpecialDealRequirements(id) && hasExpired
               ? "deep_link_popup_expired_error"
               : "deep_link_popup_reqs_not_met_error";
}

void Open(const OfferEntry& entry) {
    WinMgr::CloseUIs();
    // The fields of other kinds stay false or empty, as FindWanted in the window goes by the first
    // one that is set.
    WinMgr::ShowPromoWin({.fromSpecialDeal = entry.IsSpecialDeal(),
                          .specialDealID = entry.GetDealId(),
                          .fromTravelingMerchant = entry.kind == Kind::TravelingMerchant,
                          .displaySaleHash = entry.IsSale() ? entry.hash : "",
                          .fromSupplyDrop = entry.kind == Kind::SupplyDrop,
                          .supplyDropHash = entry.kind == Kind::SupplyDrop ? entry.hash : "",
                          .displayPromoHash = entry.kind == Kind::Promotion ? entry.hash : ""});
    // The window may have closed itself during its setup, so a view counts only if it is still
    // shown.
    const PromoWinController* window = WinMgr::promoWin(Load::Never);
    if (!window || !window->IsShown()) return;
    // SetupWindow counts just those entries that the window chose by itself, so a linked one is
    // counted here.
    Main::pm()->AddPromoWinViewCount(entry.hash);
    using Source = MultiwinEvent::Source;
    using TabGroup = MultiwinEvent::TabGroup;
    MultiwinEvent& report = Analytics::GetEvent<MultiwinEvent>();
    if (entry.kind == Kind::SupplyDrop) return report.Open(TabGroup::events, Source::player_open, "supply_drop", "");
    if (entry.kind == Kind::TravelingMerchant)
        return report.Open(TabGroup::sales, Source::deep_link, "traveling_merchant", "");
    // For the other kinds the window tells tab, picture and package, which describe the entry it
    // has really opened.
    report.Open(window->GetCurrentTabGroup(), Source::deep_link, window->GetCurrentSplashURL(),
                window->GetCurrentPackageId());
}

void OpenLinkedOffer(const DeepLinkParameters& parameters) {
    // A missing parameter reads as empty text, so a link without promoType ends in the log message
    // at the bottom.
    const auto get = [&parameters](const char* key) {
        const std::string* value = parameters.Find(key);
        return value ? *value : std::string();
    };
    if (WinMgr::IsActive(WindowId::mapEditorWin)) return Refuse("deep_link_map_editor_error");
    if (GlobalVars::inStartPlayerAttack) return Refuse("deep_link_battle_error");
    if (Main::pm()->IsInFTUE()) return Refuse("deep_link_ftue_error");
    const std::string type = get("promoType"), id = get("id");
    // This reason holds unless a branch below replaces it, and it is used only if the entry turns
    // out invalid.
    const char* refusal = "deep_link_popup_reqs_not_met_error";
    OfferEntry entry;
    if (type == "specialdeal") {
        const int32_t deal = Util::ParseInt(id, SpecialDealMgr::NO_DEAL);
        // Such an id is logged, and the player gets no message.
        if (deal == SpecialDealMgr::NO_DEAL) return DBG::Log("Invalid Special Deal ID: {0}", DBG::WARN, DBG::Main, id);
        entry = OfferEntry::OfDeal(deal);
        refusal = WhyNoDeal(deal);
    } else if (type == "ageup") {
        entry = OfferEntry::OfSale(GlobalVars::AgeUpDealHash);
    } else if (type == "merchant" || type == "supplydrop") {
        // There is one merchant and one supply drop at a time, named by the global hashes, so the
        // link's id is ignored here.
        entry = type == "merchant" ? OfferEntry{Kind::TravelingMerchant, GlobalVars::TravelingMerchantHash}
                                   : OfferEntry{Kind::SupplyDrop, GlobalVars::SupplyDropHash};
        refusal = "deep_link_popup_expired_error";
    } else if (type == "popup" || type == "sale") {
        // Both words are treated alike, and the record decides: promoType=popup with the id of a
        // sale still opens as a sale.
        entry = {PromoConfig::FindSale(id) ? Kind::Sale : Kind::Promotion, id};
    } else {
        return DBG::Log("Promo type {0} does not exist", DBG::WARN, DBG::Main, type);
    }
    entry.IsValid() ? Open(entry) : Refuse(refusal);
}

const DeepLinkActions PROMO_LINK = {{"promo", OpenLinkedOffer}};

}  // namespace
}  // namespace game
