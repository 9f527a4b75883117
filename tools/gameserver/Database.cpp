/*
 * Wraps one SQLite connection: opens the file, creates the tables, and runs statements for the
 * rest of the server. Prepare keeps each statement for reuse, Rows steps through its results and
 * resets it at the end, and Check turns SQLite's error codes into DatabaseError. Transaction, Try,
 * Attachment and WorkLimit are built on top of that and undo or limit work by scope. Cached
 * statements must be finalized before the connection can close or an attached file can be let go.
 */
#include "Database.h"

#include <sqlite3.h>

#include "ServerClock.h"

namespace gameserver {
namespace {

constexpr int BUSY_MILLISECONDS = 5000;

// Answers: the replies to requests that changed something, kept in case a request is repeated.
// The level of a saved building. Its data stands in the second component, or in the only one.
#define LEVEL_IN(COMPONENT) \
    "coalesce(CAST(json_extract(data, '$.components[" COMPONENT "].data.statsHelper.level') AS INTEGER), 0)"
// A missing level counts as 0, because SQL's max() of several values is null as soon as one of
// them is: a level of 3 in the first component alone gives max(3, 0) = 3. The index and the view
// share this text, which lets queries on the view use the index.
#define LEVEL "max(" LEVEL_IN("0") ", " LEVEL_IN("1") ")"

// Objects by kind: queries use this index only if they ask for its first terms, in the same words.
constexpr const char* SCHEMA = R"(
PRAGMA journal_mode = WAL;
PRAGMA synchronous = NORMAL;
PRAGMA foreign_keys = ON;
PRAGMA recursive_triggers = ON;
CREATE TABLE IF NOT EXISTS players (
    id INTEGER PRIMARY KEY AUTOINCREMENT, name TEXT NOT NULL DEFAULT '', created INTEGER NOT NULL,
    last_sync INTEGER NOT NULL DEFAULT 0, rating INTEGER NOT NULL DEFAULT 1, alliance INTEGER NOT NULL DEFAULT -1);
CREATE INDEX IF NOT EXISTS players_by_rating ON players (rating DESC);
CREATE TABLE IF NOT EXISTS logins (
    secret TEXT PRIMARY KEY, player INTEGER NOT NULL REFERENCES players) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS sessions (
    secret TEXT PRIMARY KEY, player INTEGER NOT NULL REFERENCES players, current INTEGER NOT NULL) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS sessions_by_player ON sessions (player);
CREATE TABLE IF NOT EXISTS blobs (
    player INTEGER NOT NULL REFERENCES players, type TEXT NOT NULL, data TEXT NOT NULL, boosts INTEGER NOT NULL,
    PRIMARY KEY (player, type)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS objects (
    place INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES players, id INTEGER NOT NULL,
    data TEXT NOT NULL, UNIQUE (player, id));
DROP INDEX IF EXISTS objects_by_kind;
CREATE INDEX IF NOT EXISTS objects_by_level ON objects (player, json_extract(data, '$.entityId'), )" LEVEL R"()
    WHERE json_valid(data);
CREATE VIEW IF NOT EXISTS levels AS
    SELECT player, json_extract(data, '$.entityId') AS kind, )" LEVEL R"( AS level FROM objects WHERE json_valid(data);
CREATE TABLE IF NOT EXISTS amounts (
    player INTEGER NOT NULL REFERENCES players, name TEXT NOT NULL, amount INTEGER NOT NULL,
    PRIMARY KEY (player, name)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS inventory (
    player INTEGER NOT NULL REFERENCES players, item TEXT NOT NULL, count INTEGER NOT NULL CHECK (count >= 0),
    time INTEGER NOT NULL, PRIMARY KEY (player, item)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS records (
    id INTEGER PRIMARY KEY AUTOINCREMENT, player INTEGER NOT NULL REFERENCES players, kind TEXT NOT NULL,
    key TEXT NOT NULL, data TEXT NOT NULL);
CREATE INDEX IF NOT EXISTS records_by_player ON records (player, kind, key);
CREATE TABLE IF NOT EXISTS answers (
    player INTEGER NOT NULL, request TEXT NOT NULL, number INTEGER NOT NULL, answer TEXT NOT NULL,
    PRIMARY KEY (player, request)) WITHOUT ROWID;
CREATE INDEX IF NOT EXISTS answers_by_number ON answers (player, number);
CREATE TABLE IF NOT EXISTS newest_saves (
    player INTEGER PRIMARY KEY REFERENCES players, request TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS attacks (
    defender INTEGER PRIMARY KEY REFERENCES players, attacker INTEGER NOT NULL REFERENCES players,
    since INTEGER NOT NULL, stage INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS raid_maps (name TEXT PRIMARY KEY, data TEXT NOT NULL) WITHOUT ROWID;
)";

}  // namespace

bool DatabaseError::IsDamage() const {
    return m_code == SQLITE_CORRUPT || m_code == SQLITE_NOTADB;
}

// Failures of the disk or the file rather than of a single action. Try passes them on instead of
// undoing one part and going on.
bool DatabaseError::IsStorageFailure() const {
    return m_code == SQLITE_FULL || m_code == SQLITE_IOERR || m_code == SQLITE_READONLY || m_code == SQLITE_CANTOPEN;
}

Database::Database(const std::string& file) {
    if (sqlite3_open(file.c_str(), &m_handle) != SQLITE_OK) {
        // SQLite usually hands out a handle even when opening fails. It has to be closed, and the
        // message copied before that, as it belongs to the handle.
        const std::string error = sqlite3_errmsg(m_handle);
        sqlite3_close(m_handle);
        throw std::runtime_error(file + ": " + error);
    }
    // Set before the schema runs, since another connection may hold the lock even then. SQLite now
    // waits up to 5 seconds before it reports busy.
    sqlite3_busy_timeout(m_handle, BUSY_MILLISECONDS);
    try {
        // Runs at each opening. IF NOT EXISTS leaves a present table as it is, so a column changed
        // in SCHEMA doesn't reach existing files.
        Check(sqlite3_exec(m_handle, SCHEMA, nullptr, nullptr, nullptr));
        for (const char* tables : Schema::Rows()) Check(sqlite3_exec(m_handle, tables, nullptr, nullptr, nullptr));
    } catch (...) {
        // The destructor doesn't run for an object whose constructor throws, so the handle is
        // closed here.
        sqlite3_close(m_handle);
        throw;
    }
}

Database::~Database() {
    // sqlite3_close refuses to close while a statement is left.
    ForgetStatements();
    sqlite3_close(m_handle);
}

// No Rows may be in use here: its destructor would reset a statement that is gone.
void Database::ForgetStatements() {
    for (const auto& [sql, statement] : m_statements) sqlite3_finalize(statement);
    m_statements.clear();
}

Database::Attachment::Attachment(Database& database, const std::string& file, const char* name)
    : m_database(database), m_name(name) {
    database.Run("ATTACH ? AS ?", file, std::string_view(name));
}

// Cached statements would keep the attached database open, so they are closed first.
Database::Attachment::~Attachment() {
    m_database.ForgetStatements();
    try {
        m_database.Run("DETACH ?", std::string_view(m_name));
    } catch (const DatabaseError&) {
        // It stays until the database is closed.
    }
}

// Work can't have used up its seconds before that much time has passed, so Prepare compares the
// cheap clock first. With a limit of 2 seconds, SecondsOfWork isn't asked during the first 2.
Database::WorkLimit::WorkLimit(Database& database, double seconds) : m_database(database) {
    database.m_workEnds = SecondsOfWork() + seconds;
    database.m_earliestEnd =
        Clock::now() + std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
}

// Gives the cached statement for a text, or prepares it. The limit is tested only here, so a
// statement that is already running is not cut short. One text has one statement, so its Rows must
// be finished before the same text is run again.
sqlite3_stmt* Database::Prepare(const char* sql) {
    if (Clock::now() > m_earliestEnd && SecondsOfWork() > m_workEnds) throw OutOfTime();
    // A reference into the cache: the line below stores the new statement there, or leaves null
    // after a failure, so that the next call tries again.
    sqlite3_stmt*& statement = m_statements[sql];
    if (!statement) Check(sqlite3_prepare_v3(m_handle, sql, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
    return statement;
}

void Database::Bind(sqlite3_stmt* statement, int index, std::string_view text) {
    // SQLite would bind a null pointer as NULL, which NOT NULL columns refuse, so an empty view
    // without data becomes "". TRANSIENT makes SQLite copy the text, which may then go away.
    Check(sqlite3_bind_text64(statement, index, text.data() ? text.data() : "", text.size(), SQLITE_TRANSIENT,
                              SQLITE_UTF8));
}

void Database::BindNumber(sqlite3_stmt* statement, int index, int64_t number) {
    Check(sqlite3_bind_int64(statement, index, number));
}

// The message is that of the connection's latest call, so this must come right after the call it
// checks.
void Database::Check(int result) const {
    if (result != SQLITE_OK) throw DatabaseError(result, sqlite3_errmsg(m_handle));
}

int64_t Database::LastId() const {
    return sqlite3_last_insert_rowid(m_handle);
}

// Runs the action as a part that can be undone alone, and returns the text of its failure, or an
// empty one if it went well. Outside a transaction the savepoint starts one, and RELEASE commits
// it.
std::string Database::Try(const std::function<void()>& action) {
    Run("SAVEPOINT part");
    std::string error;
    try {
        action();
    } catch (const std::exception& problem) {
        const auto* failure = dynamic_cast<const DatabaseError*>(&problem);
        // Autocommit is back on when SQLite has rolled back the whole transaction by itself. The
        // savepoint is then gone, and carrying on would lose the earlier parts unnoticed.
        if (sqlite3_get_autocommit(m_handle) || (failure && failure->IsStorageFailure())) throw;
        error = problem.what();
        // Undoes the changes but leaves the savepoint open, so RELEASE is needed after a failure
        // too.
        Run("ROLLBACK TO part");
    }
    Run("RELEASE part");
    return error;
}

Database::Rows::~Rows() {
    if (!m_statement) return;
    // Ends the read and readies the cached statement for its next use. A reset keeps the bound
    // values, so they are cleared separately.
    sqlite3_reset(m_statement);
    sqlite3_clear_bindings(m_statement);
}

// ROW and DONE are both successes that Check would take for errors. Stop at the first false: a
// further step would start the query over.
bool Database::Rows::Next() {
    const int result = sqlite3_step(m_statement);
    if (result != SQLITE_ROW && result != SQLITE_DONE) m_database->Check(result);
    return result == SQLITE_ROW;
}

int64_t Database::Rows::Number(int column) const {
    return sqlite3_column_int64(m_statement, column);
}

std::string Database::Rows::Text(int column) const {
    // The text is fetched before its length, which then counts UTF-8 bytes, and zero bytes inside
    // survive. NULL becomes an empty string; only IsNull tells them apart.
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(m_statement, column));
    return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(m_statement, column))) : std::string();
}

// Ask this before Number or Text, as the type is undefined once a value has been converted.
bool Database::Rows::IsNull(int column) const {
    return sqlite3_column_type(m_statement, column) == SQLITE_NULL;
}

// Rolls back unless Commit succeeded, so leaving the scope early or by an exception undoes the
// changes. A destructor must not throw, hence the catch.
Database::Transaction::~Transaction() {
    if (m_done) return;
    try {
        m_database.Run("ROLLBACK");
    } catch (const std::exception&) {
        // The failure that brought us here may have ended it already.
    }
}

void Database::Transaction::Commit() {
    m_database.Run("COMMIT");
    // Set only after COMMIT has worked; if it throws, the destructor still rolls back.
    m_done = true;
}

}  // namespace gameserver
