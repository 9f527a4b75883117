#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace engine {

enum class WebSocketOpcode : uint8_t { Continuation = 0, Text = 1, Binary = 2, Close = 8, Ping = 9, Pong = 10 };

// A whole frame as a client sends it: in one piece, and masked.
std::string EncodeWebSocketFrame(WebSocketOpcode opcode, std::string_view payload, uint32_t mask);

// Takes a server's bytes as they come and gives back whole messages.
class WebSocketReader {
  public:
    struct Message {
        WebSocketOpcode opcode = WebSocketOpcode::Text;
        std::string payload;
    };
    enum class Result : uint8_t { NeedsMore, Message, Broken };

    void Add(std::string_view bytes) { m_input.append(bytes); }
    Result Next(Message& message);

    static constexpr uint64_t MAX_MESSAGE = 64u << 20;

  private:
    std::string m_input;
    size_t m_used = 0;
    Message m_partial;
    bool m_inMessage = false;
};

}  // namespace engine
