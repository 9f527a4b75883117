// 500 players on one server: their games save, read the chat and sync as often as real ones do, and their players
// write, look for opponents and cities, and help each other. Fails when one answer in a hundred takes longer than 100
// ms. At the end the server is killed in the midst of it, and started again: whatever it has accepted must be there.
#include <fmt/format.h>
#include <sys/resource.h>

#include <algorithm>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <map>
#include <mutex>
#include <thread>

#include "RunBenchmarks.h"
#include "core/io/UtilCompression.h"
#include "core/io/UtilEncoding.h"
#include "engine/net/Http.h"
#include "features/Saves.h"
#include "features/Stock.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/Alliances.h"
#include "server/transport/ServerContentTypes.h"
#include "server/transport/ServerUrl.h"
#include "social/chat/ChatTime.h"
#include "support/Sanitizers.h"
#include "support/ServerProcess.h"

namespace {

namespace fs = std::filesystem;
namespace ContentType = game::ContentType;
using engine::HttpMethod;
using game::JsonValue;
using gameserver::Database, gameserver::FromJson, gameserver::ToJson;
using Clock = std::chrono::steady_clock;

constexpr double MOST_MILLISECONDS = 100;
constexpr auto TURN = std::chrono::seconds(5);  // a game saves and reads the chat once in a turn
constexpr int MEMBERS = 50, FIRST_AGE = 3, AGES = 16, MOST_RATING = 3000;
const char* const FORCES[] = {"weak", "middling", "strong"};

// The logins are spread over the time in start, and play begins after the last of them. 10000 ms
// for 500 players is one login every 20 ms.
struct Crowd {
    int players = 500, others = 2000;  // the others are away, and can be attacked
    std::chrono::milliseconds start{10000}, play{30000};
};

// Wall clock time in seconds, since it goes into the database and the chat. Durations are measured
// with the steady Clock instead, which can't jump.
double Now() {
    return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
}

// A file that can't be opened gives an empty text, not an error.
std::string ReadText(const fs::path& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}

// Reads the 42 cities, 14 ages with 3 forces each, at the first call. StorePlayers makes that call
// before any thread starts, and later ones only read, so the threads share the cities without a
// lock. Numbers wrap around: 0 is the weak city of age 3, 5 the strong one of age 4, and 42 is the
// same as 0.
const JsonValue& CityOf(int number) {
    static const std::vector<JsonValue> s_cities = [] {
        std::vector<JsonValue> cities;
        for (int age = FIRST_AGE; age <= AGES; ++age)
            for (const char* force : FORCES)
                cities.push_back(FromJson(ReadText(fmt::format(BUILD_DIR "/data/rivals/age{}_{}.json", age, force))));
        return cities;
    }();
    return s_cities[static_cast<size_t>(number) % s_cities.size()];
}

// Serves as the player's name and as the key of the login. StorePlayers and LogIn must use the
// same text, or the server wouldn't find the stored player.
std::string DeviceOf(int number) {
    return fmt::format("player {}", number);
}

// --- who is there before the start

void StoreCity(Database& database, int64_t player, int number) {
    const JsonValue& city = CityOf(number);
    database.Run("INSERT INTO blobs VALUES (?, 'model', ?, 0)", player, ToJson(city["player"]));
    database.Run("INSERT INTO blobs VALUES (?, 'playerStatusModel', '{\"shield_end_time\":0.0}', 0)", player);
    int64_t id = 0;
    // Objects get the ids 1, 2, 3 and so on in the order of the city's list. Player::Save relies
    // on it: it addresses the entity at index i as object i + 1.
    for (const JsonValue& entity : city["entities"].Items())
        database.Run("INSERT INTO objects (player, id, data) VALUES (?, ?, ?)", player, ++id, ToJson(entity));
}

// Fills the database directly, before a server runs on it. Most inserts name no columns, so they
// depend on the number and order of the columns in the tables and must change along with them.
void StorePlayers(const std::string& folder, const Crowd& crowd) {
    fs::create_directories(folder);
    Database database(folder + "/players.db");
    // One transaction spans all the inserts, and nothing counts until the Commit at the end.
    Database::Transaction transaction(database);
    // The server's times are in milliseconds, hence the factor of 1000.
    gameserver::Call call{database, static_cast<int64_t>(Now() * 1000)};
    // Rounds up, so that a last, partly filled alliance exists too: 500 players need 10, and the
    // 20 of a brief run need 1.
    for (int alliance = 1; alliance <= (crowd.players + MEMBERS - 1) / MEMBERS; ++alliance)
        database.Run("INSERT INTO alliances VALUES (?, ?, 1, '', '', 'PUBLIC', 0, 'English', 1, 0, 0)", alliance,
                     fmt::format("Alliance {}", alliance));
    for (int number = 0; number < crowd.players + crowd.others; ++number) {
        const bool isAway = number >= crowd.players;
        constexpr int64_t HOUR = 3'600'000, DAY = 24 * HOUR;
        // 7919 is a prime that doesn't divide 3000, so 3000 players in a row would get different
        // ratings, scattered from 0 to 2999: player 1 has 1919, player 2 has 838. Those away last
        // synced an hour ago, the others just now.
        database.Run("INSERT INTO players (name, created, last_sync, rating) VALUES (?, ?, ?, ?)", DeviceOf(number),
                     call.now - DAY, call.now - (isAway ? HOUR : 0), number * 7919 % MOST_RATING);
        // Must be read right after the insert, before another row is added. The rows below belong
        // to this id, not to the number in the loop.
        const int64_t player = database.LastId();
        database.Run("INSERT INTO logins VALUES (?, ?)", gameserver::Recognise("device:", DeviceOf(number)), player);
        gameserver::SetNewestSave(database, player, {});
        StoreCity(database, player, isAway ? number % 6 : number);  // small cities: it's quick
        // Fifty players in a row share an alliance, and the first of them leads it: player 100 is
        // the leader of alliance 3, player 120 an ally in it.
        if (!isAway)
            gameserver::EnterAlliance(call, player, number / MEMBERS + 1,
                                      number % MEMBERS ? game::AllianceRank::ALLY : game::AllianceRank::LEADER);
    }
    transaction.Commit();
}

// --- a player

struct Answer {
    // Only the pointer is kept, so the name has to be a string literal or something else that
    // outlives the results.
    const char* name;
    double milliseconds;
};

// Imitates one game on a thread of its own. It counts a thing as stored only once the server has
// confirmed it, and FindLosses compares these counts with the database after the kill. There is no
// lock: the thread alone uses the object until it is joined, and main reads it afterwards.
class Player {
  public:
    Player(int number, std::string address, const std::atomic<bool>& isOver)
        : m_number(number), m_address(std::move(address)), m_isOver(&isOver) {}

