/*
 * Lets allies add troops and tactics to a base on planning day, and lets its owner ask for troops
 * or remove them. A troop takes two steps: PromiseTroop stores a row that isn't given yet and
 * returns its id, and GiveTroop marks that row when the donor's action arrives. A tactic is taken
 * from the donor and given in one step. Both kinds share the war_donations table, where CountGiven
 * adds up what limits further donations and AddDonations reads what clients are shown.
 */
#include "features/war/WarDonations.h"

#include <algorithm>

#include "core/io/UtilEncoding.h"
#include "engine/ControlCharacters.h"
#include "features/Batch.h"
#include "features/GlobalSettings.h"
#include "features/Stock.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Donations.h"
#include "features/alliances/Stronghold.h"
#include "features/progression/Coalitions.h"
#include "features/war/WarCities.h"
#include "features/war/WarService.h"

namespace gameserver {
namespace {

// A troop is promised at first; the save that takes it out of the donor's camp gives it. Housing 0: a tactic.
const Schema WAR_DONATIONS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS war_donations (
    id INTEGER PRIMARY KEY AUTOINCREMENT, war INTEGER NOT NULL REFERENCES wars, player INTEGER NOT NULL,
    donor INTEGER NOT NULL, housing INTEGER NOT NULL, data TEXT NOT NULL, promised INTEGER, given INTEGER NOT NULL);
CREATE INDEX IF NOT EXISTS war_donations_by_base ON war_donations (war, player);
)"};

// In bytes of the decoded message, so text beyond ASCII reaches it with fewer characters.
constexpr size_t LONGEST_MESSAGE = 500;

// The housing is a sum over the troops, while the other two count rows: two troops of 5 and 3 from
// the caller give housing 8 and troopsOfCaller 2.
struct Given {
    int64_t housing = 0, tactics = 0, troopsOfCaller = 0;
};

// Promises count while they hold.
Given CountGiven(Call& call, const WarBase& base) {
    // Total() gives 0 where sum() would give NULL for a base without donations. A promise must be
    // younger than the holding time: with 60 seconds, one made at 1000 still counts at 1059 but no
    // longer at 1060. Tactics have no promise time and count because they are given at once.
    auto rows = call.database.Query(
        "SELECT total(housing), count(iif(housing = 0, 1, NULL)), count(iif(housing > 0 AND donor = ?, 1, NULL)) FROM "
        "war_donations WHERE war = ? AND player = ? AND (given OR promised > ?)",
        call.player, base.war, base.player, call.Seconds() - Rules()["war"]["donationHolds"].ToLong());
    // An aggregate without GROUP BY yields exactly one row, so the result needs no check.
    rows.Next();
    return {rows.Number(0), rows.Number(1), rows.Number(2)};
}

// The caller's ally, to whom donations can be made now.
WarBase FindReceiver(Call& call) {
    // An empty base means that nothing can be donated, and callers test for it. That covers bases
    // that aren't allied, any phase but planning, and the caller's own base.
    const WarTerritory territory = FindTerritory(call);
    const bool isOpen = territory.IsAllied() && territory.war.PhaseAt(call.Seconds()) == WarPhase::Planning;
    return isOpen && territory.base.player != call.player ? territory.base : WarBase();
}

// --- troops

int32_t PromiseTroop(Call& call, JsonValue& data) {
    const WarBase base = FindReceiver(call);
    const JsonValue& troop = call.body["donated_troops"][0];
    const int64_t housing = troop["numTroops"].ToLong();
    // Housing below 1 must be refused, since a row with housing 0 would count as a tactic.
    if (!base || housing < 1 || !IsTroop(troop)) return WarStatus::DECLINED;
    const Given given = CountGiven(call, base);
    // Open promises take up room as well, so two donors can't both be promised the last places.
    // With a capacity of 20 and 15 taken, a troop of 5 fits and one of 6 is declined.
    if (given.housing + housing > base.data["territory_donated_defensive_troop_capacity"].ToLong() ||
        given.troopsOfCaller >= GlobalSettings::Number("TROOP_DONATIONS"))
        return WarStatus::DECLINED;
    call.database.Run(
        "INSERT INTO war_donations (war, player, donor, housing, data, promised, given) VALUES (?, ?, ?, ?, ?, ?, 0)",
        base.war, base.player, call.player, housing, ToJson(MakeDonatedTroop(call, troop, housing)), call.Seconds());
    // The donor's action has to bring this id back as "warDonation" for GiveTroop to find the
    // promise.
    data.Set("donation", call.database.LastId());
    return WarStatus::DONE;
}

// A save that was held up may come late. The troop is there all the same, unless its war is over.
Reply GiveTroop(Call& call, const Action& action) {
    // The check and the change are one statement, and RETURNING tells whether a row was changed. A
    // promise can therefore be redeemed once, by its own donor; a repeated action is declined. The
    // holding time isn't checked. A missing id becomes -1, which no row has.
    auto rows = call.database.Query(
        "UPDATE war_donations SET given = 1 WHERE id = ? AND donor = ? AND NOT given AND war IN (SELECT id FROM wars "
        "WHERE NOT settled) RETURNING id",
        action.data["warDonation"].ToLong(-1), call.player);
    return rows.Next() ? Reply{} : Reply::Decline("no such promise");
}

// Removes a troop of that kind and level for good.
int32_t RemoveTroop(Call& call, JsonValue&) {
    const WarTerritory territory = FindTerritory(call);
    if (territory.base.player != call.player || territory.war.PhaseAt(call.Seconds()) != WarPhase::Planning)
        return WarStatus::DECLINED;
    const JsonValue& troop = call.body["removed_troop"];
    // Several equal troops may be there, so min(id) picks the oldest one and the rest stay.
    // Without a match it is NULL, nothing is deleted, and the request is declined. Promises that
    // aren't given yet can't be removed this way.
    auto rows = call.database.Query(
        "DELETE FROM war_donations WHERE id = (SELECT min(id) FROM war_donations WHERE war = ? AND player = ? AND "
        "given AND data ->> '$.troopType' = ? AND data ->> '$.nation' = ? AND data ->> '$.level' = ?) RETURNING id",
        territory.war.id, call.player, troop["troopType"].ToText(), troop["nation"].ToText(), troop["level"].ToLong(1));
    return rows.Next() ? WarStatus::DONE : WarStatus::DECLINED;
}

// --- tactics

int32_t GiveTactic(Call& call, JsonValue&) {
    const WarBase base = FindReceiver(call);
    const std::string tactic = call.body["donated_tactics"][0]["tacticName"].ToText();
    if (!base || CountGiven(call, base).tactics >= base.data["territory_donated_troop_tactic_capacity"].ToLong())
        return WarStatus::DECLINED;
    if (!StandsInWarLayout(call, base.player, "stronghold")) return WarStatus::NO_WAR_LAYOUT;
    // Comes after the other checks because it takes the tactic from the donor; a refusal after
    // this point would cost the donor the tactic.
    if (!GiveAwayTactic(call, tactic)) return WarStatus::DECLINED;
    // With given set to 1 from the start, there is no promise that could run out.
    call.database.Run("INSERT INTO war_donations (war, player, donor, housing, data, given) VALUES (?, ?, ?, 0, ?, 1)",
                      base.war, base.player, call.player,
                      ToJson(JsonValue::MakeMap({{"tacticName", tactic}, {"tacticCount", 1}})));
    return WarStatus::DONE;
}

// --- the receiver

int32_t AskForTroops(Call& call, JsonValue&) {
    // Control characters become spaces before the length is measured. A message that is too long
    // is declined as a whole, not cut, and the earlier one stays.
    const WarTerritory territory = FindTerritory(call);
    const std::string message =
        engine::ReplaceControlCharacters(game::Util::Base64Decode(call.body["donation_message64"].ToText()), ' ');
    if (territory.base.player != call.player || territory.war.PhaseAt(call.Seconds()) != WarPhase::Planning ||
        message.size() > LONGEST_MESSAGE)
        return WarStatus::DECLINED;
    call.database.Run("UPDATE war_bases SET message = ? WHERE war = ? AND player = ?", message, territory.war.id,
                      call.player);
    return WarStatus::DONE;
}

// Allowed on planning day only, and only on the caller's own base, like the removal of a troop.
int32_t LeaveCoalition(Call& call, JsonValue&) {
    const WarTerritory territory = FindTerritory(call);
    if (territory.base.player != call.player || territory.war.PhaseAt(call.Seconds()) != WarPhase::Planning)
        return WarStatus::DECLINED;
    RemoveCoalition(call.database, call.player, call.body["coalition"].ToText());
    return WarStatus::DONE;
}

const WarMessages WAR_DONATION_MESSAGES = {
    {"C2S_SET_DONATION_REQUEST", AskForTroops}, {"C2S_TROOP_DONATION", PromiseTroop},
    {"C2S_REMOVE_TROOP_DONATION", RemoveTroop}, {"C2S_TROOP_TACTIC_DONATION", GiveTactic},
    {"C2S_REMOVE_COALITION", LeaveCoalition},
};
const DataTopicTable WAR_DONATION_TOPICS = {{"warDonation", GiveTroop}};

}  // namespace

