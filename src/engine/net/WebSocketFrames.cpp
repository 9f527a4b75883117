/*
 * Turns payloads into masked client frames, and a server's byte stream back into whole messages.
 * The reader collects bytes through Add(); Next() is then called until it no longer returns
 * Message, joining fragments in m_partial on the way.
 */
#include "engine/net/WebSocketFrames.h"

#include <utility>

namespace engine {

std::string EncodeWebSocketFrame(WebSocketOpcode opcode, std::string_view payload, uint32_t mask) {
    constexpr int MASKED = 0x80;
    std::string frame(1, static_cast<char>(0x80 | static_cast<int>(opcode)));
    const uint64_t size = payload.size();
    // Sizes up to 125 fit in the second byte; 126 and 127 there announce 2 or 8 more bytes, high
    // byte first. A payload of 200 gives FE 00 C8.
    const int lengthBytes = size < 126 ? 0 : size < 65536 ? 2 : 8;
    frame += static_cast<char>(MASKED | (lengthBytes == 0 ? static_cast<int>(size) : lengthBytes == 2 ? 126 : 127));
    for (int i = lengthBytes - 1; i >= 0; --i) frame += static_cast<char>(size >> (8 * i));
    for (int i = 0; i < 4; ++i) frame += static_cast<char>(mask >> (8 * i));
    const size_t start = frame.size();
    frame += payload;
    // Byte i is combined with mask byte i mod 4, in the order in which the mask was just written.
    for (size_t i = 0; i < payload.size(); ++i) frame[start + i] ^= static_cast<char>(mask >> (8 * (i & 3)));
    return frame;
}

WebSocketReader::Result WebSocketReader::Next(Message& message) {
    while (true) {
        const std::string_view input = std::string_view(m_input).substr(m_used);
        const auto byte = [&](size_t i) { return static_cast<uint8_t>(input[i]); };
        if (input.size() < 2) return Result::NeedsMore;
        const bool last = byte(0) & 0x80;
        const auto opcode = static_cast<WebSocketOpcode>(byte(0) & 15);
        const bool control = byte(0) & 8;
        // Servers never mask, nothing here asked for extensions, and control frames are short and whole.
        if ((byte(0) & 0x70) || (byte(1) & 0x80) || (control && (!last || byte(1) > 125))) return Result::Broken;
        const size_t lengthBytes = byte(1) == 127 ? 8 : byte(1) == 126 ? 2 : 0;
        const size_t head = 2 + lengthBytes;
        if (input.size() < head) return Result::NeedsMore;
        uint64_t length = lengthBytes ? 0 : byte(1);
        for (size_t i = 0; i < lengthBytes; ++i) length = length << 8 | byte(2 + i);
        // Testing the length alone first keeps the sum after it, and head + length below, from
        // overflowing.
        if (length > MAX_MESSAGE || m_partial.payload.size() + length > MAX_MESSAGE) return Result::Broken;
        if (input.size() < head + length) return Result::NeedsMore;

        const std::string_view payload = input.substr(head, static_cast<size_t>(length));
        m_used += head + static_cast<size_t>(length);
        if (control) {
            message = {opcode, std::string(payload)};
        } else {
            // A continuation is valid only inside a message, and a new opcode only outside one.
            // Control frames may come between fragments and leave m_partial alone.
            if (m_inMessage != (opcode == WebSocketOpcode::Continuation)) return Result::Broken;
            if (!m_inMessage) m_partial.opcode = opcode;
            m_partial.payload += payload;
            m_inMessage = !last;
            if (last) message = std::exchange(m_partial, {});
        }
        // Erasing moves the remaining bytes, so small frames are only counted in m_used until
        // enough has gathered. The payload has been copied by now, as its view points into
        // m_input.
        if (m_used > 65536 || m_used == m_input.size()) {
            m_input.erase(0, m_used);
            m_used = 0;
        }
        if (control || last) return Result::Message;
    }
}

}  // namespace engine
