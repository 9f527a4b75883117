/*
 * Keeps each donated troop as one database row whose state goes from promised to given to taken.
 * PromiseTroop serves the donor's request and inserts the row, while the later steps arrive as
 * actions through ChangeDonation. TotalsOf is the shared measure of how much room a request has
 * left: it is asked before a promise, for the donor's answer, and again when a late troop is
 * given. ReadDonations lists what a requester can still take. The chat message holds the capacity,
 * so a request is over once that message is gone.
 */
#include "features/alliances/Donations.h"

#include <algorithm>
#include <map>
#include <pugixml.hpp>

#include "Wire.h"
#include "core/io/UtilEncoding.h"
#include "features/Batch.h"
#include "features/GlobalSettings.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"

namespace gameserver {
namespace {

// Request: the number of its message in the chat. A donation that was taken stays for the request's totals.
const Schema DONATIONS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS troop_donations (
    id INTEGER PRIMARY KEY AUTOINCREMENT, request INTEGER NOT NULL, requester INTEGER NOT NULL,
    donor INTEGER NOT NULL, housing INTEGER NOT NULL, troop TEXT NOT NULL, promised INTEGER NOT NULL,
    state TEXT NOT NULL DEFAULT 'promised');
CREATE INDEX IF NOT EXISTS troop_donations_by_request ON troop_donations (request);
CREATE INDEX IF NOT EXISTS troop_donations_by_requester ON troop_donations (requester, state);
)"};

constexpr int64_t PROMISE_MILLISECONDS = 60'000;  // then the place is free again
constexpr int64_t MOST_HOUSING = 1000;

// The totals are read here rather than passed in, so a promise that was just inserted is already
// counted. With a capacity of 30, 10 housing held before and 5 promised now, the donor is told
// that 15 is open.
Reply AnswerDonor(Call& call, int64_t request, int64_t capacity, int64_t donation) {
    const RequestTotals totals = TotalsOf(call, request, capacity, call.player);
    JsonValue data = JsonValue::MakeMap({{"success", donation > 0 ? 1 : 0},
                                         {"troops_donated", totals.open},
                                         {"troops_donated_by_me", totals.troopsOfMine}});
    if (donation > 0) data.Set("donation", donation);
    return {.data = std::move(data)};
}

// Refusing a stranger ends the call, but a promise that fails the later checks still gets the
// current totals with success 0. The capacity comes from the chat entry, not from the donor's
// request.
Reply PromiseTroop(Call& call) {
    if (auto refusal = RefuseStranger(call)) return *refusal;
    const int64_t requester = call.body["requesterId"].ToLong(-1), housing = call.body["amount"].ToLong();
    const ChatEntry request =
        FindInChat(call.database, call.Part(0), requester, "TROOP_REQUEST", call.body["requestTime"].ToText("none"));
    const int64_t capacity = request.extras["capacity"].ToLong();
    const RequestTotals totals = TotalsOf(call, request.number, capacity, call.player);
    const JsonValue sent = FromJson(UnescapeUrl(call.body["fulfillment"].ToText()));
    const bool isGood = request && requester != call.player && housing >= 1 && housing <= totals.open &&
                        totals.troopsOfMine < GlobalSettings::Number("TROOP_DONATIONS") && IsTroop(sent);
    if (!isGood) return AnswerDonor(call, request.number, capacity, 0);
    // The row starts in the state that the schema gives by default, and call.now starts the time
    // for which it holds its place.
    call.database.Run(
        "INSERT INTO troop_donations (request, requester, donor, housing, troop, promised) VALUES (?, ?, ?, ?, ?, ?)",
        request.number, requester, call.player, housing, ToJson(MakeDonatedTroop(call, sent, housing)), call.now);
    return AnswerDonor(call, request.number, capacity, call.database.LastId());
}

// Runs when a troop is given, not when it is promised, so promises that lapse never reach the
// standings.
void CountDonation(Database& database, int64_t donor, int64_t requester, int64_t housing) {
    database.Run(
        "UPDATE alliance_standing SET given = given + ?1, lifetime_given = lifetime_given + ?1 WHERE player = ?2",
        housing, donor);
    database.Run(
        "UPDATE alliance_standing SET received = received + ?1, lifetime_received = lifetime_received + ?1 "
        "WHERE player = ?2",
        housing, requester);
}

// A delayed save may arrive when others have filled the place.
Reply GiveTroop(Call& call, int64_t id) {
    Database& database = call.database;
    auto rows = database.Query(
        "SELECT request, requester, housing, extras ->> '$.capacity', promised FROM troop_donations "
        "LEFT JOIN chat ON number = request WHERE id = ? AND donor = ? AND state = 'promised'",
        id, call.player);
    // A second save for the same donation ends here, because its row is no longer promised; so it
    // isn't counted twice.
    if (!rows.Next()) return Reply::Decline("no such promise");
    const int64_t request = rows.Number(0), housing = rows.Number(2), capacity = rows.Number(3);
    // TotalsOf drops a promise at exactly this age, so a late troop must fit into the open housing
    // again. A promise still in time is itself part of the totals, and testing it would count it
    // twice: 10 of 10 promised leaves 0 open, though the place is its own.
    const bool isLate = call.now - rows.Number(4) >= PROMISE_MILLISECONDS;
    if (rows.IsNull(3) || (isLate && TotalsOf(call, request, capacity, call.player).open < housing))
        return Reply::Decline("the request is over");
    database.Run("UPDATE troop_donations SET state = 'given' WHERE id = ?", id);
    CountDonation(database, call.player, rows.Number(1), housing);
    // Only troops that were really given close the request. Promises of others don't, since they
    // may still lapse.
    auto given = database.Query(
        "SELECT total(housing) >= ? FROM troop_donations WHERE request = ? AND state <> 'promised'", capacity, request);
    if (given.Next() && given.Number(0)) DeleteFromChat(database, request);
    return {};
}

// An id that is unknown, already taken or another player's matches no row, and the reply is the
// same.
Reply TakeTroop(Call& call, int64_t id) {
    call.database.Run("UPDATE troop_donations SET state = 'taken' WHERE id = ? AND requester = ? AND state = 'given'",
                      id, call.player);
    // Taken rows are needed for the totals only while the request is in the chat. Given rows stay
    // even without it, because the requester has yet to take them.
    call.database.Run(
        "DELETE FROM troop_donations WHERE requester = ? AND state <> 'given' AND request NOT IN "
        "(SELECT number FROM chat)",
        call.player);
    return {};
}

// Every step other than "give" is handled as taking.
Reply ChangeDonation(Call& call, const Action& action) {
    const JsonValue& donation = action.data["troopDonation"];
    const int64_t id = donation["id"].ToLong(-1);
    return donation["step"].ToText() == "give" ? GiveTroop(call, id) : TakeTroop(call, id);
}

const DataTopicTable DONATION_TOPICS = {{"troopDonation", ChangeDonation}};
const RouteTable DONATION_ROUTES = {{"POST", "alliance/{}/troopRequest", PromiseTroop, Effect::Changes}};

}  // namespace

