#include "Listener.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <condition_variable>
#include <cstring>
#include <thread>

#include "Limits.h"

namespace gameserver {
namespace {

constexpr int IDLE_MILLISECONDS = 60000, TRANSFER_MILLISECONDS = 10000;

class SocketStream : public httplib::Stream {
  public:
    explicit SocketStream(int socket) : m_socket(socket) {}

    // Whether a next request begins before the client leaves or falls asleep.
    bool WaitForRequest() {
        m_left = Limits::REQUEST_BYTES;
        return m_used < m_count || (IsReady(POLLIN, IDLE_MILLISECONDS) && Fill());
    }
    bool IsOverLimit() const { return m_left == 0; }
    // Looks at the first bytes of the connection without taking them.
    bool StartsWith(const std::string& text) const {
        std::string start(text.size(), '\0');
        return IsReady(POLLIN, IDLE_MILLISECONDS) && ::recv(m_socket, start.data(), start.size(), MSG_PEEK) > 0 &&
               start == text;
    }

    bool is_readable() const override { return m_used < m_count || IsReady(POLLIN, TRANSFER_MILLISECONDS); }
    bool is_writable() const override { return IsReady(POLLOUT, TRANSFER_MILLISECONDS); }
    ssize_t read(char* data, size_t size) override {
        if (IsOverLimit() || (m_used == m_count && !(is_readable() && Fill()))) return -1;
        const size_t count = std::min({size, m_count - m_used, m_left});
        m_left -= count;
        std::memcpy(data, m_buffer + m_used, count);
        m_used += count;
        return static_cast<ssize_t>(count);
    }
    ssize_t write(const char* data, size_t size) override {
        return is_writable() ? ::send(m_socket, data, size, MSG_NOSIGNAL) : -1;
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { Describe(::getpeername, ip, port); }
    void get_local_ip_and_port(std::string& ip, int& port) const override { Describe(::getsockname, ip, port); }
    // The library only uses this to refuse sockets too high for select(), which this class doesn't call.
    socket_t socket() const override { return 0; }

  private:
    bool IsReady(short what, int milliseconds) const {
        pollfd wait{m_socket, what, 0};
        return ::poll(&wait, 1, milliseconds) > 0;
    }
    bool Fill() {
        const ssize_t count = ::recv(m_socket, m_buffer, sizeof m_buffer, 0);
        m_used = 0;
        m_count = count > 0 ? static_cast<size_t>(count) : 0;
        return count > 0;
    }
    template <class Ask>
    void Describe(Ask ask, std::string& ip, int& port) const {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        if (ask(m_socket, reinterpret_cast<sockaddr*>(&address), &size) != 0 || address.sin_family != AF_INET) return;
        char text[INET_ADDRSTRLEN] = "";
        ip = ::inet_ntop(AF_INET, &address.sin_addr, text, sizeof text) ? text : "";
        port = ntohs(address.sin_port);
    }

    int m_socket;
    char m_buffer[16384];
    size_t m_used = 0, m_count = 0;
    size_t m_left = 0;  // what the current request may still send, however it is encoded
};

// A connection stays open between requests, so with a fixed pool the idle ones would block all others.
class ThreadPerConnection : public httplib::TaskQueue {
  public:
    void enqueue(std::function<void()> serve) override {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_threads < Limits::CONNECTIONS; });
        std::thread([this, serve = std::move(serve)] {
            serve();
            std::lock_guard lock(m_mutex);
            --m_threads;
            m_changed.notify_all();
        }).detach();
        ++m_threads;
    }
    void shutdown() override {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_threads == 0; });
    }

  private:
    std::mutex m_mutex;
    std::condition_variable m_changed;
    size_t m_threads = 0;
};

// The protocol packs bodies by their content type. The library would unpack this header without a limit.
void IgnoreContentEncoding(httplib::Request& request) {
    request.headers.erase("Content-Encoding");
}

}  // namespace

Listener::Listener() {
    new_task_queue = [] { return new ThreadPerConnection; };
    set_tcp_nodelay(true);
}

int Listener::Bind(int port) {
    if (port == 0)
        port = bind_to_any_port("127.0.0.1");
    else if (!bind_to_port("127.0.0.1", port))
        return 0;
    return port > 0 && ::listen(svr_sock_, SOMAXCONN) == 0 ? port : 0;  // the library's own backlog is 5
}

void Listener::SetSilent(bool silent) {
    m_silent = silent;
    if (silent) CutConnections();
}

void Listener::CutConnections() {
    std::lock_guard lock(m_mutex);
    for (const int socket : m_sockets) ::shutdown(socket, SHUT_RDWR);
}

bool Listener::process_and_close_socket(socket_t socket) {
    {
        std::lock_guard lock(m_mutex);
        m_sockets.insert(socket);
    }
    if (!m_silent && svr_sock_ != INVALID_SOCKET) ServeRequests(socket);
    {
        std::lock_guard lock(m_mutex);
        m_sockets.erase(socket);
    }
    ::shutdown(socket, SHUT_RDWR);
    ::close(socket);
    return true;
}

void Listener::ServeRequests(int socket) {
    SocketStream stream(socket);
    if (onSocketRequest && stream.StartsWith(socketRequest)) return onSocketRequest(socket);
    bool closed = false;
    while (!closed && !m_silent && svr_sock_ != INVALID_SOCKET && stream.WaitForRequest()) {
        if (!process_request(stream, false, closed, IgnoreContentEncoding) || stream.IsOverLimit()) return;
    }
}

}  // namespace gameserver
