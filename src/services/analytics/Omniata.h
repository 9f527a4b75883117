#pragma once

#include <cstdint>
#include <deque>
#include <string>

#include "engine/Task.h"
#include "services/analytics/AnalyticsCall.h"

namespace game {

// What all analytics records share: who sends them, the records that wait until it is known where the device is, and
// those that are kept on disk while the game is closed.
class Omniata {
  public:
    static constexpr const char* Key = "android";
    static constexpr const char *NAMESPACE = "Analytics", *USER_CODE_FILE_NAME = "user_code.txt",
                                *SAVED_ANALYTICS_SNOWFLAKE_FILE_NAME = "saved_analytics_snowflake.txt";

    static Omniata& Instance();
    static void Reset();  // as at the start of the program, for tests

    // Names this installation to the collector. It is random, and opens no account.
    const std::string& UserCode();

    // --- records that wait until the device's location is known, after the start
    bool ShouldBufferPreEnrichmentEvents() const;
    void QueuePreEnrichmentAnalyticsEvent(OmniataCall record, AnalyticsFlags flags);
    void FlushPreEnrichmentQueue();

    // --- the outbox, which outlives the program
    void EnqueueCall(const OmniataCall& record);
    void Flush() const;
    void LoadAnalyticsEventsFromDisk();
    void DispatchAnalyticsEvents(int32_t max);  // -1: all

  private:
    // A copy: an event that is still open goes on changing its own record.
    struct PreEnrichmentQueuedEvent {
        OmniataCall record;
        AnalyticsFlags flags;
    };
    static engine::Task WaitThenFlushPreEnrichmentQueue();

    std::string m_userCode;
    bool m_shouldQueuePreEnrichmentEvents = true;
    std::deque<PreEnrichmentQueuedEvent> m_preEnrichmentQueue;
    std::deque<std::string> m_eventSnowflake;
};

}  // namespace game