// Outside planning day the base stays empty and nothing is written, so the room measured last
// applies for the rest of the war.
void MeasureRoomOfCaller(Call& call) {
    const War war = FindRunningWarOf(call, MembershipOf(call.database, call.player).alliance);
    WarBase base =
        war.PhaseAt(call.Seconds()) == WarPhase::Planning ? ReadBase(call.database, war, call.player) : WarBase();
    if (!base) return;
    const JsonValue room = MeasureRoom(call, call.player);
    // Only the measured keys are replaced. The data is written back as a whole, so the other
    // entries have to be read first and kept.
    for (const auto& [key, amount] : room.Entries()) base.data.Set(key, amount);
    call.database.Run("UPDATE war_bases SET data = ? WHERE war = ? AND player = ?", ToJson(base.data), war.id,
                      call.player);
}

// Promises not yet given are left out here although CountGiven counts them, so a base can refuse a
// troop while its lists still seem to have room. Ordering by id lists the donations in the order
// in which they were made.
void AddDonations(Database& database, const WarBase& base, JsonValue& record) {
    JsonValue troops = JsonValue::MakeList(), tactics = JsonValue::MakeList();
    auto rows =
        database.Query("SELECT housing, data FROM war_donations WHERE war = ? AND player = ? AND given ORDER BY id",
                       base.war, base.player);
    while (rows.Next()) {
        JsonValue donated = FromJson(rows.Text(1));
        // The housing alone decides the list: above 0 it is a troop, otherwise a tactic, which
        // goes into a map of its own under "troopTactic".
        if (rows.Number(0) > 0)
            troops.Append(std::move(donated));
        else
            tactics.Append(JsonValue::MakeMap({{"troopTactic", std::move(donated)}}));
    }
    record.Set("territory_donated_defensive_troops", std::move(troops));
    record.Set("territory_donated_troop_tactics", std::move(tactics));
}

}  // namespace gameserver
