#pragma once

#include <array>
#include <cstdint>
#include <deque>
#include <functional>
#include <list>
#include <memory>
#include <string>
#include <vector>

#include "server/transport/ServerTransportData.h"

namespace engine {
struct HttpRequest;
struct HttpResponse;
class HttpTransfer;
}  // namespace engine

namespace game {

// Sends requests to the server, one at a time for each queue. It repeats those that get no answer, and calls each one's
// OnEnd once. Main thread.
class ServerTransportHttp {
  public:
    // Returns the full address of a request. It is called just before sending, because the session may have been
    // renewed since the request was queued.
    using Addresser = std::function<std::string(const ServerTransportData&)>;
    explicit ServerTransportHttp(Addresser address);
    ~ServerTransportHttp();
    ServerTransportHttp(const ServerTransportHttp&) = delete;

    void Send(ServerTransportDataPtr request);
    void Update();  // once a frame
    // These drop requests without calling their callbacks.
    void Reset();
    void DropSaves();

    std::function<void(const ServerTransportData&)> onRequest;
    // Changes each try before it leaves. For scenarios that play a bad connection.
    static std::function<void(const ServerTransportData&, engine::HttpRequest&)> disturb;

    int32_t GetQueueSize() const;              // requests that haven't been answered
    bool HasWaiting(ServerQueue queue) const;  // requests that are still to leave
    float GetWaitingSeconds() const;           // of the oldest request that the game can't do without
    double GetMedianLatency() const;           // milliseconds, of the last requests
    double GetLastResponseTime() const { return m_lastResponseTime; }
    // Seconds that the device's clock has moved against the server's since the first reply.
    double GetClockDrift() const;
    const std::string& GetErrorType() const { return m_errorType; }
    const std::string& GetErrorLog() const { return m_errorLog; }

  private:
    struct Entry {
        ServerTransportDataPtr request;
        std::string contentType, body;  // encoded once
        std::shared_ptr<engine::HttpTransfer> transfer;
        int32_t tries = 0;
        double queuedAt = 0, sentAt = 0, notBefore = 0;
        bool IsOnItsWay() const { return transfer != nullptr; }
    };
    using Entries = std::list<Entry>;

    void Drop(bool (*isMeant)(const ServerTransportData&));
    void StartNext(Entries& queue);
    void Start(Entries& queue, Entries::iterator entry);
    void OnAnswer(Entries& queue, Entries::iterator entry);
    void NoteAnswer(const Entry& entry);
    void NoteFailure(const Entry& entry);
    void NoteServerTime(double milliseconds);
    static double RetryDelay(const Entry& entry);

    Addresser m_address;
    std::array<Entries, SERVER_QUEUES> m_queues;
    std::deque<double> m_latencies;
    double m_lastResponseTime = 0;  // milliseconds
    std::string m_errorType, m_errorLog;

    bool m_knowsServerTime = false;
    double m_firstOffset = 0, m_offset = 0;  // of the server's clock to the device's, milliseconds
};

}  // namespace game
