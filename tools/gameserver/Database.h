#pragma once

#include <chrono>
#include <concepts>
#include <cstdint>
#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/collections/Registry.h"

struct sqlite3;
struct sqlite3_stmt;

namespace gameserver {

using game::Registry;

// A feature's own tables: "CREATE TABLE IF NOT EXISTS" statements, run whenever the database is opened.
using Schema = Registry<const char*>;

class DatabaseError : public std::runtime_error {
  public:
    DatabaseError(int code, const std::string& message) : std::runtime_error(message), m_code(code) {}
    bool IsDamage() const;
    bool IsStorageFailure() const;  // the disk is full, or can't be written

  private:
    int m_code;
};

// The players' state on disk. Whatever fails throws, and ends the transaction that it happened in.
class Database {
  public:
    explicit Database(const std::string& file);
    ~Database();
    Database(const Database&) = delete;

    // A statement's result, row by row. Statements are prepared once, so their text is a literal.
    class Rows {
      public:
        ~Rows();
        Rows(Rows&& other) noexcept : m_database(other.m_database), m_statement(other.m_statement) {
            other.m_statement = nullptr;
        }
        bool Next();
        int64_t Number(int column) const;
        std::string Text(int column) const;
        bool IsNull(int column) const;

      private:
        friend class Database;
        Rows(Database& database, sqlite3_stmt* statement) : m_database(&database), m_statement(statement) {}
        Database* m_database;
        sqlite3_stmt* m_statement;
    };

    template <class... Args>
    Rows Query(const char* sql, const Args&... args) {
        Rows rows(*this, Prepare(sql));
        int index = 0;
        (Bind(rows.m_statement, ++index, args), ...);
        return rows;
    }
    template <class... Args>
    void Run(const char* sql, const Args&... args) {
        Rows rows = Query(sql, args...);
        while (rows.Next()) continue;
    }
    int64_t LastId() const;

    // Undoes what the action did when it throws, and gives the reason. Storage failures and errors that end the
    // transaction are thrown on.
    std::string Try(const std::function<void()>& action);

    class Transaction {
      public:
        explicit Transaction(Database& database) : m_database(database) { m_database.Run("BEGIN IMMEDIATE"); }
        ~Transaction();
        Transaction(const Transaction&) = delete;
        void Commit();

      private:
        Database& m_database;
        bool m_done = false;
    };

    // Thrown by a query once the request has taken more processor time than it may. It is no std::exception, so nobody
    // but the request's end handles it.
    struct OutOfTime {};
    class WorkLimit {
      public:
        WorkLimit(Database& database, double seconds);
        ~WorkLimit() { m_database.m_earliestEnd = Clock::time_point::max(); }
        WorkLimit(const WorkLimit&) = delete;

      private:
        Database& m_database;
    };

    // Attaches another database under this name, for the lifetime of this object.
    class Attachment {
      public:
        Attachment(Database& database, const std::string& file, const char* name);
        ~Attachment();
        Attachment(const Attachment&) = delete;

      private:
        Database& m_database;
        const char* m_name;
    };

  private:
    using Clock = std::chrono::steady_clock;
    sqlite3_stmt* Prepare(const char* sql);
    void ForgetStatements();
    void Bind(sqlite3_stmt* statement, int index, std::string_view text);
    void Bind(sqlite3_stmt* statement, int index, std::integral auto number) {
        BindNumber(statement, index, static_cast<int64_t>(number));
    }
    void BindNumber(sqlite3_stmt* statement, int index, int64_t number);
    void Check(int result) const;

    sqlite3* m_handle = nullptr;
    std::unordered_map<const char*, sqlite3_stmt*> m_statements;
    // Of a request's work: the thread's processor time, which is slow to ask for, and when it can't have come before.
    double m_workEnds = 0;
    Clock::time_point m_earliestEnd = Clock::time_point::max();
};

}  // namespace gameserver
