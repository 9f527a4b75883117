/*
 * Applies the part of a sync reply that tells what the player has been given or has bought.
 * ApplyPossessions takes the server's counts first, then lifts the block on buying deals, then
 * announces gifts and finally purchases made elsewhere. The order matters: PurchaseMgr refuses
 * deals while the sync is awaited and afterwards judges by the player's stats, so these must be up
 * to date by then. Gifts are also logged and noted in the player model, while purchases only
 * produce messages.
 */
#include <fmt/ranges.h>

#include <string>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

// Does more than name the gift: it logs it, adds the quantity to GIFTED_GEMS and saves. GEMS
// itself is not added to here, only read for the log. The returned name is the crown icon.
std::string NameOfCrownGift(PlayerModel& pm, int32_t quantity) {
    Analytics::GiftEvent(TagEnum::GEMS, quantity, pm.GetTotalStat(TagEnum::GEMS));
    pm.SimAdd(TagEnum::GIFTED_GEMS, quantity);
    Main::SavePlayerModel();
    return std::string(UIMarkup::gemsIcon);
}

// `deals` has one number for each deal; 0 means that it wasn't given.
std::vector<std::string> NamesOfGivenDeals(const JsonValue& deals) {
    std::vector<std::string> names;
    for (int32_t i = 0; i < deals.Count(); ++i) {
        if (deals[i].ToInt() == 0) continue;
        // Analytics counts deals from 0 but the configs from 1. For the list 0, 1 the second entry
        // is logged as 1 and looked up as 2. A deal without a config is still logged, but adds no
        // name.
        Analytics::SpecialDealGiftEvent(i);
        if (const SpecialDealConfig* deal = SpecialDealConfig::Get(i + 1)) names.push_back(deal->GetTitleLabel());
    }
    return names;
}

void ApplyGift(PlayerModel& pm, const JsonValue& gift) {
    const bool isCrowns = gift["item"].ToText() == "CROWNS";
    const int32_t quantity = gift["quantity"].ToInt();
    std::vector<std::string> names;
    if (isCrowns)
        names.push_back(NameOfCrownGift(pm, quantity));
    else if (gift["item"].ToText() == "SPECIALDEALS" && gift["specialDealsList"].IsList())
        names = NamesOfGivenDeals(gift["specialDealsList"]);
    // A negative quantity takes crowns away. It has been booked above like a gift, but the player
    // gets no popup about it.
    if (isCrowns && quantity < 0) return;
    // Two or more names choose the plural text, joined as "A, B". With one name or none the
    // singular text is used.
    Util::GenericPopup(MiscMessageMgr::GetWithLoc("popup_gift_received_title"),
                       MiscMessageMgr::GetWithLoc(names.size() > 1 ? "multiple_deals_received" : "popup_gift_received",
                                                  NumericFormatter::ToDelimitedString(quantity),
                                                  fmt::format("{}", fmt::join(names, ", "))));
}

// Purchases made elsewhere: element 0 is crowns, element 2 VIP points.
void ApplyPurchases(const JsonValue& purchases) {
    if (purchases.Count() == 0 || !purchases.IsList()) return;
    // Both numbers only feed the messages below; no balance changes here.
    const int32_t crowns = purchases[0].ToInt(), points = purchases[2].ToInt();
    DBG::Log("[Player] PURCHASES RETURNED! crowns = {0}", DBG::INFO, DBG::Player, crowns);
    if (crowns > 0)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
            "purchasedresource_purchased",
            NumericFormatter::ToDelimitedString(crowns) + " " + UIMarkup::GetResourceTextIcon(TagEnum::GEMS)));
    if (points > 0)
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("popup_gift_received",
                                                      NumericFormatter::ToDelimitedString(points),
                                                      MiscMessageMgr::GetWithLoc("resource_text_vip_points")));
}

void ApplyPossessions(PlayerModel& pm, const JsonValue& data) {
    const JsonValue& crowns = data["crownsAndStarter"];
    if (crowns.IsMap()) {
        pm.SetServerStats(crowns["serverCrowns"].ToInt(), crowns["serverDeals"]);
        // Runs only when the server lists deals, and after SetServerStats has received them.
        if (!crowns["serverDeals"].Items().empty()) Main::EnsurePurchases();
    }
    // Happens even if the reply had no crowns, so that one incomplete reply doesn't keep deals
    // blocked.
    SpecialDealMgr::ResetWaitingForSync();
    // Gifts change and save the player model, so they are passed over until it has been loaded.
    if (pm.HasBeenLoaded())
        for (const JsonValue& entry : data["gifts"].Items()) ApplyGift(pm, entry["gift"]);
    ApplyPurchases(data["purchases"]);
}

SYNC_READER(GIFTS, [](const SyncReply& reply) { ApplyPossessions(reply.pm, reply.data); });

}  // namespace
}  // namespace game
