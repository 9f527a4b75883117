#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace engine {

enum class Severity : uint8_t { Info, Warning, Error, Exception };

// How the engine layer says what went wrong. Until the game installs its logger, everything from Warning on goes to
// the error stream. May be called on any thread.
void Report(Severity severity, std::string_view message);
void ReportException(std::string_view place, std::string_view what);

using ReportSink = std::function<void(Severity, const std::string& message)>;
void SetReportSink(ReportSink sink);

}  // namespace engine
