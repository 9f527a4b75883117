/*
 * Holds one blocking TCP connection to a server on this machine, so that a test can send HTTP that
 * is cut off, endless or slow. The constructor connects and the destructor closes. Bytes that a
 * receiving method has read are gone for the next one, while IsClosed only peeks.
 */
#pragma once

#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <sys/time.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

namespace gameserver {

// A connection whose every byte the test decides.
class RawConnection {
  public:
    explicit RawConnection(int port) : m_socket(::socket(AF_INET, SOCK_STREAM, 0)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_port = htons(port), .sin_addr = {htonl(INADDR_LOOPBACK)}};
        EXPECT_EQ(::connect(m_socket, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
        const timeval patience{200, 0};  // only a hang takes longer
        ::setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
    }
    // A copy would close the same descriptor twice.
    RawConnection(const RawConnection&) = delete;
    ~RawConnection() { ::close(m_socket); }

    // Without the flag, writing to a closed connection would raise SIGPIPE and end the test
    // process. True means that at least some of the bytes were taken.
    bool Send(std::string_view bytes) { return ::send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL) > 0; }
    bool IsClosed() const {
        char byte;
        // Zero is the orderly end. An error means closed too, unless it only says that nothing has
        // come yet.
        return ::recv(m_socket, &byte, 1, MSG_PEEK | MSG_DONTWAIT) == 0 || (errno != EAGAIN && errno != EWOULDBLOCK);
    }
    void EndInput() { ::shutdown(m_socket, SHUT_WR); }
    bool ReceivesUntil(std::string_view end) {
        std::string text;
        char bytes[4096];
        // Searches all the text so far, since the end may be split between two reads.
        while (text.find(end) == text.npos) {
            const ssize_t count = ::recv(m_socket, bytes, sizeof bytes, 0);
            if (count <= 0) return false;
            text.append(bytes, static_cast<size_t>(count));
        }
        return true;
    }
    // Reads slowly, a part after each pause. Returns how many bytes have come.
    size_t Receive(size_t wanted, std::chrono::milliseconds pause) {
        std::vector<char> part(64u << 10);
        size_t received = 0;
        while (received < wanted) {
            const ssize_t count = ::recv(m_socket, part.data(), part.size(), 0);
            if (count <= 0) break;
            received += static_cast<size_t>(count);
            std::this_thread::sleep_for(pause);
        }
        return received;
    }

  private:
    int m_socket;
};

}  // namespace gameserver
