#include "Listener.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

namespace gameserver {
namespace {

constexpr int IDLE_MILLISECONDS = 60000, TRANSFER_MILLISECONDS = 10000;

class SocketStream : public httplib::Stream {
  public:
    explicit SocketStream(int socket) : m_socket(socket) {}

    // Whether a next request begins before the client leaves or falls asleep.
    bool WaitForRequest() { return m_used < m_count || (IsReady(POLLIN, IDLE_MILLISECONDS) && Fill()); }

    bool is_readable() const override { return m_used < m_count || IsReady(POLLIN, TRANSFER_MILLISECONDS); }
    bool is_writable() const override { return IsReady(POLLOUT, TRANSFER_MILLISECONDS); }
    ssize_t read(char* data, size_t size) override {
        if (m_used == m_count && !(is_readable() && Fill())) return -1;
        const size_t count = std::min(size, m_count - m_used);
        std::memcpy(data, m_buffer + m_used, count);
        m_used += count;
        return static_cast<ssize_t>(count);
    }
    ssize_t write(const char* data, size_t size) override {
        return is_writable() ? ::send(m_socket, data, size, MSG_NOSIGNAL) : -1;
    }
    void get_remote_ip_and_port(std::string& ip, int& port) const override { Describe(::getpeername, ip, port); }
    void get_local_ip_and_port(std::string& ip, int& port) const override { Describe(::getsockname, ip, port); }
    socket_t socket() const override { return m_socket; }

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
};

}  // namespace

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
    if (!m_silent) ServeRequests(socket);
    {
        std::lock_guard lock(m_mutex);
        m_sockets.erase(socket);
    }
    ::shutdown(socket, SHUT_RDWR);
    ::close(socket);
    return true;
}

void Listener::ServeRequests(int socket) {
    if (onSocketRequest) {
        std::string start(socketRequest.size(), '\0');
        const ssize_t count = ::recv(socket, start.data(), start.size(), MSG_PEEK);
        if (count == static_cast<ssize_t>(start.size()) && start == socketRequest) return onSocketRequest(socket);
    }
    SocketStream stream(socket);
    bool closed = false;
    while (!closed && !m_silent && svr_sock_ != INVALID_SOCKET && stream.WaitForRequest()) {
        if (!process_request(stream, false, closed, nullptr)) return;
    }
}

}  // namespace gameserver
