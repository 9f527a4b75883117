#include "GameServer.h"

#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include "Wire.h"
#include "features/Accounts.h"
#include "features/Content.h"
#include "features/Messages.h"
#include "features/Saves.h"

namespace gameserver {
namespace {

constexpr size_t THREADS = 64, MOST_BODY = 64u << 20;
constexpr int64_t KEPT_ANSWERS = 1000;
constexpr uintmax_t MOST_LOG_BYTES = 10u << 20;
constexpr std::string_view GAME_PREFIX = "/krb/";

// Where the client's "there is a new version" leads.
constexpr const char* UPDATE_PAGE = R"(<!doctype html>
<html lang="en">
<meta charset="utf-8">
<meta name="viewport" content="width=device-width">
<title>New version</title>
<style>body { font: 18px/1.6 sans-serif; max-width: 32em; margin: 3em auto; padding: 0 1em; color: #333 }
code { background: #eee; padding: .2em .5em; border-radius: .3em }</style>
<p>Close the game, then fetch its new version and start it again: <code>git pull &amp;&amp; ./play</code>
<p lang="de">Schließe das Spiel, hole die neue Version und starte es wieder: <code>git pull &amp;&amp; ./play</code>
<p lang="es">Cierra el juego, descarga la nueva versión y vuelve a iniciarlo: <code>git pull &amp;&amp; ./play</code>
</html>
)";

std::string ReadBody(const httplib::ContentReader& reader) {
    std::string body;
    reader([&body](const char* data, size_t size) {
        body.append(data, size);
        return true;
    });
    return body;
}

std::string Envelope(const Reply& reply, int64_t now) {
    JsonValue envelope = JsonValue::MakeMap({{"status_code", reply.status}, {"server_time", now}});
    if (!reply.data.IsNull()) envelope.Set("data", reply.data);
    if (!reply.error.empty()) envelope.Set("error", reply.error);
    return ToJson(envelope);
}

}  // namespace

GameServer::GameServer(ServerOptions options)
    : m_options(std::move(options)),
      m_database((std::filesystem::create_directories(m_options.dataFolder), m_options.dataFolder + "/players.db")) {
    if (auto rows = m_database.Query("SELECT max(number) FROM answers"); rows.Next()) m_lastAnswer = rows.Number(0);
    AddHandlers();
    m_listener.new_task_queue = [] { return new httplib::ThreadPool(THREADS); };
    m_listener.set_tcp_nodelay(true);
    m_listener.set_payload_max_length(MOST_BODY);
    const bool isBound = m_options.port > 0 ? m_listener.bind_to_port("127.0.0.1", m_options.port)
                                            : (m_port = m_listener.bind_to_any_port("127.0.0.1")) > 0;
    if (!isBound) throw std::runtime_error(fmt::format("port {} can't be used", m_options.port));
    if (m_options.port > 0) m_port = m_options.port;
}

GameServer::~GameServer() {
    Stop();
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
        whole.body = ReadBody(reader);
        Answer(whole, response);
    });
    m_listener.set_exception_handler(
        [](const httplib::Request& request, httplib::Response& response, std::exception_ptr problem) {
            response.status = 500;
            try {
                std::rethrow_exception(problem);
            } catch (const std::exception& error) {
                fmt::print(stderr, "{}: {}\n", request.path, error.what());
            }
        });
    m_listener.socketRequest = fmt::format("GET {}socket", GAME_PREFIX);
    m_listener.onSocketRequest = [this](int socket) {
        try {
            ServeMessages(socket, m_database, m_mutex);
        } catch (const std::exception& error) {
            fmt::print(stderr, "socket: {}\n", error.what());
        }
    };
}

int64_t GameServer::Now(const httplib::Request& request) {
    using namespace std::chrono;
    if (!m_options.drivenClock) {
        return duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
    }
    const std::string driven = request.get_header_value("X-Driven-Clock");
    if (!driven.empty()) m_drivenNow = JsonValue(driven).ToLong();
    return m_drivenNow;
}

