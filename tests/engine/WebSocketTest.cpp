/*
 * Tests the WebSocket client against a small server that speaks the protocol by hand, and the
 * frame encoder and reader directly on bytes. ServeSocket answers the handshake, then reacts to
 * each frame it receives. Client turns the socket's callbacks into one list of strings, so a test
 * compares the whole course of a connection, order included. The callbacks arrive while WaitFor
 * calls Update.
 */
#include "engine/net/WebSocket.h"

#include <gtest/gtest.h>
#include <openssl/evp.h>

#include <chrono>

#include "engine/net/WebSocketFrames.h"
#include "support/SocketServer.h"

namespace engine {
namespace {

using tests::SocketServer;

// Computes the handshake answer: the client's key with the protocol's fixed identifier appended,
// hashed with SHA-1 and written in base64.
std::string AcceptKey(const std::string& head) {
    // 19 is the length of the header name with its colon and space, so place is where the key
    // itself begins.
    const size_t place = head.find("Sec-WebSocket-Key: ") + 19;
    const std::string text =
        head.substr(place, head.find("\r\n", place) - place) + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    unsigned char digest[20], encoded[32];
    // A SHA-1 digest has 20 bytes. In base64 these become 28 characters and a closing zero, which
    // fit into 32.
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_sha1(), nullptr);
    EVP_EncodeBlock(encoded, digest, 20);
    return reinterpret_cast<char*>(encoded);
}

// Sends every text back, in two pieces with a ping between them; says goodbye to "bye", and breaks off at "break".
void ServeSocket(SocketServer::Connection& connection) {
    const std::string head = connection.ReadUntil("\r\n\r\n");
    // A path of /wrong gets an answer that doesn't match the key, which the client has to refuse.
    const std::string accept = head.find(" /wrong") == std::string::npos ? AcceptKey(head) : "AAAA";
    connection.Write("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nsec-websocket-accept: " + accept +
                     "\r\n\r\n");
    // Six bytes are the two of the header and the four of the mask that client frames carry.
    // Lengths are read from seven bits alone, so payloads must stay below 126 bytes. An empty read
    // means that the connection has ended.
    for (std::string frame; !(frame = connection.Read(6)).empty();) {
        std::string payload = connection.Read(static_cast<size_t>(frame[1] & 127));
        // The mask occupies bytes 2 to 5 of the frame and repeats every four bytes of payload.
        for (size_t i = 0; i < payload.size(); ++i) payload[i] ^= frame[2 + i % 4];
        const int opcode = frame[0] & 15;
        // 0x80 is a final continuation frame. It completes the text begun below without the final
        // bit, so "hello" arrives as "hello!" only if the client answered the ping.
        if (opcode == 10) connection.Write(std::string("\x80\x01!", 3));  // the pong brings the last piece
        if (opcode == 8 || payload == "break") return;
        // The close frame has 5 bytes of payload: the code 0x0fa0, which is 4000, and the reason
        // "end". The literal is split so that the e isn't read as another digit of \xa0.
        if (payload == "bye")
            connection.Write(
                std::string("\x88\x05\x0f\xa0"
                            "end",
                            7));
        else if (opcode == 1)
            connection.Write("\x01" + std::string(1, static_cast<char>(payload.size())) + payload +
                             std::string("\x89\x02hi", 4));
    }
}

// The callbacks capture this, so a Client must stay where it was constructed. The text of an error
// is dropped, and a close is logged as code and reason without a gap, such as "4000end".
struct Client {
    WebSocket socket;
    std::vector<std::string> log;
    Client() {
        socket.onOpen = [this] { log.push_back("open"); };
        socket.onMessage = [this](const std::string& text) { log.push_back(text); };
        socket.onError = [this](const std::string&) { log.push_back("error"); };
        socket.onClose = [this](int code, const std::string& reason) { log.push_back(std::to_string(code) + reason); };
    }
    // Gives up after five seconds without failing. The comparison of the log that follows reports
    // what is missing.
    void WaitFor(size_t events) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(5);
        while (log.size() < events && std::chrono::steady_clock::now() < end) {
            socket.Update();
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
    }
};

TEST(WebSocket, TalksAndSaysGoodbye) {
    SocketServer server(ServeSocket);
    Client client;
    client.socket.Open("ws://" + server.Address() + "/chat?x=1");
    client.WaitFor(1);
    EXPECT_TRUE(client.socket.Send("hello"));
    client.WaitFor(2);
    client.socket.Send("bye");
    client.WaitFor(3);
    EXPECT_EQ(client.log, (std::vector<std::string>{"open", "hello!", "4000end"}));
    EXPECT_FALSE(client.socket.Send("too late"));
}

TEST(WebSocket, EveryFailureEndsInErrorAndClose) {
    SocketServer server(ServeSocket);
    // In turn: a wrong handshake answer, a port where no server is expected, a scheme other than
    // ws, and an address without content. All must end alike, with the error before the close.
    for (const std::string& url : {"ws://" + server.Address() + "/wrong", std::string("ws://127.0.0.1:1/"),
                                   std::string("http://127.0.0.1/"), std::string()}) {
        Client client;
        client.socket.Open(url);
        client.WaitFor(2);
        // 1006 is the protocol's code for a connection that ended without a close frame.
        EXPECT_EQ(client.log, (std::vector<std::string>{"error", "1006"})) << url;
    }
    Client client;
    client.socket.Open("ws://" + server.Address());
    client.WaitFor(1);
    client.socket.Send("break");
    client.WaitFor(3);
    EXPECT_EQ(client.log, (std::vector<std::string>{"open", "error", "1006"}));
}

TEST(WebSocket, NoConnectionOutlivesStop) {
    // The silent server reads and never answers the handshake, so its client is still connecting
    // when Stop is called, while the other one is open.
    SocketServer server(ServeSocket), silent([](SocketServer::Connection& connection) { connection.Read(1 << 20); });
    Client open, waiting;
    open.socket.Open("ws://" + server.Address());
    waiting.socket.Open("ws://" + silent.Address());
    open.WaitFor(1);
    const auto start = std::chrono::steady_clock::now();
    WebSocket::Stop();
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1)) << "none had to be left behind";
    EXPECT_FALSE(open.socket.IsOpen());
}

