/*
 * Sorts incoming requests by their path and answers them from the players' database, the web pages
 * or the files folder. A game request passes CheckAccess, has its body read, and is then worked
 * out by AnswerOnce in a single transaction, which also keeps the answer for a client that repeats
 * the request. m_mutex guards the shared connection, the clock and the time of the next copy, and
 * is given up for slow work that needs none of them. m_largeMutex is taken before m_mutex, never
 * after it. The listener's questions about size and turn go to a second connection, m_doorkeeper,
 * and take neither lock.
 */
#include "GameServer.h"

#include <fmt/format.h>
#include <sys/stat.h>

#include <algorithm>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <fstream>

#include "DatabaseCopy.h"
#include "KeptAnswers.h"
#include "Limits.h"
#include "Log.h"
#include "Storage.h"
#include "Turns.h"
#include "Wire.h"
#include "engine/BootTime.h"
#include "features/Batch.h"
#include "features/Content.h"
#include "features/Messages.h"
#include "features/Saves.h"
#include "features/Stock.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/AllianceChat.h"
#include "features/attacks/Rivals.h"

namespace gameserver {
namespace {

// A day, and ten minutes. The shorter wait applies after a player's first save when the start made
// no copy.
constexpr int64_t COPY_MILLISECONDS = 24 * 3600 * 1000, FIRST_COPY_MILLISECONDS = 600 * 1000;
constexpr std::string_view GAME_PREFIX = "/krb/", SOCKET_PATH = "/krb/socket";

const WebPage* FindPage(std::string_view path) {
    const auto& pages = WebPages::Rows();
    const auto found = std::ranges::find(pages, path, &WebPage::path);
    return found == pages.end() ? nullptr : &*found;
}

// They hold chats, mails and hashes of passwords. Earlier versions left them open to all users of the machine.
void CloseFilesToOthers(const std::string& folder) {
    std::error_code ignored;  // a file may be another user's, who shares it with this one
    // The prefix takes in players.db with its -wal and -shm, both copies and players-damaged.db.
    for (const auto& file : std::filesystem::directory_iterator(folder))
        if (file.path().filename().string().starts_with("players"))
            std::filesystem::permissions(file, std::filesystem::perms::group_all | std::filesystem::perms::others_all,
                                         std::filesystem::perm_options::remove, ignored);
}

}  // namespace

// Members are set up in the order of their declaration, which has to put m_lock before m_database,
// because RecoverDatabase moves files that another server might be using, and m_database before
// m_clock, which is built on it.
GameServer::GameServer(ServerOptions options)
    : m_options(std::move(options)),
      m_lock(m_options.dataFolder),
      m_database(RecoverDatabase(m_options.dataFolder)),
      m_clock(m_database),
      m_exchanges(m_options.exchangesFile) {
    // The span in which the server was away starts at the clock's time before Now() moves it, and
    // ends below, once the recovery is done. NewCall hands it to each call.
    m_offline.from = m_clock.Raise(0);
    RecoverCities(m_database, m_options.dataFolder);
    DeleteTooLargeRecords(m_database);
    RenewRivals(m_database);
    // Copied only after the cities are repaired. Otherwise the damage would go into the newest
    // copy and push a sound one down.
    const bool isCopied = CopyDatabase(m_database, m_options.dataFolder);
    if (m_options.drivenClock) SeedDraws(static_cast<uint32_t>(m_clock.Raise(0)));
    m_offline.to = Now({});
    if (isCopied) m_nextCopy = m_offline.to + COPY_MILLISECONDS;
    // The callbacks below use this connection without m_mutex, so they don't wait for a request
    // that is being worked out. They are all set before Bind opens the port.
    m_doorkeeper = std::make_unique<Database>(DatabasePath(m_options.dataFolder));
    m_listener.mostBytes = [this](const HttpRequest& head) { return MostBytes(*m_doorkeeper, head); };
    m_listener.assign = [this](const HttpRequest& request) { return AssignTurn(*m_doorkeeper, request); };
    m_listener.answer = [this](const HttpRequest& request) { return AnswerOrReport(request); };
    m_port = m_listener.Bind(m_options.port);
    CloseFilesToOthers(m_options.dataFolder);
}

GameServer::~GameServer() {
    CopyDatabase(m_database, m_options.dataFolder);
}

std::string GameServer::Address() const {
    return fmt::format("http://127.0.0.1:{}/", m_port);
}

// Moves the shared clock, so once the server is running the caller must hold m_mutex. With a
// driven clock the time comes from the request's header alone, and the machine's clocks are not
// asked.
int64_t GameServer::Now(const HttpRequest& request) {
    if (m_options.drivenClock) return m_clock.Raise(JsonValue(request.Header("x-driven-clock")).ToLong());
    using namespace std::chrono;
    return m_clock.Follow(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count(),
                          engine::MillisecondsSinceBoot());
}

HttpAnswer GameServer::AnswerOrReport(const HttpRequest& request) noexcept {
    try {
        return Answer(request);
    } catch (const Database::OutOfTime&) {
        return {.isPutOff = true};
    } catch (const std::exception& error) {
        Log(fmt::format("{}: {}", request.path, error.what()));
        return {.status = 500};
    }
}

HttpAnswer GameServer::Answer(const HttpRequest& request) {
    // The socket's path begins with the game's prefix too, so it has to be compared first.
    if (request.path == SOCKET_PATH) return AnswerSocket(request);
    // Game requests come before the test for length, since AnswerGameRequest tells a player about
    // a lost session rather than about a body that is too long.
    if (request.path.starts_with(GAME_PREFIX) || FindOpenRoute(request.method, request.path))
        return AnswerGameRequest(request);
    if (request.isTooLong) return {.status = 413};
    if (request.path.starts_with(CHAT_PREFIX)) return AnswerChat(request);
    if (request.path == LOG_PATH) {
        KeepLogLines(request.body);
        return {.type = "application/json", .body = "{}"};
    }
    if (request.path == "/source") return {.type = "application/json", .body = R"({"country_id":"ZZ"})"};
    if (const WebPage* page = FindPage(request.path))
        return {.type = "text/html; charset=utf-8", .body = page->write(request.Parameter("language"))};
    return SendFile(request);
}

// Call this with m_mutex held: it moves the clock, and the call refers to the shared connection.
Call GameServer::NewCall(const HttpRequest& request) {
    Call call{m_database, Now(request)};
    call.address = Address();
    call.filesFolder = m_options.filesFolder;
    call.developerTools = m_options.developerTools;
    call.offline = m_offline;
    call.mostPlayers = m_options.players;
    if (m_options.drivenClock) call.refused = request.Header("x-refuse");
    return call;
}

// With a driven clock everything goes the same way each time, however busy the machine is.
double GameServer::MostSeconds(const HttpRequest& request) const {
    // Over eleven days, so in effect no limit.
    constexpr double ANY = 1e6;
    return request.isLarge || m_options.drivenClock ? ANY : Limits::MOST_SMALL_SECONDS;
}

HttpAnswer GameServer::AnswerGameRequest(const HttpRequest& request) {
    // "/krb/v2/users/7" becomes "v2/users/7", and FindRoute below gets "users/7"; the version
    // isn't looked at. An open route may lie outside the prefix, and substr throws when it starts
    // beyond the end, hence the min: "/a" gives an empty path.
    const std::string_view path =
        std::string_view(request.path).substr(std::min(GAME_PREFIX.size(), request.path.size()));
    if (request.path.starts_with(GAME_PREFIX) && path == "ping") return {.type = "text/plain", .body = "pong"};
    const OpenRoute* open = FindOpenRoute(request.method, request.path);
    const Route* route = open ? &open->route : nullptr;
    std::string owner;
    std::vector<std::string> parts;
    if (const size_t slash = path.find('/'); !route && path.starts_with('v') && slash != path.npos)  // "v2/users/..."
        route = FindRoute(request.method, path.substr(slash + 1), parts, owner);
    if (!route) return {.status = 404};
    // Large bodies are unpacked, and answers written, without the lock. Only one large request at a time waits for it,
    // so a small one never finds several of them before it.
    std::unique_lock largeLock(m_largeMutex, std::defer_lock);
    if (request.isLarge && !(open && open->prepare)) largeLock.lock();
    std::unique_lock lock(m_mutex);
    Call call = NewCall(request);
    call.parts = std::move(parts);
    // Asked before the body is unpacked, so a request without a session costs no unpacking.
    std::optional<Reply> refusal = CheckAccess(request, owner, open, call);
    if (!refusal && request.isTooLong) return {.status = 413};
    if (!refusal && !request.body.empty()) {
        // A small body is read sooner than the lock would come back, which a large request may take meanwhile.
        if (request.isLarge) lock.unlock();
        const std::optional<std::string> text =
            UnpackBody(request.Header("content-type"), request.body, open ? open->bodyBytes : Limits::REQUEST_BYTES);
        const size_t mostValues = open ? Limits::JSON_VALUES : Limits::BODY_VALUES;
        if (!text || !ReadBody(*text, mostValues, call.body)) return {.status = 400};
        if (request.isLarge) {
            lock.lock();
            refusal = CheckAccess(request, owner, open, call);  // another device may have logged in meanwhile
        }
    }
    // The database is read under the lock, and the work on what was read goes on without it.
    // CheckAccess refuses no open route, so there is no refusal to look for here.
    if (open && open->prepare) {
        const std::string read = open->read(call);
        lock.unlock();
        call.prepared = open->prepare(call, read);
        lock.lock();
    }
    const bool isForPlayer = !refusal && !open;
    Answered answered = refusal ? Answered{std::move(*refusal)} : AnswerOrReportStorage(request, call, *route);
    // LOGIN_TURNS counts the handler's runs, including the one above: with 3, turns 1 and 2 run it
    // again, and turn 3 gives up.
    for (int turns = 1; answered.reply.isUnfinished; ++turns) {
        if (turns == Limits::LOGIN_TURNS) return {.status = 503};  // the client comes again, and goes on from here
        if (largeLock) largeLock.unlock();
        lock.unlock();  // whoever waits is next
        lock.lock();
        // For an open route CheckAccess renews only the time. A player set by the handler in the
        // last turn would otherwise stay, and AnswerOnce would look for kept answers under it.
        call.player = -1;
        CheckAccess(request, owner, open, call);
        answered = AnswerOrReportStorage(request, call, *route);
    }
    if (m_exchanges.IsOpen()) {
        // Stored in answered.text, so that the log and the client get the same text and it is
        // written only once.
        if (answered.text.empty()) answered.text = WriteAnswer(answered.reply, call.now);
        m_exchanges.Add(*route, call, request.Parameter("request"), answered.text);
    }
    if (!m_nextCopy && isForPlayer && route->effect == Effect::Saves) m_nextCopy = call.now + FIRST_COPY_MILLISECONDS;
    const bool isCopyDue = m_nextCopy && call.now >= *m_nextCopy;
    // Moved on before the lock is given up, or the next request would find the copy due as well
    // and start another. A copy that fails is therefore tried again only a day later.
    if (isCopyDue) m_nextCopy = call.now + COPY_MILLISECONDS;
    lock.unlock();
    if (largeLock) largeLock.unlock();
    if (isCopyDue) CopyWhileRunning();
    HttpAnswer answer = AnswerJson(answered.text.empty() ? WriteAnswer(answered.reply, call.now) : answered.text);
    answer.isForPlayer = isForPlayer;
    return answer;
}

// On a connection of its own, so that only one request waits for it. That request has done its work, so a failure here
// isn't its own.
void GameServer::CopyWhileRunning() {
    // CopyDatabase logs its own failures. What arrives here comes mostly from opening the
    // connection.
    try {
        Database database(DatabasePath(m_options.dataFolder));
        CopyDatabase(database, m_options.dataFolder);
    } catch (const std::exception& error) {
        Log(std::string("The database can't be copied: ") + error.what());
    }
}

HttpAnswer GameServer::AnswerSocket(const HttpRequest& request) {
    // Parsed before the lock is taken, so that nobody waits for it.
    const JsonValue message = FromJson(request.body);
    std::lock_guard lock(m_mutex);
    Call call = NewCall(request);
    if (CheckAccess(request, {}, false, call)) return {.status = 403};  // also once another device has taken over
    // Both the opening of a socket and the messages on it come through here, told apart by this
    // method name. The session is checked for each.
    if (request.method != "MESSAGE") return OpenSocket(request);
    ApplyMessage(call, message);
    return {};
}

// Sets the call's time and player. Returns the refusal, if there is one.
std::optional<Reply> GameServer::CheckAccess(const HttpRequest& request, const std::string& owner, bool isOpen,
                                             Call& call) {
    call.now = Now(request);
    if (isOpen) return std::nullopt;
    // A user that is missing or no number becomes -1, which stands for no player.
    call.player = JsonValue(request.Parameter("user")).ToLong(-1);
    const SessionState session = CheckSession(call.database, call.player, request.Parameter("token"));
    if (session == SessionState::Replaced) return Reply{Status::OTHER_DEVICE, {}, "another device has logged in"};
    if (session == SessionState::Unknown) return Reply{Status::FORBIDDEN, {}, "no such session"};
    // Compared as text: for player 7 the path must say "7", and "07" is declined.
    if (!owner.empty() && owner != std::to_string(call.player)) return Reply::Decline("somebody else's");
    return std::nullopt;
}

GameServer::Answered GameServer::AnswerOrReportStorage(const HttpRequest& request, Call& call, const Route& route) {
    try {
        return AnswerOnce(request, call, route);
    } catch (const DatabaseError& error) {
        // Only storage failures become a reply in the game's own form. Other errors go on to
        // AnswerOrReport, which answers 500.
        if (!error.IsStorageFailure()) throw;
        Log(fmt::format("{}: {}", request.path, error.what()));
        return {{Status::STORAGE_FAILURE, {}, error.what()}};
    }
}

GameServer::Answered GameServer::AnswerOnce(const HttpRequest& request, Call& call, const Route& route) {
    const std::string id = request.Parameter("request");
    Database::Transaction transaction(m_database);
    // Declared after the transaction, so it is destroyed first: undoing the work is no longer
    // under the time limit.
    const Database::WorkLimit limit(m_database, MostSeconds(request));
    // A repeated request gets the text of the first answer, and its handler doesn't run again.
    if (std::optional<std::string> answer = FindAnswer(m_database, call.player, id)) return {{}, std::move(*answer)};
    const bool isSave = route.effect == Effect::Saves;
    const std::string after = isSave ? request.Parameter("after") : std::string();
    // If the newest save is "b", a save that names "a" was built on an older state and is turned
    // away. One that names "b" passes, and its own id becomes the newest below. Without "after"
    // nothing is compared.
    const bool isOutdated = !after.empty() && after != NewestSave(m_database, call.player);
    Answered answered{isOutdated ? Reply{Status::OUTDATED, {}, "not after the newest save"}
                      : isSave   ? HandleSave(route.handler, call)
                                 : HandleWithinStorage(route.handler, call)};
    if (answered.reply.status != Status::OK) return answered;  // without a commit, so nothing has changed
    if (isSave) {
        SetNewestSave(m_database, call.player, id);
        CountPlay(call);
    }
    // A route without effect can simply be worked out again, so its answer is kept only if the
    // reply asks for it.
    if (!id.empty() && (route.effect != Effect::None || answered.reply.isKept)) {
        answered.text = WriteAnswer(answered.reply, call.now);
        KeepAnswer(m_database, call.player, id, answered.text);
    }
    // Within the transaction, so that the time and the state that belongs to it reach the disk
    // together.
    m_clock.Save();
    transaction.Commit();
    return answered;
}

HttpAnswer GameServer::AnswerChat(const HttpRequest& request) {
    std::lock_guard lock(m_mutex);
    Call call = NewCall(request);
    Database::Transaction transaction(m_database);
    const Database::WorkLimit limit(m_database, MostSeconds(request));
    if (std::optional<HttpAnswer> refusal = AdmitToChat(call, request)) return *refusal;
    HttpAnswer answer{.type = "application/json", .isForPlayer = true};
    const std::string id = request.Parameter("request");
    if (std::optional<std::string> kept = FindAnswer(m_database, call.player, id)) {
        answer.body = std::move(*kept);
        return answer;
    }
    const std::optional<JsonValue> reply = AnswerInChat(call, request);
    if (!reply) return {.status = 400};  // without any change
    answer.body = ToJson(*reply);
    // A reply without entries isn't kept, so the same request asked again is worked out anew.
    if (!id.empty() && reply->Count() > 0) KeepAnswer(m_database, call.player, id, answer.body);
    m_clock.Save();
    transaction.Commit();
    return answer;
}

HttpAnswer GameServer::SendFile(const HttpRequest& request) {
    const std::string place = ResolveServedFile(m_options.filesFolder, request.path);
    std::error_code error;
    if (place.empty() || !std::filesystem::is_regular_file(place, error)) return {.status = 404};
    // A shared_ptr calls its deleter for a null pointer too when it was built with one, and fclose
    // must not get that. The answer shares the file, which is closed when the last owner lets go.
    const std::shared_ptr<std::FILE> file(std::fopen(place.c_str(), "rbe"), [](std::FILE* opened) {
        if (opened) std::fclose(opened);
    });
    // Running out of file descriptors passes, so the client hears 503 and not that the file
    // doesn't exist.
    if (!file) return {.status = errno == EMFILE || errno == ENFILE ? 503 : 404};
    struct stat status {};
    // The size is asked of the opened file, not of its path, where another file may stand by now.
    if (::fstat(::fileno(file.get()), &status) != 0) return {.status = 500};
    return {.type = "application/octet-stream", .file = file, .fileSize = status.st_size};
}

void GameServer::KeepLogLines(const std::string& lines) {
    const std::string place = m_options.dataFolder + "/client-log.txt";
    std::lock_guard lock(m_mutex);
    std::error_code error;
    // On an error file_size returns the largest number there is, so a missing file would count as
    // too large without the second test, which has to come after the call.
    if (std::filesystem::file_size(place, error) > Limits::CLIENT_LOG_FILE_BYTES && !error) {
        // Replaces the previous .old, so there are at most two files. The size is tested before
        // writing, so a file can pass the limit by one request's lines.
        std::filesystem::rename(place, place + ".old", error);
    }
    std::ofstream(place, std::ios::app | std::ios::binary)
        << std::string_view(lines).substr(0, Limits::CLIENT_LOG_REQUEST_BYTES);
}

}  // namespace gameserver
