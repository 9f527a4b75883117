/*
 * Keeps a running count of the bytes each player stores, and declines requests that push it over
 * the limit. Triggers change the counts within the statement that writes a row, so a handler needs
 * no code for it. One table counts everything, a second one only the news, and their difference is
 * what the limit applies to. The check compares this difference before and after the handler.
 */
#include "Storage.h"

namespace gameserver {
namespace {

// A replaced row counts as deleted, since recursive triggers are on.
#define COUNT_BYTES_OF(TABLE, TEXT)                                                                        \
    "CREATE TRIGGER IF NOT EXISTS count_new_" TABLE " AFTER INSERT ON " TABLE                              \
    " BEGIN UPDATE storage SET bytes = bytes + length(CAST(new." TEXT                                      \
    " AS BLOB)) WHERE player = new.player; END;"                                                           \
    "CREATE TRIGGER IF NOT EXISTS count_old_" TABLE " AFTER DELETE ON " TABLE                              \
    " BEGIN UPDATE storage SET bytes = bytes - length(CAST(old." TEXT                                      \
    " AS BLOB)) WHERE player = old.player; END;"                                                           \
    "CREATE TRIGGER IF NOT EXISTS count_changed_" TABLE " AFTER UPDATE OF " TEXT " ON " TABLE              \
    " BEGIN UPDATE storage SET bytes = bytes + length(CAST(new." TEXT " AS BLOB)) - length(CAST(old." TEXT \
    " AS BLOB)) WHERE player = new.player; END;"

// The triggers only update, so each player needs a row here first, which the trigger on players
// inserts. The cast makes length() count bytes instead of characters: "é" is 2 in UTF-8, not 1.
// Where a player has no rows, total() gives 0, while sum() would give null, which the column
// forbids.
const Schema STORAGE_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS storage (player INTEGER PRIMARY KEY, bytes INTEGER NOT NULL);"
    "CREATE TRIGGER IF NOT EXISTS count_new_players AFTER INSERT ON players "
    "BEGIN INSERT INTO storage VALUES (new.id, 0); END;"
    // Once, for players from before there was a count.
    "INSERT INTO storage SELECT id, "
    "(SELECT total(length(CAST(data AS BLOB))) FROM blobs WHERE player = players.id) + "
    "(SELECT total(length(CAST(data AS BLOB))) FROM objects WHERE player = players.id) "
    "FROM players WHERE NOT EXISTS (SELECT 1 FROM storage);",
    COUNT_BYTES_OF("blobs", "data"),
    COUNT_BYTES_OF("objects", "data"),
    COUNT_BYTES_OF("records", "data"),
    COUNT_BYTES_OF("inventory", "item"),
    COUNT_BYTES_OF("amounts", "name"),
};

// News of attacks are among the records, but others write them, and they wait here only for the next sync.
#define COUNT_NEWS(NAME, EVENT, CHANGE, ROW)                                                                         \
    "CREATE TRIGGER IF NOT EXISTS " NAME " AFTER " EVENT " ON records WHEN " ROW                                     \
    ".kind = 'news'"                                                                                                 \
    " BEGIN UPDATE news_storage SET bytes = bytes " CHANGE " length(CAST(" ROW ".data AS BLOB)) WHERE player = " ROW \
    ".player; END;"

// An update fires two triggers, each with its own condition on the kind. News that grows from 300
// to 500 bytes gives -300 and +500, in whichever order they run, and a record that becomes news in
// the same update is only added.
const Schema NEWS_STORAGE_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS news_storage (player INTEGER PRIMARY KEY, bytes INTEGER NOT NULL);"
    "CREATE TRIGGER IF NOT EXISTS count_news_of_new_players AFTER INSERT ON players "
    "BEGIN INSERT INTO news_storage VALUES (new.id, 0); END;"
    "INSERT INTO news_storage SELECT id, "
    "(SELECT total(length(CAST(data AS BLOB))) FROM records WHERE player = players.id AND kind = 'news') "
    "FROM players WHERE NOT EXISTS (SELECT 1 FROM news_storage);",
    COUNT_NEWS("count_new_news", "INSERT", "+", "new"),
    COUNT_NEWS("count_old_news", "DELETE", "-", "old"),
    COUNT_NEWS("count_replaced_news", "UPDATE OF data", "-", "old"),
    COUNT_NEWS("count_changed_news", "UPDATE OF data", "+", "new"),
};

}  // namespace

// News is in both counts, so 5000 bytes with 1200 of news give 3800. Without a row in both tables,
// as for player -1, the result is 0.
int64_t ReadStoredBytes(Database& database, int64_t player) {
    auto rows = database.Query(
        "SELECT storage.bytes - news_storage.bytes FROM storage JOIN news_storage USING (player) WHERE player = ?",
        player);
    return rows.Next() ? rows.Number(0) : 0;
}

Reply HandleWithinStorage(Handler handler, Call& call) {
    // Returns before the handler runs, so nothing has changed yet.
    if (call.refused == REFUSE_ALL) return Reply::Decline("a scenario wants it");
    const int64_t player = call.player;  // a login has no player yet (-1), so it is never refused here
    // Has to be read before the handler, whose writes move the count.
    const int64_t before = ReadStoredBytes(call.database, player);
    Reply reply = handler(call);
    const int64_t now = ReadStoredBytes(call.database, player);
    // Both conditions are needed: at 50 bytes over the limit, a request that ends at 20 over
    // passes, and one that ends at 60 over is declined, whatever the handler replied.
    return now > Limits::STORED_BYTES && now > before ? Reply::Decline("more than the server keeps for a player")
                                                      : std::move(reply);
}

}  // namespace gameserver
