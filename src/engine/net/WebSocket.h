#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct WebSocketConnection;

// A lasting connection over which both sides send text messages (RFC 6455; ws and wss). Main thread only: the events
// run inside Update(), and may close or destroy the socket.
class WebSocket {
  public:
    std::function<void()> onOpen;
    std::function<void(const std::string& text)> onMessage;
    // Runs once for each Open(), also if no connection was made: then onError has run before.
    std::function<void(int code, const std::string& reason)> onClose;
    std::function<void(const std::string& message)> onError;

    WebSocket();
    ~WebSocket();
    WebSocket(const WebSocket&) = delete;

    void Open(const std::string& url, const std::vector<std::pair<std::string, std::string>>& headers = {});
    bool IsOpen() const;
    bool Send(std::string_view utf8);  // false unless open
    bool Ping();
    void Close(int code = 1000, const std::string& reason = {});
    void Update();  // once a frame

    // Ends all connections. Their threads use libraries that the end of the program takes down.
    static void Stop();

  private:
    std::shared_ptr<WebSocketConnection> m_connection;
};

}  // namespace engine
