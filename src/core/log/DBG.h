#pragma once

#include <concepts>
#include <cstdint>
#include <functional>
#include <source_location>
#include <string>
#include <string_view>

#include "core/log/SplunkData.h"
#include "core/text/TextFormat.h"

namespace game {

// The one way to log:
//
//     DBG::Log("Ready");                                                    INFO, Main
//     DBG::Log("No such building", DBG::WARN, DBG::World);
//     DBG::Log("Loaded {0} of {1:N0}", done, total);                        INFO, Main
//     DBG::Log("Bad level {0}", DBG::ERROR, DBG::Player, level);
//
// A line with values is formatted only if somebody receives it.
struct DBG {
    enum class LogSeverity : int32_t { INFO, WARN, ERROR, SEVERE, NumSeverities };
    enum class Category : int32_t {
        Main,
        Server,
        Temp,
        Pathing,
        Player,
        World,
        System,
        Deferred,
        Localization,
        IAP,
        Omniata,
        NumCategories
    };
    using enum LogSeverity;
    using enum Category;

    // How the lines of one severity are shown: as the settings say, always, or held back.
    enum class DebugUtilPref : int32_t { NORMAL, SHOW_ALL, SHOW_NONE };

    struct DebugLogSettings {
        bool ShouldLogToFile = false;
        bool ShouldLogToOutput = false;
        bool ShouldLogToServer = false;
    };
    using LoggerFunction = std::function<void(const std::string&)>;

    static void StaticInit();
    static void AddLogSetting(Category category, DebugLogSettings info, DebugLogSettings warn, DebugLogSettings error);
    static void SetShowInfo(std::string_view preference);
    static void SetShowWarn(std::string_view preference);
    static void SetShowError(std::string_view preference);

    static void SetServerLogger(LoggerFunction logger);
    // isListening returns whether the logger currently keeps lines. Without it, it always does.
    static void SetFileLogger(LoggerFunction logger, bool (*isListening)() = nullptr);
    static void SetErrorDisplay(LoggerFunction display);
    static void SetSevereDisplay(LoggerFunction display);
    static void SetConsole(std::function<void(LogSeverity, const std::string&)> console);  // empty: the standard error

    static void WriteToConsole(LogSeverity severity, const std::string& text);

    // Passes errors that leave callbacks and tasks of the engine to the unhandled-error report.
    static void RegisterCallback();
    static void UnRegisterCallback();
    static void LogCallback(const std::string& logText, const std::string& stackTrace);

    static void Update();  // once per rendered frame

    static void Log(std::string_view message, LogSeverity severity = INFO, Category category = Main);
    template <class First, class... Rest>
        requires(!std::same_as<First, LogSeverity>)
    static void Log(std::string_view format, const First& first, const Rest&... rest) {
        if (IsWanted(INFO, Main)) Log(TextFormat::Format(format, first, rest...), INFO, Main);
    }
    template <class First, class... Rest>
    static void Log(std::string_view format, LogSeverity severity, Category category, const First& first,
                    const Rest&... rest) {
        if (IsWanted(severity, category)) Log(TextFormat::Format(format, first, rest...), severity, category);
    }
    // The fields become fields of the report to the log collector, and end the line.
    static void LogWithFields(std::string_view message, const SplunkFields& fields, LogSeverity severity,
                              Category category);
    static void LogPreFormatted(const std::string& line, LogSeverity severity, Category category);
    static bool IsWanted(LogSeverity severity, Category category);

    static bool HasDeferredMessages();
    static bool HasDeferredErrors();
    static void DumpDeferredMessages();

    static void AddEventHistory(std::string_view event);

    static void Assert(bool condition, std::string_view info,
                       const std::source_location& caller = std::source_location::current()) {
        if (!condition) ReportFailedAssert(info, caller);
    }
    static void Break() {}
    static void NativeBreakpoint(std::string_view) {}
    static void LogDebugBridgeOnly(std::string_view, LogSeverity) {}
    static void LogNonShipbuild(std::string_view, LogSeverity = INFO, Category = Main) {}
    static void LogTimingToQavix(std::string_view, double, std::string_view) {}
    static void EnableDebugBridge(const void* bridge);
    static bool ShouldLogToDebugBridge();
    static bool ShouldLogEventHistoryToDebugBridge();
    static void ShouldLogEventHistoryToDebugBridge(bool value);

    // Reports to the log collector.
    static SplunkData CreateSplunkLog(std::string_view message, LogSeverity severity, Category category,
                                      const SplunkFields& fields = {});
    static void ProcessSplunkBatch();

    friend std::string_view ToText(LogSeverity severity);
    friend std::string_view ToText(Category category);

    // Forgets everything, as before the first use. For tests.
    static void Reset();

  private:
    static void ReportFailedAssert(std::string_view info, const std::source_location& caller);
};

}  // namespace game
