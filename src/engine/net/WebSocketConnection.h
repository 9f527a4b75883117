#pragma once

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "engine/net/WebSocketFrames.h"

namespace engine {

struct WebSocketEvent {
    enum class Kind : uint8_t { Open, Message, Error, Close } kind;
    std::string text;
    int code = 0;
};

// Shared by the socket and the thread that serves it; each may end before the other.
struct WebSocketConnection {
    std::string url;
    std::vector<std::pair<std::string, std::string>> headers;

    std::mutex lock;
    std::deque<WebSocketEvent> events;  // for the main thread
    std::string output;                 // frames for the server
    bool closing = false;               // a close frame is on its way

    std::atomic<bool> open{false}, abandoned{false};
    const int wake;  // a descriptor that ends the thread's waiting

    WebSocketConnection();
    ~WebSocketConnection();
    void Wake() const;
    void Add(WebSocketEvent event);
    void Queue(WebSocketOpcode opcode, std::string_view payload);
    void QueueClose(int code, const std::string& reason);
    void Abandon();  // closes the connection; nobody reads its events any more
};

// Connects and serves the connection until it ends.
void ServeWebSocket(std::shared_ptr<WebSocketConnection> connection);

}  // namespace engine
