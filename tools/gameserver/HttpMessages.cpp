/*
 * Turns the bytes of HTTP/1.1 and of web socket frames into requests and messages, and answers
 * into heads. ReadHead cuts the request line and the headers off the front of a view, lets
 * ReadTarget unescape the path and the parameters, and refuses with a status at the first thing
 * that is wrong. TakeMessage does the same for frames, but keeps unfinished input for its next
 * call. Nothing here touches a connection or holds state between calls: the caller owns the
 * buffers and brings more bytes.
 */
#include "HttpMessages.h"

#include <fmt/format.h>
#include <openssl/evp.h>

#include <algorithm>
#include <charconv>

#include "Limits.h"

namespace gameserver {
namespace {

constexpr int BAD_REQUEST = 400, LENGTH_REQUIRED = 411, UNKNOWN_METHOD = 501, UNKNOWN_VERSION = 505;

// Without `end` in the text, the whole rest is taken and `text` becomes empty, which is what ends
// the loops below. The taken part still points into the caller's buffer.
std::string_view TakeUntil(std::string_view& text, std::string_view end) {
    const std::string_view taken = text.substr(0, text.find(end));
    text.remove_prefix(std::min(taken.size() + end.size(), text.size()));
    return taken;
}

std::string ToLower(std::string_view text) {
    std::string lower(text);
    for (char& letter : lower)
        if (letter >= 'A' && letter <= 'Z') letter = static_cast<char>(letter + ('a' - 'A'));
    return lower;
}

// In a text of blanks alone `begin` is the size, and the length wraps around, but substr cuts it
// to what is left: nothing.
std::string_view Trim(std::string_view text) {
    const size_t begin = std::min(text.find_first_not_of(" \t"), text.size());
    return text.substr(begin, text.find_last_not_of(" \t") + 1 - begin);
}

bool IsNameCharacter(char c) {
    return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') ||
           std::string_view("!#$%&'*+-.^_`|~").find(c) != std::string_view::npos;
}

const std::string* FindValue(const std::vector<std::pair<std::string, std::string>>& fields, std::string_view name) {
    const auto found = std::ranges::find(fields, name, &std::pair<std::string, std::string>::first);
    return found == fields.end() ? nullptr : &found->second;
}

// "/a?x=1&y" gives the path "/a" and the parameters x = "1" and y = "". A plus in the path stays a
// plus.
bool ReadTarget(HttpRequest& request) {
    if (!request.target.starts_with('/')) return false;
    if (std::ranges::any_of(request.target, [](unsigned char c) { return c <= ' ' || c == 127; })) return false;
    std::string_view query = request.target;
    request.path = UnescapeUrl(TakeUntil(query, "?"), false);
    while (!query.empty()) {
        if (request.parameters.size() == Limits::PARAMETERS) return false;
        std::string_view value = TakeUntil(query, "&");
        const std::string_view name = TakeUntil(value, "=");
        request.parameters.emplace_back(UnescapeUrl(name), UnescapeUrl(value));
    }
    return true;
}

const char* ReasonOf(int status) {
    switch (status) {
        case 101:
            return "Switching Protocols";
        case 200:
            return "OK";
        case 401:
            return "Unauthorized";
        case 403:
            return "Forbidden";
        case 404:
            return "Not Found";
        case LENGTH_REQUIRED:
            return "Length Required";
        case 413:
            return "Content Too Large";
        case UNKNOWN_METHOD:
            return "Not Implemented";
        case 503:
            return "Service Unavailable";
        default:
            return status < 500 ? "Bad Request" : "Internal Server Error";
    }
}

}  // namespace

std::string HttpRequest::Header(std::string_view lowerCaseName) const {
    const std::string* value = FindValue(headers, lowerCaseName);
    return value ? *value : std::string();
}

std::string HttpRequest::Parameter(std::string_view name) const {
    const std::string* value = FindValue(parameters, name);
    return value ? *value : std::string();
}

// Refuses every head in which a proxy before the server might see the request end at another place.
int ReadHead(std::string_view head, HttpRequest& request) {
    std::string_view line = TakeUntil(head, "\r\n");
    request.method = TakeUntil(line, " ");
    request.target = TakeUntil(line, " ");
    if (!ReadTarget(request)) return BAD_REQUEST;
    const bool isOld = line == "HTTP/1.0";
    if (!isOld && line != "HTTP/1.1") return UNKNOWN_VERSION;
    while (!(line = TakeUntil(head, "\r\n")).empty()) {
        const size_t colon = line.find(':');
        // As a blank is no name character, this also refuses a line that continues the header
        // before it, and a blank before the colon. The length 3 is given because a literal would
        // end at its zero byte.
        if (request.headers.size() == Limits::HEADERS || colon == 0 || colon == line.npos ||
            !std::ranges::all_of(line.substr(0, colon), IsNameCharacter) ||
            line.find_first_of(std::string_view("\r\n\0", 3)) != line.npos)
            return BAD_REQUEST;
        std::string name = ToLower(line.substr(0, colon));
        if (name == "content-length" && FindValue(request.headers, name)) return BAD_REQUEST;
        request.headers.emplace_back(std::move(name), Trim(line.substr(colon + 1)));
    }
    if (FindValue(request.headers, "transfer-encoding")) return LENGTH_REQUIRED;
    // from_chars takes no sign or blank for an unsigned number and reports an overflow. So "+5",
    // "5, 5" and an empty value are refused instead of read in part.
    if (const std::string* size = FindValue(request.headers, "content-length")) {
        const char* end = size->data() + size->size();
        const auto [stop, problem] = std::from_chars(size->data(), end, request.bodySize);
        if (problem != std::errc() || stop != end) return BAD_REQUEST;
    }
    if (request.method != "GET" && request.method != "HEAD" && request.method != "POST") return UNKNOWN_METHOD;
    request.isLast = isOld || ToLower(request.Header("connection")).find("close") != std::string::npos;
    request.isAwaited = ToLower(request.Header("expect")) == "100-continue";
    return 0;
}

std::string WriteHead(const HttpAnswer& answer, bool isLast) {
    std::string head = fmt::format("HTTP/1.1 {} {}\r\n", answer.status, ReasonOf(answer.status));
    for (const auto& [name, value] : answer.headers) head += fmt::format("{}: {}\r\n", name, value);
    // After this head the connection speaks another protocol, so no length or type may follow.
    if (answer.status == 101) return head + "\r\n";
    if (!answer.type.empty()) head += fmt::format("Content-Type: {}\r\n", answer.type);
    if (isLast) head += "Connection: close\r\n";
    const int64_t size = answer.file ? answer.fileSize : static_cast<int64_t>(answer.body.size());
    return head + fmt::format("Content-Length: {}\r\n\r\n", size);
}

std::string UnescapeUrl(std::string_view text, bool isQuery) {
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        // Both digits must be there and be hexadecimal, else the percent sign stays as it is:
        // "%41" becomes "A", but "%4" and "%4G" are kept. "%2B" in a query gives a real plus.
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            plain += static_cast<char>(byte);
            i += 2;
        } else {
            plain += isQuery && text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

SocketInput TakeMessage(std::string& input, std::string& text, std::string& answer) {
    constexpr int CLOSE = 8, PING = 9;
    constexpr size_t LONGEST_CONTROL = 125;
    size_t start = 0;  // of the next frame. Frames can be tiny, so those that were read are removed all at once
    const auto byte = [&](size_t place) {
        return static_cast<size_t>(static_cast<unsigned char>(input[start + place]));
    };
    const auto finish = [&](SocketInput found) {
        input.erase(0, start);
        return found;
    };
    while (input.size() >= start + 2) {
        const bool isWhole = (byte(0) & 128) != 0, isMasked = (byte(1) & 128) != 0;
        const size_t opcode = byte(0) & 15, shortSize = byte(1) & 127;
        // A short size up to 125 is the size itself; 126 announces two more bytes and 127 eight,
        // highest first. The bytes 1 and 44 mean 1 * 256 + 44 = 300. The last four bytes of the
        // head are the mask.
        const size_t sizeBytes = shortSize == 127 ? 8 : shortSize == 126 ? 2 : 0, head = 2 + sizeBytes + 4;
        if (!isMasked) return SocketInput::End;  // clients mask what they send
        if (input.size() < start + head) break;
        size_t size = sizeBytes > 0 ? 0 : shortSize;
        for (size_t i = 0; i < sizeBytes; ++i) size = size << 8 | byte(2 + i);
        // Checked before the payload has arrived, so a huge frame is refused by its announcement.
        // The first comparison keeps the sum in the second from wrapping around.
        if (size > Limits::MESSAGE_BYTES || text.size() + size > Limits::MESSAGE_BYTES) return SocketInput::End;
        if (input.size() < start + head + size) break;
        std::string payload = input.substr(start + head, size);
        // The four mask bytes repeat: byte 4 of the payload uses byte 0 of the mask again.
        for (size_t i = 0; i < size; ++i)
            payload[i] = static_cast<char>(payload[i] ^ input[start + head - 4 + (i & 3)]);
        start += head + size;
        if (opcode == CLOSE || (opcode >= CLOSE && size > LONGEST_CONTROL)) return SocketInput::End;
        // The pong returns the payload unmasked. Its size fits into the one length byte, as longer
        // control frames have ended the connection above.
        if (opcode == PING) answer += "\x8A" + std::string(1, static_cast<char>(size)) + payload;
        // A control frame may come between the parts of a message, so it must leave `text` alone.
        if (opcode >= CLOSE) continue;
        text += payload;
        if (isWhole) return finish(SocketInput::Message);
    }
    return finish(SocketInput::NeedsMore);
}

std::string AcceptSocketKey(const std::string& key) {
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    // The 20 bytes of the digest become 28 characters and a closing zero, which fit into 32.
    unsigned char digest[20], encoded[32];
    EVP_Digest(text.data(), text.size(), digest, nullptr, EVP_sha1(), nullptr);
    EVP_EncodeBlock(encoded, digest, sizeof digest);
    return reinterpret_cast<char*>(encoded);
}

}  // namespace gameserver
