/*
 * Lets members leave their alliance, state their war preference and give troops to another member.
 * The handlers first ask IsMember whether the player belongs to the alliance in the path, and
 * change the database only after their checks. Membership is a column of the player's row, while
 * preferences and donations are kept as records.
 */
#include "features/Alliances.h"

#include "engine/Pending.h"
#include "features/Stock.h"

namespace gameserver {

PENDING("alliances: founding and joining one; until then nobody is in any");

namespace {

const Reply NOT_IN_ALLIANCE{Status::NOT_IN_ALLIANCE, {}, "not in this alliance", false};

// Without the last condition, a path with -1 would match those who are in no alliance, since -1
// stands for none.
bool IsMember(Call& call, int64_t player) {
    auto rows = call.database.Query("SELECT 1 FROM players WHERE id = ? AND alliance = ? AND alliance <> -1", player,
                                    call.Part(0));
    return rows.Next();
}

}  // namespace

Reply LeaveAlliance(Call& call) {
    if (!IsMember(call, call.player)) return NOT_IN_ALLIANCE;
    // The body names the member, too. A missing id becomes -1 and is turned down like somebody
    // else's.
    if (call.body["target_id"].ToLong(-1) != call.player) return Reply::Decline("only for oneself");
    call.database.Run("UPDATE players SET alliance = -1 WHERE id = ?", call.player);
    return {};
}

Reply SetWarPreference(Call& call) {
    if (!IsMember(call, call.player)) return NOT_IN_ALLIANCE;
    if (call.body["member_id"].ToLong(-1) != call.player) return Reply::Decline("only for oneself");
    SetRecord(call.database, call.player, "warPreference", "", call.body["war_preference"]);
    return {};
}

// The requester's client takes the troops from the news of the request.
Reply DonateTroops(Call& call) {
    const int64_t requester = call.body["requesterId"].ToLong(-1);
    if (!IsMember(call, call.player) || !IsMember(call, requester)) return NOT_IN_ALLIANCE;
    const int64_t amount = call.body["amount"].ToLong();
    if (amount < 1) return Reply::Decline("no troops");
    const std::string key = call.body["requestTime"].ToText();
    // The donation belongs to the requester, under the time of the request, so that donations to
    // one request share a key.
    AddRecord(
        call.database, requester, "donation", key,
        JsonValue::MakeMap({{"donor", call.player}, {"fulfillment", call.body["fulfillment"]}, {"amount", amount}}));
    // The new donation is already stored and counts: 5 troops from the caller and 3 from another
    // member give 8 and 5.
    int64_t all = 0, own = 0;
    auto rows = call.database.Query("SELECT data FROM records WHERE player = ? AND kind = 'donation' AND key = ?",
                                    requester, key);
    while (rows.Next()) {
        const JsonValue donation = FromJson(rows.Text(0));
        all += donation["amount"].ToLong();
        if (donation["donor"].ToLong() == call.player) own += donation["amount"].ToLong();
    }
    return {.data = JsonValue::MakeMap({{"success", true}, {"troops_donated", all}, {"troops_donated_by_me", own}})};
}

static const RouteTable ALLIANCES_ROUTES = {
    {"POST", "alliance/{}/leave", LeaveAlliance, Effect::Changes},
    {"POST", "alliance/{}/warPreference", SetWarPreference, Effect::Changes},
    {"POST", "alliance/{}/troopRequest", DonateTroops, Effect::Changes},
};

}  // namespace gameserver
