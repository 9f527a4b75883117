#pragma once

#include <httplib.h>

#include <atomic>
#include <functional>
#include <mutex>
#include <set>
#include <string>

namespace gameserver {

// The HTTP library's server over connections of our own, so that they can be cut, and so that some can become web
// sockets.
class Listener : public httplib::Server {
  public:
    Listener();
    // Listens on the loopback address; port 0 picks a free one. Returns the port, or 0 on failure.
    int Bind(int port);

    // As a server does that has gone away: cuts every connection, and every new one.
    void SetSilent(bool silent);
    void CutConnections();
    void Serve(int socket) { process_and_close_socket(socket); }

    // Takes over connections whose first request begins with this.
    std::string socketRequest;
    std::function<void(int socket)> onSocketRequest;

  private:
    bool process_and_close_socket(socket_t socket) override;
    void ServeRequests(int socket);

    std::atomic<bool> m_silent = false;
    std::mutex m_mutex;
    std::set<int> m_sockets;
};

}  // namespace gameserver
