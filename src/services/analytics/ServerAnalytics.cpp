/*
 * Collects serialised records per stream in memory and posts them over HTTP in batches.
 * SendAnalyticsRequestSnowflake adds a record and, when the queue is too long or too old,
 * schedules PumpQueue, which posts up to one batch for each stream. The answer only serves to log
 * outages; records leave the queue before the request starts and aren't put back.
 */
#include "services/analytics/ServerAnalytics.h"

#include <algorithm>
#include <span>
#include <string>
#include <vector>

#include "config/settings/AnalyticsSettings.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/net/Http.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "services/analytics/AnalyticsCall.h"

namespace game {

namespace {

// Limit for one stream in one pump. 1200 waiting records need three pumps: 500, 500 and 200.
constexpr size_t RECORDS_PER_REQUEST = 500;

// Records as they were when they were sent, in their written form.
struct AnalyticsQueue {
    SmallerDictionary<std::string, std::vector<std::string>> streams;
    // Total over all streams. It has to change together with the vectors, since IsPumpNeeded
    // relies on it instead of adding up their sizes.
    int32_t count = 0;
    // Starts at the first use of the queue, so the age limit runs from then.
    double lastPump = engine::Clock::RealTime();
    bool isOutageLogged = false;
};

AnalyticsQueue& Queue() {
    static AnalyticsQueue queue;
    return queue;
}

void OnAnalyticsAnswer(const engine::HttpTransfer& transfer) {
    // Set by the first failure and cleared by the next success, so a later outage is logged again.
    bool& isOutageLogged = Queue().isOutageLogged;
    const engine::HttpResponse& response = transfer.Response();
    if (!response.IsOk() && !isOutageLogged)
        DBG::Log("Analytics records can't be delivered: {0} {1}", DBG::WARN, DBG::Omniata, response.status,
                 response.error);
    isOutageLogged = !response.IsOk();
}

// A view without a copy; the text must outlive it.
std::span<const uint8_t> AsBytes(const std::string& text) {
    return {reinterpret_cast<const uint8_t*>(text.data()), text.size()};
}

void PostBatch(const std::string& stream, std::vector<std::string>& records) {
    const size_t count = std::min(records.size(), RECORDS_PER_REQUEST);
    JsonValue list = JsonValue::MakeList();
    for (size_t i = 0; i < count; ++i)
        list.Append(JsonValue::MakeMap({{"Data", RVGUtil::Base64_ByteArrayToEncodedString(AsBytes(records[i]))}}));
    // Only the records copied into the list are erased; a rest beyond the limit keeps its order
    // and waits for another pump.
    records.erase(records.begin(), records.begin() + static_cast<std::ptrdiff_t>(count));
    Queue().count -= static_cast<int32_t>(count);
    const std::string& gateway = GlobalVars::AnalyticsApiGateway;
    engine::HttpRequest request;
    // The path is appended without a separator, so the base URL has to bring its own closing
    // slash.
    request.url = gateway.empty() ? ServerHVMREST::GetBaseURL() + "firehose" : gateway;
    request.method = engine::HttpMethod::Post;
    request.headers = {{"Content-Type", "application/json"}};
    request.timeout = GlobalVars::MINOR_REQUEST_TIMEOUT_TIME;
    request.body = Util::JsonSerialize(JsonValue::MakeMap({{"DeliveryStreamName", stream}, {"Records", list}}));
    engine::Http::Start(std::move(request), OnAnalyticsAnswer);
}

void PumpQueue() {
    AnalyticsQueue& queue = Queue();
    queue.lastPump = engine::Clock::RealTime();
    // Several pumps may be scheduled before the first one runs. Streams already emptied are
    // skipped, so the extra calls post no empty batches.
    for (auto& [stream, records] : queue.streams)
        if (!records.empty()) PostBatch(stream, records);
}

bool IsPumpNeeded(const AnalyticsQueue& queue) {
    // The length must be exceeded, not just reached: with a limit of 20, the 21st record triggers
    // the pump. Age is checked only when a record arrives, as no timer runs here.
    return GlobalVars::DirectToKinesis || queue.count > GlobalVars::AnalyticsQueueLength ||
           engine::Clock::RealTime() - queue.lastPump > GlobalVars::AnalyticsQueueTimeLengthSeconds;
}

}  // namespace

void ServerHVMREST::SendAnalyticsRequestSnowflake(const OmniataCall& record) {
    // Without a server there is no collector.
    if (GlobalVars::AnalyticsApiGateway.empty() && GetBaseURL().empty()) return;
    AnalyticsQueue& queue = Queue();
    // Serialised now, so changes made to the record afterwards don't reach the queued text.
    queue.streams.GetOrAdd(record.Stream()).push_back(record.ParamsToJson());
    ++queue.count;
    // All records of a frame leave together: the first call takes them all.
    if (IsPumpNeeded(queue)) ServerRequests::RunLater(PumpQueue);
}

}  // namespace game
