/*
 * Takes log lines from any thread and sends them to the console, a file logger and a server
 * logger, as severity and category decide. A message passes IsWanted, loses its session tokens,
 * gets prefix, fields and update number, and then goes through LogPreFormatted to its targets.
 * Warnings and worse from the main thread also join a batch of reports. Lines whose severity is
 * set to SHOW_NONE are held back from the console until DumpDeferredMessages. The state is one
 * shared object; until StaticInit has run, messages go straight to the console.
 */
#include "core/log/DBG.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <cstdio>
#include <deque>
#include <mutex>
#include <vector>

#include "core/ApplicationHooks.h"
#include "core/UtilPlatform.h"
#include "core/flow/MainThreadQueue.h"
#include "core/log/DBGReports.h"
#include "engine/ControlCharacters.h"

namespace game {
namespace {

// The enum's closing values give the sizes of the tables, so they must stay last, and a new
// severity or category needs its name at the same position below.
constexpr size_t DBG_SEVERITIES = static_cast<size_t>(DBG::NumSeverities);
constexpr size_t DBG_CATEGORIES = static_cast<size_t>(DBG::NumCategories);
constexpr size_t DBG_MAX_HELD_LINES = 1000;  // per severity; the oldest go first

constexpr std::array<std::string_view, DBG_SEVERITIES> DBG_PREFIXES = {"(I) ", "(W) ", "(E) ", "(S) "};
constexpr std::array<std::string_view, DBG_SEVERITIES> DBG_SEVERITY_NAMES = {"INFO", "WARN", "ERROR", "SEVERE"};
constexpr std::array<std::string_view, DBG_CATEGORIES> DBG_CATEGORY_NAMES = {
    "Main", "Server", "Temp", "Pathing", "Player", "World", "System", "Deferred", "Localization", "IAP", "Omniata"};

using DebugUtilPref = DBG::DebugUtilPref;
using DebugLogSettings = DBG::DebugLogSettings;

// Only the console and the held lines have a lock. Settings, preferences and loggers are plain
// fields, to be set up before other threads log.
struct DebugState {
    std::atomic<bool> isInitialized = false;
    std::array<std::array<DebugLogSettings, DBG_SEVERITIES>, DBG_CATEGORIES> m_LogSettings;
    DebugLogSettings m_DefaultSetting{true, false, false};
    DebugLogSettings m_ShowDeferredSetting{false, true, false};
    DebugLogSettings m_SevereSetting{true, true, true};
    DBG::LoggerFunction m_ServerLogger, m_FileLogger, m_ErrorDisplay, m_SevereDisplay;
    bool (*isFileListening)() = nullptr;
    std::recursive_mutex consoleLock;  // any thread logs, and a console may do so itself
    std::function<void(DBG::LogSeverity, const std::string&)> console;
    std::atomic<int32_t> m_updateNum = 0;
    // SEVERE has no place here nor among the held lines, so code must rule it out before it uses a
    // severity as index.
    std::array<DebugUtilPref, 3> shouldShow{};  // info, warn, error
    bool m_logToDebugBridge = false;
    bool m_logEventHistoryToDebugBridge = false;

