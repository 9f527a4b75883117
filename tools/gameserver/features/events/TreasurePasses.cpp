/*
 * Sells treasure passes, which bring a shipment on each of a number of days, and keeps the
 * client's list of them up to date. A purchase goes through FindPassOnSale and BeginPass, which
 * writes a row; OwnedPass reads the rows with the rules and works out from the day and the claimed
 * bits what is due. Claims and syncs first note which ended passes the client has given up, then
 * answer with the passes that are left. A row thus goes from running to ended to told, and the
 * next login deletes it.
 */
#include <fmt/format.h>

#include <algorithm>
#include <functional>
#include <optional>
#include <vector>

#include "features/Stock.h"
#include "features/Sync.h"
#include "features/store/Store.h"

// docs/protocol/treasure_passes.md
namespace gameserver {
namespace {

// "told": the player has been shown that the pass has ended. It then goes with the next login.
const Schema PASSES_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS treasure_passes (
    player INTEGER NOT NULL REFERENCES players, pass TEXT NOT NULL, first_day INTEGER NOT NULL,
    claimed_days INTEGER NOT NULL, told INTEGER NOT NULL, PRIMARY KEY (player, pass)) WITHOUT ROWID;
)"};

const JsonValue& OfferedPasses() {
    return Rules()["treasurePasses"];
}

int64_t GetToday(const Call& call) {
    // Whole days, not 24 hours from the purchase: a pass bought shortly before the day changes is
    // on its day 1 soon after.
    return call.Seconds() / DAY_SECONDS;
}

// Lists the items as offers do. Boxes come with their description.
JsonValue DescribeItems(const JsonValue& items) {
    // Renames the fields from the form of the rules, tag and quantity, to key and amount. The
    // payload of a box is JSON as text, not a nested record.
    JsonValue list = JsonValue::MakeList();
    for (const JsonValue& item : items.Items()) {
        JsonValue record =
            JsonValue::MakeMap({{"key", item["tag"]}, {"amount", item["quantity"]}, {"level", item["level"].ToInt()}});
        const JsonValue& box = Rules()["boxes"][item["tag"].ToText()];
        if (box.IsMap()) record.Set("payload", ToJson(box));
        list.Append(std::move(record));
    }
    return list;
}

class OwnedPass {
  public:
    // Passes that the rules no longer offer are skipped, because everything else here needs their
    // rules; their rows stay. The day is kept from going below 0, as it serves as a shift in the
    // bit mask.
    static std::vector<OwnedPass> Read(Call& call, int64_t player) {
        std::vector<OwnedPass> passes;
        auto rows = call.database.Query(
            "SELECT pass, first_day, claimed_days, told FROM treasure_passes WHERE player = ?", player);
        while (rows.Next())
            if (const std::string id = rows.Text(0); OfferedPasses().Has(id))
                passes.push_back(
                    {id, std::max<int64_t>(0, GetToday(call) - rows.Number(1)), rows.Number(2), rows.Number(3) != 0});
        return passes;
    }

    // One a day: what isn't claimed on its day is lost.
    bool IsDue() const { return m_day < CountDays() && !IsClaimed(m_day); }
    // True on the last day already, once it is claimed. With 7 days, day 6 unclaimed gives 6 and
    // the pass goes on; claimed, it gives 7 and the pass has ended.
    bool HasEnded() const { return GetNextDay() >= CountDays(); }
    bool IsEndKnown() const { return m_isEndKnown; }

    // Call it only if IsDue, which keeps the day within numDays and prevents a second payment. The
    // mask has 64 bits, so a pass can't have more days than that.
    void Claim(Call& call) {
        m_claimedDays |= int64_t{1} << m_day;
        PayGoods(call, GetRules()["itemsPerDay"]);
        call.database.Run("UPDATE treasure_passes SET claimed_days = ? WHERE player = ? AND pass = ?", m_claimedDays,
                          call.player, m_id);
    }

    const std::string& Id() const { return m_id; }
    int64_t GetNextClaimTime(const Call& call) const {  // -1: none will come
        constexpr int64_t MILLISECONDS = 1000;
        // Start of a day in milliseconds. If today is unclaimed, that is today's start, which has
        // passed, so the shipment is ready; if it is claimed, tomorrow's. On day number 20,000
        // these are 1,728,000,000,000 and 1,728,086,400,000.
        return HasEnded() ? -1 : (GetToday(call) + GetNextDay() - m_day) * DAY_SECONDS * MILLISECONDS;
    }

