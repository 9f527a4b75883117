/*
 * Connects the game's features with the transport: one connection object holds settings, session
 * and transport, and the functions here reach it. Init sets it up, and Update moves it on once a
 * frame. Requests go through Send, on which Ask and AskWhether build; their replies pass
 * CheckStatus, which decides between silence, a log line and a popup. Changes marked IsForLogin
 * are recorded in ServerSaves before they leave, so that a login can settle them.
 */
#include "server/ServerHVMREST.h"

#include <memory>
#include <utility>

#include "config/settings/GlobalVars.h"
#include "core/ApplicationHooks.h"
#include "core/log/DBG.h"
#include "core/log/UtilErrors.h"
#include "server/RequestLock.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/ServerSaves.h"
#include "server/requests/ServerLogin.h"
#include "server/transport/ServerTransportHttp.h"
#include "server/transport/ServerUrl.h"
#include "server/transport/ServerWebSocket.h"

namespace game {
namespace {

struct ServerConnection {
    ServerSettings settings;
    ServerSession session;
    // The lambda holds this, so a ServerConnection must stay where it was built. Settings and
    // session are read at each call, so a new session counts from the next address on.
    ServerTransportHttp transport{[this](const ServerTransportData& request) { return AddressOf(request); }};

    std::string AddressOf(const ServerTransportData& request) const {
        const bool isOurs = request.PathKind != ServerTransportData::Place::ABSOLUTE;
        // An absolute address isn't checked against baseAddress. For the others, an empty or
        // refused base gives an empty address.
        if (isOurs && (settings.baseAddress.empty() || !IsSafeServerAddress(settings.baseAddress))) return {};
        return ServerDataTransferHVMREST::Address(settings, session, request);
    }
};

// Never destroyed: requests may still be on their way when the process ends.
ServerConnection& Connection() {
    static auto* connection = new ServerConnection;
    return *connection;
}

}  // namespace

ServerHooks& ServerLayer() {
    static auto* hooks = new ServerHooks;
    return *hooks;
}

void ServerHVMREST::Init(ServerSettings settings) {
    ServerConnection& connection = Connection();
    // Must run before Open, which replaces everything that ServerSaves has in memory: saves that
    // leave the batches here have to be in their file by then.
    ResetTransport();
    connection.session = {};
    connection.settings = std::move(settings);
    ServerSaves::Open(connection.settings.savesFile);
    connection.transport.onRequest = connection.settings.onRequest;
    Application().GetServerBaseUrl = &GetBaseURL;
    if (!GetBaseURL().empty()) Application().PostSplunkLog = &SplunkLog;
    // This only logs; AddressOf turns such a base down for each request that isn't absolute.
    if (!GetBaseURL().empty() && !IsSafeServerAddress(GetBaseURL())) {
        DBG::Log("The game server's address must begin with https: {0}", DBG::SEVERE, DBG::Server, GetBaseURL());
    }
}

void ServerHVMREST::Update() {
    ServerRequests::UpdateBatches();
    Connection().transport.Update();
    ServerWebSocket::Get().Update();
}

void ServerHVMREST::Close() {
    ServerWebSocket::Get().Close();
    ResetTransport();
}

void ServerHVMREST::ResetTransport() {
    // The batches go first, as WaitForLogin sets its flag only if a save is kept at that moment.
    ServerRequests::ResetBatches();
    ServerSaves::WaitForLogin();
    Connection().transport.Reset();
    RequestLock::FreeAll();
    // The dropped requests never complete, so their completions can't take these back.
    GlobalVars::SpeedUpInFlight = GlobalVars::ManualsInFlight = 0;
    GlobalVars::requestingInventoryUpdate = false;
}

const std::string& ServerHVMREST::GetBaseURL() {
    return Settings().baseAddress;
}

std::string ServerHVMREST::GetServerName() {
    const auto state = Application().DescribeState();
    return "HVM" + (state && state->build ? state->build->branch : std::string());
}

const ServerSettings& ServerHVMREST::Settings() {
    return Connection().settings;
}
float ServerHVMREST::GetCPUTimeBehind() {
    return Connection().transport.GetWaitingSeconds();
}
int32_t ServerHVMREST::GetQueueSize() {
    return Connection().transport.GetQueueSize();
}
bool ServerHVMREST::IsSyncWaiting() {
    return Connection().transport.HasWaiting(ServerQueue::SYNC);
}
double ServerHVMREST::GetMedianLatency() {
    return Connection().transport.GetMedianLatency();
}
double ServerHVMREST::GetLastResponseTimeMilliseconds() {
    return Connection().transport.GetLastResponseTime();
}
double ServerHVMREST::GetSyncDelta() {
    return Connection().transport.GetClockDrift();
}
std::string ServerHVMREST::GetErrorType() {
    return Connection().transport.GetErrorType();
}
std::string ServerHVMREST::GetErrorLog() {
    return Connection().transport.GetErrorLog();
}

namespace ServerRequests {

const ServerSession& Session() {
    return Connection().session;
}

void SetSession(ServerSession session) {
    Connection().session = std::move(session);
}

void HoldSaves() {
    ResetBatches();
    ServerSaves::WaitForLogin();
    Connection().transport.DropSaves();
}

void Send(ServerTransportDataPtr request, std::function<void(const ServerTransportData&)> OnEnd) {
    if (request->IsForLogin && !ServerHVMREST::GetBaseURL().empty()) {
        // The change is neither kept nor sent: the request itself comes back as the reply, in the
        // next frame. It moves into a shared_ptr because std::function needs a lambda that can be
        // copied.
        if (GlobalVars::inPersistenceError || ServerSaves::WaitsForLogin())  // nothing changes before the restart
            return RunLater([request = std::shared_ptr(std::move(request)), OnEnd = std::move(OnEnd)] {
                if (OnEnd) OnEnd(*request);
            });
        // Records the change before it leaves, and wraps OnEnd so that the record goes after an
        // answer that needs no new login.
        OnEnd = ServerSaves::KeepUntilAnswered(*request, std::move(OnEnd));
    }
    request->OnEnd = std::move(OnEnd);
    Connection().transport.Send(std::move(request));
}

void Ask(ServerTransportDataPtr request, std::function<void(const JsonValue&)> OnComplete) {
    Send(std::move(request),
         [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) { GiveData(reply, OnComplete); });
}

void GiveData(const ServerTransportData& reply, const std::function<void(const JsonValue&)>& OnComplete) {
    // A good status with data that isn't a map also ends in null, without a log line or popup.
    const bool isGood = CheckStatus(reply) && reply.Data.IsMap();
    if (OnComplete) OnComplete(isGood ? reply.Data : JsonValue::Null());
}

void EndWithoutData(std::function<void(const JsonValue&)> OnComplete) {
    if (OnComplete) RunLater([OnComplete = std::move(OnComplete)] { OnComplete(JsonValue::Null()); });
}

void AskWhether(ServerTransportDataPtr request, std::function<void(bool)> OnComplete) {
    Send(std::move(request), [OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
        // Runs even without OnComplete, so that a failure is still reported.
        const bool isGood = CheckStatus(reply);
        if (OnComplete) OnComplete(isGood);
    });
}

void GiveBackRefused(const JsonValue& answer, const std::string& request, const JsonValue& spend) {
    JsonValue refund = answer["refusedPayment"];
    // Without the server's record the price is rebuilt from spend: a resourceAmount of 50 gives a
    // purchase with the request's name as its id, while 0 gives back nothing.
    if (!refund.IsMap() && spend["resourceAmount"].ToInt() > 0)
        refund = JsonValue::MakeMap({{"id", request}, {"kind", "purchase"}, {"points", 1}, {"spend", spend}});
    if (refund.IsMap()) ServerLayer().OnPaymentRefused(refund);
}

bool CheckStatus(const ServerTransportData& reply) {
    // An unsuccessful reply counts as NO_ANSWER whatever its status code, so it brings no popup
    // from here.
    return CheckStatus(reply.Success ? reply.StatusCode : ServerStatus::NO_ANSWER, reply.Name, reply.Error);
}

bool CheckStatus(int32_t status, const std::string& request, const std::string& error) {
    if (status == ServerStatus::OK) return true;
    if (ServerHVMREST::GetBaseURL().empty()) return false;  // the game runs by itself
    DBG::Log("{0} failed: status {1} {2}", DBG::WARN, DBG::Server, request, status, error);
    // OTHER_DEVICE for a Batch, for example, shows error_two_devices_body and passes its status as
    // the last argument; for other requests that argument is 0.
    if (status != ServerStatus::NO_ANSWER && status != ServerStatus::DECLINED) {
        Util::ShowNetworkErrorPopup(request, "status " + std::to_string(status),
                                    status == ServerStatus::STORAGE_FAILURE ? "error_saving_fails"
                                    : status == ServerStatus::OTHER_DEVICE  ? "error_two_devices_body"
                                                                            : "error_connection_body",
                                    request == ServerRequests::BATCH ? status : 0);
    }
    return false;
}

}  // namespace ServerRequests
}  // namespace game
