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

}  // namespace

int64_t ReadStoredBytes(Database& database, int64_t player) {
    // News of attacks are written by others, and wait here for the next sync.
    auto rows = database.Query(
        "SELECT bytes - (SELECT total(length(CAST(data AS BLOB))) FROM records WHERE player = ?1 AND kind = 'news') "
        "FROM storage WHERE player = ?1",
        player);
    return rows.Next() ? rows.Number(0) : 0;
}

Reply HandleWithinStorage(Handler handler, Call& call) {
    const int64_t player = call.player;  // a login has no player yet (-1), so it is never refused here
    const int64_t before = ReadStoredBytes(call.database, player);
    Reply reply = handler(call);
    const int64_t now = ReadStoredBytes(call.database, player);
    return now > Limits::STORED_BYTES && now > before ? Reply::Decline("more than the server keeps for a player")
                                                      : std::move(reply);
}

}  // namespace gameserver
