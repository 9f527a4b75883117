/*
 * Sends requests through one list per queue and repeats those that fail. Send appends an entry,
 * StartNext picks what may go, Start hands it to the HTTP layer, and OnAnswer either leaves the
 * entry in place for another try or removes it, reports its end and starts the next. Update has to
 * be called regularly, because retries and held saves are started from there when their time
 * comes. Along the way the answers feed the latency, error and server clock figures.
 */
#include "server/transport/ServerTransportHttp.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "engine/Clock.h"
#include "engine/net/Http.h"
#include "server/ServerSaves.h"
#include "server/transport/ServerTransportHelper.h"

namespace game {

constexpr size_t REMEMBERED_LATENCIES = 21, MAX_ERROR_LOG = 2000;
constexpr double RETRY_RAMP_SECONDS = 5, MAX_RETRY_SECONDS = 60;

std::function<void(const ServerTransportData&, engine::HttpRequest&)> ServerTransportHttp::disturb;

ServerTransportHttp::ServerTransportHttp(Addresser address) : m_address(std::move(address)) {}

// Cancels what is still on its way, because the callbacks of the transfers hold this object and
// its queues.
ServerTransportHttp::~ServerTransportHttp() {
    Reset();
}

void ServerTransportHttp::Send(ServerTransportDataPtr request) {
    Entries& queue = m_queues[static_cast<size_t>(request->Queue)];
    Entry& entry = queue.emplace_back();
    entry.request = std::move(request);
    entry.queuedAt = engine::Clock::RealTime();
    StartNext(queue);
}

// Nothing else wakes an entry whose retry time has come or whose hold has ended.
void ServerTransportHttp::Update() {
    for (Entries& queue : m_queues) StartNext(queue);
}

void ServerTransportHttp::Reset() {
    Drop([](const ServerTransportData&) { return true; });
    m_latencies.clear();
    m_knowsServerTime = false;  // the next login sets the game's clock anew
}

void ServerTransportHttp::DropSaves() {
    Drop([](const ServerTransportData& request) { return request.IsSave || request.IsForLogin; });
}

// Takes a plain function pointer, so the conditions passed in can't capture anything.
void ServerTransportHttp::Drop(bool (*isMeant)(const ServerTransportData&)) {
    for (Entries& queue : m_queues) {
        queue.remove_if([isMeant](Entry& entry) {
            if (!isMeant(*entry.request)) return false;
            // The transfer's callback holds the entry's place in the list, so it is cancelled
            // before the entry goes.
            if (const auto transfer = std::exchange(entry.transfer, nullptr)) transfer->Cancel();
            return true;
        });
    }
}

// In an ordinary queue at most one request is on its way, and the first that needn't be held is
// the only candidate. The immediate queue is walked to its end, so its requests run side by side.
void ServerTransportHttp::StartNext(Entries& queue) {
    const bool isImmediate = &queue == &m_queues[static_cast<size_t>(ServerQueue::IMMEDIATE)];
    for (auto entry = queue.begin(); entry != queue.end(); ++entry) {
        if (entry->IsOnItsWay()) {
            if (!isImmediate) return;
            continue;
        }
        // A save that must wait doesn't block its queue, because the login that it waits for may be behind it.
        const bool mayWait = entry->request->IsSave || entry->request->IsForLogin;
        const bool isHeldByError = GlobalVars::inPersistenceError && !ServerSaves::AreOnlyInMemory();
        if (mayWait && (isHeldByError || ServerSaves::WaitsForLogin())) continue;
        // When it is too early for a retry, an ordinary queue still stops here: later requests
        // don't overtake one that failed.
        if (entry->notBefore <= engine::Clock::RealTime()) Start(queue, entry);
        if (!isImmediate) return;
    }
}

void ServerTransportHttp::Start(Entries& queue, Entries::iterator entry) {
    const ServerTransportData& data = *entry->request;
    // Told once for each request, not for each try.
    if (onRequest && entry->tries == 0) onRequest(data);
    // Encoded at the first try and kept, so that retries don't pack the body again.
    if (entry->contentType.empty() && data.BodyKind != ServerBody::NONE) {
        auto encoded = ServerTransportHelper::Encode(data);
        entry->contentType = std::move(encoded.contentType);
        entry->body = std::move(encoded.bytes);
    }
    engine::HttpRequest request{
        .url = m_address(data),
        .method = data.RequestType == ServerRequestType::GET ? engine::HttpMethod::Get : engine::HttpMethod::Post,
        .body = entry->body,
        .timeout = data.Timeout};
    // Only whole addresses, which may belong to other services, follow redirects.
    request.followsRedirects = data.PathKind == ServerTransportData::Place::ABSOLUTE;
    if (!entry->contentType.empty()) request.headers.emplace_back("Content-Type", entry->contentType);
    if (engine::Clock::IsManual()) {
        request.headers.emplace_back("X-Driven-Clock", std::to_string(engine::Clock::UtcMilliseconds()));
    }
    if (!data.User.empty()) {
        request.login = data.UsesDigest ? engine::HttpLogin::Digest : engine::HttpLogin::Basic;
        request.user = data.User;
        request.password = data.Password;
    }
    // Runs last, so that it sees the finished request and can change any part of it.
    if (disturb) disturb(data, request);
    ++entry->tries;
    entry->sentAt = engine::Clock::RealTime();
    entry->transfer = engine::Http::Start(
        std::move(request), [this, &queue, entry](const engine::HttpTransfer&) { OnAnswer(queue, entry); });
}

void ServerTransportHttp::OnAnswer(Entries& queue, Entries::iterator entry) {
    // Clearing the transfer marks the entry as no longer on its way; otherwise a retry would never
    // start.
    const auto transfer = std::exchange(entry->transfer, nullptr);
    ServerTransportData& data = *entry->request;
    data.Success = ServerTransportHelper::CheckForServerMaintenanceAndDecompressData(transfer->Response(), data);
    if (data.Success) {
        NoteAnswer(*entry);
    } else {
        // Without a server address the game runs offline, which isn't an error.
        if (!transfer->Request().url.empty()) NoteFailure(*entry);
        // Trying again can't help if the server doesn't know the address or can't read the body.
        const bool isHopeless = transfer->Request().url.empty() || (data.HttpStatus >= 400 && data.HttpStatus < 500 &&
                                                                    data.HttpStatus != 408 && data.HttpStatus != 429);
        // With 2 retries, the first and second failure lead to another try and the third ends the
        // request.
        if (!isHopeless && (data.Retries == ServerTransportData::ENDLESS || entry->tries <= data.Retries)) {
            // The entry keeps its place, and a later Update sends it again.
            entry->notBefore = engine::Clock::RealTime() + RetryDelay(*entry);
            return;
        }
    }
    // Taken out of the list before OnEnd runs, so that a request sent from there doesn't find this
    // one in its way.
    const ServerTransportDataPtr request = std::move(entry->request);
    queue.erase(entry);
    if (request->OnEnd) request->OnEnd(*request);
    StartNext(queue);  // now, not a frame later; a save names the one before it
}

// Grows by 5 seconds with each failed try, up to 60. With a base of 2 seconds, the waits are 2, 7,
// 12 and so on; the twelfth is 57 and the thirteenth would be 62, so it is cut to 60.
double ServerTransportHttp::RetryDelay(const Entry& entry) {
    const double ramp = entry.request->RampsRetryDelay ? RETRY_RAMP_SECONDS * (entry.tries - 1) : 0;
    return std::min(GlobalVars::REQUEST_RETRY_TIME + ramp, MAX_RETRY_SECONDS);
}

void ServerTransportHttp::NoteAnswer(const Entry& entry) {
    if (entry.request->IsSecondary) return;
    // In milliseconds, and for the last try only, because sentAt is set anew each time. Waiting in
    // the queue doesn't count.
    m_lastResponseTime = (engine::Clock::RealTime() - entry.sentAt) * 1000;
    m_latencies.push_back(m_lastResponseTime);
    if (m_latencies.size() > REMEMBERED_LATENCIES) m_latencies.pop_front();
    if (entry.request->ServerTime > 0) NoteServerTime(entry.request->ServerTime);
}

void ServerTransportHttp::NoteFailure(const Entry& entry) {
    const ServerTransportData& data = *entry.request;
    const std::string line = TextFormat::Format("{0} failed, try {1}: {2}", data.Name, entry.tries, data.Error);
    // Not to the log collector: that request may be the one that failed.
    DBG::WriteToConsole(DBG::WARN, line);
    if (data.IsSecondary) return;
    m_errorType = data.Name;
    m_errorLog += line + '\n';
    // Cuts at a line's end, so that the log starts with a whole line. At 2100 characters, the
    // search begins at index 100 and removes everything through the next line break. There is one
    // to find, since each line ends with it; a single line above the limit empties the log.
    if (m_errorLog.size() > MAX_ERROR_LOG)
        m_errorLog.erase(0, m_errorLog.find('\n', m_errorLog.size() - MAX_ERROR_LOG) + 1);
}

// The offset is what must be added to the device's clock to get the server's. The first one after
// a reset is kept as the reference for GetClockDrift.
void ServerTransportHttp::NoteServerTime(double milliseconds) {
    m_offset = milliseconds - static_cast<double>(engine::Clock::UtcMilliseconds());
    if (!m_knowsServerTime) m_firstOffset = m_offset;
    m_knowsServerTime = true;
}

// In seconds: offsets of 600 at first and 2600 now give 2, whichever of the clocks moved.
double ServerTransportHttp::GetClockDrift() const {
    return std::abs(m_offset - m_firstOffset) / 1000;
}

int32_t ServerTransportHttp::GetQueueSize() const {
    size_t size = 0;
    for (const Entries& queue : m_queues) size += queue.size();
    return static_cast<int32_t>(size);
}

// Also true for requests that are held back or wait for a retry.
bool ServerTransportHttp::HasWaiting(ServerQueue queue) const {
    return std::ranges::any_of(m_queues[static_cast<size_t>(queue)],
                               [](const Entry& entry) { return !entry.IsOnItsWay(); });
}

// The front entry is the oldest, since requests are appended and queuedAt doesn't change with a
// retry. Of the immediate ones only the endless count, so a log line that hangs doesn't look like
// a lost connection. Gives 0 when nothing waits.
float ServerTransportHttp::GetWaitingSeconds() const {
    const double now = engine::Clock::RealTime();
    const Entries& actions = m_queues[static_cast<size_t>(ServerQueue::GAME_ACTIONS)];
    double oldest = actions.empty() ? now : actions.front().queuedAt;
    for (const Entry& entry : m_queues[static_cast<size_t>(ServerQueue::IMMEDIATE)])
        if (entry.request->Retries == ServerTransportData::ENDLESS) oldest = std::min(oldest, entry.queuedAt);
    return static_cast<float>(now - oldest);
}

// Works on a copy, because nth_element reorders and m_latencies must stay in order of arrival to
// drop its oldest. With 21 values it takes the eleventh smallest; with an even number the upper of
// the middle two, so 10, 20, 30 and 40 give 30.
double ServerTransportHttp::GetMedianLatency() const {
    if (m_latencies.empty()) return 0;
    std::vector<double> sorted(m_latencies.begin(), m_latencies.end());
    const auto middle = sorted.begin() + static_cast<ptrdiff_t>(sorted.size() / 2);
    std::nth_element(sorted.begin(), middle, sorted.end());
    return *middle;
}

}  // namespace game
