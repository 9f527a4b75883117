/*
 * Turns reports into text lines and posts them by three routes that share one switch test,
 * MaySendAtOnce. SplunkLog hands a joined batch to the application object, while the two Force
 * functions build their own HTTP request for CollectorAddress and give up when that is empty.
 * ForceSplunkLog starts its transfer on the main thread and only logs a failure;
 * ForceBlockingSplunkLog holds up its caller and returns the failure.
 */
#include "core/log/UtilSplunk.h"

#include <fmt/format.h>

#include <ctime>

#include "config/settings/LoggingSettings.h"
#include "core/ApplicationHooks.h"
#include "core/flow/MainThreadQueue.h"
#include "engine/net/Http.h"

namespace game::Util {
namespace {

// Without a collector of its own, the game server takes the lines. Empty when the game runs by itself.
std::string CollectorAddress() {
    if (!GlobalVars::SPLUNK_URL.empty()) return GlobalVars::SPLUNK_URL;
    const std::string server = Application().GetServerBaseUrl();
    // The base URL must end with a slash, since the path is joined to it as it is.
    return server.empty() ? server : server + "services/receivers/simple";
}

bool MaySendAtOnce(bool bypassExperiment) {
    return GlobalVars::MasterSplunkEnable && (GlobalVars::WriteToSplunk || bypassExperiment);
}

engine::HttpRequest RequestFor(const SplunkData& report) {
    return {.url = CollectorAddress(),
            .method = engine::HttpMethod::Post,
            .headers = {{"Content-Type", "application/x-www-form-urlencoded"}},
            .body = WireLine(report),
            .login = engine::HttpLogin::Basic,
            .user = GlobalVars::SPLUNK_USER,
            .password = GlobalVars::SPLUNK_PASSWORD};
}

std::string ErrorOf(const engine::HttpResponse& response) {
    // A reply that came without an error text is told by its status code.
    return response.error.empty() ? "status " + std::to_string(response.status) : response.error;
}

}  // namespace

std::string WireLine(const SplunkData& report) {
    using namespace std::chrono;
    // Ticks of 100 nanoseconds, which give the seven decimals of the second.
    const auto ticks = duration_cast<duration<int64_t, std::ratio<1, 10000000>>>(report.timestamp.time_since_epoch());
    // Rounded down and not toward zero, so that the fraction left over isn't negative for times
    // before 1970.
    const std::time_t seconds = system_clock::to_time_t(floor<std::chrono::seconds>(report.timestamp));
    std::tm local{};
    localtime_r(&seconds, &local);
    // The local offset from UTC. Its sign is written apart from its size, so -210 minutes become
    // "-03:30".
    const long minutes = local.tm_gmtoff / 60;
    return fmt::format("{:04}-{:02}-{:02}T{:02}:{:02}:{:02}.{:07}{}{:02}:{:02} {}", local.tm_year + 1900,
                       local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
                       ticks.count() - seconds * 10000000, minutes < 0 ? '-' : '+', std::abs(minutes) / 60,
                       std::abs(minutes) % 60, report.log);
}

void SplunkLog(std::span<const SplunkData> reports) {
    if (!MaySendAtOnce(false)) return;
    std::string lines;
    // first() must not be asked for more than there is. Reports beyond the tenth are not sent
    // here.
    for (const SplunkData& report : reports.first(std::min(reports.size(), REPORTS_PER_POST))) {
        lines += WireLine(report) + "\r\n";
    }
    Application().PostSplunkLog(
        lines, [] {}, [](const std::string& error) { DBG::WriteToConsole(DBG::INFO, "Splunk log error: " + error); });
}

void ForceSplunkLog(const std::string& message, bool bypassExperiment, DBG::LogSeverity severity,
                    DBG::Category category, const SplunkFields& fields) {
    if (!MaySendAtOnce(bypassExperiment) || CollectorAddress().empty()) return;
    engine::HttpRequest request = RequestFor(DBG::CreateSplunkLog(message, severity, category, fields));
    // The lambda owns the request, because a queued call may run after this function has returned.
    const auto send = [request = std::move(request)] {
        engine::Http::Start(request, [](const engine::HttpTransfer& transfer) {
            const engine::HttpResponse& response = transfer.Response();
            if (!response.IsOk()) DBG::WriteToConsole(DBG::ERROR, "A report was not sent: " + ErrorOf(response));
        });
    };
    if (Application().IsMainThread()) {
        send();
    } else {
        MainThreadQueue::Enqueue(send);
    }
}

std::string ForceBlockingSplunkLog(const std::string& message, bool bypassExperiment, const SplunkFields& fields) {
    // Empty also when nothing was sent, so an empty result doesn't prove delivery.
    if (!MaySendAtOnce(bypassExperiment) || CollectorAddress().empty()) return {};
    engine::HttpRequest request = RequestFor(DBG::CreateSplunkLog(message, DBG::SEVERE, DBG::System, fields));
    request.timeout = 2;
    const engine::HttpResponse response = engine::Http::Fetch(request);
    return response.IsOk() ? std::string() : ErrorOf(response);
}

}  // namespace game::Util