    JsonValue Describe(const Call& call) const {
        // Days left count from the next claimable one: of 7 days, with day 2 claimed today, next
        // is 3 and 4 are left. Missed days show up as unclaimed in the list.
        const int64_t next = GetNextDay(), days = CountDays();
        JsonValue claimed = JsonValue::MakeList();
        for (int64_t day = 0; day < days; ++day) claimed.Append(IsClaimed(day));
        JsonValue record = JsonValue::MakeMap({{"id", m_id},
                                               {"claimedDays", std::move(claimed)},
                                               {"numDaysLeft", std::max<int64_t>(0, days - next)},
                                               {"nextClaimTime", GetNextClaimTime(call)},
                                               {"itemsPerDay", DescribeItems(GetRules()["itemsPerDay"])}});
        for (const char* name : {"passId", "title", "slotSprite", "priority"}) record.Set(name, GetRules()[name]);
        return record;
    }

  private:
    OwnedPass(std::string id, int64_t day, int64_t claimedDays, bool isEndKnown)
        : m_id(std::move(id)), m_day(day), m_claimedDays(claimedDays), m_isEndKnown(isEndKnown) {}

    const JsonValue& GetRules() const { return OfferedPasses()[m_id]; }
    int64_t CountDays() const { return GetRules()["numDays"].ToLong(); }
    // Days 0 and 2 claimed make the mask 5, and 5 >> 2 & 1 is 1. The day must be below 64, so
    // callers compare it with CountDays first.
    bool IsClaimed(int64_t day) const { return (m_claimedDays >> day & 1) != 0; }
    int64_t GetNextDay() const { return m_day < CountDays() && IsClaimed(m_day) ? m_day + 1 : m_day; }

