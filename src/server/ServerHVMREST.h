#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"
#include "engine/Task.h"
#include "server/PlayerID.h"
#include "server/ServerTypes.h"

namespace game {

class EntityController;
class JsonValue;
struct ServerTransportData;
enum class TagEnum : uint16_t;

// Addresses end with a slash where a path is appended.
struct ServerSettings {
    int32_t apiVersion = 2;
    std::string applicationVersion, configVersion, buildHash;
    std::string pathPrefix;  // of this game on its server
    std::string baseAddress, chatAddress, contentAddress, worldWarAddress, replayLogAddress;
    std::string savesFile;  // for saves that wait for the server; empty: they end with the process
    bool isToolServer = false;
    std::function<void(const ServerTransportData&)> onRequest;  // sees every request before it leaves
};

// The game's only interface to the game server, with one function for each request. Each feature declares its requests
// in a header of its own in server/requests/.
//
// Every completion is called exactly once, on the main thread and never inside the call that asked, also when the
// server refuses or can't be reached: data is then null, a success flag false. The exceptions are ResetTransport and
// Close, which drop all requests without calling their completions, and a login, which does so with requests that save.
// What changes something has no end but the server's answer, so its completion may be called minutes later.
//
// Changes of a player's data are blob actions. They wait in a batch of their player until FlushAllBatches sends them,
// and reach the server once each, in their order, also when the game restarts meanwhile (ServerSaves). After a
// persistence error nothing more is saved until the game restarts. Operations that read something flush first.
namespace ServerHVMREST {

using Action = std::function<void()>;
using SuccessAction = std::function<void(bool success)>;
using DataAction = std::function<void(const JsonValue& data)>;
using Entities = std::span<const engine::Ref<EntityController>>;

// --- the connection (ServerHVMREST.cpp)
void Init(ServerSettings settings);
void Update();  // once a frame
void Close();
void ResetTransport();  // drops all requests; the player's saves are sent with the next login
const std::string& GetBaseURL();
std::string GetServerName();  // key of the profile entries that belong to this server
const ServerSettings& Settings();
float GetCPUTimeBehind();  // seconds that queued game actions have been waiting
int32_t GetQueueSize();
bool IsSyncWaiting();       // a sync is queued but not sent yet, so a new one isn't needed
double GetMedianLatency();  // milliseconds
double GetLastResponseTimeMilliseconds();
double GetSyncDelta();  // seconds between the game's clock and the server's
std::string GetErrorType();
std::string GetErrorLog();

// --- batches of blob actions (ServerBatches.cpp)
void FlushAllBatches(BatchType type = BatchType::NONE);
bool HaveBatchesBeenFlushedThisTick();
void ResetBatchesFlushedThisTick();
void CleanNonPlayerBatches();

}  // namespace ServerHVMREST
}  // namespace game