    // Must come before Play, whose requests need the id, the session, the alliance and the newest
    // save from this answer. If the login fails, the id stays -1 and FindLosses expects nothing of
    // this player.
    void LogIn() {
        const JsonValue login = JsonValue::MakeMap({{"playerId", -1}, {"uniqueDeviceId", DeviceOf(m_number)}});
        const JsonValue data = Send("login", HttpMethod::Post, m_address + "krb/login", login)["data"];
        m_id = data["userId"].ToLong(-1);
        m_token = data["session"].ToText();
        m_newestSave = data["newest_save"].ToText();
        m_alliance = data["allianceId"].ToLong(-1);
        SendToChat("chat: start", "users64", "password=" + Password());
    }

    void Play() {
        // The turn starts at the player's number, so at any moment the players are at different
        // points of the cycle and the rarer requests are spread evenly. A remainder of 6 comes up
        // every 30 s, one of 12 every minute.
        for (int turn = m_number; !*m_isOver && !m_isCutOff; ++turn) {
            // Taken before the requests, so that slow answers shorten the pause and not the pace.
            // A turn that overruns isn't made up for, since the next one counts from its own
            // start.
            const auto next = Clock::now() + TURN;
            Save();
            ReadChat(turn);
            if (turn % 6 == 0) Ask("sync", HttpMethod::Post, fmt::format("users/{}/sync", m_id));
            if (turn % 6 == 1) Write("STANDARD", "");
            if (turn % 6 == 2) FindOpponents();
            if (turn % 12 == 3) Ask("leaderboard", HttpMethod::Get, fmt::format("leaderboard/{}", m_id));
            if (turn % 12 == 9) Ask("league", HttpMethod::Get, fmt::format("leagueleaderboard/{}", m_id));
            if (turn % 12 == 4) {
                const JsonValue wanted = JsonValue::MakeMap({{"search_like", "al"}, {"language", ""}});
                Ask("alliance: search", HttpMethod::Post, "alliance/search", wanted);
            }
            if (turn % 12 == 10) Ask("alliance: members", HttpMethod::Get, fmt::format("alliance/{}", m_alliance));
            if (turn % 12 == 5) Write("TROOP_REQUEST", "&capacity=20&requesterAge=5&requesterLevel=9");
            while (!*m_isOver && Clock::now() < next) std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
    }

    // What the server has confirmed, and isn't there. One more save may have arrived before the kill.
    std::vector<std::string> FindLosses(Database& database) const {
        std::vector<std::string> losses;
        if (m_id == -1) return losses;  // not even logged in
        // A row that is missing is passed in as -1, which lies below any count and so is reported
        // as a loss.
        const auto expect = [&](const char* what, int64_t found, int64_t least, int64_t most) {
            if (found < least || found > most)
                losses.push_back(fmt::format("{} {}: {}, not {} to {}", DeviceOf(m_number), what, found, least, most));
        };
        auto city = database.Query("SELECT data ->> '$.number' FROM blobs WHERE player = ? AND type = 'model'", m_id);
        expect("city", city.Next() ? city.Number(0) : -1, m_saves, m_saves + 1);
        // An object must hold at least the save that last confirmed it, but the unconfirmed one
        // may have changed it as well. If save 7 of 12 wrote it last, 7 to 13 is right.
        for (const auto& [object, save] : m_savedObjects) {
            auto rows =
                database.Query("SELECT data ->> '$.number' FROM objects WHERE player = ? AND id = ?", m_id, object);
            expect("object", rows.Next() ? rows.Number(0) : -1, save, m_saves + 1);
        }
        // Counted once, however often it was sent.
        expect("amount", gameserver::ReadAmount(database, m_id, "convertedCrowns GOLD"), m_saves, m_saves + 1);
        // Only confirmed messages are looked up, by their sender and time, so each must be there
        // exactly once, with no margin for a late one.
        for (const std::string& time : m_messages) {
            auto rows = database.Query("SELECT count(*) FROM chat WHERE sender = ? AND time = ?", m_id, time);
            rows.Next();
            expect("message", rows.Number(0), 1, 1);
        }
        auto given = database.Query("SELECT given FROM alliance_standing WHERE player = ?", m_id);
        expect("donations", given.Next() ? given.Number(0) : -1, m_donations, m_donations + 1);
        return losses;
    }
    const std::vector<Answer>& Answers() const { return m_answers; }
    const std::string& Problem() const { return m_problem; }
    // The whole against which main reports the losses.
    int64_t CountStored() const { return m_saves + std::ssize(m_messages) + m_donations; }

  private:
    std::string Password() const { return fmt::format("secret{}", m_number); }

    JsonValue Send(const char* name, HttpMethod method, std::string url, const JsonValue& body) {
        constexpr size_t LEAST_PACKED = 2048;  // as the game does
        // A GET has no body, and a request without data sends an empty object instead of null.
        std::string text = method == HttpMethod::Get ? "" : body.IsNull() ? "{}" : ToJson(body);
        const bool isPacked = text.size() >= LEAST_PACKED;
        if (isPacked) text = game::Util::CompressGZIP(text);
        return Send(name, {.url = std::move(url),
                           .method = method,
                           .headers = {{"Content-Type", isPacked ? ContentType::JSON_GZIP : ContentType::JSON}},
                           .body = std::move(text)});
    }
    JsonValue Send(const char* name, const engine::HttpRequest& request) {
        // After one failed request nothing more is sent. Its outcome is unknown, so at most one
        // save or donation can have been stored without being confirmed, and the margin of 1 in
        // FindLosses rests on that.
        if (m_isCutOff) return {};
        const auto start = Clock::now();
        const engine::HttpResponse response = engine::Http::Fetch(request);
        // The time is taken before the body is unpacked, so only the server and the transfer
        // count. A failed request is removed again below and doesn't affect the shares.
        m_answers.push_back({name, std::chrono::duration<double, std::milli>(Clock::now() - start).count()});
        if (response.IsOk())
            return FromJson(ContentType::Unpack(response.Header("content-type"), response.body).value_or(""));
        m_isCutOff = true;
        m_answers.pop_back();
        // Once the end is announced, a broken connection is what the kill is meant to cause, and
        // not a problem.
        if (!*m_isOver) m_problem = fmt::format("{}: HTTP {} {}", name, response.status, response.error);
        return {};
    }
    JsonValue Ask(const char* name, HttpMethod method, const std::string& path, const JsonValue& body = {},
                  const std::string& query = {}) {
        const JsonValue reply = Send(
            name, method, fmt::format("{}krb/v2/{}?user={}&token={}{}", m_address, path, m_id, m_token, query), body);
        constexpr int DONE = 200;
        // The server can refuse a request within a successful HTTP answer, so its own status is
        // checked too. A refusal is noted unless there is a problem already, but the player goes
        // on playing.
        if (!m_isCutOff && reply["status_code"].ToInt() != DONE && m_problem.empty())
            m_problem = fmt::format("{}: {}", name, ToJson(reply).substr(0, 300));
        return reply["data"];
    }
    // An empty form means reading, with a GET; anything else is posted.
    JsonValue SendToChat(const char* name, const std::string& path, const std::string& form) {
        return Send(name, {.url = fmt::format("{}chat/chat/{}?sessionId={}", m_address, path, m_token),
                           .method = form.empty() ? HttpMethod::Get : HttpMethod::Post,
                           .headers = {{"Content-Type", ContentType::FORM_UTF8}},
                           .body = form,
                           .login = engine::HttpLogin::Digest,
                           .user = std::to_string(m_id),
                           .password = Password()});
    }

    static JsonValue Action(const char* type, std::string key, JsonValue data) {
        return JsonValue::MakeMap(
            {{"type", type}, {"action", "update"}, {"key", std::move(key)}, {"data", std::move(data)}});
    }
    // Stamps the save's number into the data, where FindLosses later reads it as $.number. The
    // data travels as JSON text inside the JSON of the request.
    static JsonValue Blob(JsonValue save, int64_t number) {
        save.Set("number", number);
        return JsonValue::MakeMap({{"blobData", ToJson(save)}, {"boostData", 0}});
    }
    // Returns whether all of it was done.
    bool SendBatch(const char* name, JsonValue actions) {
        // Each batch has a token of its own and names the one before it: after a batch A, the next
        // sends its new token as the request and A in "after".
        const std::string id = gameserver::NewToken();
        const JsonValue data = Ask(name, HttpMethod::Post, fmt::format("users/{}/batch", m_id),
                                   JsonValue::MakeMap({{"actions", std::move(actions)}}),
                                   fmt::format("&request={}&after={}", id, m_newestSave));
        if (!data["results"].IsList()) return false;
        // Moves on as soon as the server has answered with results, even if it refused some of the
        // actions.
        m_newestSave = id;
        return std::ranges::all_of(data["results"].Items(),
                                   [](const JsonValue& result) { return result["status_code"].ToInt() == 200; });
    }

    // The player's record, and some objects that have changed.
    void Save() {
        const JsonValue& city = CityOf(m_number);
        // Each save changes 1 to 8 objects: save 7 changes 8, save 8 just one.
        const int64_t number = m_saves + 1, count = 1 + number % 8;
        JsonValue actions = JsonValue::MakeList();
        std::vector<int64_t> objects;
        for (int64_t i = 0; i < count; ++i) {
            // Picks neighbouring entities, and another place for each save. With 100 entities,
            // save 4 takes the indices 24 to 28, which are the objects 25 to 29. The city needs at
            // least one entity, or this would divide by zero.
            const int64_t object = (number * 31 + i) % city["entities"].Count();
            objects.push_back(object + 1);
            actions.Append(Action("genericObject", std::to_string(object + 1), Blob(city["entities"][object], number)));
        }
        actions.Append(Action("model", "", Blob(city["player"], number)));
        actions.Append(Action("convertedCrowns", "", JsonValue::MakeMap({{"GOLD", 1}})));
        // Counts only when every action was done. Otherwise m_saves stays as it is, and the next
        // save uses the same number again.
        if (!SendBatch("save", std::move(actions))) return;
        m_saves = number;
        for (const int64_t object : objects) m_savedObjects[object] = number;
    }

    void Write(const char* type, const std::string& more) {
        // The time is kept as text, because FindLosses looks for the message by exactly this text.
        // Base64 can contain + and =, which mean something else in a form, so the message is
        // escaped.
        const std::string time = game::ToChatTimeText(Now()), text = game::Util::Base64Encode("Who can help me?");
        SendToChat("chat: write", fmt::format("channels64/{}", m_alliance),
                   fmt::format("messageType={}&time={}&message={}{}", type, time, game::EscapeUrl(text), more));
        // Only plain messages are remembered. Requests for troops, which come with more fields,
        // are left out of the check.
        if (!m_isCutOff && more.empty()) m_messages.push_back(time);
    }

    void ReadChat(int turn) {
        // An answer without messages, such as one after the connection was cut, simply gives
        // nothing to donate to.
        const JsonValue news = SendToChat("chat: read", fmt::format("channels64/{}", m_alliance), "");
        for (const JsonValue& message : news["messages"].Items())
            if (message["messageType"].ToText() == "TROOP_REQUEST" && message["user"].ToLong() % 5 == turn % 5)
                Donate(message);
    }
    // Donates in two steps: a promise, which the server answers with the number of the donation,
    // and then a batch that gives the troop under this number. Only the second step counts as a
    // donation.
    void Donate(const JsonValue& request) {
        const JsonValue troop = JsonValue::MakeMap({{"nation", "roman"}, {"level", 3}, {"troopType", "soldier"}});
        const JsonValue promise = JsonValue::MakeMap({{"requesterId", request["user"]},
                                                      {"amount", 1},
                                                      {"requestTime", request["time"]},
                                                      {"fulfillment", game::EscapeUrl(ToJson(troop))}});
        const JsonValue data = Ask("donation", HttpMethod::Post, fmt::format("alliance/{}/troopRequest", m_alliance),
                                   promise, "&request=" + gameserver::NewToken());
        if (!data["donation"].IsNumber()) return;  // others were faster
        const JsonValue given = JsonValue::MakeMap({{"id", data["donation"]}, {"step", "give"}});
        JsonValue topic = JsonValue::MakeMap({{"subType", "troopDonation"}, {"troopDonation", given}});
        JsonValue actions = JsonValue::MakeList();
        actions.Append(Action("serverDataModel", "", std::move(topic)));
        if (SendBatch("donation", std::move(actions))) ++m_donations;
    }

    // Looks for opponents, visits the city of the first and then releases all that were found, not
    // just the visited one. If none were found, there is nothing to release.
    void FindOpponents() {
        const JsonValue wanted = JsonValue::MakeMap(
            {{"userId", m_id}, {"excluded", JsonValue::MakeList()}, {"lowerStep", 100}, {"upperStep", 100}});
        const JsonValue found =
            Ask("opponents", HttpMethod::Post, "matchmaking", wanted, "&request=" + gameserver::NewToken())["players"];
        if (found.Count() == 0) return;
        const std::string city = fmt::format("cities/{}/", found[0]["id"].ToLong());
        for (const char* part : {"model", "objects", "server"}) Ask("city", HttpMethod::Get, city + part);
        JsonValue players = JsonValue::MakeList();
        for (const JsonValue& opponent : found.Items()) players.Append(opponent["id"]);
        Ask("opponents: release", HttpMethod::Post, "matchmaking/unlock",
            JsonValue::MakeMap({{"players", std::move(players)}}), "&request=" + gameserver::NewToken());
    }

    int m_number;
    std::string m_address, m_token, m_newestSave, m_problem;
    // The counts hold only what the server has confirmed.
    int64_t m_id = -1, m_alliance = -1, m_saves = 0, m_donations = 0;
    std::map<int64_t, int64_t> m_savedObjects;  // the number of the last save of each
    std::vector<std::string> m_messages;        // their times
    std::vector<Answer> m_answers;
    const std::atomic<bool>* m_isOver;  // the server is about to be killed
    // Never set back, so the player's loop ends after the turn in which it was set.
    bool m_isCutOff = false;
};

// --- results

struct Times {
    std::vector<double> all;
    // Finds the value below which the given share lies, by sorting only as far as needed; this
    // reorders the list. The place is rounded down: of 1000 values, 0.99 gives index 989, and 1
    // gives the largest. Without values it is 0.
    double Share(double share) {
        if (all.empty()) return 0;
        const auto place = all.begin() + static_cast<ptrdiff_t>(share * static_cast<double>(all.size() - 1));
        std::ranges::nth_element(all, place);
        return *place;
    }
    void Print(const std::string& name) {
        fmt::print("{:20} {:6} {:8.1f} {:8.1f} {:8.1f}\n", name, all.size(), Share(0.5), Share(0.99), Share(1));
    }
};

// Returns how long one in a hundred takes at least.
double PrintTimes(const std::vector<Player>& players) {
    // The key is a string and not the pointer, so answers of the same name from different calls,
    // such as the two steps of a donation, are put together.
    std::map<std::string, Times> byName;
    Times all;
    for (const Player& player : players) {
        for (const Answer& answer : player.Answers()) {
            byName[answer.name].all.push_back(answer.milliseconds);
            all.all.push_back(answer.milliseconds);
        }
    }
    fmt::print("{:20} {:>6} {:>8} {:>8} {:>8}\n", "milliseconds", "count", "50 %", "99 %", "most");
    for (auto& [name, times] : byName) times.Print(name);
    all.Print("all answers");
    // The limit is applied to all the answers together, so a rare kind of request may be slower
    // without failing the run.
    return all.Share(0.99);
}

// Prints how many there are, but only the first as an example, and returns whether there were any.
bool Complain(const std::vector<std::string>& problems, const char* what) {
    if (problems.empty()) return false;
    fmt::print(stderr, "{} {}, such as {}\n", problems.size(), what, problems.front());
    return true;
}

}  // namespace

int main() {
    HideInfoLines();
    const bool isBrief = std::getenv("BENCH_BRIEF") != nullptr;
    const Crowd crowd =
        isBrief ? Crowd{20, 20, std::chrono::milliseconds(200), std::chrono::milliseconds(1000)} : Crowd();
    // Hundreds of connections need more open files than the usual limit, so it is raised to the
    // highest allowed. This comes before the server starts, as a child process inherits the limit.
    if (rlimit files; ::getrlimit(RLIMIT_NOFILE, &files) == 0) {
        files.rlim_cur = files.rlim_max;
        ::setrlimit(RLIMIT_NOFILE, &files);
    }
    // The process id keeps runs at the same time out of each other's folder.
    const std::string folder = fs::temp_directory_path() / fmt::format("citygame-players-{}", ::getpid());
    StorePlayers(folder, crowd);
    tests::ServerProcess server(folder);

    std::atomic<bool> isOver = false;
    std::vector<Player> players;
    // All players are made before the first thread starts. The threads hold references into this
    // vector, and adding to it later could move the players away from under them.
    for (int number = 0; number < crowd.players; ++number) players.emplace_back(number, server.Address() + "/", isOver);
    std::vector<std::thread> threads;
    for (Player& player : players) {
        threads.emplace_back([&player] {
            player.LogIn();
            player.Play();
        });
        std::this_thread::sleep_for(crowd.start / crowd.players);
    }
    std::this_thread::sleep_for(crowd.play);
    // Must be set before the kill, or the requests that it breaks off would be reported as
    // problems.
    isOver = true;
    server.End(SIGKILL);
    // From here on the players are no longer changing and can be read without a lock.
    for (std::thread& thread : threads) thread.join();
    // RUSAGE_CHILDREN covers only child processes that have ended and been waited for. So this
    // comes after the kill, and before the second server, whose time would be mixed in.
    rusage used{};
    ::getrusage(RUSAGE_CHILDREN, &used);

    const double longest = PrintTimes(players);
    const std::chrono::duration<double> seconds = crowd.start + crowd.play;
    fmt::print("The server was busy for {:.1f} s of processor time in {:.0f} s.\n",
               static_cast<double>(used.ru_utime.tv_sec + used.ru_stime.tv_sec) +
                   static_cast<double>(used.ru_utime.tv_usec + used.ru_stime.tv_usec) * 1e-6,
               seconds.count());

    std::vector<std::string> problems, losses;
    int64_t stored = 0;
    {
        // Starting on the folder as the kill left it is part of the test. The block closes the
        // database and then ends this server before the folder is removed.
        const tests::ServerProcess restarted(folder);
        Database database(folder + "/players.db");
        for (const Player& player : players) {
            if (!player.Problem().empty()) problems.push_back(player.Problem());
            std::ranges::copy(player.FindLosses(database), std::back_inserter(losses));
            stored += player.CountStored();
        }
    }
    fs::remove_all(folder);
    fmt::print("After a kill and a restart {} of {} saves, messages and donations are lost.\n", losses.size(), stored);
    bool hasFailed = Complain(problems, "requests failed");
    // |= still calls Complain when requests have failed, so both kinds of trouble are printed.
    hasFailed |= Complain(losses, "things are lost");
    // Times aren't judged in a brief run or with sanitizers, which slow the program down. Failed
    // requests and losses count in any case.
    if (longest > MOST_MILLISECONDS && !isBrief && !IS_SANITIZED) {
        fmt::print(stderr, "One answer in a hundred takes {:.0f} ms or more.\n", longest);
        hasFailed = true;
    }
    return hasFailed ? 1 : 0;
}
