// Anything that a player may send to the game server. The first line names a route, the second has what stands for the
// path's placeholders, and the rest is the body. "*1000" behind the route sends every action of a batch so often. "CHAT
// place" takes a form, and "RAW" a connection's bytes, in which USER and TOKEN stand for a player who is logged in.
// Whatever comes is refused or done, in little time and with an answer of limited size: an answer 500 would make a
// client send the same request again and again, and a slow one would hold up everybody.
#include <fmt/format.h>
#include <openssl/crypto.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <thread>

#include "GameServer.h"
#include "core/io/UtilCompression.h"
#include "core/log/DBG.h"
#include "features/alliances/AllianceChat.h"
#include "features/alliances/Alliances.h"
#include "fuzz/JsonMutation.h"
#include "server/transport/ServerContentTypes.h"
#include "server/transport/ServerUrl.h"
#include "support/Sanitizers.h"

namespace {

using namespace gameserver;
namespace ContentType = game::ContentType;

constexpr int64_t AGE = 8, STOCK = 1'000'000;
// Checked before each whole copy, so the last one may go past it: a batch of 3 actions stops
// growing at 10,002.
constexpr int MOST_REPEATED = 10'000;

// The clock counts the whole process, so the work of the server's threads is included, while time
// spent waiting is not.
double ProcessorSeconds() {
    return static_cast<double>(std::clock()) / CLOCKS_PER_SEC;
}

std::string RepeatActions(std::string_view body, int times) {
    JsonValue batch = FromJson(body);
    // A body that isn't a batch is passed on byte for byte, so the server also gets text that
    // isn't valid JSON.
    if (times <= 1 || !batch["actions"].IsList()) return std::string(body);
    const JsonValue::List once = batch["actions"].Items();
    JsonValue::List all;
    for (int i = 0; i < times && std::ssize(all) < MOST_REPEATED; ++i) all.insert(all.end(), once.begin(), once.end());
    batch.Set("actions", std::move(all));
    return ToJson(batch);
}

// A city with a building for each feature that looks for its own.
void StoreCity(Database& database, int64_t player) {
    // The first three statements touch every player in the table, while the buildings and amounts
    // go to the given player only. One transaction lets the running server see either none of it
    // or all of it.
    Database::Transaction transaction(database);
    database.Run("UPDATE players SET last_sync = 0, rating = 500");
    database.Run("INSERT OR REPLACE INTO blobs SELECT id, 'model', ?, 0 FROM players",
                 fmt::format(R"({{"attribs":{{"AGE":"{}"}}}})", AGE));
    database.Run(
        "INSERT OR REPLACE INTO blobs SELECT id, 'playerStatusModel', '{\"shield_end_time\":0}', 0 FROM players");
    int64_t id = 0;
    for (const char* kind : {"town_hall", "museum", "university", "library", "parliament", "command_post", "port"})
        database.Run("INSERT OR REPLACE INTO objects (player, id, data) VALUES (?, ?, ?)", player, ++id,
                     fmt::format(R"({{"entityId":"{}","components":[{{"componentType":"EntityController","data":)"
                                 R"({{"uniqueId":{},"statsHelper":{{"level":5}}}}}}]}})",
                                 kind, id));
    for (const char* name : {"RUBIES", "MYSTERIOUS_FRAGMENT", "ARTIFACT_SUPPLIES", "ARTIFACT_LEVELUP1"})
        database.Run("INSERT OR REPLACE INTO amounts VALUES (?, ?, ?)", player, name, STOCK);
    transaction.Commit();
}

class FuzzedServer {
  public:
    // The server must be running before the first login, which is a real request. The city and the
    // alliance are then written straight into its database, because they need the player's ID from
    // that login.
    FuzzedServer() {
        std::filesystem::remove_all(m_folder);
        m_server = std::make_unique<GameServer>(ServerOptions{0, m_folder, m_folder, false, true});
        m_running = std::thread([this] { m_server->Run(); });
        m_database = std::make_unique<Database>(m_folder + "/players.db");
        LogIn("other");
        const JsonValue login = LogIn("fuzz");
        m_player = login["userId"].ToLong();
        m_token = login["session"].ToText();
        StoreCity(*m_database, m_player);
        Call call{*m_database, 0, m_player};
        m_database->Run(
            "INSERT INTO alliances (name, crest, motto, description, privacy, rating_requirement, language) "
            "VALUES ('Fuzz', 1, '', '', 'PUBLIC', 0, 'English')");
        m_alliance = m_database->LastId();
        // The other player, who logged in first, joins too, so the alliance has a second member.
        // The ID is written out here, so the two logins must keep their order.
        EnterAlliance(call, 1, m_alliance, game::AllianceRank::ALLY);
        Rejoin();
    }
    ~FuzzedServer() {
        // The database handle goes before the server that shares its file. Stop has to come before
        // join, which waits for Run to return, and the server may go only when its thread no
        // longer uses it. The folder is deleted last.
        m_database.reset();
        m_server->Stop();
        m_running.join();
        m_server.reset();
        std::filesystem::remove_all(m_folder);
    }

