/*
 * Lets a member ask the alliance to shorten a running job, records the help that others pay for,
 * and takes that time off the job. AskForHelp stores the request, GiveHelp adds a row for the
 * helper and brings the expected end of the job closer, and ApplyHelp, run in a call of the
 * asker's own, turns the help not yet applied into a shorter job. The terms aren't stored: TermsOf
 * derives them from the type and the law level kept with the request, so asking, helping and
 * applying agree. AddHelpToSync drops requests whose job is gone before it describes the rest.
 */
#include <algorithm>

#include "config/tags/Tag.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "engine/ControlCharacters.h"
#include "features/Batch.h"
#include "features/Consumables.h"
#include "features/Leagues.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Laws.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/assistance/AllianceSpeedupType.h"

// Members who ask their alliance to shorten a job, and those who help; docs/protocol/laws.md.
namespace gameserver {
namespace {

using game::AllianceLaw;
using game::AllianceSpeedupType;
using game::ResourceEnum;

// Times are milliseconds.
const Schema HELP_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS help_requests (
    id INTEGER PRIMARY KEY AUTOINCREMENT, alliance INTEGER NOT NULL, player INTEGER NOT NULL, type TEXT NOT NULL,
    target_id TEXT NOT NULL, target_type TEXT NOT NULL, resource TEXT NOT NULL, law_level INTEGER NOT NULL,
    expires INTEGER NOT NULL, message TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS help_requests_by_alliance ON help_requests (alliance);
CREATE INDEX IF NOT EXISTS help_requests_by_player ON help_requests (player);
CREATE TABLE IF NOT EXISTS help_given (
    request INTEGER NOT NULL REFERENCES help_requests ON DELETE CASCADE, player INTEGER NOT NULL, name TEXT NOT NULL,
    applied INTEGER NOT NULL DEFAULT 0, seen INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (request, player)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS help_job_ends (request INTEGER PRIMARY KEY REFERENCES help_requests, ends INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS help_times (request INTEGER PRIMARY KEY REFERENCES help_requests, last INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS help_cooldowns (
    player INTEGER NOT NULL, type TEXT NOT NULL, ends INTEGER NOT NULL, PRIMARY KEY (player, type)) WITHOUT ROWID;
)"};

using HelpRules = game::AllianceSpeedupRequestUtility;

constexpr int64_t HOUR = 3600000;
// The client names the time left, so this cap keeps the product with 1000 and the sum with the
// present time far from overflow. 366 * 24 * 3600 = 31,622,400 still fits an int.
constexpr int64_t LONGEST_JOB = 366 * 24 * 3600;  // seconds
// Both count bytes. The message is measured as Base64, so 2000 characters hold at most 1500 bytes
// of text.
constexpr size_t LONGEST_TARGET = 64, LONGEST_MESSAGE = 2000;

// --- the terms of a type of help, by its law

struct HelpTerms {
    // How many helpers a request takes, what one help is worth, and how long the asker waits
    // before the next request of the type, counted from the asking.
    int64_t places = 0, secondsOfOne = 0, cooldownHours = 0;
};

HelpTerms TermsOf(AllianceSpeedupType type, int32_t lawLevel) {
    const AllianceLaw law = HelpRules::GetLawForSpeedupType(type);
    std::string name(ToText(type));
    // Setting bit 0x20 turns an ASCII capital into its small letter (0x41 becomes 0x61) and leaves
    // digits alone. An underscore would become 0x7F, so the names of the types have to do without
    // one.
    std::ranges::transform(name, name.begin(), [](char letter) { return static_cast<char>(letter | 0x20); });
    const auto stat = [&](const char* prefix) {
        return LawRules().GetLawBonusAtLevel(law, game::Tag::GetTagFromString(prefix + name), lawLevel);
    };
    // The bonus in the middle isn't a time yet: WorthOfItem turns it, with the item's name, into
    // the seconds of one help.
    return {stat("alliance_speedup_assist_count_"),
            WorthOfItem("alliance_speedup_" + name, stat("alliance_speedup_level_")),
            stat("alliance_speedup_cooldown_")};
}

// --- requests

struct HelpRequest {
    // The members stand in the order of the table's columns, because ReadRequest and AskForHelp
    // fill them by position.
    int64_t id, alliance, player;
    AllianceSpeedupType type;
    std::string targetId, targetType, resource;
    int32_t lawLevel;
    int64_t expires;
    std::string message;
};

// Expects rows of SELECT * with Next() already called, so a column added anywhere but at the end
// of the table shifts these numbers. A stored type that no longer parses becomes UNKNOWN.
HelpRequest ReadRequest(const Database::Rows& row) {
    return {row.Number(0), row.Number(1),
            row.Number(2), game::RVGUtil::ParseEnumDefault(row.Text(3), AllianceSpeedupType::UNKNOWN),
            row.Text(4),   row.Text(5),
            row.Text(6),   static_cast<int32_t>(row.Number(7)),
            row.Number(8), row.Text(9)};
}

// Includes expired and full requests; callers check for themselves. As the list is complete before
// it is returned, callers can delete requests while they go through it.
std::vector<HelpRequest> RequestsOfPlayer(Database& database, int64_t player) {
    std::vector<HelpRequest> requests;
    auto rows = database.Query("SELECT * FROM help_requests WHERE player = ? ORDER BY id", player);
    while (rows.Next()) requests.push_back(ReadRequest(rows));
    return requests;
}

// Counts applied help too, since a place stays taken. An aggregate without GROUP BY yields one row
// even for no help, so Next() needs no check.
int64_t CountHelp(Database& database, int64_t request) {
    auto rows = database.Query("SELECT count(*) FROM help_given WHERE request = ?", request);
    rows.Next();
    return rows.Number(0);
}

// When the job will be over, with the help and the speed-ups so far. Only the asker's game knows how long a job takes.
bool IsJobOver(Call& call, int64_t request) {
    // A request without a row here, because the client sent no positive time, never counts as
    // over; it ends by its expiry alone.
    auto rows = call.database.Query("SELECT ends FROM help_job_ends WHERE request = ?", request);
    return rows.Next() && rows.Number(0) <= call.now;
}

// When the last help came, also if the asker hears of it much later.
int64_t TimeOfHelp(Call& call, int64_t request) {
    // GiveHelp writes this row together with the help, so the present time stands in just for a
    // request without one.
    auto rows = call.database.Query("SELECT last FROM help_times WHERE request = ?", request);
    return rows.Next() ? rows.Number(0) : call.now;
}

// The request goes last: help_times and help_job_ends refer to it without a cascade, so with
// foreign keys enforced SQLite would refuse to delete it while their rows remain.
void DeleteRequest(Database& database, int64_t request) {
    database.Run("DELETE FROM help_times WHERE request = ?", request);
    database.Run("DELETE FROM help_job_ends WHERE request = ?", request);
    database.Run("DELETE FROM help_given WHERE request = ?", request);
    database.Run("DELETE FROM help_requests WHERE id = ?", request);
}

// Looks up the help by the request's id, so a new request must have got its id from the database
// first.
JsonValue DescribeRequest(Database& database, const HelpRequest& request) {
    JsonValue helps = JsonValue::MakeList();
    auto rows = database.Query("SELECT player, name, applied, seen FROM help_given WHERE request = ?", request.id);
    while (rows.Next()) {
        // The helper's name is stored plain and encoded here, whereas the request's message was
        // encoded before it was stored.
        helps.Append(JsonValue::MakeMap({{"fulfillerUserID", rows.Number(0)},
                                         {"fulfillerUsername", game::Util::Base64Encode(rows.Text(1))},
                                         {"hasBeenApplied", rows.Number(2) != 0},
                                         {"applicationSeen", rows.Number(3) != 0}}));
    }
    return JsonValue::MakeMap({{"type", "SPEEDUP_REQUEST"},
                               {"id", request.id},
                               {"userID", request.player},
                               {"expirationTime", request.expires},
                               {"message", FromJson(request.message)},
                               {"fulfillments", std::move(helps)},
                               {"assistResourceType", request.resource},
                               {"speedupType", ToText(request.type)},
                               {"targetID", request.targetId},
                               {"targetType", request.targetType},
                               {"lawLevel", request.lawLevel}});
}

JsonValue WithRequest(Database& database, const HelpRequest& request) {
    return JsonValue::MakeMap({{"speedupRequest", DescribeRequest(database, request)}});
}

// --- asking

// The name and the text travel as Base64, and are kept that way.
JsonValue TakeMessage(Call& call, const JsonValue& message) {
    // The text has to be decoded first, as control characters can't be seen in its Base64 form.
    const std::string text = game::Util::Base64Encode(
        engine::ReplaceControlCharacters(game::Util::Base64Decode(message["message"].ToText()), ' '));
    // Too long a text is dropped and the request still goes through without it. A missing age or
    // level becomes -1.
    return JsonValue::MakeMap(
        {{"message", text.size() <= LONGEST_MESSAGE ? text : std::string()},
         {"username", game::Util::Base64Encode(NameWithLeague(call.database, call.player,
                                                              game::Util::Base64Decode(message["username"].ToText())))},
         {"age", message["age"].ToInt(-1)},
         {"level", message["level"].ToInt(-1)}});
}

// Nothing is written until all the checks have passed, so a declined request leaves no trace and
// starts no cooldown.
Reply AskForHelp(Call& call) {
    if (auto refusal = RefuseStranger(call)) return *refusal;
    const JsonValue& body = call.body;
    const auto type = game::RVGUtil::ParseEnumDefault(body["type"].ToText(), AllianceSpeedupType::UNKNOWN);
    const auto resource = game::RVGUtil::ParseEnumDefault(body["assistResourceType"].ToText(), ResourceEnum::NONE);
    const std::string target = body["targetID"].ToText(), targetType = body["targetType"].ToText();
    // Without a price the cost would come out as 0, which FindFaultOfHelp turns down, so nobody
    // could ever help with such a request.
    const auto* price = LawRules().GetSpeedupAssistCostConfig(resource);
    if (!IsSpeedupType(type) || !price || price->m_amount < 1 || target.empty() || target.size() > LONGEST_TARGET)
        return Reply::Decline("no such request");
    // This level is stored with the request, so a later change of the law doesn't alter the terms
    // of requests already made.
    const int32_t level = LawLevelOf(call.database, call.Part(0), HelpRules::GetLawForSpeedupType(type));
    if (level < 1) return Reply::Decline("the law isn't passed");
    if (!IsJobRunning(call, targetType, target)) return Reply::Decline("no such job");
    // An earlier request of the same type blocks a new one while it is unexpired and has places
    // left. With 5 places and 4 helps it blocks; the fifth help frees the asker, who then depends
    // on the cooldown alone.
    for (const HelpRequest& other : RequestsOfPlayer(call.database, call.player))
        if (other.type == type && other.expires > call.now &&
            CountHelp(call.database, other.id) < TermsOf(type, other.lawLevel).places)
            return Reply::Decline("has asked already");
    auto cooldown =
        call.database.Query("SELECT ends FROM help_cooldowns WHERE player = ? AND type = ?", call.player, ToText(type));
    if (cooldown.Next() && cooldown.Number(0) > call.now) return Reply::Decline("has to wait");

    // The id stays 0 until the row is in the database.
    HelpRequest request{0,
                        call.Part(0),
                        call.player,
                        type,
                        target,
                        targetType,
                        std::string(ToText(resource)),
                        level,
                        call.now + HelpRules::REQUEST_DURATION_HOURS * HOUR,
                        ToJson(TakeMessage(call, body["message"]))};
    call.database.Run(
        "INSERT INTO help_requests (alliance, player, type, target_id, target_type, resource, law_level, expires, "
        "message) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
        request.alliance, request.player, ToText(type), request.targetId, request.targetType, request.resource,
        request.lawLevel, request.expires, request.message);
    // Needed before the row in help_job_ends, which carries it, and before the reply.
    request.id = call.database.LastId();
    // A job that outlasts the request may still become shorter.
    if (const int64_t seconds = body["secondsLeft"].ToLong(); seconds > 0)
        call.database.Run("INSERT INTO help_job_ends VALUES (?, ?)", request.id,
                          call.now + std::min(seconds, LONGEST_JOB) * 1000);
    // Replaces the row of the previous cooldown, as there is one for a player and type. With 8
    // hours, it ends 28,800,000 ms from now.
    call.database.Run("INSERT OR REPLACE INTO help_cooldowns VALUES (?, ?, ?)", call.player, ToText(type),
                      call.now + TermsOf(type, level).cooldownHours * HOUR);
    return {.data = WithRequest(call.database, request)};
}

// --- helping

std::string FindFaultOfHelp(Call& call, const HelpRequest& request, const JsonValue& spend) {
    // Each check returns the text of its refusal, and an empty text means that the help is
    // accepted. The helper's present alliance counts, so somebody who has moved on can't serve the
    // old one.
    if (request.alliance != MembershipOf(call.database, call.player).alliance) return "not in that alliance";
    if (request.player == call.player) return "one's own request";
    if (request.expires <= call.now || IsJobOver(call, request.id)) return "expired";
    const HelpTerms terms = TermsOf(request.type, request.lawLevel);
    if (CountHelp(call.database, request.id) >= terms.places) return "others were faster";
    // The primary key allows one row for a request and player, so the second insert would fail;
    // here it becomes an ordinary refusal.
    if (call.database.Query("SELECT 1 FROM help_given WHERE request = ? AND player = ?", request.id, call.player)
            .Next())
        return "has helped already";
    const auto resource = game::RVGUtil::ParseEnumDefault(request.resource, ResourceEnum::NONE);
    const auto* price = LawRules().GetSpeedupAssistCostConfig(resource);
    // The cost depends on the helper's age, not the asker's, so two helpers of one request may owe
    // different amounts.
    const int64_t cost =
        price ? price->GetCost(ReadAge(call, call.player), static_cast<int32_t>(terms.secondsOfOne)) : 0;
    // The resource must be the one asked for, and the amount at least the cost: for a cost of 100,
    // 120 passes and 99 doesn't.
    const bool isPaid =
        cost > 0 && spend["resource"].ToText() == request.resource && spend["resourceAmount"].ToLong() >= cost;
    return isPaid ? "" : "not the price";
}

Reply GiveHelp(Call& call, const Action& action) {
    auto rows = call.database.Query("SELECT * FROM help_requests WHERE id = ?", action.Id());
    const JsonValue& spend = action.data["spend"];
    const bool exists = rows.Next();
    // The row may be read only if there is one, so a missing request gets its own text without a
    // look at the columns.
    const std::string fault = exists ? FindFaultOfHelp(call, ReadRequest(rows), spend) : "no such request";
    if (!fault.empty()) return Reply::Decline(fault);
    const HelpRequest request = ReadRequest(rows);
    // The name is copied into the help, so the asker sees it as it was at that moment.
    auto name = call.database.Query("SELECT name FROM players WHERE id = ?", call.player);
    name.Next();
    call.database.Run("INSERT INTO help_given (request, player, name) VALUES (?, ?, ?)", request.id, call.player,
                      name.Text(0));
    // One row for a request, overwritten by later help, so ApplyHelp sees the time of the last
    // one.
    call.database.Run("INSERT OR REPLACE INTO help_times VALUES (?, ?)", request.id, call.now);
    // Keeps the expected end in step with the help: at 60 seconds a help, it moves 60,000 ms
    // closer. This may end the request for other helpers before its places are full.
    call.database.Run("UPDATE help_job_ends SET ends = ends - ? WHERE request = ?",
                      1000 * TermsOf(request.type, request.lawLevel).secondsOfOne, request.id);
    return {.data = WithRequest(call.database, request)};
}

// --- the requester's job becomes shorter, once for each help

void ApplyHelp(Call& call, JsonValue& archiveMessages) {
    // Expired requests are included, so help that came in time still counts afterwards. The job
    // belongs to the calling player, hence this has to run in the asker's own call.
    for (const HelpRequest& request : RequestsOfPlayer(call.database, call.player)) {
        auto rows =
            call.database.Query("SELECT count(*) FROM help_given WHERE request = ? AND applied = 0", request.id);
        rows.Next();
        const int64_t count = rows.Number(0);
        if (count == 0) continue;
        // Three helps of 60 seconds that came since the last time make one cut of 180 seconds.
        const int64_t seconds = count * TermsOf(request.type, request.lawLevel).secondsOfOne;
        // Marked whether or not ShortenJob finds the job, so that the same help isn't used twice.
        call.database.Run("UPDATE help_given SET applied = 1 WHERE request = ?", request.id);
        const int64_t time = TimeOfHelp(call, request.id);
        // The job is shortened as of the time of the last help, not of this call, which may come
        // much later. A result is filed under the type and target, joined by "!".
        if (const auto start = ShortenJob(call, request.targetType, request.targetId, seconds, time))
            archiveMessages.Set(std::string(ToText(request.type)) + '!' + request.targetId, *start);
    }
}

// "assist" comes from the helper and "apply" from the asker.
Reply HandleHelp(Call& call, const Action& action) {
    if (action.verb == "assist") return GiveHelp(call, action);
    if (action.verb == "settle") return SettleRefund(call, action.key);
    if (action.verb != "apply") return Reply::Decline("unknown action");
    // A map from the start, so that the client gets an empty map and not a null when there was
    // nothing to apply.
    JsonValue archiveMessages = JsonValue::MakeMap();
    ApplyHelp(call, archiveMessages);
    return {.data = JsonValue::MakeMap({{"archiveMessages", std::move(archiveMessages)}})};
}

// --- the sync

void AddHelpToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    Database& database = call.database;
    const Membership membership = MembershipOf(database, player);
    if (!membership.IsIn()) return;
    // Before the query, so that requests without a job aren't listed once more.
    EndHelpWithoutJob(call);
    JsonValue requests = JsonValue::MakeList();
    // Players get their own requests even when these are over, as their help may still have to be
    // applied. Others' requests show only until they expire or the job ends.
    auto rows = database.Query(
        "SELECT * FROM help_requests WHERE alliance = ?1 AND (player = ?3 OR (expires > ?2 AND id NOT IN "
        "(SELECT request FROM help_job_ends WHERE ends <= ?2))) ORDER BY id",
        membership.alliance, call.now, player);
    while (rows.Next()) requests.Append(DescribeRequest(database, ReadRequest(rows)));
    // Sent as JSON text inside a string, not as a nested list. It was built before the update
    // below, so applicationSeen is still false here for new help and turns true in the next sync.
    data.Set("allianceRequests", ToJson(requests));
    // This reply tells the requester of the help.
    database.Run(
        "UPDATE help_given SET seen = 1 WHERE applied = 1 AND request IN (SELECT id FROM help_requests WHERE "
        "player = ?)",
        player);

    JsonValue cooldowns = JsonValue::MakeMap();
    auto ends = database.Query("SELECT type, ends FROM help_cooldowns WHERE player = ?", player);
    while (ends.Next()) cooldowns.Set(ends.Text(0), ends.Number(1));
    data.Set("allianceSpeedupCooldowns", std::move(cooldowns));
}

// Help that hasn't been applied yet goes with the requests.
void EndRequestsOfLeaver(Call& call, int64_t player, int64_t) {
    for (const HelpRequest& request : RequestsOfPlayer(call.database, player)) DeleteRequest(call.database, request.id);
}

// The functions above are reached through these tables alone.
const LeaveHooks HELP_LEAVE_HOOKS = {EndRequestsOfLeaver};
const SyncParts HELP_SYNC_PARTS = {AddHelpToSync};
const ActionTable HELP_ACTIONS = {{"allianceRequest", HandleHelp}};
const RouteTable HELP_ROUTES = {{"POST", "alliance/{}/requests/speedup", AskForHelp, Effect::Changes}};

}  // namespace

// Goes through the calling player's requests only. One that expired at noon is kept until noon of
// the next day, but goes at once when its job no longer runs, together with its help.
void EndHelpWithoutJob(Call& call) {
    constexpr int64_t KEPT = 24 * HOUR;  // so that help that came last can still be applied
    for (const HelpRequest& request : RequestsOfPlayer(call.database, call.player))
        if (request.expires + KEPT < call.now || !IsJobRunning(call, request.targetType, request.targetId))
            DeleteRequest(call.database, request.id);
}

// Keeps the expected end right when the calling player's job is shortened by something other than
// help. Without it, the alliance would be offered a job that is already done. Requests without a
// known end are unaffected.
void EndHelpSooner(Call& call, const std::string& targetType, const std::string& targetId, int64_t seconds) {
    call.database.Run(
        "UPDATE help_job_ends SET ends = ends - ? WHERE request IN (SELECT id FROM help_requests WHERE player = ? AND "
        "target_type = ? AND target_id = ?)",
        seconds * 1000, call.player, targetType, targetId);
}

// Applies the help as the "apply" action does, but nobody gets the results of ShortenJob here.
void ApplyHelpAtLogin(Call& call) {
    JsonValue archiveMessages;
    ApplyHelp(call, archiveMessages);
}

}  // namespace gameserver