// Given and taken rows count for good, promises only while they are fresh. SQLite's total() yields
// 0 where sum() would yield NULL, so a request without donations has its whole capacity open.
RequestTotals TotalsOf(Call& call, int64_t request, int64_t capacity, int64_t reader) {
    auto rows = call.database.Query(
        "SELECT total(housing), count(iif(donor = ?, 1, NULL)) FROM troop_donations WHERE request = ? AND "
        "(state <> 'promised' OR promised > ?)",
        reader, request, call.now - PROMISE_MILLISECONDS);
    rows.Next();
    return {std::max<int64_t>(0, capacity - rows.Number(0)), rows.Number(1)};
}

// Carries rows of every state over, so that the totals under the new number include what was
// already donated.
void MoveDonations(Database& database, int64_t fromRequest, int64_t toRequest) {
    database.Run("UPDATE troop_donations SET request = ? WHERE request = ?", toRequest, fromRequest);
}

// Other clients discard troops that they don't know.
bool IsTroop(const JsonValue& sent) {
    // Built on the first call and kept from then on. The names are copied into the map because the
    // XML document ends with the lambda.
    static const std::map<std::string, int64_t> s_highestLevels = [] {
        std::map<std::string, int64_t> levels;
        pugi::xml_document document;
        document.load_buffer(TroopsXml().data(), TroopsXml().size());
        for (const pugi::xml_node troop : document.first_child().children("troop"))
            levels[troop.attribute("name").value()] = troop.attribute("maxLevel").as_llong();
        return levels;
    }();
    const auto highest = s_highestLevels.find(sent["troopType"].ToText());
    // A missing level counts as 1, the same default that MakeDonatedTroop writes.
    const int64_t level = sent["level"].ToLong(1);
    return highest != s_highestLevels.end() && level >= 1 && level <= highest->second;
}

// Copies only chosen fields of what the donor sent and bounds the texts and numDiff. Kind and
// level must have passed IsTroop before, as they aren't checked here.
JsonValue MakeDonatedTroop(Call& call, const JsonValue& sent, int64_t housing) {
    return JsonValue::MakeMap({{"name64", game::Util::Base64Encode(NameOf(call.database, call.player))},
                               {"donorId", call.player},
                               {"nation", sent["nation"].ToText().substr(0, 64)},
                               {"level", sent["level"].ToLong(1)},
                               {"troopType", sent["troopType"].ToText().substr(0, 64)},
                               {"numTroops", housing},
                               {"numDiff", std::clamp<int64_t>(sent["numDiff"].ToLong(), 0, MOST_HOUSING)}});
}

JsonValue ReadDonations(Database& database, int64_t requester) {
    JsonValue donations = JsonValue::MakeList();
    auto rows = database.Query(
        "SELECT id, troop FROM troop_donations WHERE requester = ? AND state = 'given' ORDER BY id", requester);
    while (rows.Next()) {
        JsonValue troop = FromJson(rows.Text(1));
        // The stored text can't contain the id, which exists only after the insert. The
        // requester's client needs it to name the donation that it takes.
        troop.Set("id", rows.Number(0));
        donations.Append(ToJson(troop));
    }
    return donations;
}

}  // namespace gameserver
