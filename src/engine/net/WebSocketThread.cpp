// The side of a WebSocket that waits for the network.
#include <curl/curl.h>
#include <fmt/format.h>
#include <openssl/evp.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <random>

#include "engine/net/HttpCall.h"
#include "engine/net/WebSocketConnection.h"

namespace engine {
namespace {

// Reported when the connection ends without a close frame from the server.
constexpr int CLOSED_ABNORMALLY = 1006;
// Applies twice: to making the connection, and then afresh to the handshake.
constexpr long CONNECT_SECONDS = 20;
constexpr auto CLOSE_PATIENCE = std::chrono::seconds(3);

std::string Base64Of(const unsigned char* bytes, int size) {
    // Enough for 45 bytes of input with the closing zero that EVP_EncodeBlock adds. The callers
    // pass 16 bytes, which give 24 characters, and a SHA-1 digest of 20, which gives 28.
    unsigned char text[64];
    return {reinterpret_cast<char*>(text), static_cast<size_t>(EVP_EncodeBlock(text, bytes, size))};
}

// The server's answer to the key proves that it speaks the protocol.
std::string AcceptFor(const std::string& key) {
    // The protocol fixes this suffix. The key is hashed as the text that was sent, not as the
    // bytes it stands for.
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned size = 0;
    EVP_Digest(text.data(), text.size(), digest, &size, EVP_sha1(), nullptr);
    return Base64Of(digest, static_cast<int>(size));
}

std::string LowerCase(std::string text) {
    // Takes unsigned char because tolower() isn't defined for negative values, which bytes above
    // 127 would be as plain char.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// A result other than zero makes curl give up, so an abandoned socket needn't sit out the
// connection timeout.
int EndIfAbandoned(void* connection, curl_off_t, curl_off_t, curl_off_t, curl_off_t) {
    return static_cast<WebSocketConnection*>(connection)->abandoned;
}

// One connection's life, on its own thread.
class WebSocketThread {
  public:
    explicit WebSocketThread(std::shared_ptr<WebSocketConnection> connection) : m_connection(std::move(connection)) {}
    ~WebSocketThread() { curl_easy_cleanup(m_handle); }

    // Each step returns an error text, empty on success, and the first error skips the steps after
    // it. Close is added last on every path, after Error if there was one.
    void Run() {
        std::string error = Connect();
        if (error.empty()) error = ShakeHands();
        if (error.empty()) {
            // Set before the event is added, so that Send() already works inside onOpen.
            m_connection->open = true;
            m_connection->Add({WebSocketEvent::Kind::Open, {}});
            error = Serve();
        }
        m_connection->open = false;
        if (!error.empty()) m_connection->Add({WebSocketEvent::Kind::Error, error});
        m_connection->Add({WebSocketEvent::Kind::Close, m_closeReason, m_closeCode});
    }

  private:
    std::string Connect() {
        const std::string& url = m_connection->url;
        const bool secure = LowerCase(url.substr(0, 6)) == "wss://";
        if (!secure && LowerCase(url.substr(0, 5)) != "ws://") return "Not a WebSocket address: " + url;
        // Keeps the rest of the address from its colon on: after "wss" or "ws" is cut off, "https"
        // or "http" takes its place, since curl is only to make a plain or TLS connection.
        const std::string http = (secure ? "https" : "http") + url.substr(secure ? 3 : 2);
        StartHttpLibrary();
        m_handle = curl_easy_init();
        curl_easy_setopt(m_handle, CURLOPT_URL, http.c_str());
        // Curl stops once the connection stands, TLS included. From then on this class speaks over
        // it with curl_easy_send and curl_easy_recv.
        curl_easy_setopt(m_handle, CURLOPT_CONNECT_ONLY, 1L);
        // The upgrade request is HTTP/1.1, so TLS must not agree on HTTP/2 with the server.
        curl_easy_setopt(m_handle, CURLOPT_HTTP_VERSION, CURL_HTTP_VERSION_1_1);
        curl_easy_setopt(m_handle, CURLOPT_CONNECTTIMEOUT, CONNECT_SECONDS);
        // Keeps curl from using signals for its timeouts, which doesn't suit a program with
        // several threads.
        curl_easy_setopt(m_handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(m_handle, CURLOPT_NOPROGRESS, 0L);
        curl_easy_setopt(m_handle, CURLOPT_XFERINFODATA, m_connection.get());
        curl_easy_setopt(m_handle, CURLOPT_XFERINFOFUNCTION, &EndIfAbandoned);
        if (const CURLcode code = curl_easy_perform(m_handle); code != CURLE_OK) return curl_easy_strerror(code);
        // Needed only for poll(); the bytes themselves go through curl, which handles the
        // encryption.
        curl_easy_getinfo(m_handle, CURLINFO_ACTIVESOCKET, &m_socket);
        return ReadAddress(http);
    }

    std::string ReadAddress(const std::string& http) {
        CURLU* parsed = curl_url();
        char *host = nullptr, *port = nullptr, *path = nullptr, *query = nullptr;
        // If the address can't be parsed, the four pointers stay null, m_host ends up empty and
        // the error below is returned.
        curl_url_set(parsed, CURLUPART_URL, http.c_str(), 0);
        curl_url_get(parsed, CURLUPART_HOST, &host, 0);
        curl_url_get(parsed, CURLUPART_PORT, &port, 0);
        curl_url_get(parsed, CURLUPART_PATH, &path, 0);
        curl_url_get(parsed, CURLUPART_QUERY, &query, 0);
        // The port appears only if the address names one. Host h, port 8443, path /a and query b=1
        // give "h:8443" here and "/a?b=1" as the target.
        m_host = std::string(host ? host : "") + (port ? ":" + std::string(port) : "");
        m_target = std::string(path ? path : "/") + (query ? "?" + std::string(query) : "");
        for (char* text : {host, port, path, query}) curl_free(text);
        curl_url_cleanup(parsed);
        // Both texts go straight into the request, where a space or line break would end the field
        // early.
        const bool clean = (m_host + m_target).find_first_of("\r\n ") == std::string::npos;
        return clean && !m_host.empty() ? "" : "Not a WebSocket address: " + m_connection->url;
    }

    std::string ShakeHands() {
        std::random_device random;
        unsigned char nonce[16];
        for (unsigned char& byte : nonce) byte = static_cast<unsigned char>(random());
        const std::string key = Base64Of(nonce, sizeof nonce);
        std::string request = fmt::format(
            "GET {} HTTP/1.1\r\nHost: {}\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Key: {}\r\n"
            "Sec-WebSocket-Version: 13\r\n",
            m_target, m_host, key);
        for (const auto& [name, value] : m_connection->headers) {
            // A line break would start a further header line, or end the request too soon.
            if ((name + value).find_first_of("\r\n") != std::string::npos) return "A header holds a line break";
            request += name + ": " + value + "\r\n";
        }
        m_output = request + "\r\n";

        const auto deadline = std::chrono::steady_clock::now() + std::chrono::seconds(CONNECT_SECONDS);
        std::string answer;
        size_t end = std::string::npos;
        while ((end = answer.find("\r\n\r\n")) == std::string::npos) {
            if (!WriteSome() || !ReadSome(answer)) return "The server closed the connection during the handshake";
            if (answer.size() > 65536 || std::chrono::steady_clock::now() > deadline || m_connection->abandoned)
                return "The server didn't complete the handshake";
            // Short waits, so that the deadline and the abandoned flag are looked at even while
            // the server is silent.
            if (answer.find("\r\n\r\n") == std::string::npos) WaitForSocket(100);
        }
        // The server may send its first frames right behind the answer. They have been read
        // already, so the reader must get them here.
        m_reader.Add(std::string_view(answer).substr(end + 4));
        // Keeps the line break of the last header, because CheckAnswer() expects one after the
        // accept value.
        return CheckAnswer(answer.substr(0, end + 2), AcceptFor(key));
    }

    static std::string CheckAnswer(const std::string& answer, const std::string& accept) {
        const std::string firstLine = answer.substr(0, answer.find("\r\n"));
        if (!firstLine.starts_with("HTTP/1.1 101")) return "The server refused the connection: " + firstLine;
        // Header names ignore case but the Base64 value doesn't. The place is found in a
        // lower-case copy and used in the original, as both have the same length.
        const size_t place = LowerCase(answer).find("\r\nsec-websocket-accept:");
        if (place == std::string::npos) return "The server doesn't speak WebSocket";
        // 23 is the length of the text searched for, line break and colon included.
        const size_t value = answer.find_first_not_of(' ', place + 23);
        // Comparing the line break too refuses a longer value that merely starts with the right
        // one.
        return answer.compare(value, accept.size() + 2, accept + "\r\n") == 0 ? ""
                                                                              : "The server doesn't speak WebSocket";
    }

    // Runs until the connection ends. Returns the error, or an empty text after a proper close.
    std::string Serve() {
        std::string input;
        // An abandoned connection goes on only until its last output, normally the close frame,
        // has been handed over; it doesn't wait for the server's reply.
        while (!m_connection->abandoned || !m_output.empty() || HasOutput()) {
            // Empties the reader before any waiting: poll() knows nothing of messages that have
            // already been read, such as those that came with the handshake.
            for (bool more = true; more;) {
                WebSocketReader::Message message;
                const auto result = m_reader.Next(message);
                more = result == WebSocketReader::Result::Message;
                if (result == WebSocketReader::Result::Broken) return "The server sent a broken message";
                if (more && !Take(message)) return {};
            }
            TakeOutput();
            input.clear();
            // After a close frame of our own, the end of the connection is expected and no error.
            if (!WriteSome() || !ReadSome(input)) return m_saidGoodbye ? "" : "The connection was lost";
            m_reader.Add(input);
            // Ends the wait for a server that never answers the close frame. The close code then
            // stays 1006.
            if (m_saidGoodbye && std::chrono::steady_clock::now() > m_patience) return {};
            // Waits only if nothing was read, since new input must first pass through the reader.
            // Without a limit, the socket or Wake() ends the wait; after the goodbye, short waits
            // let the patience run out.
            if (input.empty()) WaitForSocket(m_saidGoodbye ? 100 : -1);
        }
        return {};
    }

    // Returns false when the server closes the connection.
    bool Take(WebSocketReader::Message& message) {
        switch (message.opcode) {
            case WebSocketOpcode::Text:
            case WebSocketOpcode::Binary:
                m_connection->Add({WebSocketEvent::Kind::Message, std::move(message.payload)});
                return true;
            case WebSocketOpcode::Ping:
                // Answers with the same payload, as the protocol asks. TakeOutput() picks the
                // frame up in the same round of Serve().
                m_connection->Queue(WebSocketOpcode::Pong, message.payload);
                return true;
            case WebSocketOpcode::Close:
                break;
            default:
                return true;
        }
        const std::string& payload = message.payload;
        // The first two bytes are the code, high byte first: 03 E8 gives 3 * 256 + 232 = 1000.
        // Without them, 1005 says that no code was given.
        m_closeCode =
            payload.size() < 2 ? 1005 : static_cast<uint8_t>(payload[0]) << 8 | static_cast<uint8_t>(payload[1]);
        m_closeReason = payload.size() > 2 ? payload.substr(2) : "";
        // Sends the server's code back. If this side closed first, Queue() drops the frame, as one
        // has already gone out.
        m_connection->Queue(WebSocketOpcode::Close, std::string_view(payload).substr(0, 2));
        // Serve() returns right after this, so the reply is taken and written here, with a single
        // attempt.
        TakeOutput();
        WriteSome();
        return false;
    }

    bool HasOutput() {
        std::lock_guard guard(m_connection->lock);
        return !m_connection->output.empty();
    }

    void TakeOutput() {
        std::lock_guard guard(m_connection->lock);
        // Moved to a buffer that only this thread uses, so a slow connection never holds the lock
        // against the main thread.
        m_output += m_connection->output;
        m_connection->output.clear();
        // The patience starts once, when the close is first seen; later rounds must not extend it.
        if (!m_connection->closing || m_saidGoodbye) return;
        m_saidGoodbye = true;
        m_patience = std::chrono::steady_clock::now() + CLOSE_PATIENCE;
    }

    bool WriteSome() {
        while (!m_output.empty()) {
            size_t sent = 0;
            const CURLcode code = curl_easy_send(m_handle, m_output.data(), m_output.size(), &sent);
            // The connection takes no more for now. The rest stays in m_output, which makes
            // WaitForSocket() wait for room as well.
            if (code == CURLE_AGAIN) return true;
            if (code != CURLE_OK) return false;
            m_output.erase(0, sent);
        }
        return true;
    }

    bool ReadSome(std::string& input) {
        char buffer[16384];
        while (true) {
            size_t received = 0;
            const CURLcode code = curl_easy_recv(m_handle, buffer, sizeof buffer, &received);
            if (code == CURLE_AGAIN) return true;
            if (code != CURLE_OK || received == 0) return !input.empty();  // what came before the end still counts
            input.append(buffer, received);
            // Stops after about 1 MiB, so that a fast server can't hold up the delivery of
            // messages and the sending of output.
            if (input.size() > (1u << 20)) return true;
        }
    }

    void WaitForSocket(int milliseconds) {
        // Room for writing is asked for only when there is something to write; an idle socket
        // nearly always has room, and poll() would return at once.
        pollfd waits[] = {{m_socket, static_cast<short>(POLLIN | (m_output.empty() ? 0 : POLLOUT)), 0},
                          {m_connection->wake, POLLIN, 0}};
        ::poll(waits, 2, milliseconds);
        uint64_t ignored;
        // Sets the counter back to zero, or each later poll() would return immediately. The
        // descriptor doesn't block, so reading is fine when the socket or the timeout ended the
        // wait.
        [[maybe_unused]] const ssize_t count = ::read(m_connection->wake, &ignored, sizeof ignored);
    }

    // Keeps the connection, and with it the wake descriptor, alive after the socket has let go of
    // it.
    std::shared_ptr<WebSocketConnection> m_connection;
    CURL* m_handle = nullptr;
    curl_socket_t m_socket = CURL_SOCKET_BAD;
    std::string m_host, m_target, m_output;
    WebSocketReader m_reader;
    bool m_saidGoodbye = false;
    std::chrono::steady_clock::time_point m_patience;
    int m_closeCode = CLOSED_ABNORMALLY;
    std::string m_closeReason;
};

}  // namespace

void ServeWebSocket(std::shared_ptr<WebSocketConnection> connection) {
    WebSocketThread(std::move(connection)).Run();
}

}  // namespace engine
