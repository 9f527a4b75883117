/*
 * Listens on a free port and hands each accepted connection to the test's function, on a thread of
 * its own. Connection buffers what arrives, so that the function can read by delimiter or by
 * length, however the network splits the bytes. The accepting thread alone fills the lists of
 * sockets and threads; the destructor reads them after it has joined that thread.
 */
#pragma once

#include <arpa/inet.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>
#include <unistd.h>

#include <atomic>
#include <functional>
#include <string>
#include <thread>
#include <vector>

namespace tests {

// A server on the loopback address whose every byte the test decides. Each connection has its own thread.
class SocketServer {
  public:
    class Connection {
      public:
        explicit Connection(int socket) : m_socket(socket) {}
        // Reads until the buffer contains `end`. Removes and returns everything up to and including it, or returns an
        // empty text if the client has disconnected.
        std::string ReadUntil(const std::string& end) {
            size_t place;
            // The whole buffer is searched again after each read, because the delimiter may be
            // split between two. With "ab\r\ncd" and the end "\r\n", place is 2: 4 bytes are taken
            // and "cd" stays for the next call.
            while ((place = m_buffer.find(end)) == std::string::npos)
                if (!ReadSome()) return {};
            return Take(place + end.size());
        }
        // Waits for exactly count bytes. If the client leaves earlier, the result is empty and
        // what did arrive stays in the buffer.
        std::string Read(size_t count) {
            while (m_buffer.size() < count)
                if (!ReadSome()) return {};
            return Take(count);
        }
        // MSG_NOSIGNAL makes a vanished client a false result instead of a SIGPIPE that ends the
        // test program. A partial send is false too.
        bool Write(const std::string& bytes) {
            return ::send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(bytes.size());
        }

      private:
        bool ReadSome() {
            char bytes[16384];
            const ssize_t count = ::recv(m_socket, bytes, sizeof bytes, 0);
            if (count <= 0) return false;
            m_buffer.append(bytes, static_cast<size_t>(count));
            return true;
        }
        std::string Take(size_t count) {
            std::string taken = m_buffer.substr(0, count);
            m_buffer.erase(0, count);
            return taken;
        }
        int m_socket;
        std::string m_buffer;
    };

    // The function runs on several threads at once if there are several connections, so what it
    // shares needs its own protection.
    explicit SocketServer(std::function<void(Connection&)> serve) : m_serve(std::move(serve)) {
        m_listener = ::socket(AF_INET, SOCK_STREAM, 0);
        // The port stays 0, so the system picks a free one; getsockname then reads it back in
        // network byte order.
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        ::bind(m_listener, reinterpret_cast<sockaddr*>(&address), size);
        ::listen(m_listener, 64);
        ::getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        m_accepting = std::thread([this] { Accept(); });
    }

    // The order matters: the shutdown wakes accept, which fails and ends its loop, and only then
    // are the lists complete. Shutting down the sockets wakes threads that wait in recv. They are
    // closed after the joins, so that no thread uses a number that has been given away again.
    ~SocketServer() {
        ::shutdown(m_listener, SHUT_RDWR);
        m_accepting.join();
        for (const int socket : m_sockets) ::shutdown(socket, SHUT_RDWR);
        for (std::thread& thread : m_threads) thread.join();
        for (const int socket : m_sockets) ::close(socket);
        ::close(m_listener);
    }
    SocketServer(const SocketServer&) = delete;

    std::string Address() const { return "127.0.0.1:" + std::to_string(m_port); }
    std::string Url(const std::string& path) const { return "http://" + Address() + path; }
    int Connections() const { return m_connections; }

  private:
    void Accept() {
        int socket;
        while ((socket = ::accept(m_listener, nullptr, nullptr)) >= 0) {
            const int on = 1;
            ::setsockopt(socket, IPPROTO_TCP, TCP_NODELAY, &on, sizeof on);
            ++m_connections;
            m_sockets.push_back(socket);
            m_threads.emplace_back([this, socket] {
                Connection connection(socket);
                m_serve(connection);
                ::shutdown(socket, SHUT_RDWR);
            });
        }
    }

    std::function<void(Connection&)> m_serve;
    int m_listener = -1;
    uint16_t m_port = 0;
    std::atomic<int> m_connections{0};
    std::thread m_accepting;
    std::vector<int> m_sockets;
    std::vector<std::thread> m_threads;
};

// Extra headers are inserted as they are, so each must bring its own "\r\n". The length is counted
// from the body: "hi" gives 2.
inline std::string HttpAnswer(const std::string& status, const std::string& body, const std::string& headers = {}) {
    return "HTTP/1.1 " + status + "\r\n" + headers + "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" +
           body;
}

}  // namespace tests
