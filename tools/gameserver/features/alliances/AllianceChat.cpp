#include "features/alliances/AllianceChat.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "core/io/UtilEncoding.h"
#include "features/Stock.h"
#include "features/alliances/Alliances.h"
#include "social/chat/ChatTime.h"

// What the chat keeps. Its requests are in ChatService.cpp.
namespace gameserver {
namespace {

// Each message and each deletion has a number of its own, in the order in which they came: readers are told what is
// above the last one that they know. A deletion's text is the id of the message that is gone.
const Schema CHAT_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS chat (
    number INTEGER PRIMARY KEY AUTOINCREMENT, alliance INTEGER NOT NULL, sender INTEGER NOT NULL, time TEXT NOT NULL,
    type TEXT NOT NULL, text TEXT NOT NULL, extras TEXT NOT NULL, UNIQUE (alliance, sender, time));
CREATE INDEX IF NOT EXISTS chat_by_alliance ON chat (alliance, number);
)"};

constexpr int KEPT_LINES = 500;   // that members have written, in each alliance
constexpr int KEPT_NOTICES = 50;  // of who joins and leaves, and the like; members' requests stay until they end
constexpr int KEPT_JOIN_REQUESTS = 100;
constexpr int KEPT_LINES_OF_ONE = 100;
constexpr int LINES_A_MINUTE = 30;

void ForgetOldLines(Database& database, int64_t alliance, int64_t sender) {
    database.Run(
        "DELETE FROM chat WHERE alliance = ?1 AND type IN ('STANDARD', 'REPLAY') AND sender = ?2 AND number <= "
        "(SELECT number FROM chat WHERE alliance = ?1 AND type IN ('STANDARD', 'REPLAY') AND sender = ?2 ORDER BY "
        "number DESC LIMIT 1 OFFSET ?3)",
        alliance, sender, KEPT_LINES_OF_ONE);
    // When the chat is full, the lines of those who have left go first, and then of whoever has written most: any
    // number of accounts can join and write.
    database.Run(
        "DELETE FROM chat WHERE number IN (SELECT number FROM (SELECT number, row_number() OVER (PARTITION BY sender "
        "ORDER BY number DESC) AS place, sender IN (SELECT id FROM players WHERE players.alliance = ?1) AS is_member "
        "FROM chat WHERE alliance = ?1 AND type IN ('STANDARD', 'REPLAY')) ORDER BY is_member DESC, place, number DESC "
        "LIMIT -1 OFFSET ?2)",
        alliance, KEPT_LINES);
    // Notices have a count of their own: strangers can cause any number, which mustn't push the members' lines out.
    database.Run(
        "DELETE FROM chat WHERE number IN (SELECT number FROM chat WHERE alliance = ? AND type NOT IN ('STANDARD', "
        "'REPLAY', 'TROOP_REQUEST', 'JOIN_REQUEST', 'CHALLENGE_BASE_ENTRY') ORDER BY number DESC LIMIT -1 OFFSET ?)",
        alliance, KEPT_NOTICES);
    // Anybody can ask, with any number of accounts.
    database.Run(
        "DELETE FROM chat WHERE number IN (SELECT number FROM chat WHERE alliance = ? AND type = 'JOIN_REQUEST' ORDER "
        "BY number DESC LIMIT -1 OFFSET ?)",
        alliance, KEPT_JOIN_REQUESTS);
}

}  // namespace

std::string NameOf(Database& database, int64_t player) {
    auto rows = database.Query("SELECT name FROM players WHERE id = ?", player);
    return rows.Next() ? rows.Text(0) : std::string();
}

int64_t PostToChat(Call& call, int64_t alliance, int64_t sender, std::string_view type, std::string_view text,
                   const JsonValue& extras) {
    Database& database = call.database;
    // Several lines of one request differ in their times.
    double seconds = static_cast<double>(call.now) / 1000;
    while (database
               .Query("SELECT 1 FROM chat WHERE alliance = ? AND sender = ? AND time = ?", alliance, sender,
                      game::ToChatTimeText(seconds))
               .Next())
        seconds += 0.001;
    database.Run("INSERT INTO chat (alliance, sender, time, type, text, extras) VALUES (?, ?, ?, ?, ?, ?)", alliance,
                 sender, game::ToChatTimeText(seconds), type, text,
                 extras.IsMap() ? ToJson(extras) : std::string("{}"));
    const int64_t number = database.LastId();
    ForgetOldLines(database, alliance, sender);
    return number;
}

bool WritesTooMuch(Call& call) {
    constexpr const char *BEGAN = "chat minute", *LINES = "chat lines";
    constexpr int64_t MINUTE = 60;
    // Counts by the server's clock, because clients choose the times of their messages.
    const bool isNew = call.Seconds() >= ReadAmount(call.database, call.player, BEGAN) + MINUTE;
    if (isNew) SetAmount(call.database, call.player, BEGAN, call.Seconds());
    const int64_t lines = isNew ? 1 : ReadAmount(call.database, call.player, LINES) + 1;
    SetAmount(call.database, call.player, LINES, lines);
    return lines > LINES_A_MINUTE;
}

ChatEntry FindInChat(Database& database, int64_t alliance, int64_t sender, std::string_view type,
                     std::string_view time) {
    auto rows = database.Query(
        "SELECT number, extras FROM chat WHERE alliance = ? AND sender = ? AND type = ? AND (?4 = '' OR time = ?4) "
        "ORDER BY number DESC",
        alliance, sender, type, time);
    return rows.Next() ? ChatEntry{rows.Number(0), FromJson(rows.Text(1))} : ChatEntry();
}

int64_t BringUpInChat(Database& database, int64_t number) {
    database.Run("UPDATE chat SET number = (SELECT seq + 1 FROM sqlite_sequence WHERE name = 'chat') WHERE number = ?",
                 number);
    database.Run("UPDATE sqlite_sequence SET seq = seq + 1 WHERE name = 'chat'");
    auto rows = database.Query("SELECT seq FROM sqlite_sequence WHERE name = 'chat'");
    rows.Next();
    return rows.Number(0);
}

void DeleteFromChat(Database& database, int64_t number) {
    auto rows =
        database.Query("SELECT alliance, sender, time FROM chat WHERE number = ? AND type <> 'DELETED'", number);
    if (!rows.Next()) return;
    const int64_t alliance = rows.Number(0);
    const std::string id = rows.Text(1) + rows.Text(2);
    database.Run("DELETE FROM chat WHERE number = ?", number);
    database.Run(
        "INSERT INTO chat (alliance, sender, time, type, text, extras) VALUES (?, -1, ?, 'DELETED', ?2, '{}') "
        "ON CONFLICT DO NOTHING",
        alliance, id);
}

void DeleteFromChat(Database& database, int64_t sender, std::string_view type, int64_t alliance) {
    std::vector<int64_t> found;
    {
        auto rows =
            database.Query("SELECT number FROM chat WHERE sender = ? AND type = ? AND (?3 = -1 OR alliance = ?3)",
                           sender, type, alliance);
        while (rows.Next()) found.push_back(rows.Number(0));
    }
    for (const int64_t number : found) DeleteFromChat(database, number);
}

namespace {

// Requests to the members end when the player who made them leaves the alliance.
void ForgetRequestsOfLeaver(Call& call, int64_t player, int64_t alliance) {
    for (const char* type : {"TROOP_REQUEST", "CHALLENGE_BASE_ENTRY"})
        DeleteFromChat(call.database, player, type, alliance);
}
const LeaveHooks CHAT_LEAVE_HOOKS = {ForgetRequestsOfLeaver};

}  // namespace
}  // namespace gameserver
