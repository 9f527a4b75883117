/*
 * Sells products that registered sources offer, and keeps each purchase in the table "purchases"
 * from payment to its end. Buy asks the sources for the product and stores its content, Verify
 * pays out that stored content once, and Finish closes the purchase when the client's save reports
 * it. Purchases not yet finished can be listed, so that the client can take them up again. The
 * rest are helpers shared with other features: paying goods, scaling amounts by age and reporting
 * what the player holds.
 */
#include "features/store/Store.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/accounts/Accounts.h"

namespace gameserver {
namespace {

// A purchase is paid, then verified, and at last finished by a save of the client, which has seen it through: otherwise
// it comes again. Its goods are those of the time of the payment.
enum PurchaseState : int64_t { PAID, VERIFIED, FINISHED };
// Counts purchases that are paid or verified but not finished; at 20 of them, Buy declines
// another.
constexpr int64_t MOST_OPEN_PURCHASES = 20;
constexpr int32_t LONGEST_OFFER_TOKEN = 200;

const JsonValue& StoreRules() {
    return Rules()["store"];
}

// The first source that knows the product wins, so the order of the rows matters if two could
// answer. The assignment in the condition clears the result of the source before; if none answers,
// found ends up empty.
const ProductSource* FindSource(Call& call, const std::string& product, const std::string& token,
                                std::optional<Product>& found) {
    for (const ProductSource& source : ProductSources::Rows())
        if ((found = source.find(call, product, token))) return &source;
    return nullptr;
}

// --- packages of crowns

std::optional<Product> FindPackage(Call&, const std::string& product, const std::string&) {
    const JsonValue& rules = StoreRules()["packages"][product];
    if (!rules.IsMap()) return std::nullopt;
    // No items are set, as the client hands out the crowns itself. PayOut therefore adds just the
    // VIP points, and Verify leaves the purchase open until the client's save finishes it.
    return Product{
        .cents = rules["cents"].ToLong(), .vipPoints = rules["vipPoints"].ToLong(), .isHandedOutByClient = true};
}

// --- special deals. Deal N is counted at place N - 1 of "serverDeals".

std::string DealAmount(int64_t id) {
    // The text is the key under which the count is stored: with another wording, deals already
    // bought would be on offer again.
    return fmt::format("deal {}", id);
}

std::optional<Product> FindDeal(Call& call, const std::string& product, const std::string&) {
    const JsonValue& rules = StoreRules()["deals"][product];
    // A deal can be had once: as soon as its count is above 0, it is no longer found. The count
    // rises in PayOut and not in Buy, so until then it is the check for open purchases that stops
    // a second one.
    if (!rules.IsMap() || ReadAmount(call.database, call.player, DealAmount(rules["id"].ToLong())) > 0)
        return std::nullopt;
    return Product{.cents = rules["cents"].ToLong(), .vipPoints = rules["vipPoints"].ToLong(), .items = rules["items"]};
}

void CountDeal(Call& call, const std::string& product, const std::string&) {
    AddAmount(call.database, call.player, DealAmount(StoreRules()["deals"][product]["id"].ToLong()), 1);
}

JsonValue ReadDeals(Database& database, int64_t player) {
    JsonValue counts = JsonValue::MakeList();
    // The ids must run from 1 without gaps: three deals with the ids 1, 2 and 5 would give the
    // counts of 1, 2 and 3, and leave out deal 5.
    for (int32_t id = 1; id <= StoreRules()["deals"].Count(); ++id)
        counts.Append(ReadAmount(database, player, DealAmount(id)));
    return counts;
}

// --- purchases

struct Purchase {
    std::string id, product, token, source;
    Product content;
    int64_t state = PAID;
};

// Freezes what was sold at the time of payment, so later changes of the rules don't alter it. A
// new field of Product that matters after the payment must be added both here and in FromRecord.
// The source's name is kept to find its onPaid again.
JsonValue ToRecord(const Product& product, const ProductSource& source) {
    return JsonValue::MakeMap({{"source", source.name},
                               {"cents", product.cents},
                               {"vipPoints", product.vipPoints},
                               {"items", product.items},
                               {"isHandedOutByClient", product.isHandedOutByClient}});
}

Product FromRecord(const JsonValue& record) {
    return {.cents = record["cents"].ToLong(),
            .vipPoints = record["vipPoints"].ToLong(),
            .items = record["items"],
            .isHandedOutByClient = record["isHandedOutByClient"].ToBool()};
}

// Asks for the player as well as the id, so the transaction of another player counts as unknown.
std::optional<Purchase> ReadPurchase(Call& call, const std::string& id) {
    auto rows = call.database.Query(
        "SELECT product, token, content, state, time FROM purchases WHERE id = ? AND player = ?", id, call.player);
    if (!rows.Next()) return std::nullopt;
    const JsonValue content = FromJson(rows.Text(2));
    Purchase purchase{id, rows.Text(0), rows.Text(1), content["source"].ToText(), FromRecord(content), rows.Number(3)};
    // The time of payment isn't in the record but in its own column, in seconds; paidAt is in
    // milliseconds.
    purchase.content.paidAt = rows.Number(4) * 1000;
    return purchase;
}

Reply ListProducts(Call& call) {
    JsonValue products = JsonValue::MakeMap();
    for (const JsonValue& id : call.body["products"].Items()) {
        std::optional<Product> product;
        // Products that no source offers now are left out of the reply, among them deals that the
        // player has already had.
        if (FindSource(call, id.ToText(), {}, product))
            products.Set(id.ToText(), JsonValue::MakeMap({{"title", product->title},
                                                          {"cents", product->cents},
                                                          {"vipPoints", product->vipPoints}}));
    }
    return {.data =
                JsonValue::MakeMap({{"isOpen", StoreRules()["isOpen"].ToBool()}, {"products", std::move(products)}})};
}

// Here a real store would take the money.
Reply Buy(Call& call) {
    const std::string product = call.body["product"].ToText(), token = call.body["token"].ToText();
    if (!StoreRules()["isOpen"].ToBool()) return Reply::Decline("the store is closed");
    std::optional<Product> content;
    // A token of more than 200 bytes isn't even looked up and ends as "no such product". The
    // content is filled only if a source is found, so it may be read only after the check below.
    const ProductSource* source =
        token.size() <= LONGEST_OFFER_TOKEN ? FindSource(call, product, token, content) : nullptr;
    if (!source || (source->needsToken && token.empty())) return Reply::Decline("no such product");
    // States below 2 are PAID and VERIFIED; the numbers are stored, so the enum must keep its
    // order. One query counts all open purchases and those of the same product and token: the same
    // offer can't be open twice, but the same product with another token can.
    auto open = call.database.Query(
        "SELECT count(*), count(*) FILTER (WHERE product = ? AND token = ?) FROM purchases WHERE player = ? AND state "
        "< 2",
        product, token, call.player);
    if (open.Next() && (open.Number(0) >= MOST_OPEN_PURCHASES || open.Number(1) > 0))
        return Reply::Decline("an earlier purchase is still open");
    const std::string id = NewToken();
    // The values follow the order of the columns in STORE_SCHEMA. Nothing is given yet; that waits
    // for Verify.
    call.database.Run("INSERT INTO purchases VALUES (?, ?, ?, ?, ?, ?, ?)", id, call.player, product, token,
                      ToJson(ToRecord(*content, *source)), int64_t{PAID}, call.Seconds());
    return {.data = JsonValue::MakeMap({{"transaction", id}})};
}

// Gives the goods first, then tells the source that sold them, and last the listeners. VIP points
// may come both from the items and from the product's own field, and these add up. A source
// without onPaid, such as the packages, is skipped.
void PayOut(Call& call, const Purchase& purchase) {
    PayGoods(call, purchase.content.items);
    AddAmount(call.database, call.player, "vipPoints", purchase.content.vipPoints);
    for (const ProductSource& source : ProductSources::Rows())
        if (source.onPaid && purchase.source == source.name) source.onPaid(call, purchase.product, purchase.token);
    for (const PurchaseListener& listener : PurchaseListeners::Rows())
        listener.onPaid(call, purchase.product, purchase.content);
}

// Pays once, also if the offer has ended since the payment.
Reply Verify(Call& call) {
    const auto purchase = ReadPurchase(call, call.body["transaction"].ToText());
    if (!purchase || purchase->state == FINISHED) return Reply::Decline("no such purchase is open");
    // A repeated call finds VERIFIED, skips the payment and gets the same kind of reply, so a
    // client that missed the first one can ask again.
    if (purchase->state == PAID) {
        PayOut(call, *purchase);
        // A client of an earlier version finishes only what it hands out.
        const bool staysOpen = purchase->content.isHandedOutByClient || call.body["finishes"].ToBool();
        call.database.Run("UPDATE purchases SET state = ? WHERE id = ?", int64_t{staysOpen ? VERIFIED : FINISHED},
                          purchase->id);
    }
    // Only for the reply: PayOut has already added these. Items of 500 and 200 "GEMS" give 700; a
    // package gives 0, as its crowns aren't among the items.
    int64_t crowns = 0;
    for (const JsonValue& item : purchase->content.items.Items())
        if (item["tag"].ToText() == "GEMS") crowns += item["quantity"].ToLong();
    Reply reply{.data = JsonValue::MakeMap({{"isOpen", purchase->content.isHandedOutByClient}, {"crowns", crowns}})};
    AddPossessions(call, reply.data);
    return reply;
}

Reply ListOpen(Call& call) {
    JsonValue list = JsonValue::MakeList();
    // The oldest come first; rowid settles the order of purchases made within the same second.
    auto rows = call.database.Query(
        "SELECT id, product, token FROM purchases WHERE player = ? AND state < 2 ORDER BY time, rowid", call.player);
    while (rows.Next())
        list.Append(
            JsonValue::MakeMap({{"transaction", rows.Text(0)}, {"product", rows.Text(1)}, {"token", rows.Text(2)}}));
    return {.data = JsonValue::MakeMap({{"transactions", std::move(list)}})};
}

// It comes in one batch with the save that holds the goods, or notes the purchase.
Reply Finish(Call& call, const Action& action) {
    // Only a verified purchase moves on. One that is merely paid stays as it is, so it can't be
    // closed before its goods are given. An unknown id or a repeated report changes no row and
    // still gets an empty reply.
    call.database.Run("UPDATE purchases SET state = ? WHERE id = ? AND player = ? AND state = ?", int64_t{FINISHED},
                      action.data["purchase"]["finished"].ToText(), call.player, int64_t{VERIFIED});
    return {};
}

void AddCrowns(Call& call, int64_t player, JsonValue& data) {
    data.Set("crownsAndStarter",
             JsonValue::MakeMap({{"serverCrowns", ReadAmount(call.database, player, "serverCrowns")},
                                 {"serverDeals", ReadDeals(call.database, player)}}));
}

void AddStoreToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    AddCrowns(call, player, data);
    AddVipData(call, player, data);
}

// An existing table is left as it is, so a column added to this text wouldn't appear in a database
// that already has the table. The index serves the searches for a player's open purchases.
const Schema STORE_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS purchases (id TEXT PRIMARY KEY, player INTEGER, product TEXT, token TEXT, "
    "content TEXT, state INTEGER, time INTEGER)",
    "CREATE INDEX IF NOT EXISTS purchases_of_player ON purchases (player, state)",
};
// Packages are asked before deals. PayOut calls CountDeal once a deal is paid out, which takes it
// off the offer.
const ProductSources STORE_PRODUCTS = {{"package", FindPackage}, {"deal", FindDeal, CountDeal}};
const SyncParts STORE_SYNC = {AddStoreToSync};
const DataTopicTable STORE_TOPICS = {{"purchase", Finish}};
const RouteTable STORE_ROUTES = {
    {"POST", "store/{player}/products", ListProducts},
    {"POST", "store/{player}/buy", Buy, Effect::Changes},
    {"POST", "store/{player}/verify", Verify, Effect::Changes},
    {"GET", "store/{player}/open", ListOpen},
};

}  // namespace

