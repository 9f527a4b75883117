#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "engine/Task.h"
#include "server/ServerHVMREST.h"

namespace game {

struct ServerLogin {
    int32_t playerId = -1;
    std::string uniqueDeviceId;
    int32_t majorVersion = 0, minorVersion = 0;
    std::string s3Bucket, assetPool, platform, compression, quality, assetHash, language;
    int32_t locVersion = 0;
    std::string analyticsKey, overrideConfig, token;
    std::string auth_info, platformToken;  // the platform's user, and what proves it
};

}  // namespace game

namespace game::ServerHVMREST {

// Login and sync (ServerLogin.cpp). The statuses are those of the login reply.

// Whether SingleLogin reports this status to the player, which it never does while the game is restarting. All other
// statuses are left to the caller.
bool ReportsLoginStatus(int32_t status);
using LoginAction = std::function<void(int32_t status, std::shared_ptr<const JsonValue> reply)>;
void SingleLogin(const ServerLogin& login, LoginAction OnComplete);
using SyncAction = std::function<void(const JsonValue& reply, bool isFirstSync)>;  // for good replies only
void ConfirmNews(const JsonValue& ids);  // with the save of what they have changed
void SyncPlayer(int32_t playerId, SyncAction OnComplete, const JsonValue& networks, bool ignoreSaleEvents);
engine::Task GetAnalyticsEnrichment(std::function<void(int32_t status, const JsonValue& data)> OnComplete,
                                    int32_t delaySeconds = 0);
void GetLocInfo(const std::string& language, std::function<void(int64_t size, int32_t version)> OnSuccess,
                Action OnFailure);
void SplunkLog(const std::string& message, Action OnSuccess, std::function<void(const std::string& error)> OnFailure);

}  // namespace game::ServerHVMREST
