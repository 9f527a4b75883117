/*
 * Makes the copies of the players' database and restores from them, either the entire file or
 * single cities within it. RecoverDatabase works on files, so it has to run before a lasting
 * connection is opened; RecoverCities then attaches the copies to that connection and moves rows.
 * Both try the newer copy before the older one. CopyDatabase writes under a third name and renames
 * only a finished copy. Both kinds of restore leave rows in restore_notices, which
 * TakeRestoreNotice removes as it reports them.
 */
#include "DatabaseCopy.h"

#include <fmt/format.h>

#include <filesystem>
#include <vector>

#include "Log.h"
#include "engine/Files.h"
#include "features/Saves.h"

namespace gameserver {
namespace {

namespace fs = std::filesystem;

const Schema RESTORE_SCHEMA = {"CREATE TABLE IF NOT EXISTS restore_notices (player INTEGER PRIMARY KEY)"};

std::string CopyPath(const std::string& folder) {
    return folder + "/players-copy.db";
}
std::string OldCopyPath(const std::string& folder) {
    return folder + "/players-copy-old.db";
}

// Players are never deleted, so a database without any is new or has been emptied.
bool HoldsPlayers(const std::string& file) {
    if (!fs::exists(file)) return false;
    try {
        Database database(file);
        auto check = database.Query("PRAGMA quick_check(1)");
        return check.Next() && check.Text(0) == "ok" && database.Query("SELECT 1 FROM players").Next();
    } catch (const DatabaseError& error) {
        // Other failures, such as a full disk, say nothing about the file. Taken as damage, they
        // would have a good database replaced.
        if (!error.IsDamage()) throw;
        return false;
    }
}

// Players whose city holds a save that can't be read. One damaged byte is enough, and SQLite doesn't notice it.
constexpr const char* DAMAGED_CITIES =
    "SELECT player FROM blobs WHERE NOT json_valid(data) UNION SELECT player FROM objects WHERE NOT json_valid(data)";

// Restores everything that belongs to the city from the same copy. Otherwise things would be doubled or lost.
bool RecoverCity(Database& database, int64_t player) {
    auto damaged = database.Query(
        "SELECT 1 FROM copy.blobs WHERE player = ?1 AND NOT json_valid(data) UNION ALL "
        "SELECT 1 FROM copy.objects WHERE player = ?1 AND NOT json_valid(data)",
        player);
    // A copy without blobs for this player has nothing to offer, and the deletes below would leave
    // the city empty.
    if (damaged.Next() || !database.Query("SELECT 1 FROM copy.blobs WHERE player = ?", player).Next()) return false;
    Database::Transaction transaction(database);
    // The deletes come first, since the copied rows may bring the same keys again. SELECT * needs
    // the same columns in the same order in both databases.
    for (const char* statement :
         {"DELETE FROM main.blobs WHERE player = ?", "DELETE FROM main.objects WHERE player = ?",
          "DELETE FROM main.amounts WHERE player = ?", "DELETE FROM main.inventory WHERE player = ?",
          "DELETE FROM main.records WHERE player = ?",
          "INSERT INTO main.blobs SELECT * FROM copy.blobs WHERE player = ?",
          "INSERT INTO main.objects SELECT * FROM copy.objects WHERE player = ?",
          "INSERT INTO main.amounts SELECT * FROM copy.amounts WHERE player = ?",
          "INSERT INTO main.inventory SELECT * FROM copy.inventory WHERE player = ?",
          "INSERT INTO main.records SELECT * FROM copy.records WHERE player = ?",
          "INSERT OR IGNORE INTO restore_notices VALUES (?)"})
        database.Run(statement, player);
    // The newest save's id goes too. A client that saves on top of the lost state names it as
    // "after", and AnswerOnce in GameServer.cpp then finds that outdated.
    SetNewestSave(database, player, {});
    transaction.Commit();
    return true;
}

}  // namespace

std::string DatabasePath(const std::string& folder) {
    return folder + "/players.db";
}

std::string RecoverDatabase(const std::string& folder) {
    const std::string file = DatabasePath(folder), restored = file + ".new";
    const bool hasCopy = fs::exists(CopyPath(folder)) || fs::exists(OldCopyPath(folder));
    if (HoldsPlayers(file) || (!hasCopy && (!fs::exists(file) || fs::file_size(file) == 0))) return file;
    if (!hasCopy) {
        try {
            Database empty(file);  // nobody has logged in yet
            return file;
        } catch (const DatabaseError& error) {
            if (!error.IsDamage()) throw;
        }
    }
    // SQLite could apply a left-over -wal to whatever database takes this name next, so it moves
    // away with its file.
    for (const char* suffix : {"", "-wal", "-shm"})
        if (fs::exists(file + suffix)) engine::KeepFileAside(file + suffix);
    for (const std::string& copy : {CopyPath(folder), OldCopyPath(folder)}) {
        if (!fs::exists(copy)) continue;
        // The check opens the file, so it is done on a duplicate, and the copy itself stays as it
        // was.
        fs::copy_file(copy, restored, fs::copy_options::overwrite_existing);
        if (!HoldsPlayers(restored)) continue;
        fs::rename(restored, file);
        Database(file).Run("INSERT OR IGNORE INTO restore_notices SELECT id FROM players");
        Log(file + " was missing, empty or damaged. It is restored from " + copy);
        return file;
    }
    // Nothing has the database's name any more, so opening the returned path creates a new one.
    fs::remove(restored);
    Log(file + " is damaged, and there is no sound copy. The server begins anew; the damaged files are kept beside it");
    return file;
}

void RecoverCities(Database& database, const std::string& folder) {
    std::vector<int64_t> players;
    {
        auto rows = database.Query(DAMAGED_CITIES);
        while (rows.Next()) players.push_back(rows.Number(0));
    }
    if (players.empty()) return;
    // Keep the damaged records aside, so that they can still be rescued by hand.
    const std::string aside = folder + "/players-damaged.db";
    if (!fs::exists(aside)) database.Run("VACUUM INTO ?", aside);
    for (const std::string& copy : {CopyPath(folder), OldCopyPath(folder)}) {
        if (players.empty() || !fs::exists(copy)) continue;
        try {
            const Database::Attachment attachment(database, copy, "copy");
            // What stays in the list goes on to the older copy: if 3, 7 and 9 are damaged and the
            // newer copy is sound for 3 and 9, only 7 is looked up there.
            std::erase_if(players, [&](int64_t player) {
                if (!RecoverCity(database, player)) return false;
                Log(fmt::format("The city of player {} was damaged. It is restored from {}", player, copy));
                return true;
            });
        } catch (const DatabaseError& error) {
            Log(fmt::format("{}: {}", copy, error.what()));
        }
    }
    for (const int64_t player : players)
        Log(fmt::format("The city of player {} is damaged, and no copy has a sound one", player));
}

bool CopyDatabase(Database& database, const std::string& folder) {
    const std::string unfinished = CopyPath(folder) + ".new";
    try {
        // Copies of an empty database would push out the good ones, one at each call.
        if (!database.Query("SELECT 1 FROM players").Next()) return false;
        fs::remove(unfinished);
        database.Run("VACUUM INTO ?", unfinished);
        // Between the two renames only the old copy exists, which is one reason why a restore
        // looks for both names.
        if (fs::exists(CopyPath(folder))) fs::rename(CopyPath(folder), OldCopyPath(folder));
        fs::rename(unfinished, CopyPath(folder));
        return true;
    } catch (const std::exception& error) {
        Log(std::string("The database can't be copied: ") + error.what());
        std::error_code ignored;
        fs::remove(unfinished, ignored);
        return false;
    }
}

bool TakeRestoreNotice(Database& database, int64_t player) {
    // RETURNING gives a row only if one was deleted, so a second call finds none.
    return database.Query("DELETE FROM restore_notices WHERE player = ? RETURNING player", player).Next();
}

}  // namespace gameserver
