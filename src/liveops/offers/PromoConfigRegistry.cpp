/*
 * Keeps two lists of offer hashes, one for sales and one for promotions, and answers lookups by
 * hash, sale id or package id from the current GameConfig. SetHashLists fills the lists and
 * SortHashes must follow it, because filling leaves them in the order of the configuration. The
 * lists hold hashes, not offers, so a question that starts from a list looks the offer up again. A
 * new window order or changed priorities show in the lists only after SortHashes runs again.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"

// All offers that there are now: their order, and questions about them.
namespace game {
namespace {

struct OfferLists {
    // Until the server sends another.
    PromoConfig::Order windowOrder{PromoConfig::DEFAULT_ORDER.begin(), PromoConfig::DEFAULT_ORDER.end()};
    std::vector<std::string> saleHashes, promoHashes;
};
// The static is built on the first call, which is also when windowOrder copies DEFAULT_ORDER.
OfferLists& Lists() {
    static OfferLists lists;
    return lists;
}

void AppendHashes(std::vector<std::string>& hashes, const GameConfig::Offers& offers) {
    for (const auto& [hash, offer] : offers) hashes.push_back(hash);
}

// Sorts ascending by GetPlace, so smaller pairs come first: (1, 5), (0, 9), (-1, 2) ends as (-1,
// 2), (0, 9), (1, 5). Each place is worked out once, before sorting, instead of looking offers up
// in every comparison.
template <class Find>
void SortByPlace(std::vector<std::string>& hashes, Find find) {
    std::vector<std::pair<std::pair<int32_t, int32_t>, std::string>> places;
    for (std::string& hash : hashes) {
        const auto offer = find(hash);
        // A hash without an offer gets (0, 0), so it sorts among the first category of the window
        // order. The lookup above has to come before the move, which gives the string away.
        places.emplace_back(offer ? PromoConfig::GetPlace(*offer) : std::pair(0, 0), std::move(hash));
    }
    // Only the place is compared. Offers with equal places keep the order in which SetHashLists
    // added them, and that needs the stable sort.
    std::ranges::stable_sort(places, {}, &decltype(places)::value_type::first);
    std::ranges::transform(places, hashes.begin(), [](auto& entry) { return std::move(entry.second); });
}

// Runs for each sale of either sort, by its hash, until one answers true.
template <class Visit>
bool AnySale(Visit visit) {
    // Plain sales are visited before conditional ones, so a visitor that stops at its first match
    // prefers a plain sale.
    for (const auto* sales : {&Main::gameConfig().saleConfigs, &Main::gameConfig().conditionalSaleConfigs})
        for (const auto& [hash, sale] : *sales)
            if (visit(hash, *sale)) return true;
    return false;
}

// The member pointer selects what is compared, so one search serves both packageId and
// packageHash. The result points into sale.packages and is valid only while that vector is
// unchanged.
const SaleConfig* FindPackage(const PromoConfig& sale, std::string_view id, std::string SaleConfig::*field) {
    const auto package = std::ranges::find(sale.packages, id, field);
    return package == sale.packages.end() ? nullptr : &*package;
}

}  // namespace

// --- order

void PromoConfig::SetWindowOrder(Order order) {
    Lists().windowOrder = std::move(order);
}

const PromoConfig::Order& PromoConfig::GetWindowOrder() {
    return Lists().windowOrder;
}

// The first number is the index of the category in the window order, the second the priority
// within it. With the order {A, B}, an offer of B with priority 3 gets {1, 3}; a category that
// isn't listed gets {-1, 3} and so sorts before all listed ones.
std::pair<int32_t, int32_t> PromoConfig::GetPlace(const PromoConfig& offer) {
    const Order& order = GetWindowOrder();
    const auto place = std::ranges::find(order, offer.category);
    return {place == order.end() ? -1 : static_cast<int32_t>(place - order.begin()), offer.priority};
}

// Clears before appending, so it can run again after a new configuration. Sales and conditional
// sales share one list and are ranked against each other.
void PromoConfig::SetHashLists() {
    const GameConfig& config = Main::gameConfig();
    Lists().saleHashes.clear();
    AppendHashes(Lists().saleHashes, config.saleConfigs);
    AppendHashes(Lists().saleHashes, config.conditionalSaleConfigs);
    Lists().promoHashes.clear();
    AppendHashes(Lists().promoHashes, config.promoConfigs);
}

void PromoConfig::SortHashes() {
    SortByPlace(Lists().promoHashes, [](const std::string& hash) {
        const auto* offer = Main::gameConfig().promoConfigs.Find(hash);
        return offer ? *offer : nullptr;
    });
    SortByPlace(Lists().saleHashes, &FindSale);
}

// This is the list itself, not a copy: a later SetHashLists or SortHashes changes what the caller
// holds.
const std::vector<std::string>& PromoConfig::GetSortedSaleHashes() {
    return Lists().saleHashes;
}

const std::vector<std::string>& PromoConfig::GetSortedPromoHashes() {
    return Lists().promoHashes;
}

std::string PromoConfig::GetFirstPromoHash() {
    return Lists().promoHashes.empty() ? std::string() : Lists().promoHashes.front();
}

// --- by hash

std::shared_ptr<PromoConfig> PromoConfig::FindSale(const std::string& hash) {
    // A plain sale wins over a conditional one with the same hash.
    for (const auto* sales : {&Main::gameConfig().saleConfigs, &Main::gameConfig().conditionalSaleConfigs})
        if (const auto* sale = sales->Find(hash)) return *sale;
    return nullptr;
}

// The order of the lookups decides when a hash occurs twice: sales, promotions, the age-up deal,
// then conditional sales. If the hash is that of the age-up deal but there is no such deal, the
// search still goes on to the conditional sales.
std::shared_ptr<PromoConfig> PromoConfig::FindOffer(const std::string& hash) {
    const GameConfig& config = Main::gameConfig();
    for (const auto* offers : {&config.saleConfigs, &config.promoConfigs})
        if (const auto* offer = offers->Find(hash)) return *offer;
    if (hash == GlobalVars::AgeUpDealHash && config.ageUpDealConfig) return config.ageUpDealConfig;
    const auto* conditional = config.conditionalSaleConfigs.Find(hash);
    return conditional ? *conditional : nullptr;
}

bool PromoConfig::IsSaleActive(const std::string& hash) {
    const auto sale = FindSale(hash);
    return sale && sale->IsRunning();
}

int32_t PromoConfig::GetSalePurchaseLimit(const std::string& hash) {
    const auto sale = FindSale(hash);
    return sale ? sale->GetPurchaseLimitCount() : 0;
}

// A limit below 1 means no limit, so the player's remaining amount isn't asked for. An unknown
// hash has limit 0 and therefore also gives true; check IsSaleActive as well, as GetHiPriSaleHash
// does.
bool PromoConfig::CanBuySale(const std::string& hash) {
    return GetSalePurchaseLimit(hash) < 1 || Main::pm()->GetSaleRemainingAmount(hash) > 0;
}

// Takes the first suitable hash, so the answer is the one of highest rank only once SortHashes has
// run. Empty if no sale is both running and still to be bought.
std::string PromoConfig::GetHiPriSaleHash() {
    const auto& hashes = Lists().saleHashes;
    const auto best =
        std::ranges::find_if(hashes, [](const std::string& hash) { return IsSaleActive(hash) && CanBuySale(hash); });
    return best == hashes.end() ? std::string() : *best;
}

DateTime PromoConfig::GetEndDate(const std::string& hash) {
    if (const auto* promotion = Main::gameConfig().promoConfigs.Find(hash)) return (*promotion)->endDate;
    const auto offer = FindOffer(hash);
    return offer ? offer->endDate : Main::GetUnwarpedDateTime();
}

// --- by other ids

bool PromoConfig::HasPopupHash(std::string_view id, bool& isSale, std::string& hash) {
    // Both outputs are set on every path. If nothing has this id, hash keeps the sale from
    // GetHiPriSaleHash, isSale is false and so is the result.
    isSale = false;
    hash = GetHiPriSaleHash();
    for (const auto& [key, promotion] : Main::gameConfig().promoConfigs) {
        if (promotion->saleId != id) continue;
        hash = key;
        // The first promotion with this id settles it, even if it isn't running; sales are then
        // not searched.
        return promotion->IsRunning();
    }
    bool isRunning = false;
    // The visitor stops at the first match, so isSale says that a sale was found, while isRunning
    // is kept apart. A matching sale that isn't running gives isSale true, its hash, and the
    // result false.
    isSale = AnySale([&](const std::string& key, const PromoConfig& sale) {
        if (sale.saleId != id) return false;
        hash = key;
        isRunning = sale.IsRunning();
        return true;
    });
    return isRunning;
}

bool PromoConfig::HasSale(std::string_view id) {
    return AnySale([id](const std::string&, const PromoConfig& sale) { return sale.saleId == id; });
}

// Looks in plain sales only; packages of conditional sales don't count.
bool PromoConfig::HasPackage(std::string_view packageId) {
    return std::ranges::any_of(Main::gameConfig().saleConfigs.Values(), [packageId](const auto& sale) {
        return FindPackage(*sale, packageId, &SaleConfig::packageId) != nullptr;
    });
}

std::string PromoConfig::GetPackageIdByHash(std::string_view packageHash) {
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (const SaleConfig* package = FindPackage(*sale, packageHash, &SaleConfig::packageHash))
            return package->packageId;
    return {};
}

// Goes from one package of a sale to the one that the sale's GetPackageId() names, which need not
// be the package asked about. Empty if no plain sale holds it.
std::string PromoConfig::GetCurrentPackageIdByTargetId(std::string_view packageId) {
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (FindPackage(*sale, packageId, &SaleConfig::packageId)) return sale->GetPackageId();
    return {};
}

}  // namespace game
