#include "features/Messages.h"

#include <fmt/format.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <openssl/evp.h>
#include <sys/socket.h>
#include <sys/time.h>

#include <chrono>

#include "Limits.h"
#include "features/Batch.h"
#include "features/accounts/Accounts.h"

namespace gameserver {
namespace {

constexpr size_t MOST_HEAD = 16384, MOST_MESSAGE = Limits::REQUEST_BYTES;

class Connection {
  public:
    explicit Connection(int socket) : m_socket(socket) {}

    // The HTTP library's time limit for a read would end a connection whose player does nothing for some seconds. One
    // whose client has gone without a word ends by itself.
    void StayOpen() {
        const timeval never{};
        ::setsockopt(m_socket, SOL_SOCKET, SO_RCVTIMEO, &never, sizeof never);
        constexpr int YES = 1, QUIET_SECONDS = 60;
        ::setsockopt(m_socket, SOL_SOCKET, SO_KEEPALIVE, &YES, sizeof YES);
        ::setsockopt(m_socket, IPPROTO_TCP, TCP_KEEPIDLE, &QUIET_SECONDS, sizeof QUIET_SECONDS);
    }

    bool Fill(size_t count) {
        char bytes[16384];
        while (m_input.size() < count) {
            const ssize_t got = ::recv(m_socket, bytes, sizeof bytes, 0);
            if (got <= 0) return false;
            m_input.append(bytes, static_cast<size_t>(got));
        }
        return true;
    }
    std::string Take(size_t count) {
        std::string taken = m_input.substr(0, count);
        m_input.erase(0, count);
        return taken;
    }
    std::string ReadHead() {
        size_t end;
        while ((end = m_input.find("\r\n\r\n")) == m_input.npos)
            if (m_input.size() > MOST_HEAD || !Fill(m_input.size() + 1)) return {};
        return Take(end + 4);
    }
    void Write(const std::string& bytes) { ::send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL); }

  private:
    int m_socket;
    std::string m_input;
};

struct Frame {
    int opcode = 0;
    bool isLast = true;
    std::string payload;
};

// Clients mask what they send.
bool ReadFrame(Connection& connection, Frame& frame) {
    if (!connection.Fill(2)) return false;
    const std::string head = connection.Take(2);
    const auto byte = [](char character) { return static_cast<uint64_t>(static_cast<unsigned char>(character)); };
    uint64_t size = byte(head[1]) & 127;
    const size_t sizeBytes = size == 127 ? 8 : size == 126 ? 2 : 0;
    if (!(byte(head[1]) & 128) || !connection.Fill(sizeBytes + 4)) return false;
    if (sizeBytes > 0) size = 0;
    for (const char character : connection.Take(sizeBytes)) size = size << 8 | byte(character);
    const std::string mask = connection.Take(4);
    if (size > MOST_MESSAGE || !connection.Fill(size)) return false;
    frame = {static_cast<int>(byte(head[0]) & 15), (byte(head[0]) & 128) != 0, connection.Take(size)};
    for (size_t i = 0; i < frame.payload.size(); ++i) frame.payload[i] ^= mask[i & 3];
    return true;
}

std::string Between(const std::string& text, std::string_view start, std::string_view ends) {
    const size_t place = text.find(start);
    if (place == text.npos) return {};
    const size_t begin = place + start.size();
    return text.substr(begin, text.find_first_of(ends, begin) - begin);
}

std::string AcceptText(const std::string& key) {
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    unsigned char digest[20], encoded[32];
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_sha1(), nullptr);
    EVP_EncodeBlock(encoded, digest, 20);
    return reinterpret_cast<char*>(encoded);
}

// The same as an action of a batch.
void ApplyMessage(Database& database, int64_t player, const JsonValue& message) {
    static constexpr const char* VERBS[] = {"", "insert", "update", "delete"};
    const auto action = static_cast<size_t>(message["action"].ToInt());
    if (action < 1 || action >= std::size(VERBS)) return;
    const auto now = std::chrono::system_clock::now().time_since_epoch();
    Call call{database, std::chrono::duration_cast<std::chrono::milliseconds>(now).count(), player};
    JsonValue record = JsonValue::MakeMap({{"type", "genericObject"},
                                           {"action", VERBS[action]},
                                           {"key", message["data"]["key"]},
                                           {"data", message["data"]}});
    call.body.Set("actions", JsonValue::MakeList({std::move(record)}));
    Database::Transaction transaction(database);
    ApplyBatch(call);
    transaction.Commit();
}

}  // namespace

void ServeMessages(int socket, Database& database, std::mutex& mutex) {
    Connection connection(socket);
    const std::string head = connection.ReadHead(), address = head.substr(0, head.find('\r'));
    const int64_t player = JsonValue(Between(address, "user=", "& ")).ToLong(-1);
    const auto isCurrent = [&] {
        std::lock_guard lock(mutex);
        return CheckSession(database, player, Between(address, "token=", "& ")) == SessionState::Good;
    };
    if (!isCurrent()) return connection.Write("HTTP/1.1 403 Forbidden\r\nContent-Length: 0\r\n\r\n");
    connection.Write(
        "HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
        "Sec-WebSocket-Accept: " +
        AcceptText(Between(head, "Sec-WebSocket-Key: ", "\r")) + "\r\n\r\n");
    connection.StayOpen();
    std::string text;
    Frame frame;
    while (ReadFrame(connection, frame) && frame.opcode != 8) {
        if (frame.opcode == 9)
            connection.Write(std::string("\x8A", 1) + static_cast<char>(frame.payload.size() & 127) + frame.payload);
        if (frame.opcode > 2) continue;
        text += frame.payload;
        if (text.size() > MOST_MESSAGE) return;
        if (!frame.isLast) continue;
        if (!isCurrent()) return;  // another device has taken over
        std::lock_guard lock(mutex);
        ApplyMessage(database, player, FromJson(std::exchange(text, {})));
    }
}

}  // namespace gameserver
