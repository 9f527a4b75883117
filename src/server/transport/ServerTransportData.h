#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "core/io/JsonValue.h"
#include "server/ServerTypes.h"

namespace game {

// One request and its reply.
struct ServerTransportData {
    enum class Place : uint8_t {
        VERSION,  // Path stands below the version prefix, and the session is added
        GAME,     // below the game's prefix, without a session
        ABSOLUTE  // Path is the whole address
    };
    static constexpr int32_t ENDLESS = -1;

    ServerTransportData();
    explicit ServerTransportData(std::string name);
    void AskUntilAnswered();  // retries without end, with growing waits
    void BecomeSave();        // the same until the server has accepted it

    std::string Name;  // for logs
    std::string Id;    // the same for every try, so that the server recognises repeated requests
    ServerRequestType RequestType = ServerRequestType::POST;
    Place PathKind = Place::VERSION;
    std::string Path;   // its parts are escaped already
    std::string Query;  // "a=1&b=2", the same
    ServerBody BodyKind = ServerBody::NONE;
    std::string Body;  // JSON, except for FORM's own fields and TEXT
    ServerQueue Queue = ServerQueue::GAME_ACTIONS;
    int32_t Retries;  // after the first try
    bool RampsRetryDelay = false;
    float Timeout;             // seconds for each try
    bool IsSave = false;       // held back while saving is switched off
    bool IsForLogin = false;   // the same, and after a restart the next login takes it along: see ServerSaves
    bool IsSecondary = false;  // left out of the latency and error statistics
    bool HasEnvelope = true;   // the reply is {"status_code", "data"}
    bool UsesDigest = false;
    std::string User, Password;
    std::function<void(const ServerTransportData&)> OnEnd;  // once, whatever happened

    int32_t HttpStatus = 0;
    int32_t StatusCode = ServerStatus::NO_ANSWER;
    bool Success = false;    // a good answer came, whatever its status code says
    std::string StringData;  // the reply's text
    JsonValue Data;          // the envelope's "data"
    std::string Error;
    double ServerTime = 0;  // milliseconds since 1970, 0 when the reply doesn't tell

    bool IsGood() const { return Success && StatusCode == ServerStatus::OK; }
};
using ServerTransportDataPtr = std::unique_ptr<ServerTransportData>;

}  // namespace game
