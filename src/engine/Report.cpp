/*
 * Passes each message to one shared sink, or falls back to stderr while there is none; a lock
 * guards the sink's replacement and copying.
 */
#include "engine/Report.h"

#include <cstdio>
#include <mutex>

#include "engine/ControlCharacters.h"

namespace engine {
namespace {

struct ReportState {
    std::mutex lock;
    ReportSink sink;
};
ReportState& Reports() {
    static auto* state = new ReportState;
    return *state;
}

}  // namespace

void SetReportSink(ReportSink sink) {
    std::lock_guard guard(Reports().lock);
    Reports().sink = std::move(sink);
}

void Report(Severity severity, std::string_view message) {
    // The sink is copied and then called outside the lock: the mutex isn't recursive, so a sink
    // that calls SetReportSink() would otherwise deadlock.
    ReportSink sink;
    {
        std::lock_guard guard(Reports().lock);
        sink = Reports().sink;
    }
    if (sink) {
        sink(severity, std::string(message));
    } else if (severity != Severity::Info) {
        std::fprintf(stderr, "%s\n", ReplaceControlCharacters(std::string(message), '?', "\n\t").c_str());
    }
}

void ReportException(std::string_view place, std::string_view what) {
    Report(Severity::Exception, "An error ended " + std::string(place) + ": " + std::string(what));
}

}  // namespace engine