    std::string m_id;
    int64_t m_day;          // since the purchase, which is day 0
    int64_t m_claimedDays;  // a bit for each
    bool m_isEndKnown;
};

// The client says which passes it holds, and when each brings its next shipment. It gives one up when it has shown its
// end.
void NoteShownEnds(Call& call, int64_t player, const JsonValue& held) {
    // Not a map means that the request says nothing about passes, which mustn't be taken for
    // holding none.
    if (!held.IsMap()) return;
    for (const OwnedPass& pass : OwnedPass::Read(call, player))
        if (pass.HasEnded() && !held.Has(pass.Id()))
            call.database.Run("UPDATE treasure_passes SET told = 1 WHERE player = ? AND pass = ?", player, pass.Id());
}

bool IsOutdated(Call& call, int64_t player, const JsonValue& held) {
    return held.IsMap() && std::ranges::any_of(OwnedPass::Read(call, player), [&](const OwnedPass& pass) {
               // A pass that the client lacks compares as different too. After a lost answer to a
               // claim, the client still has today's start where the server has tomorrow's. Passes
               // marked as told are left out, or they would be sent again with each sync.
               return !pass.IsEndKnown() && held[pass.Id()] != JsonValue(pass.GetNextClaimTime(call));
           });
}

// The client replaces its whole list of passes by this one.
void TellPasses(Call& call, int64_t player, JsonValue& data) {
    JsonValue list = JsonValue::MakeList();
    // An ended pass stays in the list until it is told, so that the client can show its end.
    for (const OwnedPass& pass : OwnedPass::Read(call, player))
        if (!pass.IsEndKnown()) list.Append(pass.Describe(call));
    data.Set("daily_login_bonuses", ToJson(list));
}

// --- requests

Reply GetPasses(Call& call) {
    // The crowns are read after ClaimShipments has paid, so the answer includes what the shipments
    // brought.
    JsonValue data = JsonValue::MakeMap({{"serverCrowns", ReadAmount(call.database, call.player, "serverCrowns")}});
    TellPasses(call, call.player, data);
    return {.data = std::move(data)};
}

Reply ClaimShipments(Call& call) {
    // Comes before the claims: a pass that ends through this very claim hasn't been shown as ended
    // yet.
    NoteShownEnds(call, call.player, call.body["treasurePasses"]);
    // Pays at most one shipment for each pass. Repeating the request on the same day pays nothing
    // more, but still gets the full list.
    for (OwnedPass& pass : OwnedPass::Read(call, call.player))
        if (pass.IsDue()) pass.Claim(call);
    return GetPasses(call);
}

const RouteTable PASS_ROUTES = {
    {"POST", "daily_login/{player}", ClaimShipments, Effect::Deferrable},
    {"POST", "get_daily_login/{player}/treasure_pass", GetPasses},
};

// --- with each login and sync

JsonValue DescribeOffer(const std::string& id, const JsonValue& rules, std::string hash) {
    JsonValue offer = rules;
    offer.Set("id", id);
    // The id comes back as the token of the purchase, where FindPassOnSale and BeginPass use it to
    // tell the pass.
    offer.Set("token", id);
    offer.Set("initialItems", DescribeItems(rules["initialItems"]));
    offer.Set("itemsPerDay", DescribeItems(rules["itemsPerDay"]));
    offer.Set("dataHash", std::move(hash));
    return offer;
}

void AddOffers(const JsonValue& known, JsonValue& data) {
    JsonValue added = JsonValue::MakeList(), ended = JsonValue::MakeList();
    std::vector<JsonValue> current;
    for (const auto& [id, rules] : OfferedPasses().Entries()) {
        // The hash covers the rules, so a changed offer counts as a new one: the client gets it
        // under the new hash and is told to remove the old. If std::hash gives other values after
        // a restart, offers are merely sent again.
        std::string hash = fmt::format("{}_{:x}", id, std::hash<std::string>()(ToJson(rules)));
        current.emplace_back(hash);
        if (std::ranges::count(known.Items(), current.back()) == 0)
            added.Append(DescribeOffer(id, rules, std::move(hash)));
    }
    for (const JsonValue& hash : known.Items())
        if (std::ranges::count(current, hash) == 0) ended.Append(hash);
    if (added.Count() > 0) data.Set("crown_pass_events", std::move(added));
    if (ended.Count() > 0) data.Set("remove_treasure_pass_hashes", std::move(ended));
}

// A sync has the passes only if the client's are out of date, as on a new day or when an answer was lost.
void AddPassesToSync(Call& call, int64_t player, const JsonValue& request, JsonValue& data) {
    const JsonValue &known = request["treasurePassEventHashes"], &held = request["treasurePasses"];
    // A login is told by the missing list of hashes. Only then are told passes deleted, and the
    // passes are sent whatever the client holds.
    const bool isLogin = !known.IsList();
    if (isLogin) {
        call.database.Run("DELETE FROM treasure_passes WHERE player = ? AND told", player);
    } else {
        AddOffers(known, data);
        // A client of an earlier version doesn't name them. It shows an end when a login or a claim tells it.
        NoteShownEnds(call, player, held.IsMap() ? held : JsonValue::MakeMap());
    }
    // Reads the rows anew, so the ends noted just above are already left out.
    if (isLogin || IsOutdated(call, player, held)) TellPasses(call, player, data);
}
const SyncParts PASSES_IN_SYNC = {AddPassesToSync};

// --- what the store sells

bool HoldsPass(Call& call, const std::string& id) {
    // An ended pass doesn't count, even while its row is still there, so the player can buy it
    // again.
    return std::ranges::any_of(OwnedPass::Read(call, call.player),
                               [&id](const OwnedPass& pass) { return pass.Id() == id && !pass.HasEnded(); });
}

// The offer is its token. Without one, the store asks for the price.
std::optional<Product> FindPassOnSale(Call& call, const std::string& product, const std::string& token) {
    // A purchase must name the offer and is refused while that pass runs. A question for the price
    // is answered even then, with the first offer that has this product.
    for (const auto& [id, rules] : OfferedPasses().Entries())
        if (rules["iapAndroid"].ToText() == product && (token.empty() || (token == id && !HoldsPass(call, id))))
            return Product{.cents = rules["purchaseCost"].ToLong(),
                           .vipPoints = rules["vipPoints"].ToLong(),
                           .items = rules["initialItems"]};
    return std::nullopt;
}

void BeginPass(Call& call, const std::string&, const std::string& id) {
    // Replaces the row of an ended pass, if there is one, and so clears its claimed days and the
    // mark that its end was shown. Today becomes day 0, so the first shipment is due at once.
    call.database.Run("INSERT OR REPLACE INTO treasure_passes VALUES (?, ?, ?, 0, 0)", call.player, id, GetToday(call));
}
const ProductSources PASSES_ON_SALE = {{"treasure pass", FindPassOnSale, BeginPass, true}};

}  // namespace
}  // namespace gameserver
