#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "server/ServerTypes.h"
#include "server/transport/ServerTransportData.h"

namespace game {

struct ServerLogin;
struct ServerSettings;

// The session that a login returns and every later request sends.
struct ServerSession {
    int32_t playerId = -1;
    std::string token;  // never in a log
    int32_t apiVersion = 0;
    std::string configId, configVersion;
};

// Turns an operation into a request. A new operation of the server takes one call of Post, Change or Get here, and one
// entry in the server's table of routes.
struct ServerDataTransferHVMREST {
    // Below the version prefix, on the queue of game actions. The body travels as the form field "data". Without an
    // answer it is given up after some seconds, though the server may have done it: use it to read, to search and to
    // reserve.
    static ServerTransportDataPtr Post(std::string name, std::string path, const JsonValue& body = {});
    // A Post that changes something, which the player wants done however bad the connection is. It is repeated until
    // the server answers, and the server carries it out once. Its completion may come minutes later, when windows have
    // closed or a battle runs. What a restart interrupts goes along with the next login, so the server's route has to
    // be Effect::Deferrable; for what the player should hear of then, see LateAnswers.
    static ServerTransportDataPtr Change(std::string name, std::string path, const JsonValue& body = {});
    // The same, but a restart drops it: for what only makes sense now, or what the player's next tap does anyway.
    static ServerTransportDataPtr ChangeNow(std::string name, std::string path, const JsonValue& body = {});
    static ServerTransportDataPtr Get(std::string name, std::string path);
    static std::string Path(std::string_view format, std::initializer_list<std::string_view> parts);  // escapes them

    static ServerTransportDataPtr SingleLogin(const ServerSettings& settings, const ServerLogin& login);
    static ServerTransportDataPtr SyncPlayer(int32_t playerId, const JsonValue& networks, bool ignoreSaleEvents);
    static ServerTransportDataPtr SplunkLog(const ServerSettings& settings, const std::string& message);

    static std::string_view BlobTypeToServerString(PlayerBlobType type);

    static std::string Address(const ServerSettings& settings, const ServerSession& session,
                               const ServerTransportData& request);
};

}  // namespace game
