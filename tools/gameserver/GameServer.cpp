#include "GameServer.h"

#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "DatabaseCopy.h"
#include "Limits.h"
#include "Log.h"
#include "Wire.h"
#include "features/Content.h"
#include "features/Messages.h"
#include "features/Saves.h"
#include "features/Stock.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/AllianceChat.h"

namespace gameserver {
namespace {

constexpr std::string_view GAME_PREFIX = "/krb/";

// False when the body is cut off or too large.
bool ReadBody(const httplib::ContentReader& reader, std::string& body) {
    return reader([&body](const char* data, size_t size) {
        body.append(data, size);
        return true;
    });
}

std::string Envelope(const Reply& reply, int64_t now) {
    JsonValue envelope = JsonValue::MakeMap({{"status_code", reply.status}, {"server_time", now}});
    if (!reply.data.IsNull()) envelope.Set("data", reply.data);
    if (!reply.error.empty()) envelope.Set("error", reply.error);
    return ToJson(envelope);
}

const WebPage* FindPage(std::string_view path) {
    const auto& pages = WebPages::Rows();
    const auto found = std::ranges::find(pages, path, &WebPage::path);
    return found == pages.end() ? nullptr : &*found;
}

}  // namespace

GameServer::GameServer(ServerOptions options)
    : m_options(std::move(options)),
      m_database(RecoverDatabase(m_options.dataFolder)),
      m_clock(m_database),
      m_exchanges(m_options.exchangesFile) {
    CopyDatabase(m_database, m_options.dataFolder);
    if (m_options.drivenClock) SeedDraws(static_cast<uint32_t>(m_clock.Raise(0)));
    AddHandlers();
    m_port = m_listener.Bind(m_options.port);
    if (m_port == 0) throw std::runtime_error(fmt::format("port {} can't be used", m_options.port));
}

GameServer::~GameServer() {
    Stop();
    CopyDatabase(m_database, m_options.dataFolder);
}

std::string GameServer::Address() const {
    return fmt::format("http://127.0.0.1:{}/", m_port);
}

void GameServer::Run() {
    m_runs = true;
    if (!m_stops) m_listener.listen_after_bind();
    m_runs = false;
}

void GameServer::Stop() {
    m_stops = true;
    // The library forgets a stop that comes before it listens.
    while (m_runs && !m_listener.is_running()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
    m_listener.stop();
    m_listener.CutConnections();
}

void GameServer::AddHandlers() {
    m_listener.Get(".*",
                   [this](const httplib::Request& request, httplib::Response& response) { Answer(request, response); });
    m_listener.Post(".*", [this](const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& reader) {
        httplib::Request whole = request;
        if (!request.is_multipart_form_data() && ReadBody(reader, whole.body))
            Answer(whole, response);
        else
            response.status = 413;
    });
    m_listener.set_exception_handler(
        [](const httplib::Request& request, httplib::Response& response, std::exception_ptr problem) {
            response.status = 500;
            try {
                std::rethrow_exception(problem);
            } catch (const std::exception& error) {
                Log(fmt::format("{}: {}", request.path, error.what()));
            }
        });
    m_listener.socketRequest = fmt::format("GET {}socket", GAME_PREFIX);
    m_listener.onSocketRequest = [this](int socket) {
        try {
            ServeMessages(socket, m_database, m_mutex);
        } catch (const std::exception& error) {
            Log(fmt::format("socket: {}", error.what()));
        }
    };
}

int64_t GameServer::Now(const httplib::Request& request) {
    if (m_options.drivenClock) return m_clock.Raise(JsonValue(request.get_header_value("X-Driven-Clock")).ToLong());
    using namespace std::chrono;
    return m_clock.Follow(duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count());
}

void GameServer::Answer(const httplib::Request& request, httplib::Response& response) {
    if (request.path.starts_with(GAME_PREFIX) || FindOpenRoute(request.method, request.path)) {
        AnswerGameRequest(request, response);
    } else if (request.path.starts_with(CHAT_PREFIX)) {
        AnswerChat(request, response);
    } else if (request.path == "/services/receivers/simple") {
        KeepLogLines(request.body);
        response.set_content("{}", "application/json");
    } else if (request.path == "/source") {
        response.set_content(R"({"country_id":"ZZ"})", "application/json");
    } else if (const WebPage* page = FindPage(request.path)) {
        response.set_content(page->write(request.get_param_value("language")), "text/html; charset=utf-8");
    } else {
        SendFile(request, response);
    }
}

void GameServer::AnswerGameRequest(const httplib::Request& request, httplib::Response& response) {
    const std::string_view path =
        std::string_view(request.path).substr(std::min(GAME_PREFIX.size(), request.path.size()));
    if (request.path.starts_with(GAME_PREFIX) && path == "ping") return response.set_content("pong", "text/plain");
    Call call{m_database, 0};
    call.address = Address();
    call.filesFolder = m_options.filesFolder;
    call.developerTools = m_options.developerTools;
    std::string owner;
    const Route *openRoute = FindOpenRoute(request.method, request.path), *route = openRoute;
    if (const size_t slash = path.find('/'); !route && path.starts_with('v') && slash != path.npos)  // "v2/users/..."
        route = FindRoute(request.method, path.substr(slash + 1), call.parts, owner);
    if (!route) {
        response.status = 404;
        return;
    }
    // Bodies and answers may be large, so they are unpacked and written without the lock.
    std::unique_lock lock(m_mutex);
    std::optional<Reply> refusal = CheckAccess(request, owner, openRoute, call);
    if (!refusal && !request.body.empty()) {
        lock.unlock();
        if (!ReadRequestBody(request.get_header_value("Content-Type"), request.body, call.body)) {
            response.status = 400;
            return;
        }
        lock.lock();
        refusal = CheckAccess(request, owner, openRoute, call);  // another device may have logged in meanwhile
    }
    Answered answered = refusal ? Answered{std::move(*refusal)} : AnswerOrReportStorage(request, call, *route);
    if (m_exchanges.IsOpen()) {
        if (answered.text.empty()) answered.text = Envelope(answered.reply, call.now);
        m_exchanges.Add(*route, call, request.get_param_value("request"), answered.text);
    }
    lock.unlock();
    SendJson(answered.text.empty() ? Envelope(answered.reply, call.now) : std::move(answered.text), response);
}

// Sets the call's time and player. Returns the refusal, if there is one.
std::optional<Reply> GameServer::CheckAccess(const httplib::Request& request, const std::string& owner, bool isOpen,
                                             Call& call) {
    call.now = Now(request);
    if (isOpen) return std::nullopt;
    call.player = JsonValue(request.get_param_value("user")).ToLong(-1);
    const SessionState session = CheckSession(call.database, call.player, request.get_param_value("token"));
    if (session == SessionState::Replaced) return Reply{Status::OTHER_DEVICE, {}, "another device has logged in"};
    if (session == SessionState::Unknown) return Reply{Status::FORBIDDEN, {}, "no such session"};
    if (!owner.empty() && owner != std::to_string(call.player)) return Reply::Decline("somebody else's");
    return std::nullopt;
}

GameServer::Answered GameServer::AnswerOrReportStorage(const httplib::Request& request, Call& call,
                                                       const Route& route) {
    try {
        return AnswerOnce(request, call, route);
    } catch (const DatabaseError& error) {
        if (!error.IsStorageFailure()) throw;
        Log(fmt::format("{}: {}", request.path, error.what()));
        return {{Status::STORAGE_FAILURE, {}, error.what()}};
    }
}

GameServer::Answered GameServer::AnswerOnce(const httplib::Request& request, Call& call, const Route& route) {
    const std::string id = request.get_param_value("request");
    Database::Transaction transaction(m_database);
    if (!id.empty()) {
        auto rows = m_database.Query("SELECT answer FROM answers WHERE player = ? AND request = ?", call.player, id);
        if (rows.Next()) return {{}, rows.Text(0)};
    }
    const bool isSave = route.effect == Effect::Saves;
    const std::string after = isSave ? request.get_param_value("after") : std::string();
    const bool isOutdated = !after.empty() && after != NewestSave(m_database, call.player);
    Answered answered{isOutdated ? Reply{Status::OUTDATED, {}, "not after the newest save"} : route.handler(call)};
    if (answered.reply.status != Status::OK) return answered;  // and nothing has happened
    if (isSave) SetNewestSave(m_database, call.player, id);
    if (!id.empty() && (route.effect != Effect::None || answered.reply.isKept)) {
        answered.text = Envelope(answered.reply, call.now);
        KeepAnswer(call.player, id, answered.text);
    }
    m_clock.Save();
    transaction.Commit();
    return answered;
}

void GameServer::AnswerChat(const httplib::Request& request, httplib::Response& response) {
    std::lock_guard lock(m_mutex);
    Call call{m_database, Now(request)};
    call.address = Address();
    Database::Transaction transaction(m_database);
    if (!AdmitToChat(call, request, response)) return;
    const std::string id = request.get_param_value("request");
    auto rows = m_database.Query("SELECT answer FROM answers WHERE player = ? AND request = ?", call.player, id);
    if (!id.empty() && rows.Next()) return response.set_content(rows.Text(0), "application/json");
    const std::optional<JsonValue> answer = AnswerInChat(call, request);
    if (!answer) {
        response.status = 400;  // and nothing has happened
        return;
    }
    const std::string text = ToJson(*answer);
    if (!id.empty() && answer->Count() > 0) KeepAnswer(call.player, id, text);
    m_clock.Save();
    transaction.Commit();
    response.set_content(text, "application/json");
}

void GameServer::KeepAnswer(int64_t player, const std::string& request, const std::string& answer) {
    int64_t number = 1;
    if (auto rows = m_database.Query("SELECT max(number) FROM answers WHERE player = ?", player); rows.Next())
        number += rows.Number(0);
    m_database.Run("INSERT INTO answers VALUES (?, ?, ?, ?)", player, request, number, answer);
    // A client repeats only what it has just sent.
    m_database.Run("DELETE FROM answers WHERE player = ? AND number <= ?", player, number - Limits::KEPT_ANSWERS);
}

void GameServer::SendFile(const httplib::Request& request, httplib::Response& response) {
    const std::string place = ResolveServedFile(m_options.filesFolder, request.path);
    std::error_code error;
    std::ifstream file;
    if (!place.empty() && std::filesystem::is_regular_file(place, error)) file.open(place, std::ios::binary);
    if (!file.is_open()) {
        response.status = 404;
        return;
    }
    std::string bytes(std::filesystem::file_size(place, error), '\0');
    file.read(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    bytes.resize(static_cast<size_t>(file.gcount()));
    response.set_content(std::move(bytes), "application/octet-stream");
}

void GameServer::KeepLogLines(const std::string& lines) {
    const std::string place = m_options.dataFolder + "/client-log.txt";
    std::lock_guard lock(m_mutex);
    std::error_code error;
    if (std::filesystem::file_size(place, error) > Limits::CLIENT_LOG_FILE_BYTES && !error) {
        std::filesystem::rename(place, place + ".old", error);
    }
    std::ofstream(place, std::ios::app | std::ios::binary)
        << std::string_view(lines).substr(0, Limits::CLIENT_LOG_REQUEST_BYTES);
}

}  // namespace gameserver