void GameServer::Answer(const httplib::Request& request, httplib::Response& response) {
    if (request.path.starts_with(GAME_PREFIX)) {
        AnswerGameRequest(request, request.path.substr(GAME_PREFIX.size()), response);
    } else if (request.path == "/services/receivers/simple") {
        KeepLogLines(request.body);
        response.set_content("{}", "application/json");
    } else if (request.path == "/source") {
        response.set_content(R"({"country_id":"ZZ"})", "application/json");
    } else if (request.path == "/update") {
        response.set_content(UPDATE_PAGE, "text/html; charset=utf-8");
    } else {
        SendFile(request, response);
    }
}

void GameServer::AnswerGameRequest(const httplib::Request& request, const std::string& path,
                                   httplib::Response& response) {
    if (path == "ping") return response.set_content("pong", "text/plain");
    Call call{m_database, Now(request)};
    call.address = Address();
    call.filesFolder = m_options.filesFolder;
    if (!ReadRequestBody(request.get_header_value("Content-Type"), request.body, call.body)) {
        response.status = 400;
        return;
    }
    std::string answer;
    if (path == "login") {
        const Route login{"POST", "login", LogIn};
        std::lock_guard lock(m_mutex);
        AnswerOnce(request, call, login, answer);
    } else {
        // "v2/users/..."
        std::string owner;
        const size_t slash = path.find('/');
        const Route* route =
            path.starts_with('v') && slash != path.npos
                ? FindRoute(request.method, std::string_view(path).substr(slash + 1), call.parts, owner)
                : nullptr;
        if (!route) {
            response.status = 404;
            return;
        }
        call.player = JsonValue(request.get_param_value("user")).ToLong(-1);
        std::lock_guard lock(m_mutex);
        const SessionState session = CheckSession(m_database, call.player, request.get_param_value("token"));
        if (session == SessionState::Replaced) {
            answer = Envelope({Status::OTHER_DEVICE, {}, "another device has logged in"}, call.now);
        } else if (session == SessionState::Unknown) {
            answer = Envelope({Status::FORBIDDEN, {}, "no such session"}, call.now);
        } else if (!owner.empty() && owner != std::to_string(call.player)) {
            answer = Envelope(Reply::Decline("somebody else's"), call.now);
        } else {
            AnswerOnce(request, call, *route, answer);
        }
    }
    SendJson(std::move(answer), response);
}

void GameServer::AnswerOnce(const httplib::Request& request, Call& call, const Route& route, std::string& answer) {
    const std::string id = request.get_param_value("request");
    Database::Transaction transaction(m_database);
    if (!id.empty()) {
        auto rows = m_database.Query("SELECT answer FROM answers WHERE player = ? AND request = ?", call.player, id);
        if (rows.Next()) {
            answer = rows.Text(0);
            return;
        }
    }
    const bool isSave = route.effect == Effect::Saves;
    const std::string after = isSave ? request.get_param_value("after") : std::string();
    const bool isOutdated = !after.empty() && after != NewestSave(m_database, call.player);
    const Reply reply = isOutdated ? Reply{Status::OUTDATED, {}, "not after the newest save"} : route.handler(call);
    answer = Envelope(reply, call.now);
    if (reply.status != Status::OK) return;  // and nothing has happened
    if (isSave) SetNewestSave(m_database, call.player, id);
    if (!id.empty() && (route.effect != Effect::None || reply.isKept)) KeepAnswer(call.player, id, answer);
    transaction.Commit();
}

void GameServer::KeepAnswer(int64_t player, const std::string& request, const std::string& answer) {
    ++m_lastAnswer;
    m_database.Run("INSERT INTO answers VALUES (?, ?, ?, ?)", player, request, m_lastAnswer, answer);
    // A client repeats only what it has just sent.
    if (m_lastAnswer % KEPT_ANSWERS == 0) {
        m_database.Run("DELETE FROM answers WHERE number <= ?", m_lastAnswer - KEPT_ANSWERS);
    }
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
    response.set_content(std::string(std::istreambuf_iterator<char>(file), {}), "application/octet-stream");
}

void GameServer::KeepLogLines(const std::string& lines) {
    const std::string place = m_options.dataFolder + "/client-log.txt";
    std::lock_guard lock(m_mutex);
    std::error_code error;
    if (std::filesystem::file_size(place, error) > MOST_LOG_BYTES && !error) {
        std::filesystem::rename(place, place + ".old", error);
    }
    std::ofstream(place, std::ios::app | std::ios::binary) << lines;
}

}  // namespace gameserver
