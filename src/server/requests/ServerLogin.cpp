/*
 * Logs the player in, syncs, and sends a few requests around the login: news confirmations,
 * analytics source, size of the text file and log messages. SingleLogin holds the saves and keeps
 * the login data, then EndLogin judges the reply and, if it is good, lets StartSession set up
 * session, saves and socket. GetLocInfo later reads the kept login data, so it depends on an
 * earlier SingleLogin. Most replies are judged here by their own rules, because a failed login
 * needs other handling than a failed request.
 */
#include <algorithm>
#include <charconv>

#include "config/settings/AnalyticsSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/BuildVersion.h"
#include "core/io/JsonValue.h"
#include "core/log/UtilErrors.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"
#include "server/requests/ServerLogin.h"
#include "server/transport/ServerWebSocket.h"

namespace game {

using ServerRequests::Send;
using ServerRequests::Session;

namespace {

// Created at first use and never deleted, so it can still be read while the program shuts down.
// Before the first login it holds the defaults of ServerLogin.
ServerLogin& LastServerLogin() {
    static auto* login = new ServerLogin;
    return *login;
}

// The session has to be set first, because the socket is opened with it. A reply without a user id
// gives player -1, and one without an API version keeps the version from the settings.
void StartSession(const JsonValue& reply) {
    ServerRequests::SetSession({.playerId = reply["userId"].ToInt(-1),
                                .token = reply["session"].ToText(),
                                .apiVersion = reply["api_version"].ToInt(ServerHVMREST::Settings().apiVersion),
                                .configId = reply["config_id"].ToText(),
                                .configVersion = reply["config_version"].ToText()});
    ServerSaves::OnLoggedIn(reply);
    const std::string socket = reply["web_socket"].ToText();
    // Without an address in the reply the game runs without a socket.
    if (!socket.empty()) ServerWebSocket::Get().Open(socket, Session());
}

void EndLogin(const ServerTransportData& reply, const ServerHVMREST::LoginAction& OnComplete) {
    // If the exchange failed, the status code means nothing and SERVER_ERROR stands in for it.
    const int32_t status = reply.Success ? reply.StatusCode : ServerStatus::SERVER_ERROR;
    switch (status) {
        // Only this status starts a session. It then falls through, as the caller gets the reply's
        // data for the next two statuses as well.
        case ServerStatus::OK:
            StartSession(reply.Data);
            [[fallthrough]];
        case ServerStatus::CLIENT_OUTDATED:
        case ServerStatus::PLAYER_RESTORED:
            // The reply is copied into shared ownership, so the caller may keep it after this
            // callback. It is null if the data isn't a map, even when the login was good.
            OnComplete(status, reply.Data.IsMap() ? std::make_shared<const JsonValue>(reply.Data) : nullptr);
            return;
        case ServerStatus::SERVER_EXCEPTION:
            ServerLayer().SetLoadingTooltip("login_failed");
            break;
        default:
            // The popup doesn't replace the callback: the caller still gets the status below, with
            // null as the reply. Statuses that aren't reported reach it the same way, without a
            // popup.
            if (ServerHVMREST::ReportsLoginStatus(status))
                Util::ShowNetworkErrorPopup(reply.Name,
                                            ServerHVMREST::GetErrorLog() + "status " + std::to_string(status));
    }
    OnComplete(status, nullptr);
}

// "texts_12.csv" is version 12.
int32_t VersionInFileName(std::string_view fileName) {
    // Stays 0 if there is no underscore or no number right after the first one. Parsing stops at
    // the first character that isn't a digit, here the dot.
    int32_t version = 0;
    const size_t place = fileName.find('_');
    if (place != fileName.npos)
        std::from_chars(fileName.data() + place + 1, fileName.data() + fileName.size(), version);
    return version;
}

}  // namespace

// EndLogin asks this before it shows the popup, so a caller who asks the same question knows
// whether the player has already been told.
bool ServerHVMREST::ReportsLoginStatus(int32_t status) {
    constexpr int32_t REPORTED[] = {306, 309, 402, ServerStatus::FORBIDDEN, ServerStatus::SERVER_ERROR};
    return !GlobalVars::isInSoftReset() && std::ranges::count(REPORTED, status) > 0;
}

void ServerHVMREST::SingleLogin(const ServerLogin& login, LoginAction OnComplete) {
    // Saves are held before the login leaves, so that none goes out while the session is being
    // replaced.
    ServerRequests::HoldSaves();
    // Kept when the login is sent, whatever its outcome, for GetLocInfo.
    LastServerLogin() = login;
    Send(ServerDataTransferHVMREST::SingleLogin(Settings(), login),
         [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) { EndLogin(reply, OnComplete); });
}

void ServerHVMREST::SyncPlayer(int32_t playerId, SyncAction OnComplete, const JsonValue& networks,
                               bool ignoreSaleEvents) {
    Send(ServerDataTransferHVMREST::SyncPlayer(playerId, networks, ignoreSaleEvents),
         [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
             // After a bad reply OnComplete isn't called at all, so nobody should wait for it
             // without another way out. The false says that this isn't the first sync.
             if (ServerRequests::CheckStatus(reply)) OnComplete(reply.Data, false);
         });
}

void ServerHVMREST::ConfirmNews(const JsonValue& ids) {
    ServerRequests::AddToBatch({.playerId = ServerRequests::Session().playerId,
                                .type = PlayerBlobType::ServerDataModel,
                                .data = JsonValue::MakeMap({{"subType", "news"}, {"news", ids}})});
}

// The parameters are taken by value because this is a coroutine: references could dangle once it
// has been suspended.
engine::Task ServerHVMREST::GetAnalyticsEnrichment(
    std::function<void(int32_t status, const JsonValue& data)> OnComplete, int32_t delaySeconds) {
    // A delay of 0 or less skips the wait altogether.
    if (delaySeconds >= 1) co_await engine::Seconds(delaySeconds);
    auto request = std::make_unique<ServerTransportData>("GetAnalyticsEnrichment");
    request->RequestType = ServerRequestType::GET;
    request->PathKind = ServerTransportData::Place::ABSOLUTE;
    // Without a separate gateway, the game server is asked.
    request->Path = GlobalVars::SourceIPUrl.empty() ? GetBaseURL() + "source" : GlobalVars::SourceIPUrl;
    request->Queue = ServerQueue::IMMEDIATE;
    request->Retries = 0;
    request->IsSecondary = true;
    // The reply is a bare text, so it is read from StringData below instead of the parsed data.
    request->HasEnvelope = false;
    struct Answer {
        bool isThere = false, isGood = false;
        int32_t httpStatus = 0;
        std::string text, error;
    };
    const auto answer = std::make_shared<Answer>();  // outlives the task, which may be stopped
    Send(std::move(request), [answer](const ServerTransportData& reply) {
        *answer = {true, reply.Success, reply.HttpStatus, reply.StringData, reply.Error};
    });
    // The callback fills the whole answer in one assignment, so once isThere is true the other
    // fields are valid too.
    co_await engine::Until([answer] { return answer->isThere; });
    if (answer->isGood) {
        OnComplete(ServerStatus::OK, JsonValue::MakeMap({{"source", answer->text}}));
    } else {
        // A failure can come with a good HTTP status, for instance when the exchange broke
        // afterwards. It is turned into SERVER_ERROR, so that OK stays reserved for answers with a
        // source.
        OnComplete(answer->httpStatus == ServerStatus::OK ? ServerStatus::SERVER_ERROR : answer->httpStatus,
                   JsonValue::MakeMap({{"error", answer->error}}));
    }
}

void ServerHVMREST::GetLocInfo(const std::string& language,
                               std::function<void(int64_t size, int32_t version)> OnSuccess, Action OnFailure) {
    // Bucket and asset pool have to match the last login; without one they are empty.
    const ServerLogin& login = LastServerLogin();
    auto request = ServerDataTransferHVMREST::Post("LocInfoGet", "loc_filesize",
                                                   JsonValue::MakeMap({{"s3_bucket", login.s3Bucket},
                                                                       {"asset_pool", login.assetPool},
                                                                       {"language", language},
                                                                       {"revision_version", BuildVersion::BuildRev}}));
    ServerRequests::Ask(std::move(request),
                        [OnSuccess = std::move(OnSuccess), OnFailure = std::move(OnFailure)](const JsonValue& data) {
                            const JsonValue& size = data["loc_filesize"];
                            const std::string fileName = data["loc_filename"].ToText();
                            // Both fields have to be usable, and a size of 0 is allowed. A size of
                            // 2048 with "texts_12.csv" calls OnSuccess(2048, 12); a negative size
                            // or an empty name calls OnFailure.
                            if (size.IsNumber() && size.ToLong(-1) >= 0 && !fileName.empty()) {
                                OnSuccess(size.ToLong(), VersionInFileName(fileName));
                            } else {
                                OnFailure();
                            }
                        });
}

void ServerHVMREST::SplunkLog(const std::string& message, Action OnSuccess,
                              std::function<void(const std::string& error)> OnFailure) {
    Send(ServerDataTransferHVMREST::SplunkLog(Settings(), message),
         [OnSuccess = std::move(OnSuccess), OnFailure = std::move(OnFailure)](const ServerTransportData& reply) {
             // Looks at the success of the exchange alone, not at the status code, and doesn't go
             // through CheckStatus, so a lost log message is left to OnFailure.
             if (reply.Success)
                 OnSuccess();
             else
                 OnFailure(reply.Error);
         });
}

}  // namespace game
