#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

#include "Database.h"
#include "ExchangeLog.h"
#include "Listener.h"
#include "ServerClock.h"
#include "Service.h"

namespace gameserver {

struct ServerOptions {
    int port = 0;            // 0 picks one
    std::string dataFolder;  // the players' state
    std::string filesFolder;
    // The time is what the last request said, not the machine's: for runs in which it passes faster.
    bool drivenClock = false;
    bool developerTools = false;     // developers' requests are answered
    std::string exchangesFile = {};  // see ExchangeLog
};

// Answers on the loopback address. One request at a time works on the players' state.
class GameServer {
  public:
    explicit GameServer(ServerOptions options);  // throws when it can't start
    ~GameServer();

    int Port() const { return m_port; }
    std::string Address() const;
    void Run();   // until Stop
    void Stop();  // from any thread
    void SetSilent(bool silent) { m_listener.SetSilent(silent); }
    void Serve(int socket) { m_listener.Serve(socket); }  // a connection that didn't come by the port, until its end

  private:
    void AddHandlers();
    void Answer(const httplib::Request& request, httplib::Response& response);
    void AnswerGameRequest(const httplib::Request& request, httplib::Response& response);
    struct Answered {
        Reply reply;
        std::string text = {};  // the whole answer, if it was kept; else it is still to be written
    };
    std::optional<Reply> CheckAccess(const httplib::Request& request, const std::string& owner, bool isOpen,
                                     Call& call);
    Answered AnswerOrReportStorage(const httplib::Request& request, Call& call, const Route& route);
    Answered AnswerOnce(const httplib::Request& request, Call& call, const Route& route);
    void KeepAnswer(int64_t player, const std::string& request, const std::string& answer);
    void AnswerChat(const httplib::Request& request, httplib::Response& response);
    void SendFile(const httplib::Request& request, httplib::Response& response);
    void KeepLogLines(const std::string& lines);
    int64_t Now(const httplib::Request& request);

    ServerOptions m_options;
    Database m_database;
    ServerClock m_clock;
    ExchangeLog m_exchanges;
    std::mutex m_mutex;
    std::atomic<bool> m_runs = false, m_stops = false;
    Listener m_listener;
    int m_port = 0;
};

}  // namespace gameserver
