/*
 * Keeps the state that analytics records share in one instance made on first use: a cached
 * installation code, a queue for the time before location data is there, and an outbox of
 * serialised records. The first queued record starts a timer; the flush sends the queue and ends
 * buffering for this instance. The outbox is written by Flush, read back by
 * LoadAnalyticsEventsFromDisk and handed on record by record by DispatchAnalyticsEvents.
 */
#include "services/analytics/Omniata.h"

#include <fmt/format.h>

#include <filesystem>
#include <memory>
#include <random>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "config/settings/AnalyticsSettings.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "services/analytics/ServerAnalytics.h"

namespace game {

namespace {

std::unique_ptr<Omniata>& OmniataSlot() {
    static std::unique_ptr<Omniata> instance;
    return instance;
}

// Four 32-bit random values, each padded to eight hexadecimal digits, give 32 characters;
// unpadded, a value such as 0x1f would shorten the code.
std::string MakeUserCode() {
    std::random_device random;
    std::string code;
    for (int i = 0; i < 4; ++i) code += fmt::format("{:08x}", random());
    return code;
}

}  // namespace

Omniata& Omniata::Instance() {
    std::unique_ptr<Omniata>& instance = OmniataSlot();
    if (!instance) instance = std::make_unique<Omniata>();
    return *instance;
}

// The files stay on disk, so the next instance reads the same user code. References from
// Instance() or UserCode() dangle after this.
void Omniata::Reset() {
    OmniataSlot().reset();
}

const std::string& Omniata::UserCode() {
    if (!m_userCode.empty()) return m_userCode;
    const std::string path = IOUtil::GetLocalFilePath(USER_CODE_FILE_NAME, NAMESPACE);
    if (std::filesystem::exists(path)) m_userCode = TrimBlanks(IOUtil::ReadTextFile(path).value_or(""));
    if (m_userCode.empty()) {
        m_userCode = MakeUserCode();
        IOUtil::WriteTextFile(path, m_userCode);
    }
    return m_userCode;
}

bool Omniata::ShouldBufferPreEnrichmentEvents() const {
    return m_shouldQueuePreEnrichmentEvents && GlobalVars::QueuePreEnrichmentAnalyticsEvents;
}

void Omniata::QueuePreEnrichmentAnalyticsEvent(OmniataCall record, AnalyticsFlags flags) {
    m_preEnrichmentQueue.push_back({std::move(record), flags});
    // Only the record that makes the queue non-empty starts the timer; later ones join the wait
    // already running.
    if (m_preEnrichmentQueue.size() == 1 && Main::Context().initTasks)
        Main::Context().initTasks->StartTask(WaitThenFlushPreEnrichmentQueue());
}

engine::Task Omniata::WaitThenFlushPreEnrichmentQueue() {
    co_await engine::Seconds(GlobalVars::MAX_PRE_ENRICHMENT_WAIT_TIME);
    Instance().FlushPreEnrichmentQueue();
}

void Omniata::FlushPreEnrichmentQueue() {
    // Cleared before sending, so that ShouldBufferPreEnrichmentEvents() already answers false
    // while the queue is sent.
    m_shouldQueuePreEnrichmentEvents = false;
    if (m_preEnrichmentQueue.empty()) return;
    const bool isPlaceKnown = Main::AnalyticsEnrichment() != nullptr;
    DBG::Log(isPlaceKnown ? "Flushing {0} Pre Enriched analytics events"
                          : "Flushing {0} Pre Enriched analytics events without location data",
             isPlaceKnown ? DBG::INFO : DBG::WARN, DBG::Omniata, m_preEnrichmentQueue.size());
    // The exchange empties the member first, so a record queued during the loop can't invalidate
    // the iteration.
    for (PreEnrichmentQueuedEvent& event : std::exchange(m_preEnrichmentQueue, {})) event.record.Send(event.flags);
}

void Omniata::EnqueueCall(const OmniataCall& record) {
    if (Main::State() != GamePlayState::Replay) m_eventSnowflake.push_back(record.ParamsToJson());
}

void Omniata::Flush() const {
    JsonValue records = JsonValue::MakeList();
    for (const std::string& record : m_eventSnowflake) records.Append(record);
    IOUtil::WriteTextFile(IOUtil::GetLocalFilePath(SAVED_ANALYTICS_SNOWFLAKE_FILE_NAME, NAMESPACE),
                          Util::JsonSerialize(records));
}

void Omniata::LoadAnalyticsEventsFromDisk() {
    const std::string path = IOUtil::GetLocalFilePath(SAVED_ANALYTICS_SNOWFLAKE_FILE_NAME, NAMESPACE);
    if (!std::filesystem::exists(path)) return;
    const std::string text(TrimBlanks(IOUtil::ReadTextFile(path).value_or("")));
    std::error_code error;
    // Removed before parsing, so that a damaged file isn't met again at the next start. The error
    // code keeps a failed removal from throwing.
    std::filesystem::remove(path, error);
    if (text.empty() || text == "[]") return;
    JsonValue records;
    std::string problem;
    // One entry that isn't text rejects the whole file; nothing is loaded in part.
    bool isGood = ReadJson(text, records, problem) && records.IsList();
    for (const JsonValue& record : records.Items()) isGood &= record.IsText();
    if (!isGood)
        return DBG::Log("[Analytics] Failed to read saved snowflake analytics events from disk!", DBG::WARN,
                        DBG::Omniata);
    for (const JsonValue& record : records.Items()) m_eventSnowflake.push_back(*record.AsText());
}

void Omniata::DispatchAnalyticsEvents(int32_t max) {
    // With -1 the count never meets max, so the loop runs until the outbox is empty. A record that
    // can't be parsed is removed too, and counts towards max.
    for (int32_t sent = 0; sent != max && !m_eventSnowflake.empty(); ++sent) {
        OmniataCall record({});
        if (record.LoadObject(m_eventSnowflake.front())) ServerHVMREST::SendAnalyticsRequestSnowflake(record);
        m_eventSnowflake.pop_front();
    }
}

}  // namespace game
