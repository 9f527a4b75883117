/*
 * Puts together what a game receives when it syncs or logs in, and the saved city as text.
 * ReadSyncData settles what is due, reads the player's state, lets the registered parts add their
 * fields and only then moves last_sync on. SyncPlayer adds the waiting notices, which are deleted
 * at once or, for clients that confirm them, later by ForgetNews. ReadBlobs and ReadObjects give
 * the stored city, and LeaveOutUnits filters its text.
 */
#include "features/Sync.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "features/Batch.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/alliances/Donations.h"
#include "features/events/Events.h"
#include "features/offers/OfferRecords.h"
#include "features/war/War.h"

namespace gameserver {
namespace {

// The order is part of the reply.
JsonValue ReadCurrencies(Database& database, int64_t player) {
    JsonValue list = JsonValue::MakeList();
    for (const char* name : {"RUBIES", "pending RUBIES", "MYSTERIOUS_FRAGMENT", "ARTIFACT_SUPPLIES", "ARTIFACT_UNLOCK1",
                             "ARTIFACT_UNLOCK2", "ARTIFACT_LEVELUP1", "ADVANCEMENT_REWARDS"}) {
        // The amounts go out without their names, so only the position tells them apart. One that
        // the player has never had still fills its place with 0.
        list.Append(ReadAmount(database, player, name));
    }
    return list;
}

constexpr const char *BATTLE_NEWS = "news", *OPERATORS_MESSAGE = "message";

JsonValue ReadNews(Database& database, int64_t player, std::string_view kind) {
    JsonValue news = JsonValue::MakeList();
    auto rows = database.Query("SELECT data, id FROM records WHERE player = ? AND kind = ? ORDER BY id", player, kind);
    while (rows.Next()) {
        JsonValue notice = FromJson(rows.Text(0));
        // Only a map can carry the id that ForgetNews needs to delete the notice later.
        if (notice.IsMap()) notice.Set("newsId", rows.Number(1));
        news.Append(std::move(notice));
    }
    return news;
}

// Comes in the batch that saves what the notices have changed.
Reply ForgetNews(Call& call, const Action& action) {
    // The player and the kind are part of the condition, so an id of somebody else's record, or of
    // another kind of record, deletes nothing. Sending the same id twice does no harm.
    for (const JsonValue& id : action.data["news"].Items())
        call.database.Run("DELETE FROM records WHERE id = ? AND player = ? AND kind IN (?, ?)", id.ToLong(-1),
                          call.player, BATTLE_NEWS, OPERATORS_MESSAGE);
    return {};
}

bool IsUnit(std::string_view kind) {
    // IsTroop expects an object with a troopType, so the bare name is wrapped in one.
    return kind == "citizen" || kind == "citizen_f" || IsTroop(JsonValue::MakeMap({{"troopType", std::string(kind)}}));
}

// Looks at the text only, because few cities hold any.
bool HoldsUnits(std::string_view objects) {
    constexpr std::string_view KIND = "\"entityId\":\"";
    for (size_t at = objects.find(KIND); at != std::string_view::npos; at = objects.find(KIND, at)) {
        // Moves from the key to its value, which also keeps the next search from finding the same
        // key again. In {"entityId":"citizen"} the key is found at 1, the value starts at 13 and
        // its closing quote is at 20, so 7 letters are compared.
        at += KIND.size();
        if (IsUnit(objects.substr(at, objects.find('"', at) - at))) return true;
    }
    return false;
}

}  // namespace

JsonValue ReadSyncData(Call& call, int64_t player, const JsonValue& request, bool isLogin) {
    constexpr int64_t MAIL_OVERLAP = 60000;  // milliseconds: the last reply may have been lost
    AdvanceWars(call);                       // the end of one pays, and takes coalitions away
    // These run before anything is read, so that what they change is already in this reply.
    PayUnclaimedEventRewards(call);
    PayEarnedSales(call);
    int64_t mailSince = 0;
    Database& database = call.database;
    JsonValue data = JsonValue::MakeMap();
    auto rows = database.Query("SELECT last_sync, rating, alliance FROM players WHERE id = ?", player);
    if (rows.Next()) {
        data.Set("timeSinceLastSyncMillis", call.now - rows.Number(0));
        // With a last sync at 100000 the mail since 40000 is sent again. The lower bound of 1
        // keeps an early sync from passing 0, the value that a login passes.
        if (!isLogin) mailSince = std::max<int64_t>(1, rows.Number(0) - MAIL_OVERLAP);
        data.Set("rating", rows.Number(1));
        // -1 stands for no alliance, and the field is then left out.
        if (rows.Number(2) != -1) data.Set("allianceId", rows.Number(2));
    }
    data.Set("time", call.now);
    data.Set("currency", ReadCurrencies(database, player));
    data.Set("mailbox", ReadMailbox(call, player, mailSince));
    // The parts come after the common fields and get the same map, so they can read or replace
    // what is already in it.
    for (const SyncPart add : SyncParts::Rows()) add(call, player, request, data);
    // Has to stay behind the reads above: until here the table still holds the time of the
    // previous sync, for the parts as well.
    database.Run("UPDATE players SET last_sync = ? WHERE id = ?", call.now, player);
    return data;
}

Reply SyncPlayer(Call& call) {
    // At this point last_sync is still that of the previous sync; ReadSyncData replaces it.
    NoteSilence(call);
    Reply reply{.data = ReadSyncData(call, call.player, call.body, false)};
    const bool isConfirmed = call.body["confirmsNews"].ToBool();  // earlier games take each notice at once
    for (const auto& [kind, key] : {std::pair{BATTLE_NEWS, "attacks"}, {OPERATORS_MESSAGE, "system_messages"}}) {
        JsonValue news = ReadNews(call.database, call.player, kind);
        if (news.Count() == 0) continue;
        reply.data.Set(key, std::move(news));
        // The notices stay in the table and come with each sync until the client names their ids
        // to ForgetNews.
        if (isConfirmed) continue;
        call.database.Run("DELETE FROM records WHERE player = ? AND kind = ?", call.player, kind);
        // The rows have just been deleted, so this reply is the only place that still has the
        // notices.
        reply.isKept = true;
    }
    return reply;
}

int64_t ReadLastSync(Call& call) {
    auto rows = call.database.Query("SELECT last_sync FROM players WHERE id = ?", call.player);
    // Without a row the answer is the present, as if no time had passed.
    return rows.Next() ? rows.Number(0) : call.now;
}

// The rating is put into the status on the way out, and the stored blob stays as it is. The check
// with json_valid comes first because json_set fails on malformed text, which would cost the
// player all the other blobs too.
JsonValue ReadBlobs(Database& database, int64_t player) {
    JsonValue blobs = JsonValue::MakeMap();
    // The rating is the server's own.
    auto rows = database.Query(
        "SELECT type, CASE WHEN type = 'playerStatusModel' AND json_valid(data) THEN json_set(data, '$.rating', "
        "rating) "
        "ELSE data END FROM blobs JOIN players ON players.id = player WHERE player = ?",
        player);
    while (rows.Next()) blobs.Set(rows.Text(0), rows.Text(1));
    // Without any blob the map stays empty and doesn't even get "objects".
    if (blobs.Count() == 0) return blobs;
    blobs.Set("objects", ReadObjects(database, player));
    return blobs;
}

std::string ReadObjects(Database& database, int64_t player) {
    // Assembled as text, because the client reads it record by record. A damaged record is quoted, and spoils no other.
    std::string objects = "{";
    // Several megabytes at most, and moving them while they grow would take longer than reading them.
    if (auto stored = database.Query("SELECT bytes FROM storage WHERE player = ?", player); stored.Next())
        objects.reserve(static_cast<size_t>(std::clamp<int64_t>(stored.Number(0), 0, 2 * Limits::STORED_BYTES)));
    auto saved = database.Query(
        "SELECT id, iif(json_valid(data), data, json_quote(data)) FROM objects WHERE player = ? ORDER BY place",
        player);
    while (saved.Next()) {
        // More than the opening brace means that a record is already there, so the comma goes
        // between records only. A city without objects becomes {}.
        if (objects.size() > 1) objects += ',';
        objects += fmt::format("\"{}\":", saved.Number(0));
        objects += saved.Text(1);
    }
    objects += '}';
    return objects;
}

std::string LeaveOutUnits(std::string objects) {
    // Parsing and rewriting a whole city is expensive, so text in which the scan finds no unit is
    // returned unchanged.
    if (!HoldsUnits(objects)) return objects;
    const JsonValue all = FromJson(objects);
    JsonValue city = JsonValue::MakeMap();
    for (const auto& [id, object] : all.Entries())
        if (!IsUnit(object["entityId"].ToText())) city.Set(id, object);
    return ToJson(city);
}

// Lets a batch carry the ids of the notices that the client has dealt with, which completes what
// SyncPlayer leaves open when confirmsNews is set.
static const DataTopicTable NEWS_TOPICS = {{"news", ForgetNews}};
static const RouteTable SYNC_ROUTES = {
    {"POST", "users/{player}/sync", SyncPlayer},
};

}  // namespace gameserver
