#include "engine/Report.h"

#include <cstdio>
#include <memory>
#include <mutex>

namespace engine {
namespace {

std::mutex s_reportLock;
std::shared_ptr<ReportSink> s_reportSink;

const char* SeverityName(Severity severity) {
    return severity == Severity::Error ? "error" : severity == Severity::Warning ? "warning" : "info";
}

}  // namespace

void Report(Severity severity, std::string_view message) {
    std::shared_ptr<ReportSink> sink;
    {
        std::lock_guard lock(s_reportLock);
        sink = s_reportSink;
    }
    // Outside the lock: a sink may report something itself, or replace itself.
    if (sink && *sink) return (*sink)(severity, message);
    std::fprintf(stderr, "%s: %.*s\n", SeverityName(severity), static_cast<int>(message.size()), message.data());
}

ReportSink SetReportSink(ReportSink sink) {
    auto next = std::make_shared<ReportSink>(std::move(sink));
    std::lock_guard lock(s_reportLock);
    next.swap(s_reportSink);
    return next ? *next : ReportSink();
}

}  // namespace engine
