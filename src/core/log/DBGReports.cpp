/*
 * Builds the key="value" text of reports for the log collector and keeps what those reports need
 * between calls. Wanted lines gather in a batch that DBG::ProcessSplunkBatch hands over in one go,
 * while recent events wait in a history that the next report of severity ERROR or above takes with
 * it. Each report starts with the application's state, then device, severity, message, extra
 * fields and stack trace. The batch belongs to the main thread; history and sender have their own
 * locks, since errors can arrive on other threads. The engine's reports enter through the sink set
 * in DBG::RegisterCallback.
 */
#include "core/log/DBGReports.h"

#include <unicode/datefmt.h>
#include <unicode/unistr.h>

#include <deque>
#include <memory>
#include <mutex>
#include <utility>
#include <vector>

#include "core/ApplicationHooks.h"
#include "core/io/SaveDataUtil.h"
#include "core/log/StackTrace.h"
#include "core/log/UtilErrors.h"
#include "core/log/UtilSplunk.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/Report.h"

namespace game {
namespace {

struct ReportState {
    std::vector<SplunkData> m_splunkBatch;  // main thread only
    std::mutex historyLock;                 // an unhandled error may be reported on any thread
    std::deque<std::string> m_eventHistory;
    std::mutex senderLock;
    // Last state seen by the main thread, guarded by senderLock. It stays empty until the main
    // thread has built a report.
    std::optional<ApplicationHooks::State> sender;
};

ReportState& Reports() {
    // Allocated once and never deleted, so threads and static destructors that still log during
    // exit find it alive.
    static auto* state = new ReportState;
    return *state;
}

// Escapes the value, so that it can neither end its quotes nor begin a new record.
void AppendReportValue(std::string& text, std::string_view value) {
    for (const char c : value) {
        switch (c) {
            case '"':
                text += "\\\"";
                break;
            case '\\':
                text += "\\\\";
                break;
            case '\n':
                text += "\\n";
                break;
            case '\r':
                text += "\\r";
                break;
            default:
                text += c;
        }
    }
}

// Leaves a trailing space, so fields can be appended one after another. Only the value is escaped;
// the key goes in as given.
void AppendReportField(std::string& text, std::string_view key, std::string_view value) {
    text += key;
    text += "=\"";
    AppendReportValue(text, value);
    text += "\" ";
}

// Other threads must not read the application's state, so they report the last known one.
std::optional<ApplicationHooks::State> SenderOfReport() {
    const bool isMainThread = Application().IsMainThread();
    // Asked before senderLock is taken, so the lock is never held while the application describes
    // itself.
    auto state = isMainThread ? Application().DescribeState() : std::nullopt;
    std::lock_guard guard(Reports().senderLock);
    // The main thread stores even an empty answer, which then replaces the older state for the
    // other threads.
    if (isMainThread) Reports().sender = std::move(state);
    return Reports().sender;
}

void AppendReportSender(std::string& text) {
    const auto state = SenderOfReport();
    if (!state) return;
    if (state->player) {
        AppendReportField(text, "playerId", std::to_string(state->player->id));
        AppendReportField(text, "playerName", state->player->name);
        if (state->player->nation) AppendReportField(text, "nation", *state->player->nation);
    }
    AppendReportField(text, "mobileDebug", state->mobileDebug ? "True" : "False");
    if (state->build) {
        AppendReportField(text, "buildBranch", state->build->branch);
        AppendReportField(text, "buildVersion", state->build->masterVersion);
    }
}

void AppendReportHistory(std::string& text) {
    std::deque<std::string> history;
    {
        std::lock_guard guard(Reports().historyLock);
        // Swapping empties the shared history, so an event goes out with one report at most, and
        // the lock is not held while the text is built.
        history.swap(Reports().m_eventHistory);
    }
    text += "eventHistory=\"";
    for (const std::string& event : history) {
        // Line breaks inside an event are escaped, so each raw one here marks the start of an
        // event.
        text += '\n';
        AppendReportValue(text, event);
    }
    text += "\" ";
}

std::string LocalLongTime() {
    const std::unique_ptr<icu::DateFormat> format(icu::DateFormat::createTimeInstance(icu::DateFormat::kMedium));
    std::string text;
    // ICU may fail to create the format; the time is then empty and the history entry starts with
    // "()".
    if (format) {
        icu::UnicodeString formatted;
        // UDate counts milliseconds since 1970, as the clock does, so the cast needs no scaling.
        format->format(static_cast<UDate>(engine::Clock::UtcMilliseconds()), formatted);
        formatted.toUTF8String(text);
    }
    return text;
}

}  // namespace

void DBGReports::AddToBatch(std::string_view message, DBG::LogSeverity severity, DBG::Category category,
                            const SplunkFields& fields) {
    // Reports beyond the limit of one post are never sent, so don't collect a stack trace for each.
    if (Reports().m_splunkBatch.size() >= Util::REPORTS_PER_POST) return;
    Reports().m_splunkBatch.push_back(DBG::CreateSplunkLog(message, severity, category, fields));
}

std::string DBGReports::FieldsText(const SplunkFields& fields) {
    std::string text;
    for (const auto& [key, value] : fields) {
        text += ' ';
        AppendReportField(text, key, value);
        // Drops the space that AppendReportField leaves, since each field already begins with one:
        // {a, 1} and {b, 2} give ' a="1" b="2"'.
        text.pop_back();
    }
    return text;
}

void DBGReports::Reset() {
    Reports().m_splunkBatch.clear();
    std::lock_guard guard(Reports().historyLock);
    Reports().m_eventHistory.clear();
}

void DBG::AddEventHistory(std::string_view event) {
    // Formatted before the lock is taken, which keeps the locked part short.
    std::string entry = "(" + LocalLongTime() + ") " + std::string(event);
    std::lock_guard guard(Reports().historyLock);
    // Trimming comes before the push, so up to 21 entries remain: with 21 present, one is dropped
    // and the new one added.
    auto& history = Reports().m_eventHistory;
    while (history.size() > 20) history.pop_front();
    history.push_back(std::move(entry));
}

SplunkData DBG::CreateSplunkLog(std::string_view message, LogSeverity severity, Category category,
                                const SplunkFields& fields) {
    std::string text;
    AppendReportSender(text);
    AppendReportField(text, "dataVer", std::to_string(SaveDataUtil::NEW_DEV_SAVE_VERSION()));
    // Static, so the device is asked only for the first report.
    static const std::string deviceName = engine::Device::Name(), deviceModel = engine::Device::Model();
    AppendReportField(text, "deviceName", deviceName);
    AppendReportField(text, "deviceModel", deviceModel);
    AppendReportField(text, "platform", "LinuxPlayer");
    AppendReportField(text, "severity", ToText(severity));
    AppendReportField(text, "cat", ToText(category));
    AppendReportField(text, "message", message);
    for (const auto& [key, value] : fields) AppendReportField(text, key, value);
    text += "stacktrace=\"" + StackTrace() + "\" ";
    // Relies on the order of LogSeverity: ERROR and SEVERE pass. Lower severities leave the
    // history in place for a later error.
    if (severity >= ERROR) AppendReportHistory(text);
    return {std::chrono::system_clock::time_point(std::chrono::milliseconds(engine::Clock::UtcMilliseconds())),
            std::move(text)};
}

void DBG::ProcessSplunkBatch() {
    // Empties the batch before sending, so a report added meanwhile starts the next batch instead
    // of changing this one.
    const std::vector<SplunkData> batch = std::exchange(Reports().m_splunkBatch, {});
    if (!batch.empty()) Util::SplunkLog(batch);
}

void DBG::RegisterCallback() {
    engine::SetReportSink([](engine::Severity severity, const std::string& message) {
        if (severity == engine::Severity::Info) return;
        if (severity != engine::Severity::Exception)
            return WriteToConsole(severity == engine::Severity::Warning ? WARN : ERROR, message);
        static thread_local std::string last;  // an error may come back in every frame
        const std::string trace = StackTrace();
        // The trace is printed only when the message differs from the previous one on this thread:
        // A, A, B prints it for the first A and for B. LogCallback still gets it each time.
        WriteToConsole(ERROR, "Exception: " + message + (last == message ? "" : "\n" + trace));
        last = message;
        LogCallback(message, trace);
    });
}
void DBG::UnRegisterCallback() {
    engine::SetReportSink(nullptr);
}
void DBG::LogCallback(const std::string& logText, const std::string& stackTrace) {
    Util::OnUnhandledException(stackTrace, logText);
}

}  // namespace game
