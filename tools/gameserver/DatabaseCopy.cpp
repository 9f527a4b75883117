#include "DatabaseCopy.h"

#include <filesystem>

#include "Log.h"
#include "engine/Files.h"

namespace gameserver {
namespace {

namespace fs = std::filesystem;

const Schema RESTORE_SCHEMA = {"CREATE TABLE IF NOT EXISTS restore_notices (player INTEGER PRIMARY KEY)"};

std::string CopyPath(const std::string& folder) {
    return folder + "/players-copy.db";
}

// Players are never deleted, so a database without any is new or has been emptied.
bool HoldsPlayers(const std::string& file) {
    if (!fs::exists(file)) return false;
    try {
        Database database(file);
        auto check = database.Query("PRAGMA quick_check(1)");
        return check.Next() && check.Text(0) == "ok" && database.Query("SELECT 1 FROM players").Next();
    } catch (const DatabaseError& error) {
        if (!error.IsDamage()) throw;
        return false;
    }
}

}  // namespace

std::string RecoverDatabase(const std::string& folder) {
    fs::create_directories(folder);
    const std::string file = folder + "/players.db";
    if (!fs::exists(CopyPath(folder)) || HoldsPlayers(file)) return file;
    Log(file + " is missing, empty or damaged. It is restored from " + CopyPath(folder));
    for (const char* suffix : {"", "-wal", "-shm"})
        if (fs::exists(file + suffix)) engine::KeepFileAside(file + suffix);
    fs::copy_file(CopyPath(folder), file);
    Database(file).Run("INSERT OR IGNORE INTO restore_notices SELECT id FROM players");
    return file;
}

void CopyDatabase(Database& database, const std::string& folder) {
    const std::string unfinished = CopyPath(folder) + ".new";
    try {
        if (!database.Query("SELECT 1 FROM players").Next()) return;
        fs::remove(unfinished);
        database.Run("VACUUM INTO ?", unfinished);
        fs::rename(unfinished, CopyPath(folder));
    } catch (const std::exception& error) {
        Log(std::string("The database can't be copied: ") + error.what());
        std::error_code ignored;
        fs::remove(unfinished, ignored);
    }
}

bool TakeRestoreNotice(Database& database, int64_t player) {
    return database.Query("DELETE FROM restore_notices WHERE player = ? RETURNING player", player).Next();
}

}  // namespace gameserver
