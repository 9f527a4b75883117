/*
 * Keeps one web socket to the game server and passes typed messages both ways. Open stores the
 * full address and connects. When the connection closes, a time 30 seconds ahead is noted, and
 * Update connects again once it has come. Receive checks each incoming text before onMessage gets
 * it. Message::Send offers a change to the registered writers, and the first record that is sent
 * ends the search.
 */
#include "server/transport/ServerWebSocket.h"

#include <fmt/format.h>

#include <utility>

#include "config/settings/GlobalVars.h"
#include "core/io/JsonText.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/net/HttpCall.h"
#include "server/transport/ServerDataTransferHVMREST.h"
#include "server/transport/ServerUrl.h"

namespace game {
namespace {

constexpr double RECONNECT_SECONDS = 30;

// Created on first use, so that Register works even during static initialization, and never
// destroyed, so that it can still be used while the program exits.
std::vector<std::pair<std::string, Message::Writer>>& MessageTypes() {
    static auto* types = new std::vector<std::pair<std::string, Message::Writer>>;
    return *types;
}

}  // namespace

ServerWebSocket& ServerWebSocket::Get() {
    static auto* socket = new ServerWebSocket;
    return *socket;
}

ServerWebSocket::ServerWebSocket() {
    m_socket.onMessage = [this](const std::string& text) { Receive(text); };
    m_socket.onError = [](const std::string& error) { DBG::Log("Web socket: {0}", DBG::WARN, DBG::Server, error); };
    // If this runs after Close, the time has no effect, because Update stops at the empty address.
    m_socket.onClose = [this](int, const std::string&) { m_connectAt = engine::Clock::RealTime() + RECONNECT_SECONDS; };
}

void ServerWebSocket::Open(const std::string& address, const ServerSession& session) {
    // The session token must not travel in the clear.
    if (!address.starts_with("wss:") && !engine::IsLoopbackHost(address)) {
        return DBG::Log("The web socket's address must begin with wss: {0}", DBG::SEVERE, DBG::Server, address);
    }
    // The token is escaped because a & or = in it would break the query. Each reconnection uses
    // this stored text, so a renewed token needs another Open.
    m_address = fmt::format("{}?user={}&token={}", address, session.playerId, EscapeUrl(session.token));
    Connect();
}

void ServerWebSocket::Connect() {
    // Zero means that no attempt is planned. Without this, Update would open the socket again in
    // each frame once the time had passed.
    m_connectAt = 0;
    m_socket.Open(m_address);
}

void ServerWebSocket::Close() {
    m_address.clear();
    m_connectAt = 0;
    m_socket.Close();
}

void ServerWebSocket::Update() {
    if (m_address.empty()) return;
    if (m_connectAt > 0 && engine::Clock::RealTime() >= m_connectAt) Connect();
    m_socket.Update();
}

bool ServerWebSocket::Send(const std::string& type, MessageAction action, const JsonValue& data) {
    if (!IsOpen()) return false;
    const std::string text = Util::JsonSerialize(JsonValue::MakeMap({{"type", type},
                                                                     {"action", static_cast<int32_t>(action)},
                                                                     {"timestamp", engine::Clock::UtcMilliseconds()},
                                                                     {"data", data}}));
    return !text.empty() && m_socket.Send(text);
}

void ServerWebSocket::Receive(const std::string& text) {
    JsonValue message;
    std::string error;
    const bool isGood = ReadJson(text, message, error) && message["type"].IsText() && message["action"].IsInteger();
    const int32_t action = message["action"].ToInt();
    // The number is cast to MessageAction only after this check, so onMessage gets no value
    // outside Insert to Delete.
    if (!isGood || action < static_cast<int32_t>(MessageAction::Insert) ||
        action > static_cast<int32_t>(MessageAction::Delete)) {
        DBG::Log("Web socket: a message that can't be read: {0}", DBG::WARN, DBG::Server, error);
        return;
    }
    if (onMessage) onMessage(message["type"].ToText(), static_cast<MessageAction>(action), message["data"]);
}

bool Message::Send(MessageAction action, const MessageData& data) {
    ServerWebSocket& socket = ServerWebSocket::Get();
    if (!GlobalVars::UseWebSocket || GlobalVars::inPersistenceError || !socket.IsOpen()) return false;
    for (const auto& [type, write] : MessageTypes()) {
        const JsonValue record = write(action, data);
        // Writers are asked in the order of their registration. A null record or a failed send
        // passes the turn to the next one.
        if (!record.IsNull() && socket.Send(type, action, record)) return true;
    }
    return false;
}

void Message::Register(const std::string& type, Writer write) {
    for (auto& [known, writer] : MessageTypes())
        if (known == type) {
            // Registering a known type again replaces its writer but keeps its place in the order.
            writer = std::move(write);
            return;
        }
    MessageTypes().emplace_back(type, std::move(write));
}

}  // namespace game
