/*
 * Finds out whether a server answers, once as a task spread over frames and once as a blocking
 * call. HasInternetConnection hands CheckConnection to the startup task runner and keeps the
 * handle, through which StopInternetConnectionCheck ends it. The task looks at its transfer each
 * frame until a reply or the time limit, logs the result and reports it through the callback.
 * HttpGet shares none of this state.
 */
#include "core/UtilConnection.h"

#include "core/ApplicationHooks.h"
#include "core/log/DBG.h"
#include "engine/Component.h"
#include "engine/net/Http.h"

namespace game::Util {
namespace {

constexpr double CONNECTION_CHECK_SECONDS = 60;

// Cancels the request when the task ends, whatever the reason.
struct PingRequest {
    explicit PingRequest(const std::string& url) : transfer(engine::Http::Start({.url = url})) {}
    PingRequest(const PingRequest&) = delete;
    PingRequest& operator=(const PingRequest&) = delete;
    ~PingRequest() {
        if (!transfer->IsDone()) transfer->Cancel();
    }
    // Empty while the transfer still runs, so an empty text alone doesn't mean success. A failed
    // reply without an error text of its own gives its status, such as "status 404".
    std::string Error() const {
        if (!transfer->IsDone()) return {};
        const engine::HttpResponse& response = transfer->Response();
        return response.IsOk() || !response.error.empty() ? response.error
                                                          : "status " + std::to_string(response.status);
    }
    engine::HttpTransferPtr transfer;
};

engine::TaskHandle s_connectionCheck;

}  // namespace

engine::Task CheckConnection(std::function<void(bool)> OnComplete) {
    bool success = false;
    {
        const std::string pingAddress = Application().GetServerBaseUrl() + "krb/ping";
        const PingRequest ping(pingAddress);
        const double startTime = Application().GetTime();
        int framesSkipped = 0;
        double elapsed = 0;
        while (!ping.transfer->IsDone() && elapsed < CONNECTION_CHECK_SECONDS) {
            co_await engine::NextFrame();
            ++framesSkipped;
            elapsed = Application().GetTime() - startTime;
        }
        const std::string error = ping.Error();
        // A reply seen only when the 60 s have passed still counts as failed, and the logged error
        // can then be empty.
        success = ping.transfer->IsDone() && elapsed < CONNECTION_CHECK_SECONDS && error.empty();
        if (success) {
            DBG::Log("Ping ({0}) complete, success: {1:N3}s ({2} Frames)", pingAddress, elapsed, framesSkipped);
        } else {
            DBG::Log("Ping ({0}) complete, fail: {1} : {2:N3}s ({3} Frames)", pingAddress, error, elapsed,
                     framesSkipped);
        }
    }
    // The block above has ended, so the request is already destroyed when the callback runs.
    if (OnComplete) OnComplete(success);
}

void HasInternetConnection(std::function<void(bool)> OnComplete) {
    engine::Component* runner = Application().GetStartupTaskRunner();
    if (runner) {
        s_connectionCheck = runner->StartTask(CheckConnection(std::move(OnComplete)));
    } else if (OnComplete) {
        // Without a runner, false is reported at once, before this function returns.
        OnComplete(false);
    }
}

void StopInternetConnectionCheck() {
    s_connectionCheck.Stop();
}

bool HttpGet(const std::string& url, const std::string& user, const std::string& pw,
             const std::function<void(const std::string&)>& OnComplete) {
    engine::HttpRequest request{.url = url, .headers = {{"Content-Type", "application/x-www-form-urlencoded"}}};
    // Without a user name the password is left out of the request too.
    if (!user.empty()) {
        request.login = engine::HttpLogin::Basic;
        request.user = user;
        request.password = pw;
    }
    const engine::HttpResponse response = engine::Http::Fetch(request);
    if (!response.IsOk()) {
        DBG::Log("Request failed: {0} {1}", DBG::WARN, DBG::System, response.status, response.error);
        return false;
    }
    OnComplete(response.body);
    return true;
}

}  // namespace game::Util
