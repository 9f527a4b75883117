#pragma once

#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "Database.h"
#include "ExchangeLog.h"
#include "FolderLock.h"
#include "Listener.h"
#include "ServerClock.h"
#include "Service.h"

namespace gameserver {

struct ServerOptions {
    int port = 0;            // 0 picks one
    std::string dataFolder;  // the players' state
    std::string filesFolder;
    // Takes the time from the requests instead of the machine, for runs in which time passes faster.
    bool drivenClock = false;
    bool developerTools = false;     // developers' requests are answered
    int64_t players = 100;           // how many may found a city; those who are there already can always come back
    std::string exchangesFile = {};  // see ExchangeLog
};

// A plain mutex often goes to whoever comes just when it gets free, past those who wait. Here one who waits is next.
class FairMutex {
  public:
    void lock() {
        const std::lock_guard next(m_next);
        m_mutex.lock();
    }
    void unlock() { m_mutex.unlock(); }

  private:
    std::mutex m_next, m_mutex;
};

// Answers on the loopback address. One request at a time works on the players' state.
class GameServer {
  public:
    explicit GameServer(ServerOptions options);  // throws when it can't start
    ~GameServer();

    int Port() const { return m_port; }
    std::string Address() const;
    void Run() { m_listener.Run(); }    // until Stop
    void Stop() { m_listener.Stop(); }  // from any thread
    void SetSilent(bool silent) { m_listener.SetSilent(silent); }
    void Serve(int socket) { m_listener.Serve(socket); }  // a connection that was accepted elsewhere

  private:
    HttpAnswer AnswerOrReport(const HttpRequest& request) noexcept;
    HttpAnswer Answer(const HttpRequest& request);
    HttpAnswer AnswerGameRequest(const HttpRequest& request);
    void CopyWhileRunning();
    HttpAnswer AnswerSocket(const HttpRequest& request);
    Call NewCall(const HttpRequest& request);
    double MostSeconds(const HttpRequest& request) const;  // of processor time, with the lock
    struct Answered {
        Reply reply;
        std::string text = {};  // the whole answer, if it was kept; else it is still to be written
    };
    std::optional<Reply> CheckAccess(const HttpRequest& request, const std::string& owner, bool isOpen, Call& call);
    Answered AnswerOrReportStorage(const HttpRequest& request, Call& call, const Route& route);
    Answered AnswerOnce(const HttpRequest& request, Call& call, const Route& route);
    HttpAnswer AnswerChat(const HttpRequest& request);
    HttpAnswer SendFile(const HttpRequest& request);
    void KeepLogLines(const std::string& lines);
    int64_t Now(const HttpRequest& request);

    ServerOptions m_options;
    FolderLock m_lock;
    Database m_database;
    ServerClock m_clock;
    ExchangeLog m_exchanges;
    FairMutex m_mutex;                       // guards these
    std::mutex m_largeMutex;                 // held by a large request, as its values take far more room than its body
    std::unique_ptr<Database> m_doorkeeper;  // reads sessions for the listener, which mustn't wait
    Listener m_listener;
    int m_port = 0;
    OfflineTime m_offline;
    std::optional<int64_t> m_nextCopy;  // of the database. Without any copy, the first save sets the time
};

}  // namespace gameserver
