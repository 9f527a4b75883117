/*
 * Gives the main thread a socket whose network work runs on a detached thread. Open() makes a
 * WebSocketConnection, lists it as running and starts the thread; both sides hold it through
 * shared pointers, so either may let go first. Outgoing messages become frames in `output`
 * followed by a wake-up, and incoming ones wait in `events` until Update() hands them to the
 * callbacks. Stop() abandons what is still listed and waits a limited time for the list to empty.
 */
#include "engine/net/WebSocket.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <algorithm>
#include <condition_variable>
#include <random>
#include <thread>

#include "engine/net/WebSocketConnection.h"

namespace engine {
namespace {

struct RunningSockets {
    std::mutex lock;
    std::condition_variable ended;
    std::vector<std::shared_ptr<WebSocketConnection>> all;
};

RunningSockets& Running() {
    static auto* sockets = new RunningSockets;  // a thread may outlive the program's own statics
    return *sockets;
}

void ServeAsRunning(const std::shared_ptr<WebSocketConnection>& connection) {
    ServeWebSocket(connection);
    std::lock_guard guard(Running().lock);
    // Erased under the lock that Stop() waits with, so the last connection can't slip away between
    // its test and its sleep.
    std::erase(Running().all, connection);
    Running().ended.notify_all();
}

}  // namespace

WebSocketConnection::WebSocketConnection() : wake(::eventfd(0, EFD_CLOEXEC | EFD_NONBLOCK)) {}
WebSocketConnection::~WebSocketConnection() {
    ::close(wake);
}

void WebSocketConnection::Wake() const {
    // The counter stays above zero until the thread reads it, so a wake-up sent before the thread
    // starts to wait still counts.
    const uint64_t one = 1;
    [[maybe_unused]] const ssize_t written = ::write(wake, &one, sizeof one);
}

void WebSocketConnection::Add(WebSocketEvent event) {
    std::lock_guard guard(lock);
    events.push_back(std::move(event));
}

void WebSocketConnection::Queue(WebSocketOpcode opcode, std::string_view payload) {
    thread_local std::random_device t_random;
    {
        std::lock_guard guard(lock);
        // Nothing may follow a close frame, so the flag is tested and set under the lock that
        // guards the output.
        if (closing) return;
        closing = opcode == WebSocketOpcode::Close;
        output += EncodeWebSocketFrame(opcode, payload, t_random());
    }
    Wake();
}

void WebSocketConnection::QueueClose(int code, const std::string& reason) {
    // High byte first: 1000 becomes 03 E8. With at most 123 bytes of reason, the payload keeps to
    // the 125 that a control frame may hold.
    const std::string payload{static_cast<char>(code >> 8), static_cast<char>(code)};
    Queue(WebSocketOpcode::Close, payload + reason.substr(0, 123));
}

void WebSocketConnection::Abandon() {
    // Queued before the flag is set: the thread stops once it sees the flag and no output left,
    // and could otherwise end without sending the close frame.
    QueueClose(1001, {});
    abandoned = true;
    // The wake-up from Queue() may be used up before the flag is set, and there is none if a close
    // was already queued.
    Wake();
}

WebSocket::WebSocket() = default;

WebSocket::~WebSocket() {
    if (m_connection) m_connection->Abandon();
}

void WebSocket::Open(const std::string& url, const std::vector<std::pair<std::string, std::string>>& headers) {
    if (m_connection) m_connection->Abandon();
    m_connection = std::make_shared<WebSocketConnection>();
    m_connection->url = url;
    m_connection->headers = headers;
    {
        std::lock_guard guard(Running().lock);
        Running().all.push_back(m_connection);
    }
    // Runs separately: a server that doesn't answer must not block the code that releases the socket.
    std::thread(ServeAsRunning, m_connection).detach();
}

void WebSocket::Stop() {
    constexpr auto PATIENCE = std::chrono::seconds(2);
    std::unique_lock guard(Running().lock);
    for (const auto& connection : Running().all) connection->Abandon();
    // Waiting releases the lock, which the threads need to take themselves off the list.
    Running().ended.wait_for(guard, PATIENCE, [] { return Running().all.empty(); });
}

bool WebSocket::IsOpen() const {
    return m_connection && m_connection->open;
}

bool WebSocket::Send(std::string_view utf8) {
    if (!IsOpen()) return false;
    m_connection->Queue(WebSocketOpcode::Text, utf8);
    return true;
}

bool WebSocket::Ping() {
    if (!IsOpen()) return false;
    m_connection->Queue(WebSocketOpcode::Ping, {});
    return true;
}

void WebSocket::Close(int code, const std::string& reason) {
    if (m_connection) m_connection->QueueClose(code, reason);
}

void WebSocket::Update() {
    const std::shared_ptr<WebSocketConnection> connection = m_connection;
    while (connection && !connection->abandoned) {  // a callback may have destroyed or reopened this socket
        WebSocketEvent event;
        {
            // Held only to take one event: a callback may call Send(), which needs the same lock.
            std::lock_guard guard(connection->lock);
            if (connection->events.empty()) return;
            event = std::move(connection->events.front());
            connection->events.pop_front();
        }
        // Called through copies: a callback may replace itself, or destroy this socket.
        const auto plain = onOpen;
        const auto withText = event.kind == WebSocketEvent::Kind::Message ? onMessage : onError;
        const auto closed = onClose;
        switch (event.kind) {
            case WebSocketEvent::Kind::Open:
                if (plain) plain();
                break;
            case WebSocketEvent::Kind::Message:
            case WebSocketEvent::Kind::Error:
                if (withText) withText(event.text);
                break;
            case WebSocketEvent::Kind::Close:
                if (closed) closed(event.code, event.text);
                break;
        }
    }
}

}  // namespace engine
