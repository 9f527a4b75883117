/*
 * Sells the packages of sales and conditional offers, for crowns through an action and for money
 * through the store's tables, and lets money purchases charge up sales and add crown bonuses. Each
 * way of buying looks for its package among the offers that run now for the player's age and
 * counts the purchase in an OfferState, which moves the offer on to its next package. FindFault
 * decides for both kinds of payment whether a package can be had. PayEarnedSales later hands out
 * the free packages of charged-up sales that have ended.
 */
#include <algorithm>

#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/offers/OfferRecords.h"
#include "features/store/Store.h"

// What players buy from sales, for crowns or for money, and what that brings nearer; see docs/protocol/offers.md.
namespace gameserver {
namespace {

// Holds a copy of the offer, because the list that FindPackage searches is gone when it returns.
// The copy still points to the same rules.
struct OfferedPackage {
    Offer offer;
    int32_t index;
    const JsonValue& Rules() const { return offer.Package(index); }
};

// Returns the first match, sales before conditional offers. Only offers that run now and fit the
// player's age are searched, so an empty result can also mean that the sale has just ended.
template <class Match>
std::optional<OfferedPackage> FindPackage(Call& call, Match match) {
    const int32_t age = ReadAge(call, call.player);
    for (const char* kind : {"sales", "conditional"})
        for (const Offer& offer : Offer::List(kind, call.now, age))
            for (int32_t index = 0; index < offer.CountPackages(); ++index)
                if (match(offer, index)) return OfferedPackage{offer, index};
    return std::nullopt;
}

// Returns why the player can't buy it now, or an empty text.
std::string FindFault(Call& call, const OfferedPackage& package) {
    const Offer& offer = package.offer;
    const OfferState state(call, call.player, offer.hash);
    const bool isConditional = offer.rules->Has("conditions");
    // A conditional offer has no "end" until ActivateSale sets one. It then reads as 0, so the
    // offer can't be bought before its time has begun.
    if (isConditional && state["end"].ToLong() <= call.now) return "it doesn't run";
    // Packages are sold in order: while Step() is 1, package 0 is over and package 2 is still to
    // come.
    if (package.index != state.Step()) return "it isn't its turn";
    if (state.IsBoughtOut(offer)) return "nothing is left of it";
    return ReadCharge(offer, state).IsChargeUpSaleLocked() ? "it isn't charged up" : "";
}

// --- for crowns

std::string FindFaultOfPayment(const JsonValue& package, const JsonValue& spend) {
    if (package["resourceType"].ToText() != "GEMS") return "it isn't sold for crowns";
    const bool isPrice =
        spend["resource"].ToText() == "GEMS" && spend["resourceAmount"].ToLong() == package["costAmount"].ToLong();
    return isPrice ? "" : "that isn't its price";
}

// The crowns were saved with the request, in one batch.
Reply BuyForCrowns(Call& call, const Action& action) {
    const std::string id = action.data["packageID"].ToText(), sale = action.data["saleID"].ToText();
    const JsonValue& spend = action.data["spend"];
    // The client names the sale by its id, not by the hash of a run, so this finds whichever run
    // is on now.
    const auto package = FindPackage(
        call, [&](const Offer& offer, int32_t index) { return offer.id == sale && PackageIdOf(offer, index) == id; });
    std::string fault = package ? FindFault(call, *package) : "no such offer";
    // An empty fault means that a package was found, so it can be dereferenced from here on.
    if (fault.empty()) fault = FindFaultOfPayment(package->Rules(), spend);
    if (!fault.empty()) return Reply::Decline(fault);
    OfferState(call, call.player, package->offer.hash).CountPurchase(package->offer, package->index);
    PayGoods(call, GoodsOf(package->Rules()["items"], ReadAge(call, call.player)));
    Reply reply{.data = JsonValue::MakeMap()};
    AddPossessions(call, reply.data);
    return reply;
}

// --- for money

// Without a token the client only asks for the price, and any offer with the product will do.
std::optional<Product> FindProduct(Call& call, const std::string& product, const std::string& token) {
    if (const JsonValue& price = Rules()["offers"]["originalPrices"][product]; !price.IsNull() && token.empty())
        return Product{.cents = price.ToLong()};
    const auto package = FindPackage(call, [&](const Offer& offer, int32_t index) {
        return offer.Package(index)["product"].ToText() == product &&
               (token.empty() || offer.PackageHash(index) == token);
    });
    // A token stands for one package of one run and is checked like a purchase for crowns. A mere
    // question about the price is answered even if it isn't the package's turn.
    if (!package || (!token.empty() && !FindFault(call, *package).empty())) return std::nullopt;
    const JsonValue& rules = package->Rules();
    return Product{.title = Translate(call.database, call.player, rules)["saleName"].ToText(),
                   .cents = rules["costAmount"].ToLong(),
                   .vipPoints = rules["vipPoints"].ToLong(),
                   .items = GoodsOf(rules["items"], ReadAge(call, call.player))};
}

// Goes by the token alone, which names the run as well as the package, such as "spring_5:0".
void CountProduct(Call& call, const std::string&, const std::string& token) {
    const auto package =
        FindPackage(call, [&](const Offer& offer, int32_t index) { return offer.PackageHash(index) == token; });
    if (package) OfferState(call, call.player, package->offer.hash).CountPurchase(package->offer, package->index);
}

// --- what purchases for money bring

void ChargeSales(Call& call, const std::string&, const Product& product) {
    for (const Offer& offer : Offer::List("sales", call.now, ReadAge(call, call.player))) {
        OfferState state(call, call.player, offer.hash);
        game::ChargeUpConfig charge = ReadCharge(offer, state);
        if (charge.pointsGoal < 1 || state.IsBoughtOut(offer)) continue;
        const auto cents = static_cast<int32_t>(product.cents);
        // The points change only in this copy. Set stores them and also marks the state as
        // changed, so that the next sync sends the sale again.
        if (!charge.IncrementChargeUpPoints(cents, static_cast<double>(call.now))) continue;
        state.Set("points", charge.currentPoints);
        state.Set("charged", charge.pointsLastModifiedMs);
    }
}

// Packages of crowns hold more if such a sale ran at the payment, or ended while the player was still paying.
void PayCrownBonus(Call& call, const std::string& product, const Product& content) {
    constexpr int64_t LONGEST_PAYMENT = 600'000;  // milliseconds
    const auto bonusAt = [&](int64_t time) {
        int64_t crowns = 0;
        // Age 1 leaves out crown sales with a higher "firstAge"; AddCrownSale lists them the same
        // way. The crowns of overlapping sales add up.
        for (const Offer& sale : Offer::List("crownSales", time, 1))
            crowns += (*sale.rules)["products"][product]["crowns"].ToLong();
        return crowns;
    };
    // Paid at 12:05 for a sale that ended at 12:00: nothing is found at 12:05, but 11:55 still
    // lies in the sale, so its crowns are paid. The earlier time counts only if the first gives
    // nothing, so two sales in a row don't both pay.
    const int64_t atPayment = bonusAt(content.paidAt);
    AddAmount(call.database, call.player, "serverCrowns",
              atPayment > 0 ? atPayment : bonusAt(content.paidAt - LONGEST_PAYMENT));
}

const ActionTable OFFER_ACTIONS = {{"resourceSalePurchase", BuyForCrowns}};
const ProductSources OFFER_PRODUCTS = {{"offer", FindProduct, CountProduct, true}};
const PurchaseListeners OFFER_LISTENERS = {{ChargeSales}, {PayCrownBonus}};

}  // namespace

void PayEarnedSales(Call& call) {
    const int64_t age = ReadAge(call, call.player);
    const std::vector<Offer> running = Offer::List("sales", call.now, age);
    for (const JsonValue& rules : Rules()["offers"]["sales"].Items()) {
        // Leaves sales that can be charged up and whose first package is free.
        if (rules["pointGoal"].ToInt() < 1 || rules["packages"][0]["costAmount"].ToLong() > 0) continue;
        const std::string id = rules["id"].ToText();
        std::vector<Offer> ended;
        // For the id "spring" the range holds "spring_0" as well as "spring_12". A run has a row
        // only once some state was saved, such as points.
        auto runs = call.database.Query(
            "SELECT hash FROM offers WHERE player = ? AND hash > ? AND hash < ? AND data ->> '$.bought' IS NULL",
            call.player, id + "_", id + "_:");  // the character after the digits
        // Runs still on are left to the player. The rows are read to the end before CountPurchase
        // writes to the same table. Start and end can be 0, as nothing below reads them.
        while (runs.Next())
            if (std::ranges::count(running, runs.Text(0), &Offer::hash) == 0)
                ended.push_back({&rules, id, runs.Text(0), 0, 0});
        for (const Offer& offer : ended) {
            OfferState state(call, call.player, offer.hash);
            if (ReadCharge(offer, state).IsChargeUpSaleLocked()) continue;
            // Sets "bought", which keeps this run out of the next query, so it is paid once.
            state.CountPurchase(offer, 0);
            PayGoods(call, GoodsOf(offer.Package(0)["items"], age));
        }
    }
}

}  // namespace gameserver
