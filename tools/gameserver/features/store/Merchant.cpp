/*
 * Works out from the clock and the rules which visit is on, and offers, tests and books a player's
 * trades in it. The sync sends the offers and saves the age that sets the prices. A trade then
 * passes FindTradeFault and the price check, is paid out through GiveGoods and raises the count of
 * its slot. A Visit is computed anew in each call and not stored; what is kept is the player's
 * record "merchant", tied to the visit by its hash. The test route runs FindTradeFault alone and
 * books nothing.
 */
#include <fmt/format.h>

#include <algorithm>
#include <optional>

#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/store/Store.h"
#include "features/store/Videos.h"

// The traveling merchant: his visits follow each other, the same for all players; see docs/protocol/merchant.md.
namespace gameserver {
namespace {

const JsonValue& MerchantRules() {
    return Rules()["merchant"];
}

// The visit that goes on now, or the pause after it.
struct Visit {
    // A Visit also exists during the pause, when end has already passed, so callers must compare
    // the time with end before they offer or trade. The pointer below leads into the rules and
    // owns nothing.
    int64_t number, start, end;  // seconds
    const JsonValue* trades;

    explicit Visit(int64_t seconds) {
        // With 100 seconds of visit and 50 of pause a cycle is 150: second 400 falls in visit 2,
        // which starts at 300 and ends at 400, so the pause has just begun. Changing either length
        // renumbers the visits, and with them the hashes that tie the records to a visit.
        const int64_t length = MerchantRules()["seconds"].ToLong(), cycle = length + MerchantRules()["pause"].ToLong();
        number = seconds / cycle;
        start = number * cycle;
        end = start + length;
        const JsonValue& visits = MerchantRules()["visits"];
        // The list of visits repeats: with three entries, visits 2, 3 and 4 use entries 2, 0 and
        // 1. It needs at least one entry, as the remainder divides by its length.
        trades = &visits[static_cast<int32_t>(number % visits.Count())];
    }
    std::string Hash() const { return fmt::format("merchant_{}", number); }
};

// The player's trades in this visit. Its prices are those of the age in which they first saw it: a new age would change
// them while they look.
struct PlayerVisit {
    JsonValue counts = JsonValue::MakeMap();
    int64_t age = 0;
    bool isKnown = false;

