#include "features/offers/AgeOffers.h"

#include <fmt/format.h>

#include <algorithm>
#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "config/tags/Tag.h"
#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/offers/OfferRecords.h"
#include "features/store/Store.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "world/visitors/UtilEmissaries.h"

// The deal for a new age, and the crowns that each new age brings to players who have bought them.
namespace gameserver {
namespace {

constexpr const char *ADVANCEMENT = "ADVANCEMENT_REWARDS", *PAID_AGE = "advancement paid", *AGE_BEGAN = "age began";

// --- crowns for each new age

const game::AdvancementRewardsConfig& Payouts() {
    static const game::AdvancementRewardsConfig s_payouts = [] {
        pugi::xml_document source;
        source.load_buffer(AdvancementRewardsXml().data(), AdvancementRewardsXml().size());
        game::BXmlDocument document;
        document.Load(source);
        return game::AdvancementRewardsConfig::MakeConfig(document.Root().FindChildren("activation"));
    }();
    return s_payouts;
}

bool HasAdvancement(Call& call) {
    return ReadAmount(call.database, call.player, ADVANCEMENT) > 0;
}

// Once for each age. Some bring no visitor, or had brought him before the player bought the offer.
void PayForAgesUpTo(Call& call, int64_t age) {
    const int64_t last = ReadAmount(call.database, call.player, PAID_AGE);
    for (const auto& row : Payouts().rewards)
        if (row.age > last && row.age <= age) AddAmount(call.database, call.player, "serverCrowns", row.upgrade);
    if (age > last) SetAmount(call.database, call.player, PAID_AGE, age);
}

// --- the deal for a new age

const JsonValue& DealRules() {
    return Rules()["offers"]["ageUpDeals"];
}

int64_t DealDuration() {
    return DealRules()["targetDuration"].ToLong() * 1000;
}

// Runs from the start of an age's upgrade. As that may take days, the deal runs again when the age is reached, if its
// time is over by then. It is sold once.
struct AgeUpDeal {
    int64_t age = 0, end = 0;  // end: milliseconds, and 0 before it has begun
    const JsonValue& Own() const { return DealRules()["ages"][std::to_string(age)]; }
    std::string Hash() const { return fmt::format("age_up_{}", age); }
    std::string Product() const { return fmt::format("offer_age_{}", age); }
    bool IsOnSale(Call& call, int64_t player) const {
        return Own().IsMap() && (end == 0 || end > call.now) && !OfferState(call, player, Hash())["claimed"].ToBool();
    }
};

// The last that has begun: a later age's deal waits until the one before it has ended.
AgeUpDeal ReadLastDeal(Call& call, int64_t player) {
    const JsonValue begun = ReadRecord(call.database, player, "age up", "");
    const int64_t end = begun["time"].ToLong() + DealDuration();
    if (end <= call.now && begun.Has("next")) return {begun["next"].ToLong(), end + DealDuration()};
    return {begun["age"].ToLong(), end};
}

// The one that runs, or else that of the next age. Nothing if that has none.
std::optional<AgeUpDeal> FindDeal(Call& call, int64_t player) {
    for (const AgeUpDeal& deal : {ReadLastDeal(call, player), AgeUpDeal{ReadAge(call, player) + 1, 0}})
        if (deal.IsOnSale(call, player)) return deal;
    return std::nullopt;
}

void BeginDeal(Call& call, int64_t age) {
    SetRecord(call.database, call.player, "age up", "", JsonValue::MakeMap({{"age", age}, {"time", call.now}}));
}

void NoteNewAge(Call& call, const JsonValue& model) {
    const int64_t reached = model["attribs"]["AGE"].ToLong(), started = model["attribs"]["STARTED_AGE"].ToLong();
    // Before the check for news: ages that were reached earlier may still be unpaid, as the crowns once came only with
    // the next visitor.
    if (HasAdvancement(call)) PayForAgesUpTo(call, reached);
    if (reached > ReadAge(call, call.player)) SetAmount(call.database, call.player, AGE_BEGAN, call.now);
    if (reached <= ReadAge(call, call.player) && started <= ReadStartedAge(call, call.player)) return;
    const int64_t age = std::max(reached, started);
    const AgeUpDeal last = ReadLastDeal(call, call.player);
    if (last.age == age && call.now < last.end) return;
    if (!last.IsOnSale(call, call.player)) return BeginDeal(call, age);
    const int64_t begun = last.end - DealDuration();
    SetRecord(call.database, call.player, "age up", "",
              JsonValue::MakeMap({{"age", last.age}, {"time", begun}, {"next", age}}));
}

void AddDealToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    const auto deal = FindDeal(call, player);
    if (!deal) return;
    JsonValue record = Translate(call.database, player, DealRules()), rewards = JsonValue::MakeList();
    const JsonValue own = Translate(call.database, player, deal->Own());
    for (const auto& [name, value] : own.Entries()) record.Set(name, value);
    for (const JsonValue& item : own["items"].Items())
        rewards.Append(JsonValue::MakeMap(
            {{"entityId", item["key"]}, {"quantity", item["amount"]}, {"level", item["level"].ToInt()}}));
    for (const char* name : {"dataHash", "token"}) record.Set(name, deal->Hash());
    record.Set("endDate", deal->end);
    record.Set("iconAge", deal->age);
    for (const char* name : {"productId", "iTunes", "google"}) record.Set(name, deal->Product());
    record.Set("rewards", std::move(rewards));
    data.Set("age_up_deal", std::move(record));
}

// Clients ask for the price before it begins.
std::optional<Product> FindDealProduct(Call& call, const std::string& product, const std::string& token) {
    const auto deal = FindDeal(call, call.player);
    if (!deal || product != deal->Product()) return std::nullopt;
    if (!token.empty() && (deal->end == 0 || token != deal->Hash())) return std::nullopt;
    return Product{.title = Translate(call.database, call.player, deal->Own())["title"].ToText(),
                   .cents = deal->Own()["costAmount"].ToLong(),
                   .vipPoints = deal->Own()["vipPoints"].ToLong(),
                   .items = GoodsOf(deal->Own()["items"], deal->age)};
}

void CountDeal(Call& call, const std::string& product, const std::string&) {
    const std::string age = product.substr(product.rfind('_') + 1);
    OfferState(call, call.player, "age_up_" + age).Set("claimed", true);
    const JsonValue begun = ReadRecord(call.database, call.player, "age up", "");
    if (begun["age"].ToText() == age && begun.Has("next")) BeginDeal(call, begun["next"].ToLong());
}

// --- the offer of these crowns

std::optional<Product> FindAdvancement(Call& call, const std::string& product, const std::string& token) {
    for (const Offer& offer : ListAdvancementOffers(call, call.player))
        if (offer.Package(0)["product"].ToText() == product && (token.empty() || token == offer.PackageHash(0)))
            return Product{.title = Translate(call.database, call.player, *offer.rules)["title"].ToText(),
                           .cents = offer.Package(0)["costAmount"].ToLong(),
                           .vipPoints = offer.Package(0)["vipPoints"].ToLong()};
    return std::nullopt;
}

void StartAdvancement(Call& call, const std::string&, const std::string&) {
    const int32_t age = ReadAge(call, call.player);
    SetAmount(call.database, call.player, ADVANCEMENT, 1);
    SetAmount(call.database, call.player, PAID_AGE, age);
    for (const auto& row : Payouts().rewards)
        if (row.age == age) AddAmount(call.database, call.player, "serverCrowns", row.initial);
}

const SavedModelListeners AGE_LISTENERS = {NoteNewAge};
const SyncParts AGE_SYNC = {AddDealToSync};
const ProductSources AGE_PRODUCTS = {{"age-up deal", FindDealProduct, CountDeal, true},
                                     {"advancement rewards", FindAdvancement, StartAdvancement, true}};

}  // namespace

std::vector<Offer> ListAdvancementOffers(Call& call, int64_t player) {
    if (ReadAmount(call.database, player, ADVANCEMENT) > 0) return {};
    const int32_t age = ReadAge(call, player);
    std::vector<Offer> offers = Offer::List("advancement", call.now, age);
    for (Offer& offer : offers) offer.hash += fmt::format("_age_{}", age);
    return offers;
}

int64_t WhenAgeBegan(Call& call, int64_t player) {
    return ReadAmount(call.database, player, AGE_BEGAN);
}

JsonValue PayForVisitor(Call& call, const JsonValue& object) {
    const std::string kind = object["entityId"].ToText();
    if (!kind.starts_with("emissary_") || !HasAdvancement(call)) return {};
    const int32_t age = game::Util::GetAgeForEmissary(game::Tag::GetTagFromString(kind, true));
    if (age > ReadStartedAge(call, call.player) || age <= ReadAmount(call.database, call.player, PAID_AGE)) return {};
    PayForAgesUpTo(call, age);
    return JsonValue::MakeMap({{"serverCrowns", ReadAmount(call.database, call.player, "serverCrowns")}});
}

}  // namespace gameserver
