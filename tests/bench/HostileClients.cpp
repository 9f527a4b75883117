// A friend saves, syncs and logs in while others attack the server, all on two processor cores. Fails when a save or a
// sync takes longer than a second, or a login longer than two.
#include <arpa/inet.h>
#include <fmt/format.h>
#include <netinet/in.h>
#include <sched.h>
#include <sys/resource.h>
#include <sys/socket.h>

#include <atomic>
#include <chrono>
#include <cstdlib>
#include <ctime>
#include <filesystem>
#include <fstream>
#include <functional>
#include <iterator>
#include <thread>

#include "Limits.h"
#include "RunBenchmarks.h"
#include "core/io/UtilCompression.h"
#include "engine/net/Http.h"
#include "features/Saves.h"
#include "features/accounts/Accounts.h"
#include "server/transport/ServerContentTypes.h"
#include "server/transport/ServerUrl.h"
#include "support/Sanitizers.h"
#include "support/ServerProcess.h"

namespace {

namespace fs = std::filesystem;
namespace ContentType = game::ContentType;
namespace Limits = gameserver::Limits;
using game::JsonValue;
using gameserver::Database, gameserver::FromJson, gameserver::ToJson, gameserver::Recognise;
using Clock = std::chrono::steady_clock;

constexpr int FRIENDS = 20;        // log in one after the other, and save
constexpr int CROWD = 1000;        // accounts of the attackers, of each kind
constexpr int HOARDERS = 100;      // of these have stored what is dear to read; a server takes no more unless told so
constexpr int ALLIANCE = 50;       // members
constexpr int CONNECTIONS = 300;   // of the attackers
constexpr int UNSENT_SAVES = 150;  // more than a game makes before it notices that it is offline
constexpr double MOST_SAVE_SECONDS = 1, MOST_LOGIN_SECONDS = 2;

std::string Repeat(const std::string& text, size_t count) {
    std::string all = text;
    for (size_t i = 1; i < count; ++i) all += ',' + text;
    return all;
}

// --- who is there before the start

enum class Kind { Friend, NewFriend, Free, Played };
std::string NameOf(Kind kind, int number) {
    return fmt::format("{} {}", static_cast<int>(kind), number);
}

int64_t StorePlayer(Database& database, const JsonValue& city, Kind kind, int number) {
    constexpr int64_t DAY = 86'400'000, AWAY = 600'000;  // long enough for searches to find them
    const int64_t now =
        std::chrono::duration_cast<std::chrono::milliseconds>(std::chrono::system_clock::now().time_since_epoch())
            .count();
    const std::string name = NameOf(kind, number);
    database.Run("INSERT INTO players (name, created, last_sync, rating) VALUES (?, ?, ?, 1)", name, now - DAY,
                 now - AWAY);
    const int64_t player = database.LastId();
    database.Run("INSERT INTO logins VALUES (?, ?)", Recognise("device:", name), player);
    database.Run("INSERT INTO sessions VALUES (?, ?, 1)", Recognise("session:", name), player);
    gameserver::SetNewestSave(database, player, "first");
    if (kind == Kind::Free || kind == Kind::NewFriend)
        database.Run("INSERT INTO newcomers VALUES (?1, ?2, 24, ?2)", player, now);
    database.Run("INSERT INTO blobs VALUES (?, 'model', ?, 0)", player, ToJson(city["player"]));
    database.Run("INSERT INTO blobs VALUES (?, 'playerStatusModel', '{\"shield_end_time\":0.0}', 0)", player);
    if (kind == Kind::Played) {  // each has fought one battle, whose replay is cheap to store and dear to read
        static const std::string s_replay =
            ContentType::PackAsBase64(R"({"commands":[],"commandTimes":[],"zeros":[)" + Repeat("0", 249'000) + "]}");
        database.Run(
            "INSERT INTO battles (attacker, defender, key, started, ranked, settled, record, replay) "
            "VALUES (?1, ?1, '', 0, 0, 1, '{}', ?2)",
            player, s_replay);
    }
    if (kind != Kind::Friend) return player;
    int64_t id = 0;
    for (const JsonValue& entity : city["entities"].Items())
        database.Run("INSERT INTO objects (player, id, data) VALUES (?, ?, ?)", player, ++id, ToJson(entity));
    return player;
}

// Two alliances whose members have filled their cities with records that are long and hold nothing. One has been
// looking for a war for a while, so each login and sync of anybody asks whether the other could still fight it.
void StoreHoards(Database& database, int64_t first) {
    const auto building = [](const char* kind, int zeros) {
        return fmt::format(R"({{"entityId":"{}","components":[{{"data":{{"statsHelper":{{"level":1}},"x":[{}]}}}}]}})",
                           kind, Repeat("0", static_cast<size_t>(zeros)));
    };
    const std::string post = building("command_post", 14'000), embassy = building("embassy", 10'000),
                      largest = building("embassy", 59'000),
                      report = ToJson(JsonValue::MakeMap({{"x", std::string(87'000, 'x')}}));
    const int64_t now = std::time(nullptr);
    for (int i = 0; i < HOARDERS; ++i) {
        const int64_t player = first + i, alliance = 1000 + i / ALLIANCE;
        if (i % ALLIANCE == 0)
            database.Run("INSERT INTO alliances VALUES (?, 'x', 0, '', '', 'PUBLIC', 0, '', 1, 0, 0)", alliance);
        database.Run("UPDATE players SET alliance = ? WHERE id = ?", alliance, player);
        database.Run("INSERT INTO alliance_standing (player, rank, joined) VALUES (?, 3, 0)", player);
        for (int id = 0; id < 60 + 16; ++id)
            database.Run("INSERT INTO objects (player, id, data) VALUES (?, ?, ?)", player, id,
                         id < 60 ? post : embassy);
        // Each further coalition makes the server look for room in the embassy.
        database.Run("INSERT INTO records (player, kind, key, data) VALUES (?, 'coalition', 'coalition_egypt', '{}')",
                     player);
        database.Run("INSERT INTO objects (player, id, data) VALUES (?, 1000, ?)", player, largest);
        for (int id = 0; id < 100; ++id)
            database.Run("INSERT INTO records (player, kind, key, data) VALUES (?, 'news', ?, ?)", player, id, report);
    }
    JsonValue searchers = JsonValue::MakeList();
    for (int i = 0; i < ALLIANCE; ++i) searchers.Append(first + i);
    database.Run("INSERT INTO war_searches VALUES (1000, ?, ?, ?)", ALLIANCE, ToJson(searchers), now);
}

struct Players {
    int64_t firstFriend = -1, firstNewFriend = -1, firstFree = -1, firstPlayed = -1;
};
Players StorePlayers(const std::string& folder) {
    std::ifstream file(BUILD_DIR "/data/rivals/age16_strong.json");
    const JsonValue city = FromJson(std::string(std::istreambuf_iterator<char>(file), {}));
    fs::create_directories(folder);
    Database database(folder + "/players.db");
    Database::Transaction transaction(database);
    const auto storeAll = [&](Kind kind, int count) {
        const int64_t first = StorePlayer(database, city, kind, 0);
        for (int i = 1; i < count; ++i) StorePlayer(database, city, kind, i);
        return first;
    };
    const Players players{storeAll(Kind::Friend, FRIENDS), storeAll(Kind::NewFriend, FRIENDS),
                          storeAll(Kind::Free, CROWD), storeAll(Kind::Played, CROWD)};
    for (int i = 0; i < CROWD; ++i) {
        database.Run("INSERT INTO users (code) VALUES (?)", NameOf(Kind::Played, i));
        database.Run("INSERT INTO user_tokens VALUES (?, ?)", Recognise("platform:", NameOf(Kind::Played, i)),
                     database.LastId());
    }
    StoreHoards(database, players.firstPlayed);
    transaction.Commit();
    return players;
}

// --- requests

std::string Action(const char* type, const std::string& data) {
    return fmt::format(R"({{"type":"{}","action":"update","data":{}}})", type, data);
}
std::string Batch(const std::string& actions) {
    return R"({"actions":[)" + actions + "]}";
}

std::string Head(const std::string& path, const char* type, size_t bytes) {
    return fmt::format("POST {} HTTP/1.1\r\nContent-Type: {}\r\nContent-Length: {}\r\n\r\n", path, type, bytes);
}
std::string Packed(const std::string& path, const std::string& packed) {
    return Head(path, ContentType::JSON_GZIP, packed.size()) + packed;
}
std::string Plain(const std::string& path, const std::string& body) {
    return Head(path, ContentType::JSON, body.size()) + body;
}
std::string PathOf(const char* path, int64_t player, Kind kind, int number) {
    return fmt::format("/krb/v2/{}?user={}&token={}", fmt::format(fmt::runtime(path), player), player,
                       game::EscapeUrl(NameOf(kind, number)));
}

// --- attacks

struct Attack {
    const char* name;
    std::function<std::string(int number)> request;
    bool isUnfinished = false;  // each connection only holds what it has sent
};

std::vector<Attack> MakeAttacks(const Players& players) {
    // As much as a batch may hold, and written so that no action replaces another.
    const std::string pair = Action("model", R"({"blobData":"{\"attribs\":{\"AGE\":5}}"})") + ',' +
                             Action("convertedCrowns", R"({"GOLD":1})");
    const auto batch = game::Util::CompressGZIP(Batch(Repeat(pair, Limits::BATCH_ACTIONS / 2)));
    const auto tiny =
        game::Util::CompressGZIP(Batch(Repeat(Action("model", R"({"blobData":"{\"attribs\":{\"AGE\":5}}"})"), 10'000)));
    const auto coalitions = game::Util::CompressGZIP(Batch(
        Repeat(Action("serverDataModel",
                      R"({"subType":"coalitions","coalitions":{"action":"add","coalitionName":"coalition_india"}})"),
               150)));
    const auto speedUps = game::Util::CompressGZIP(Batch(Repeat(
        Action("consumable", R"({"action":"speed_up","targetType":"embassy","targetId":"1000","consumables":{}})"),
        150)));
    const auto zeros = [](const char* start, size_t count) {
        return game::Util::CompressGZIP(fmt::format("{{{}\"saves\":[{}]}}", start, Repeat("0", count)));
    };
    const std::string login = zeros(R"("playerId":-1,"uniqueDeviceId":"nobody",)", 249'000), few = zeros("", 60'000);
    const auto batches = [](const std::string& body, int64_t first, Kind kind) {
        return [=](int number) {
            const int account = number % CROWD;
            return Packed(PathOf("users/{}/batch", first + account, kind, account), body);
        };
    };
    return {
        {"nobody", nullptr},
        {"free accounts", batches(batch, players.firstFree, Kind::Free)},
        {"free, tiny saves", batches(tiny, players.firstFree, Kind::Free)},
        {"played accounts", batches(batch, players.firstPlayed, Kind::Played)},
        {"packed logins", [=](int) { return Packed("/krb/login", login); }},
        {"packed countries", [=](int) { return Packed("/krb/platform/country", few); }},
        {"packed analytics", [=](int) { return Packed("/firehose", few); }},
        {"new accounts",
         [](int number) {
             return Plain("/krb/login", fmt::format(R"({{"playerId":-1,"uniqueDeviceId":"new {}"}})", number));
         }},
        {"new names",
         [](int number) {
             return Plain("/krb/platform/login",
                          fmt::format(R"({{"name":"name {}","password":"a guess","token":"{}"}})", number,
                                      NameOf(Kind::Played, number % CROWD)));
         }},
        {"searches",
         [=](int number) {
             const int account = number % CROWD;
             return Plain(PathOf("matchmaking", players.firstPlayed + account, Kind::Played, account),
                          R"({"excluded":[],"lowerStep":100,"upperStep":100})");
         }},
        {"replays",
         [=](int number) {
             const int account = number % CROWD;  // its battle has the next number
             return "GET " +
                    PathOf(fmt::format("replays/{}", account + 1).c_str(), players.firstPlayed + account, Kind::Played,
                           account) +
                    " HTTP/1.1\r\n\r\n";
         }},
        {"alliances",
         [=](int number) {
             const int account = number % HOARDERS;
             return "GET " +
                    PathOf(fmt::format("alliance/{}", 1000 + account / ALLIANCE).c_str(), players.firstPlayed + account,
                           Kind::Played, account) +
                    " HTTP/1.1\r\n\r\n";
         }},
        {"coalitions",
         [=](int number) {
             const int account = number % HOARDERS;
             return Packed(PathOf("users/{}/batch", players.firstPlayed + account, Kind::Played, account), coalitions);
         }},
        {"speed-ups",
         [=](int number) {
             const int account = number % HOARDERS;
             return Packed(PathOf("users/{}/batch", players.firstPlayed + account, Kind::Played, account), speedUps);
         }},
        {"reports",
         [=](int number) {
             const int account = number % HOARDERS;
             return "GET " + PathOf("cities/{}/model", players.firstPlayed + account, Kind::Played, account) +
                    " HTTP/1.1\r\n\r\n";
         }},
        {"long logins",
         [=](int number) {
             const int account = number % CROWD;
             const std::string start =
                 fmt::format(R"({{"playerId":{},"uniqueDeviceId":"{}","newest_save":"first","saves":[)",
                             players.firstFree + account, NameOf(Kind::Free, account));
             const JsonValue save =
                 JsonValue::MakeMap({{"request", "next"},
                                     {"path", fmt::format("users/{}/batch", players.firstFree + account)},
                                     {"body", Batch(Repeat(pair, 50))}});
             return Packed("/krb/login", game::Util::CompressGZIP(start + Repeat(ToJson(save), 250) + "]}"));
         }},
        {"unfinished logins",
         [](int) { return Head("/krb/login", ContentType::JSON_GZIP, 130'000) + std::string(127'000, 'x'); }, true},
    };
}

// Sends one request after the other, and only waits for the beginning of each answer.
void Strike(const Attack& attack, int port, std::atomic<int>& number, const std::atomic<bool>& isOver) {
    while (!isOver) {
        const int socket = ::socket(AF_INET, SOCK_STREAM, 0);
        const timeval patience{0, 200'000};
        ::setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        const sockaddr_in address{.sin_family = AF_INET,
                                  .sin_port = htons(static_cast<uint16_t>(port)),
                                  .sin_addr = {htonl(INADDR_LOOPBACK)},
                                  .sin_zero = {}};
        const std::string request = attack.request(number++);
        char answer[4096];
        if (::connect(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0 &&
            ::send(socket, request.data(), request.size(), MSG_NOSIGNAL) > 0)
            while (!isOver && ::recv(socket, answer, sizeof answer, 0) < 0 && (errno == EAGAIN || errno == EINTR))
                continue;
        ::close(socket);
    }
}

// --- the friend

struct Longest {
    double save = 0, sync = 0, login = 0, longLogin = 0;
    int failures = 0;
};

class Friend {
  public:
    Friend(std::string address, int64_t player, std::string device)
        : m_address(std::move(address)), m_player(player), m_device(std::move(device)) {}

    void Play(Longest& longest) {
        LogIn(longest.login, longest, 0);
        const std::string save = Batch(Action("model", R"({"blobData":"{\"attribs\":{\"AGE\":16}}"})") + ',' +
                                       Repeat(R"({"type":"genericObject","action":"update","key":"7","data":)"
                                              R"({"blobData":"{\"entityId\":\"house\"}"}})",
                                              5));
        Measure(longest.save, longest, "v2/users/{0}/batch?user={0}&token={1}", save);
        Measure(longest.sync, longest, "v2/users/{0}/sync?user={0}&token={1}", "{}");
    }
    void ComeBack(Longest& longest) { LogIn(longest.longLogin, longest, UNSENT_SAVES); }

  private:
    JsonValue Measure(double& most, Longest& longest, const char* path, std::string body) {
        const auto start = Clock::now();
        const bool isPacked = body.size() >= 2048;
        if (isPacked) body = game::Util::CompressGZIP(body);
        const engine::HttpResponse response = engine::Http::Fetch(
            {.url = m_address + "/krb/" + fmt::format(fmt::runtime(path), m_player, game::EscapeUrl(m_token)),
             .method = engine::HttpMethod::Post,
             .headers = {{"Content-Type", isPacked ? ContentType::JSON_GZIP : ContentType::JSON}},
             .body = std::move(body),
             .timeout = 30});
        most = std::max(most, std::chrono::duration<double>(Clock::now() - start).count());
        JsonValue answer = FromJson(ContentType::Unpack(response.Header("content-type"), response.body).value_or(""));
        constexpr int DONE = 200;
        if (answer["status_code"].ToInt() != DONE) {
            if (longest.failures++ == 0)
                fmt::print(stderr, "{}: HTTP {} {} {}\n", path, response.status, response.error,
                           ToJson(answer).substr(0, 200));
        }
        return answer["data"];
    }
    void LogIn(double& most, Longest& longest, int unsentSaves) {
        JsonValue login = JsonValue::MakeMap({{"playerId", m_player}, {"uniqueDeviceId", m_device}});
        if (unsentSaves > 0) {
            JsonValue saves = JsonValue::MakeList();
            const JsonValue record = JsonValue::MakeMap({{"text", std::string(4000, 'x')}});
            const std::string body = Batch(Action("quest", ToJson(JsonValue::MakeMap({{"blobData", ToJson(record)}}))));
            for (int i = 0; i < unsentSaves; ++i)
                saves.Append(JsonValue::MakeMap({{"request", gameserver::NewToken()},
                                                 {"path", fmt::format("users/{}/batch", m_player)},
                                                 {"body", body}}));
            login.Set("saves", std::move(saves));
            login.Set("newest_save", m_newestSave);
        }
        const JsonValue data = Measure(most, longest, "login", ToJson(login));
        if (!data.Has("session")) return;
        m_token = data["session"].ToText();
        m_newestSave = data["newest_save"].ToText();
    }

    std::string m_address;
    int64_t m_player;
    std::string m_device, m_token, m_newestSave;
};

bool IsTooSlow(const Longest& longest) {
    return longest.save > MOST_SAVE_SECONDS || longest.sync > MOST_SAVE_SECONDS || longest.login > MOST_LOGIN_SECONDS ||
           longest.failures > 0;
}

Longest Play(const std::string& address, int64_t first, Kind kind, std::chrono::milliseconds time) {
    Longest longest;
    for (int i = 0; i < FRIENDS; ++i) {
        Friend one(address, first + i, NameOf(kind, i));
        one.Play(longest);
        std::this_thread::sleep_for(time / FRIENDS);
        if (i % 5 == 0) one.ComeBack(longest);
    }
    return longest;
}

void UseTwoCores() {
    cpu_set_t allowed, two;
    ::sched_getaffinity(0, sizeof allowed, &allowed);
    CPU_ZERO(&two);
    for (int core = 0; core < CPU_SETSIZE && CPU_COUNT(&two) < 2; ++core)
        if (CPU_ISSET(core, &allowed)) CPU_SET(core, &two);
    ::sched_setaffinity(0, sizeof two, &two);
}

}  // namespace

int main(int count, char** arguments) {
    HideInfoLines();
    const bool isBrief = std::getenv("BENCH_BRIEF") != nullptr;
    const std::chrono::milliseconds warmUp(isBrief ? 50 : 3000), time(isBrief ? 50 : 10'000);
    UseTwoCores();
    const std::string folder = fs::temp_directory_path() / fmt::format("citygame-hostile-{}", ::getpid());
    const Players players = StorePlayers(folder);
    fmt::print("{:20} {:>29} {:>29}\n{:20}", "longest, in seconds", "a friend", "one who has just begun", "");
    for (int i = 0; i < 2; ++i) fmt::print("{:>6}{:>6}{:>7}{:>7}    ", "save", "sync", "login", "+saves");
    fmt::print("\n");
    std::fflush(stdout);
    bool hasFailed = false;
    for (const Attack& attack : MakeAttacks(players)) {
        if (count > 1 && std::string_view(attack.name).find(arguments[1]) == std::string_view::npos) continue;
        const tests::ServerProcess server(folder);
        std::atomic<int> number = 0;
        std::atomic<bool> isOver = false;
        std::vector<std::thread> attackers;
        const int connections = attack.isUnfinished ? 2 * CONNECTIONS : CONNECTIONS;
        for (int i = 0; attack.request && i < (isBrief ? 2 : connections); ++i)
            attackers.emplace_back([&] { Strike(attack, server.Port(), number, isOver); });
        std::this_thread::sleep_for(warmUp);
        Longest newest;
        std::thread other([&] { newest = Play(server.Address(), players.firstNewFriend, Kind::NewFriend, time); });
        const Longest longest = Play(server.Address(), players.firstFriend, Kind::Friend, time);
        other.join();
        isOver = true;
        for (std::thread& attacker : attackers) attacker.join();
        fmt::print("{:20}", attack.name);
        for (const Longest& one : {longest, newest})
            fmt::print("{:6.2f}{:6.2f}{:7.2f}{:7.2f}{:4}", one.save, one.sync, one.login, one.longLogin,
                       one.failures > 0 ? fmt::format("!{}", one.failures) : "");
        fmt::print("  {} requests\n", number.load());
        std::fflush(stdout);
        hasFailed |= IsTooSlow(longest);
    }
    fs::remove_all(folder);
    return hasFailed && !isBrief && !IS_SANITIZED ? 1 : 0;
}