    // Starts from the current age and no trades, and keeps that if the record belongs to another
    // visit. This is how the limits of the trades begin afresh with a new visit without anything
    // being deleted.
    PlayerVisit(Call& call, int64_t player, const Visit& visit) : age(ReadAge(call, player)) {
        const JsonValue record = ReadRecord(call.database, player, "merchant", "");
        if (record["visit"].ToText() != visit.Hash()) return;
        counts = record["counts"];
        isKnown = record.Has("age");  // older records have none
        // Falls back to the current age set above. As isKnown is then false, the next sync writes
        // that age into the record and the prices hold from there on.
        age = record["age"].ToLong(age);
    }
    void Save(Call& call, int64_t player, const Visit& visit) const {
        SetRecord(call.database, player, "merchant", "",
                  JsonValue::MakeMap({{"visit", visit.Hash()}, {"counts", counts}, {"age", age}}));
    }
};

// Sums over all slots: counts of 2 in slot "1" and 1 in slot "4" give 3, which meets a requirement
// of "any" with 3.
int64_t CountTrades(const JsonValue& counts) {
    int64_t total = 0;
    for (const auto& [slot, count] : counts.Entries()) total += count.ToLong();
    return total;
}

// "any", or a trade's goods as "key!level".
bool IsMet(const Visit& visit, const JsonValue& counts, std::string_view requirement, int64_t count) {
    // Otherwise the first slot whose goods match decides, even if a later slot has the same goods.
    // Slots count from 1 in the player's counts but from 0 in the rules, hence the + 1 below.
    if (requirement == "any") return CountTrades(counts) >= count;
    for (int32_t slot = 0; slot < visit.trades->Count(); ++slot) {
        const JsonValue& trade = (*visit.trades)[slot];
        if (fmt::format("{}!{}", trade["key"].ToText(), trade["level"].ToInt()) == requirement)
            return counts[std::to_string(slot + 1)].ToLong() >= count;
    }
    // A requirement that names no goods of this visit holds nothing back.
    return true;
}

// Why the player can't make the trade now; empty: it is possible. The city's own resources are in the player's record.
std::string FindTradeFault(Call& call, const Visit& visit, const JsonValue& counts, int32_t slot) {
    // The order matters for the slot: it comes from the client, and IsMap below must turn away one
    // without a trade before anything is read from it.
    if (ReadAge(call, call.player) < MerchantRules()["firstAge"].ToLong() || call.Seconds() >= visit.end)
        return "no merchant is there";
    const JsonValue& trade = (*visit.trades)[slot - 1];
    if (!trade.IsMap()) return "no such trade";
    // A limit of 0, or none at all, means no limit. With a limit of 2, the third trade is
    // declined.
    const int64_t limit = trade["numAvailable"].ToLong();
    if (limit > 0 && counts[std::to_string(slot)].ToLong() >= limit) return "no such trade is left";
    for (const auto& [requirement, count] : trade["requirements"].Entries())
        if (!IsMet(visit, counts, requirement, count.ToLong())) return "other trades come first";
    const std::string currency = trade["costKey"].ToText();
    // Just the server's own currencies can be checked here; for the city's resources, Trade
    // compares what the client says it spent.
    if (IsServerCurrency(currency) && ReadAmount(call.database, call.player, currency) < trade["costAmount"].ToLong())
        return "not enough";
    return {};
}

Reply TestTrade(Call& call) {
    const Visit visit(call.Seconds());
    // The temporary PlayerVisit lives until the end of this statement, and the fault is a string
    // of its own, so nothing dangles. The slot is the last part of the route and counts from 1.
    const std::string fault = FindTradeFault(call, visit, PlayerVisit(call, call.player, visit).counts, call.Part(0));
    return fault.empty() ? Reply() : Reply::Decline(fault);
}

// Gold, food, oil and crowns are in the player's own records, so the client adds them.
void GiveGoods(Call& call, const JsonValue& trade, int64_t age) {
    const std::string key = trade["key"].ToText();
    // "GEMS" must stop here: PayGoods would add them to "serverCrowns", on top of those that the
    // client adds.
    if (key == "GOLD" || key == "FOOD" || key == "OIL" || key == "GEMS") return;
    PayGoods(call, JsonValue::MakeList({JsonValue::MakeMap(
                       {{"tag", key}, {"level", trade["level"].ToInt()}, {"quantity", AmountAtAge(trade, age)}})}));
}

// The client pays with the resources of the city and sends what it spent. The server charges its own currencies itself.
bool IsPaidByPlayer(const JsonValue& trade, const JsonValue& spend, int64_t age) {
    const std::string currency = trade["costKey"].ToText();
    if (currency == "watch_video" || IsServerCurrency(currency)) return true;
    // The amount must match exactly, at the age saved for this visit. A player who has since
    // reached a new age still pays the price they were shown.
    return spend["resource"].ToText() == currency &&
           spend["resourceAmount"].ToLong() == AmountAtAge(trade, age, "costAmount", "costGrowth");
}

Reply Trade(Call& call, const Action& action) {
    const Visit visit(call.Seconds());
    PlayerVisit own(call, call.player, visit);
    const int32_t slot = action.data["slot"].ToInt();
    // This may refer to no trade at all if the slot is wrong; it is read only once FindTradeFault
    // has found no fault.
    const JsonValue& trade = (*visit.trades)[slot - 1];
    std::string fault = action.data["visit"].ToText() == visit.Hash() ? FindTradeFault(call, visit, own.counts, slot)
                                                                      : "that visit is over";
    if (fault.empty() && !IsPaidByPlayer(trade, action.data["spend"], own.age)) fault = "that isn't its price";
    // The video comes last, so that a trade which fails for another reason doesn't call
    // TakeMerchantVideo.
    if (fault.empty() && trade["costKey"].ToText() == "watch_video" && !TakeMerchantVideo(call)) fault = "no video";
    if (!fault.empty()) return Reply::Decline(fault);
    const std::string currency = trade["costKey"].ToText();
    // From here on nothing declines the trade: the price is taken, the goods are given, and the
    // count is saved last.
    if (IsServerCurrency(currency)) AddAmount(call.database, call.player, currency, -trade["costAmount"].ToLong());
    GiveGoods(call, trade, own.age);
    const std::string key = std::to_string(slot);
    own.counts.Set(key, own.counts[key].ToLong() + 1);
    // Also stores the age, so a trade made before any sync of this visit fixes the prices too.
    own.Save(call, call.player, visit);
    return {.data = JsonValue::MakeMap({{"mailbox", ReadInventoryMailbox(call)}})};
}

JsonValue DescribeTrade(const JsonValue& rules, int32_t slot, int64_t count, int64_t age) {
    JsonValue trade = JsonValue::MakeMap({{"slotId", slot},
                                          {"key", rules["key"]},
                                          {"level", rules["level"].ToInt()},
                                          {"amount", AmountAtAge(rules, age)},
                                          {"costKey", rules["costKey"]},
                                          {"costAmount", AmountAtAge(rules, age, "costAmount", "costGrowth")},
                                          {"numPurchased", count},
                                          {"numAvailable", rules["numAvailable"].ToInt()},
                                          {"highlight", rules["highlight"].ToBool()}});
    // Requirements and box contents are left out if there are none, rather than sent empty.
    if (rules.Has("requirements")) trade.Set("requirements", rules["requirements"]);
    if (const std::string payload = PayloadOf(rules["key"].ToText()); !payload.empty())
        trade.Set("boxContents", payload);
    return trade;
}

// In every sync of a visit: without it, the merchant leaves.
void AddMerchantToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    const Visit visit(call.Seconds());
    if (call.Seconds() >= visit.end || ReadAge(call, player) < MerchantRules()["firstAge"].ToLong()) return;
    const PlayerVisit own(call, player, visit);
    // The first sync of a visit saves the age, which later syncs and trades read back.
    if (!own.isKnown) own.Save(call, player, visit);
    JsonValue trades = JsonValue::MakeList();
    for (int32_t slot = 1; slot <= visit.trades->Count(); ++slot)
        trades.Append(
            DescribeTrade((*visit.trades)[slot - 1], slot, own.counts[std::to_string(slot)].ToLong(), own.age));
    // Trade compares the visit that the client names with this same hash. The times are in
    // milliseconds here, but in seconds within Visit.
    data.Set("merchant_event", JsonValue::MakeMap({{"dataHash", visit.Hash()},
                                                   {"start", visit.start * 1000},
                                                   {"end", visit.end * 1000},
                                                   {"saleItems", std::move(trades)}}));
}

const SyncParts MERCHANT_SYNC = {AddMerchantToSync};
const ActionTable MERCHANT_ACTIONS = {{"merchantPurchase", Trade}};
const RouteTable MERCHANT_ROUTES = {{"POST", "merchant/{player}/{}", TestTrade}};

}  // namespace
}  // namespace gameserver