// Crowns and VIP points are plain amounts and are added at once; the other items are gathered and
// go to GrantLoot in a single call.
void PayGoods(Call& call, const JsonValue& items) {
    JsonValue loot = JsonValue::MakeList();
    for (const JsonValue& item : items.Items()) {
        const std::string tag = item["tag"].ToText();
        if (tag == "GEMS")
            AddAmount(call.database, call.player, "serverCrowns", item["quantity"].ToLong());
        else if (tag == "vip_points")
            AddAmount(call.database, call.player, "vipPoints", item["quantity"].ToLong());
        else
            loot.Append(item);
    }
    GrantLoot(call, loot);
}

// Multiplies the amount by the growth for each age after the entry's first, which is 1 if not
// given. An amount of 400 with a growth of 1.5 is 1350 at age 4 and is rounded to 1400; 100
// becomes 225 at age 3, as amounts below 1000 are rounded to whole numbers only. An age before the
// first counts as the first, and an entry without growth keeps its amount unrounded.
int64_t AmountAtAge(const JsonValue& entry, int64_t age, const char* amountName, const char* growth) {
    if (!entry.Has(growth)) return entry[amountName].ToLong();
    const double ages = static_cast<double>(std::max<int64_t>(0, age - entry["firstAge"].ToLong(1)));
    const double amount = entry[amountName].ToDouble() * std::pow(entry[growth].ToDouble(), ages);
    return amount < 1000 ? std::llround(amount) : 100 * std::llround(amount / 100);
}

// Reads the state at the time of the call, so it must come after the payment, as in Verify.
void AddPossessions(Call& call, JsonValue& data) {
    AddCrowns(call, call.player, data);
    AddVipData(call, call.player, data);
    data.Set("mailbox", ReadInventoryMailbox(call));
}

}  // namespace gameserver
