#pragma once

#include <cstdint>
#include <cstdio>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Requests and answers of HTTP/1.1, as far as the game's clients and a proxy before the server use it.
namespace gameserver {

struct HttpRequest {
    std::string method, target;                                   // as they were sent
    std::string path;                                             // unescaped, without the query
    std::vector<std::pair<std::string, std::string>> parameters;  // of the query, unescaped
    std::vector<std::pair<std::string, std::string>> headers;     // names in lower case
    std::string body;
    size_t bodySize = 0;     // as announced
    bool isLast = false;     // the client closes the connection after the answer
    bool isAwaited = false;  // the client sends the body when it is told to go on
    bool isTooLong = false;  // the body wasn't read
    bool isLarge = false;    // its turn is one of those that may take long

    std::string Header(std::string_view lowerCaseName) const;
    std::string Parameter(std::string_view name) const;
};

struct HttpAnswer {
    int status = 200;
    std::string type = {}, body = {};
    std::vector<std::pair<std::string, std::string>> headers = {};
    std::shared_ptr<std::FILE> file = {};  // sent in place of the body
    int64_t fileSize = 0;
    bool isForPlayer = false;  // for a logged-in player: strangers' connections are closed before this one
    bool isPutOff = false;     // nothing has happened yet: the request waits again, as a large one
};

// Takes apart everything up to the empty line. Returns 0, or the status of the refusal.
int ReadHead(std::string_view head, HttpRequest& request);
std::string WriteHead(const HttpAnswer& answer, bool isLast);
// %XX; in a query a plus is a space, too.
std::string UnescapeUrl(std::string_view text, bool isQuery = true);

// --- messages of a web socket

enum class SocketInput : uint8_t { NeedsMore, Message, End };
// Takes the next message out of a client's bytes. `text` grows until the message is whole, and `answer` gets what the
// protocol itself replies.
SocketInput TakeMessage(std::string& input, std::string& text, std::string& answer);
std::string AcceptSocketKey(const std::string& key);

}  // namespace gameserver
