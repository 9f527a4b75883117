#pragma once

#include <functional>
#include <string_view>

// Where the engine layer tells what went wrong. The game's logger installs itself as the sink; before that, and
// without one, messages go to the standard error stream. Callable from every thread; a sink must be too.
namespace engine {

enum class Severity { Info, Warning, Error };

using ReportSink = std::function<void(Severity, std::string_view message)>;

void Report(Severity severity, std::string_view message);

// Returns the sink that was in place. An empty one restores the standard error stream.
ReportSink SetReportSink(ReportSink sink);

}  // namespace engine