    // An earlier input may have left the alliance, which most requests ask for.
    void Rejoin() {
        // The rank is checked as well as the membership, so a player who was merely demoted is
        // made leader again.
        Call call{*m_database, 0, m_player};
        if (MembershipOf(*m_database, m_player).rank != game::AllianceRank::LEADER)
            EnterAlliance(call, m_player, m_alliance, game::AllianceRank::LEADER);
    }

    // What the server answers to a connection's bytes.
    std::string Send(std::string_view bytes) {
        int sockets[2];
        if (::socketpair(AF_UNIX, SOCK_STREAM, 0, sockets) != 0) std::abort();
        // The server gets the other end of the pair. This side closes only its own, after the
        // answer has been read.
        m_server->Serve(sockets[1]);
        m_start = ProcessorSeconds();
        ::send(sockets[0], bytes.data(), bytes.size(), MSG_NOSIGNAL);
        ::shutdown(sockets[0], SHUT_WR);
        // The sending direction is already shut, so the server sees the end of the input even if
        // the request is incomplete, while the answer can still come back.
        std::string answer;
        char buffer[65536];
        ssize_t count = 0;
        // Reads until the server closes its end, which gives a count of 0, or until a real error.
        // One recv may bring just a part of a long answer.
        do {  // the fuzzer's timer interrupts it now and then
            count = ::recv(sockets[0], buffer, sizeof buffer, 0);
            if (count > 0) answer.append(buffer, static_cast<size_t>(count));
        } while (count > 0 || (count < 0 && errno == EINTR));
        ::close(sockets[0]);
        return answer;
    }
    std::string Post(std::string_view method, const std::string& address, const char* contentType,
                     const std::string& body) {
        // Asking for the connection to be closed is what ends the reading loop in Send. The length
        // is that of the body as sent, so for a packed body it is the packed size.
        return Send(
            fmt::format("{} {} HTTP/1.1\r\nConnection: close\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n{}",
                        method, address, contentType, body.size(), body));
    }

