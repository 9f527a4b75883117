/*
 * Answers the war messages that arrive at a single address. The message's subtype picks a row of a
 * table, and that row's function fills in the data and returns a status, which travel back in one
 * reply. Wars are advanced before the function runs, so that it doesn't work on an outdated state.
 * Handlers of messages about a single territory begin with FindTerritory instead of reading the
 * request themselves.
 */
#include "features/war/WarService.h"

#include "features/alliances/Alliances.h"
#include "features/war/WarDescription.h"
#include "features/war/WarDonations.h"
#include "features/war/WarRewards.h"
#include "features/war/WarSearch.h"

namespace gameserver {
namespace {

// Yields -1 for a player without an alliance. SendWar and SendWarState test for it, while
// SendWarHistory passes it on.
int64_t AllianceOfCaller(Call& call) {
    return MembershipOf(call.database, call.player).alliance;
}

// Players without an alliance get no data. For an alliance without a war, the data says so.
int32_t SendWar(Call& call, JsonValue& data) {
    const int64_t alliance = AllianceOfCaller(call);
    if (alliance == -1) return WarStatus::NO_WAR;
    data.Set("axp_enabled", true);
    data.Set("war_data", DescribeWar(call, alliance));
    return WarStatus::DONE;
}

int32_t SendWarState(Call& call, JsonValue& data) {
    const int64_t alliance = AllianceOfCaller(call);
    data.Set("war_state", alliance == -1 ? "NOT_IN_ALLIANCE" : WarStateOf(call, alliance));
    return WarStatus::DONE;
}

int32_t SendWarHistory(Call& call, JsonValue& data) {
    data.Set("data", ReadWarHistory(call.database, AllianceOfCaller(call)));
    return WarStatus::DONE;
}

// Rows without a third field take Effect::Changes, so the replies to starting and cancelling a
// search are marked as kept, and those of the three reading messages aren't.
const WarMessages WAR_MESSAGES = {
    {"C2S_WAR_DATA_REQUEST", SendWar, Effect::None},
    {"C2S_WAR_STATUS_REQUEST", SendWarState, Effect::None},
    {"C2S_ALLIANCE_WAR_HISTORY_REQUEST", SendWarHistory, Effect::None},
    {"C2S_START_SEARCH_REQUEST", [](Call& call, JsonValue&) { return StartSearch(call); }},
    {"C2S_CANCEL_SEARCH_REQUEST", [](Call& call, JsonValue&) { return CancelSearch(call); }},
};

// The envelope is OK even when the service declines: its own status says why.
Reply AnswerWarMessage(Call& call) {
    const std::string subtype = call.body["msg_subtype"].ToText();
    for (const WarMessage& message : WarMessages::Rows()) {
        if (message.subtype != subtype) continue;
        AdvanceWars(call);
        MeasureRoomOfCaller(call);
        JsonValue data = JsonValue::MakeMap();
        // The function has filled in the data by the time Set runs, so the status goes in last.
        data.Set("status", message.answer(call, data));
        return {.data = std::move(data), .isKept = message.effect != Effect::None};
    }
    return Reply::Decline("no such message");
}

const RouteTable WAR_ROUTES = {{"POST", "worldwar/v1/hitme", AnswerWarMessage}};

}  // namespace

WarTerritory FindTerritory(Call& call) {
    const int64_t alliance = AllianceOfCaller(call);
    const War war = FindRunningWarOf(call, alliance);
    // A message that names another war than the running one gets the empty result: side -1 and no
    // base, for which IsAllied and IsEnemy are both false.
    if (!war || war.id != call.body["warId"].ToLong(-1)) return {};
    return {war, war.SideOf(alliance), ReadBaseAt(call.database, war, call.body["territory_id"].ToText())};
}

}  // namespace gameserver
