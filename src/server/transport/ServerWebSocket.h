#pragma once

#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "core/io/JsonValue.h"
#include "engine/net/WebSocket.h"
#include "server/transport/Message.h"

namespace game {

struct ServerSession;

// The web socket connection to the game server. Each message is {"type", "action", "timestamp", "data"}.
class ServerWebSocket {
  public:
    static ServerWebSocket& Get();

    void Open(const std::string& address, const ServerSession& session);
    void Close();
    void Update();  // once a frame; connects again when the connection was lost
    bool IsOpen() const { return m_socket.IsOpen(); }
    bool Send(const std::string& type, MessageAction action, const JsonValue& data);

    std::function<void(const std::string& type, MessageAction action, const JsonValue& data)> onMessage;

  private:
    ServerWebSocket();
    void Connect();
    void Receive(const std::string& text);

    engine::WebSocket m_socket;
    std::string m_address;  // empty: closed on purpose
    double m_connectAt = 0;
};

}  // namespace game