    void Ask(const Route& route, bool isOpen, std::string_view parts, const std::string& body) {
        std::string path;
        for (std::string_view left = route.path; !left.empty();) {
            const std::string_view part = left.substr(0, left.find('/'));
            if (part == "{player}") {
                path += std::to_string(m_player);
            } else if (part == "{}") {
                // Each placeholder takes the next piece of parts, and an empty or missing piece
                // becomes the alliance's ID. With "5/1/" and three placeholders, the path gets 5,
                // 1 and that ID. The value is escaped, so that a question mark in it can't end the
                // path.
                const std::string_view value = parts.substr(0, parts.find('/'));
                path += value.empty() ? std::to_string(m_alliance) : game::EscapeUrl(value);
                parts.remove_prefix(std::min(value.size() + 1, parts.size()));
            } else {
                path += part;
            }
            left.remove_prefix(std::min(part.size() + 1, left.size()));
            if (!left.empty()) path += '/';
        }
        // The path of an open route is already the whole address. The others need the prefix and
        // the login of the fuzzed player.
        const std::string address = isOpen ? path : fmt::format("/krb/v2/{}?user={}&token={}", path, m_player, m_token);
        // The length decides, so the same input is sent the same way each time and both forms
        // occur: a body of 7 bytes goes packed, one of 8 plain.
        const bool isPacked = body.size() % 2 != 0;
        Check(Post(route.method, address, isPacked ? ContentType::JSON_GZIP : ContentType::JSON,
                   isPacked ? game::Util::CompressGZIP(body) : body),
              path);
    }
    void Chat(std::string_view place, std::string_view form) {
        HttpRequest request;
        // Calls the chat's code directly instead of sending a request, so the limits in Check
        // don't apply here. A form makes it a POST, and an empty one a GET.
        request.method = form.empty() ? "GET" : "POST";
        request.path = std::string(CHAT_PREFIX) + std::string(place);
        // For an alliance with ID 3, "channels64" becomes "channels64/3".
        if (place.starts_with("channel")) request.path += fmt::format("/{}", m_alliance);
        request.body = form;
        Database::Transaction transaction(*m_database);
        Call call{*m_database, 1'800'000'000'000, m_player};
        // Changes are committed only if the chat gives an answer.
        if (AnswerInChat(call, request)) transaction.Commit();
    }
    void SendRaw(std::string text) {
        // The search goes on behind the inserted value, so a value that contained the name itself
        // couldn't keep the loop going forever.
        for (const auto& [name, value] : {std::pair("USER", std::to_string(m_player)), std::pair("TOKEN", m_token)})
            for (size_t place = 0; (place = text.find(name, place)) != text.npos; place += value.size())
                text.replace(place, std::strlen(name), value);
        Check(Send(text), "raw bytes");
    }

  private:
    void Check(const std::string& answer, const std::string& path) {
        constexpr double MOST_SECONDS = IS_SANITIZED ? 8 : 2;
        // Measures from the moment Send handed over the connection, and moves the start to now.
        const double seconds = ProcessorSeconds() - std::exchange(m_start, ProcessorSeconds());
        const bool isLong = answer.size() > 2 * Limits::ANSWER_BYTES;
        // Refusals pass, and so does an empty answer: only the status 500, too much time or too
        // many bytes counts as a failure. Sanitized builds are slower and get 8 seconds instead of
        // 2.
        if (!answer.starts_with("HTTP/1.1 500") && seconds < MOST_SECONDS && !isLong) return;
        fmt::print(stderr, "{}: {} in {:.1f} s, {} bytes\n", path, answer.substr(0, answer.find('\r')), seconds,
                   answer.size());
        std::abort();
    }
    JsonValue LogIn(const std::string& device) {
        const std::string answer =
            Post("POST", "/krb/login", ContentType::JSON, fmt::format(R"({{"uniqueDeviceId":"{}"}})", device));
        const size_t body = answer.find("\r\n\r\n");
        // Without the blank line that ends the headers there is no login, and nothing after it
        // could be tested.
        if (body == answer.npos) std::abort();
        const std::string text = answer.substr(body + 4);
        // The reply may come packed, and has to be unpacked before it can be parsed.
        const bool isPacked = answer.find(ContentType::JSON_GZIP) != answer.npos;
        return FromJson(isPacked ? game::Util::DecompressGZIP(text).value_or("") : text)["data"];
    }