    std::mutex heldLock;  // lines are held back on any thread
    std::array<std::deque<std::string>, 3> m_deferredMessages;
};

DebugState& Debug() {
    static auto* state = new DebugState;  // never destroyed: others may log while the process ends
    return *state;
}

size_t DebugIndex(auto value) {
    return static_cast<size_t>(value);
}

DebugUtilPref& ShouldShow(DBG::LogSeverity severity) {
    return Debug().shouldShow[DebugIndex(severity)];
}

// An unknown text, also one in lower case, leaves the preference as it was.
void SetDebugPreference(DBG::LogSeverity severity, std::string_view text) {
    if (text == "NORMAL") ShouldShow(severity) = DebugUtilPref::NORMAL;
    if (text == "SHOW_ALL") ShouldShow(severity) = DebugUtilPref::SHOW_ALL;
    if (text == "SHOW_NONE") ShouldShow(severity) = DebugUtilPref::SHOW_NONE;
}

// SEVERE comes before the category, and Deferred before the table, so what AddLogSetting stores
// for these two is never read.
DebugLogSettings DebugSettingOf(DBG::LogSeverity severity, DBG::Category category) {
    if (severity == DBG::SEVERE) return Debug().m_SevereSetting;
    if (category == DBG::Deferred) return Debug().m_ShowDeferredSetting;
    return Debug().m_LogSettings[DebugIndex(category)][DebugIndex(severity)];
}

bool IsForConsole(DBG::LogSeverity severity, const DebugLogSettings& setting) {
    if (severity == DBG::INFO && Util::IsShipBuild()) return false;
    // The test for ERROR must stand before ShouldShow, which has no entry for SEVERE. SHOW_NONE
    // plays no part here: such a line still counts as meant for the console, and ShowOnConsole
    // holds it back.
    return setting.ShouldLogToOutput || severity >= DBG::ERROR || ShouldShow(severity) == DebugUtilPref::SHOW_ALL;
}

void HoldLine(DBG::LogSeverity severity, const std::string& line) {
    std::lock_guard guard(Debug().heldLock);
    auto& held = Debug().m_deferredMessages[DebugIndex(severity)];
    if (held.size() >= DBG_MAX_HELD_LINES) held.pop_front();
    held.push_back(line);
}

size_t HeldLines(DBG::LogSeverity severity) {
    std::lock_guard guard(Debug().heldLock);
    return Debug().m_deferredMessages[DebugIndex(severity)].size();
}

// The addresses of requests carry the session's token, and an error may quote one.
std::string WithoutSessionTokens(std::string_view message) {
    std::string text(message);
    for (const std::string_view key : {"?token=", "&token="}) {
        // The search goes on behind the key just found, so it ends although the key stays in the
        // text. "?token=abc&x=1" becomes "?token=***&x=1".
        for (size_t at = text.find(key); at != std::string::npos; at = text.find(key, at)) {
            at += key.size();
            // Without a closing character the length becomes huge, and replace cuts it off at the
            // end of the text.
            text.replace(at, text.find_first_of("&\" \n", at) - at, "***");
        }
    }
    return text;
}

void ShowError(const std::string& line) {
    if (!Debug().m_ErrorDisplay || !Util::HasDeveloperTools()) return;
    if (Application().IsMainThread()) {
        Debug().m_ErrorDisplay(line);
    } else {
        // The line is copied into the task, because the caller's string may be gone when the main
        // thread runs it.
        MainThreadQueue::Enqueue([line] { Debug().m_ErrorDisplay(line); });
    }
}

void ShowOnConsole(DBG::LogSeverity severity, const std::string& line) {
    // Holding back concerns the console alone; file and server still get the line from
    // LogPreFormatted.
    if (severity != DBG::SEVERE && ShouldShow(severity) == DebugUtilPref::SHOW_NONE) {
        HoldLine(severity, line);
        return;
    }
    DBG::WriteToConsole(severity, line);
    if (severity == DBG::ERROR) ShowError(line);
}

}  // namespace

std::string_view ToText(DBG::LogSeverity severity) {
    return DBG_SEVERITY_NAMES.at(DebugIndex(severity));
}
std::string_view ToText(DBG::Category category) {
    return DBG_CATEGORY_NAMES.at(DebugIndex(category));
}

// Puts the default into the whole table, so AddLogSetting has to come afterwards. Loggers, console
// and preferences stay as they are.
void DBG::StaticInit() {
    DebugState& debug = Debug();
    for (auto& row : debug.m_LogSettings) row.fill(debug.m_DefaultSetting);
    {
        std::lock_guard guard(debug.heldLock);
        for (auto& held : debug.m_deferredMessages) held.clear();
    }
    debug.m_updateNum = 0;
    // Set last, so that a thread which logs meanwhile takes the direct way to the console and
    // doesn't read a half-filled table.
    debug.isInitialized = true;
}

// Goes back to the state before StaticInit: later messages are written directly, and to stderr,
// since the console is gone too.
void DBG::Reset() {
    DebugState& debug = Debug();
    StaticInit();
    debug.isInitialized = false;
    debug.m_ServerLogger = debug.m_FileLogger = debug.m_ErrorDisplay = debug.m_SevereDisplay = nullptr;
    debug.isFileListening = nullptr;
    SetConsole(nullptr);
    debug.shouldShow.fill(DebugUtilPref::NORMAL);
    debug.m_logToDebugBridge = debug.m_logEventHistoryToDebugBridge = false;
    DBGReports::Reset();
}

void DBG::AddLogSetting(Category category, DebugLogSettings info, DebugLogSettings warn, DebugLogSettings error) {
    // The fourth entry only fills the row, because SEVERE has a fixed setting. A category out of
    // range throws.
    Debug().m_LogSettings.at(DebugIndex(category)) = {info, warn, error, error};
}

void DBG::SetShowInfo(std::string_view preference) {
    SetDebugPreference(INFO, preference);
}
void DBG::SetShowWarn(std::string_view preference) {
    SetDebugPreference(WARN, preference);
}
void DBG::SetShowError(std::string_view preference) {
    SetDebugPreference(ERROR, preference);
}

void DBG::SetServerLogger(LoggerFunction logger) {
    Debug().m_ServerLogger = std::move(logger);
}
// Without isListening the file logger counts as listening. The answer only helps IsWanted to skip
// INFO lines early; a line that got through is handed over without asking again.
void DBG::SetFileLogger(LoggerFunction logger, bool (*isListening)()) {
    Debug().m_FileLogger = std::move(logger);
    Debug().isFileListening = isListening;
}
void DBG::SetErrorDisplay(LoggerFunction display) {
    Debug().m_ErrorDisplay = std::move(display);
}
void DBG::SetSevereDisplay(LoggerFunction display) {
    Debug().m_SevereDisplay = std::move(display);
}
void DBG::SetConsole(std::function<void(LogSeverity, const std::string&)> console) {
    const std::lock_guard guard(Debug().consoleLock);
    Debug().console = std::move(console);
}

void DBG::WriteToConsole(LogSeverity severity, const std::string& line) {
    const std::string text = engine::ReplaceControlCharacters(line, '?', "\n\t");
    // Held during the call, so that lines of several threads don't mix and SetConsole can't
    // replace the function while it runs.
    const std::lock_guard guard(Debug().consoleLock);
    if (Debug().console) {
        Debug().console(severity, text);
    } else {
        std::fprintf(stderr, "%s\n", text.c_str());
    }
}

void DBG::Update() {
    ++Debug().m_updateNum;
}

bool DBG::IsWanted(LogSeverity severity, Category category) {
    DebugState& debug = Debug();
    // Only INFO can be unwanted. Warnings and errors have to get through even without a target,
    // since LogWithFields also puts them into the reports.
    if (severity != INFO || !debug.isInitialized) return true;
    const DebugLogSettings setting = DebugSettingOf(severity, category);
    return IsForConsole(severity, setting) || (setting.ShouldLogToServer && debug.m_ServerLogger) ||
           (setting.ShouldLogToFile && debug.m_FileLogger && (!debug.isFileListening || debug.isFileListening()));
}

void DBG::Log(std::string_view message, LogSeverity severity, Category category) {
    LogWithFields(message, {}, severity, category);
}

void DBG::LogWithFields(std::string_view text, const SplunkFields& fields, LogSeverity severity, Category category) {
    if (!Debug().isInitialized) {
        // No settings exist yet, so neither prefix, update number nor report is added; the tokens
        // are still removed.
        WriteToConsole(severity, WithoutSessionTokens(text) + DBGReports::FieldsText(fields));
        return;
    }
    if (!IsWanted(severity, category)) return;
    const std::string message = WithoutSessionTokens(text);
    std::string line(DBG_PREFIXES.at(DebugIndex(severity)));
    line += message;
    line += DBGReports::FieldsText(fields);
    // The number of Update calls so far shows which lines belong to the same step: "(W) Late
    // [U:12]".
    line += " [U:" + std::to_string(Debug().m_updateNum) + "]";
    // The batch gets the message without prefix and number, and the fields separately. Temp lines
    // stay out of it, as do those of other threads.
    if (severity != INFO && category != Temp && Application().IsMainThread()) {
        DBGReports::AddToBatch(message, severity, category, fields);
    }
    LogPreFormatted(line, severity, category);
}

// Sends the line as it is: tokens must be removed beforehand. The three targets are independent,
// so one line may reach several.
void DBG::LogPreFormatted(const std::string& line, LogSeverity severity, Category category) {
    const DebugLogSettings setting = DebugSettingOf(severity, category);
    if (IsForConsole(severity, setting)) ShowOnConsole(severity, line);
    if (setting.ShouldLogToFile && Debug().m_FileLogger) Debug().m_FileLogger(line);
    if (setting.ShouldLogToServer && Debug().m_ServerLogger) Debug().m_ServerLogger(line);
}

bool DBG::HasDeferredMessages() {
    return HeldLines(INFO) + HeldLines(WARN) > 0;
}
bool DBG::HasDeferredErrors() {
    return HeldLines(ERROR) > 0;
}

// The lines come out by severity, first INFO, then WARN, then ERROR, and in their old order only
// within each.
void DBG::DumpDeferredMessages() {
    const auto remembered = Debug().shouldShow;
    // With SHOW_NONE still in force, ShowOnConsole would put the lines straight back among the
    // held ones.
    Debug().shouldShow.fill(DebugUtilPref::SHOW_ALL);
    for (const LogSeverity severity : {INFO, WARN, ERROR}) {
        std::deque<std::string> held;
        {
            std::lock_guard guard(Debug().heldLock);
            // The lines are taken out under the lock but logged without it, so other threads can
            // hold lines meanwhile, and a console that logs can't block itself on this lock.
            held.swap(Debug().m_deferredMessages[DebugIndex(severity)]);
        }
        for (const std::string& line : held) LogPreFormatted(line, severity, Deferred);
    }
    Debug().shouldShow = remembered;
}

// Only logs the failure and returns, so the code behind the assert still runs.
void DBG::ReportFailedAssert(std::string_view info, const std::source_location& caller) {
    Log(TextFormat::Format("Assert fail: {0} at {1} in {2}:{3}.\n", info, caller.function_name(), caller.file_name(),
                           caller.line()),
        ERROR);
}

void DBG::EnableDebugBridge(const void* bridge) {
    // Only whether there is a bridge is remembered; the pointer isn't kept, so its owner may free
    // it at any time.
    Debug().m_logToDebugBridge = bridge != nullptr;
}
bool DBG::ShouldLogToDebugBridge() {
    return Debug().m_logToDebugBridge;
}
bool DBG::ShouldLogEventHistoryToDebugBridge() {
    return Debug().m_logEventHistoryToDebugBridge;
}
void DBG::ShouldLogEventHistoryToDebugBridge(bool value) {
    Debug().m_logEventHistoryToDebugBridge = value;
}

}  // namespace game