TEST(WebSocket, FramesFollowTheProtocolsExamples) {
    // The mask goes out lowest byte first, as 37 fa 21 3d. The first letter is then 0x48 xor 0x37
    // = 0x7f. In the header, 0x81 is a final text frame and 0x85 the mask bit with length 5.
    EXPECT_EQ(EncodeWebSocketFrame(WebSocketOpcode::Text, "Hello", 0x3d21fa37),
              "\x81\x85\x37\xfa\x21\x3d\x7f\x9f\x4d\x51\x58");
    // 70000 doesn't fit into 16 bits, so the length field holds 127, here 0xff with the mask bit,
    // and eight bytes follow with the highest first: 0x11170.
    EXPECT_EQ(EncodeWebSocketFrame(WebSocketOpcode::Text, std::string(70000, 'x'), 0).substr(0, 10),
              std::string("\x81\xff\0\0\0\0\0\x01\x11\x70", 10));
    // In turn: a masked frame from a server, a reserved bit that is set, a continuation with
    // nothing to continue, a ping without the final bit, and a length with all 64 bits set.
    const std::string broken[] = {std::string("\x81\x85\0\0\0\0", 6), std::string("\xc1\x01x", 3),
                                  std::string("\x80\x01x", 3), std::string("\x09\x01x", 3),
                                  std::string("\x81\x7f\xff\xff\xff\xff\xff\xff\xff\xff", 10)};
    for (const std::string& bytes : broken) {
        WebSocketReader reader;
        WebSocketReader::Message message;
        reader.Add(bytes);
        EXPECT_EQ(reader.Next(message), WebSocketReader::Result::Broken);
    }
}

}  // namespace
}  // namespace engine