    // The process ID keeps fuzzers that run side by side apart. Servers that follow each other in
    // one process share the folder, so the old one must be gone before the next begins.
    std::string m_folder = "/dev/shm/citygame-fuzz-server-" + std::to_string(::getpid());
    std::unique_ptr<GameServer> m_server;
    std::thread m_running;
    std::unique_ptr<Database> m_database;
    std::string m_token;
    double m_start = 0;  // of the last request
    int64_t m_player = -1, m_alliance = -1;
};

// The names of all routes, in an order that the linker doesn't change.
const std::vector<std::string>& Places() {
    static const std::vector<std::string> s_places = [] {
        // These places aren't rows of the route tables, so they are listed by hand.
        std::vector<std::string> places = {"CHAT users64", "CHAT channels64", "CHAT messages/delete", "RAW"};
        const auto add = [&places](const Route& route) {
            places.push_back(fmt::format("{} {}", route.method, route.path));
        };
        for (const Route& route : RouteTable::Rows()) add(route);
        for (const OpenRoute& open : OpenRoutes::Rows()) add(open.route);
        // Sorted, so that an index drawn from the same seed names the same place as long as the
        // set of routes is the same.
        std::ranges::sort(places);
        return places;
    }();
    return s_places;
}

// Cuts the first line off the text and drops its line break. Without a break the whole rest is the
// line, and the text is left empty: "a\nb" gives "a" and leaves "b", and a second call gives "b"
// and leaves nothing.
std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find('\n'));
    text.remove_prefix(std::min(line.size() + 1, text.size()));
    return line;
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    constexpr size_t LONGEST = 65536;
    constexpr int RUNS_OF_A_SERVER = 200;  // what an earlier input has changed may matter, but not for long
    // The program ends with what began last. The server's threads need OpenSSL until they have ended.
    static const int s_isReady = OPENSSL_init_crypto(OPENSSL_INIT_LOAD_CONFIG, nullptr);
    if (s_isReady != 1) std::abort();
    static std::unique_ptr<FuzzedServer> s_server;
    static int s_runs = 0;
    if (size > LONGEST) return 0;
    // Inputs that are too long have returned already and don't count. A new server begins at the
    // runs 0, 200, 400 and so on.
    if (s_runs++ % RUNS_OF_A_SERVER == 0) {
        game::DBG::SetConsole([](game::DBG::LogSeverity, const std::string&) {});
        // The assignment below would build the new server while the old one still lived, and both
        // use the same folder.
        s_server.reset();
        s_server = std::make_unique<FuzzedServer>();
    }
    s_server->Rejoin();
    std::string_view text(reinterpret_cast<const char*>(data), size);
    std::string_view place = TakeLine(text);
    const size_t star = place.find('*');
    // "POST a/b*1000" gives 1000 times and the place "POST a/b". Without a star it is once, and
    // the place stays whole.
    const int times = star == place.npos ? 1 : std::atoi(std::string(place.substr(star + 1)).c_str());
    place = place.substr(0, star);
    if (place == "RAW") s_server->SendRaw(std::string(text));
    if (place.starts_with("CHAT ")) s_server->Chat(place.substr(5), text);
    const std::string_view method = place.substr(0, place.find(' ')),
                           path = place.substr(std::min(method.size() + 1, place.size()));
    // Method and path must both match exactly, placeholders included. A place that no table knows
    // sends no request.
    const auto isMeant = [&](const Route& route) { return route.method == method && route.path == path; };
    const std::string_view parts = TakeLine(text);
    for (const Route& route : RouteTable::Rows())
        if (isMeant(route)) s_server->Ask(route, false, parts, RepeatActions(text, times));
    // Open routes get the body as it is: a count behind the star has no effect on them.
    for (const OpenRoute& open : OpenRoutes::Rows())
        if (isMeant(open.route)) s_server->Ask(open.route, true, parts, std::string(text));
    return 0;
}

extern "C" size_t LLVMFuzzerCustomMutator(uint8_t* data, size_t size, size_t mostSize, unsigned seed) {
    JsonMutation mutation(seed);
    std::string_view text(reinterpret_cast<const char*>(data), size);
    // What follows these places is a form or raw bytes rather than JSON, so the fuzzer's own
    // changes suit it better.
    if (text.starts_with("RAW") || text.starts_with("CHAT")) return LLVMFuzzerMutate(data, size, mostSize);
    // The two lines are taken in this order, and what remains in text is the body.
    std::string place(TakeLine(text)), parts(TakeLine(text));
    if (mutation.Draw(8) == 0) place = Places()[mutation.Draw(Places().size())];
    // An earlier count is cut off first, so that counts don't pile up behind the route.
    if (mutation.Draw(8) == 0)
        place = place.substr(0, place.find('*')) + "*" + std::to_string(mutation.Draw(MOST_REPEATED));
    // A drawn 7 gives "7/1/": the first placeholder becomes 7, the second 1, and further ones the
    // alliance's ID.
    if (mutation.Draw(8) == 0) parts = std::to_string(mutation.Draw(10)) + "/1/";
    // Joined in the order in which the target takes the lines off again. Only the body is changed
    // as JSON, and an input that grows beyond the buffer is dropped.
    return StoreInput(place + '\n' + parts + '\n' + mutation.Change(text), data, size, mostSize);
}
