/*
 * Sells the daily offers of the VIP store and grants one free retrain a day, both depending on the
 * VIP level that follows from the player's points. Offers aren't stored: they are built from the
 * rules for the player's age whenever they are shown or bought, and only the purchase counts are
 * kept, with the time at which they lapse. BuyVipOffer looks for the requested hash among the
 * offers built anew, so age and price come from the server. AddVipData packs points, offers and
 * refresh time for the client.
 */
#include <fmt/format.h>

#include <pugixml.hpp>

#include "config/bxml/BXmlDocument.h"
#include "config/tags/Tag.h"
#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/store/Store.h"
#include "liveops/store/VipBonusConfig.h"

// The VIP levels, by the same table as the client's, with their store and the free retrain.
namespace gameserver {
namespace {

// The table is parsed once, on the first call, and the reference stays valid for as long as the
// program runs.
const game::VipBonusConfig& VipLevelRules() {
    static const game::VipBonusConfig s_levels = [] {
        pugi::xml_document source;
        source.load_buffer(VipLevelsXml().data(), VipLevelsXml().size());
        game::BXmlDocument document;
        document.Load(source);
        return game::VipBonusConfig::MakeConfig(document.Root());
    }();
    return s_levels;
}

int32_t VipLevelOf(Call& call, int64_t player) {
    return VipLevelRules().LevelAt(static_cast<int32_t>(ReadAmount(call.database, player, "vipPoints")));
}

// --- the offers: all begin anew with each day

int64_t NextDay(const Call& call) {
    // Rounds down to the day's start and adds a day. At the very second when a day begins, the
    // result is already the start of the following one.
    return (call.Seconds() / DAY_SECONDS + 1) * DAY_SECONDS;
}

// The index is the entry's place in the whole rules list, not among the offers shown: the fifth
// entry at age 3 is "vip_3_4". Reordering the list therefore moves today's counts to other offers.
// As the age is part of the hash, purchases are counted for each age separately.
std::string VipOfferHash(int64_t age, size_t index) {
    return fmt::format("vip_{}_{}", age, index);
}

// The record names the day's end for which it was written. If that isn't today's end, the counts
// have lapsed and an empty map takes their place.
JsonValue ReadVipPurchases(Call& call, int64_t player) {
    JsonValue record = ReadRecord(call.database, player, "vipPurchases", "");
    return record["until"].ToLong() == NextDay(call) ? record["counts"] : JsonValue::MakeMap();
}

// An offer as clients read it (SaleConfig), with how often the player has bought it today.
JsonValue DescribeVipOffer(const JsonValue& rules, int64_t age, const std::string& hash, const JsonValue& purchases) {
    // The amount is already the one for this age, and BuyVipOffer pays out from this same
    // description, so that the player gets what was shown.
    return JsonValue::MakeMap({{"id", rules["id"]},
                               {"packageHash", hash},
                               {"item", JsonValue::MakeMap({{"key", rules["key"]},
                                                            {"amount", AmountAtAge(rules, age)},
                                                            {"level", rules["level"].ToInt()},
                                                            {"payload", PayloadOf(rules["key"].ToText())}})},
                               {"costType", rules["costType"]},
                               {"costAmount", rules["cost"]},
                               {"numPurch", rules["limit"]},
                               {"bought", purchases[hash].ToInt()}});
}

JsonValue ListVipOffers(int64_t age, const JsonValue& purchases) {
    JsonValue offers = JsonValue::MakeList();
    const auto& all = Rules()["vipStore"].Items();
    // An entry without "lastAge" falls back to the asked age and so has no upper end: with
    // "firstAge" 4 it is sold from age 4 on.
    for (size_t i = 0; i < all.size(); ++i)
        if (all[i]["firstAge"].ToLong() <= age && age <= all[i]["lastAge"].ToLong(age))
            offers.Append(DescribeVipOffer(all[i], age, VipOfferHash(age, i), purchases));
    return offers;
}

// The request carries the player's record after the price, unless the server holds the currency: both are saved, or
// the server owes the price.
Reply BuyVipOffer(Call& call) {
    const std::string hash = call.body["offer"].ToText();
    JsonValue purchases = ReadVipPurchases(call, call.player);
    // Only offers of the player's present age are listed, so a hash from "nextAgeSets" isn't found
    // and can't be bought early.
    const JsonValue offers = ListVipOffers(ReadAge(call, call.player), purchases);
    const auto offer = std::ranges::find_if(
        offers.Items(), [&hash](const JsonValue& record) { return record["packageHash"].ToText() == hash; });
    if (offer == offers.Items().end()) return Reply::Decline("no such offer");
    if (VipLevelOf(call, call.player) < 1) return Reply::Decline("the VIP level is too low");
    if (purchases[hash].ToInt() >= (*offer)["numPurch"].ToInt()) return Reply::Decline("sold out until tomorrow");
    const std::string currency = (*offer)["costType"].ToText();
    const int64_t price = (*offer)["costAmount"].ToLong();
    // Only a currency that the server holds is checked and charged here. For others the price is
    // already taken off in the record that the client sends.
    if (IsServerCurrency(currency)) {
        if (ReadAmount(call.database, call.player, currency) < price) return Reply::Decline("not enough");
        AddAmount(call.database, call.player, currency, -price);
    }
    // Goods and count wait for the save. If it fails, its reply goes back before either is
    // touched.
    Reply reply = SaveBlob(call, {"model", "update", "", call.body});
    if (reply.status != Status::OK) return reply;
    const JsonValue& item = (*offer)["item"];
    PayGoods(call, JsonValue::MakeList({JsonValue::MakeMap(
                       {{"tag", item["key"]}, {"quantity", item["amount"]}, {"level", item["level"]}})}));
    // The count goes up after the payment and is stored with today's end. With a limit of 2, the
    // third purchase of a day finds 2 >= 2 and is declined above.
    purchases.Set(hash, purchases[hash].ToInt() + 1);
    SetRecord(call.database, call.player, "vipPurchases", "",
              JsonValue::MakeMap({{"until", NextDay(call)}, {"counts", std::move(purchases)}}));
    AddPossessions(call, reply.data);
    return reply;
}

Reply RefreshVipOffers(Call& call) {
    Reply reply;
    AddVipData(call, call.player, reply.data);
    return reply;
}

Reply RetrainForVip(Call& call) {
    if (VipLevelRules().GetBonusUpTo(game::TagEnum::VIP_RETRAIN, VipLevelOf(call, call.player)) < 1)
        return Reply::Decline("the VIP level is too low");
    // The next day's start less one day is today's start. A retrain at exactly that second counts
    // as today's.
    if (ReadAmount(call.database, call.player, "vipRetrainTime") >= NextDay(call) - DAY_SECONDS)
        return Reply::Decline("already retrained today");
    SetAmount(call.database, call.player, "vipRetrainTime", call.Seconds());
    return {};
}

const RouteTable VIP_ROUTES = {
    {"POST", "vipstore/{player}", BuyVipOffer, Effect::Saves},
    {"GET", "vipstore/{player}", RefreshVipOffers},
    {"POST", "vipretrain/{player}", RetrainForVip, Effect::Changes},
};

}  // namespace

void AddVipData(Call& call, int64_t player, JsonValue& data) {
    const int64_t age = ReadAge(call, player), vipRetrain = ReadAmount(call.database, player, "vipRetrainTime");
    const JsonValue purchases = ReadVipPurchases(call, player);
    // Sent as JSON text inside the data. The offers of the next age let the client show what
    // comes; their hashes carry that age, so today's purchases at the present age don't show up in
    // them.
    data.Set("userVIPData", ToJson(JsonValue::MakeMap({{"points", ReadAmount(call.database, player, "vipPoints")},
                                                       {"refreshTime", NextDay(call)},
                                                       {"currentSets", ListVipOffers(age, purchases)},
                                                       {"nextAgeSets", ListVipOffers(age + 1, purchases)}})));
    // Left out until the first retrain.
    if (vipRetrain > 0) data.Set("VIPR", vipRetrain);
}

}  // namespace gameserver
