#include "content/bundles/KRBTransferUtility.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <utility>

#include "config/settings/ServerSettings.h"
#include "core/log/DBG.h"
#include "engine/Stopwatch.h"
#include "engine/net/Http.h"

namespace game {
namespace {

struct TransferState {
    std::mutex mutex;
    KRBTransferUtility::Hosts hosts;
    std::atomic<size_t> DefaultCdnIdx = 0;  // the server that answered last
};

TransferState& Transfers() {
    static TransferState state;
    return state;
}

void WaitForRetry(int32_t milliseconds, const std::stop_token& stop) {
    if (milliseconds <= 0) return;
    std::mutex mutex;
    std::unique_lock lock(mutex);
    std::condition_variable_any().wait_for(lock, stop, std::chrono::milliseconds(milliseconds), [] { return false; });
}

void LogFailedTransfer(const std::string& url, const engine::HttpResponse& response, int32_t attemptsLeft) {
    const std::string answer = response.error.empty() ? std::to_string(response.status) : "no response";
    DBG::Log("FAIL {0} ({1}). {2} attempt(s) remaining.\n\n{3}", DBG::ERROR, DBG::Main, url, answer, attemptsLeft,
             response.error);
}

// A slow line takes minutes for a large file, so only silence ends an attempt.
engine::HttpResponse FetchWhileBytesCome(const engine::HttpRequest& request, const TransferOptions& options) {
    engine::Stopwatch silence;
    silence.Start();
    int64_t received = 0;
    bool isSilent = false;
    engine::HttpResponse response = engine::Http::Fetch(request, [&](int64_t bytes, int64_t) {
        if (std::exchange(received, bytes) != bytes) silence.Restart();
        isSilent = static_cast<double>(silence.ElapsedMilliseconds()) / 1000 > options.patience;
        return !isSilent && !options.stop.stop_requested();
    });
    if (isSilent) response.error = "nothing comes any more";
    return response;
}

// Gives the last attempt's answer; its error is empty only when that attempt succeeded.
engine::HttpResponse Transfer(engine::HttpRequest request, std::string_view remotePath, const TransferOptions& options,
                              double& seconds) {
    const size_t hostCount = KRBTransferUtility::Hosts().CDNs.size();
    const size_t first = Transfers().DefaultCdnIdx;
    const int32_t retryWait = GlobalVars::CDNRetryWaitTimeIncrementInMS;
    size_t host = first;
    bool hasTriedAll = false;
    engine::HttpResponse response{.error = "nothing was tried"};
    for (int32_t left = options.maxAttempts - 1; left >= 0; --left) {
        request.url = KRBTransferUtility::FormatRemotePath(remotePath, options.server, host, options.https);
        if (options.verboseLog) DBG::Log("Sending request for {0}", request.url);
        engine::Stopwatch watch;
        watch.Start();
        response = FetchWhileBytesCome(request, options);
        seconds = static_cast<double>(watch.ElapsedMilliseconds()) / 1000;
        if (options.verboseLog && response.error.empty()) DBG::Log("Request completed for {0}", request.url);
        if (response.IsOk()) {
            if (options.verboseLog)
                DBG::Log("GOT {0} ({1:N0}KB) in {2:N3}s", request.url, std::max<int64_t>(response.length, 0) / 1024,
                         seconds);
            Transfers().DefaultCdnIdx = host;
            return response;
        }
        if (!options.stop.stop_requested()) LogFailedTransfer(request.url, response, left);
        if (response.error.empty()) response.error = "status " + std::to_string(response.status);
        if (options.stop.stop_requested()) return response;
        host = (host + 1) % hostCount;
        hasTriedAll |= host == first;
        if (hasTriedAll && left > 0) WaitForRetry(retryWait, options.stop);
    }
    return response;
}

}  // namespace

void KRBTransferUtility::SetHosts(Hosts hosts) {
    const std::lock_guard lock(Transfers().mutex);
    Transfers().hosts = std::move(hosts);
    Transfers().DefaultCdnIdx = 0;
}

std::string KRBTransferUtility::FormatRemotePath(std::string_view remotePath, Server server, size_t hostIndex,
                                                 bool https) {
    const std::lock_guard lock(Transfers().mutex);
    const Hosts& hosts = Transfers().hosts;
    const std::string& host = server == Server::S3 ? hosts.storage : hosts.CDNs.at(hostIndex);
    const bool saysHow = host.find("://") != std::string::npos;
    return (saysHow ? "" : https ? "https://" : "http://") + host + "/" + std::string(remotePath);
}

Response KRBTransferUtility::Download(std::string_view remotePath, const TransferOptions& options) {
    Response result;
    engine::HttpResponse response = Transfer({}, remotePath, options, result.DurationSeconds);
    result.Exception = std::move(response.error);
    if (result.IsOk()) result.Data = std::move(response.body);
    return result;
}

Response KRBTransferUtility::DownloadToFile(const std::string& localPath, std::string_view remotePath,
                                            const TransferOptions& options) {
    Response result;
    result.Exception = Transfer({.file = localPath}, remotePath, options, result.DurationSeconds).error;
    return result;
}

int64_t KRBTransferUtility::GetDownloadSize(std::string_view remotePath, const TransferOptions& options) {
    double seconds = 0;
    const engine::HttpResponse response = Transfer({.method = engine::HttpMethod::Head}, remotePath, options, seconds);
    return response.IsOk() ? std::max<int64_t>(response.length, 0) : 0;
}

}  // namespace game
