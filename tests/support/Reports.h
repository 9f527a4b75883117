/*
 * Installs itself as the engine's report sink, so each report lands in a list in the order of
 * arrival. One mutex guards the list, since reports may come from other threads while a test
 * counts or searches.
 */
#pragma once

#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "engine/Report.h"

namespace tests {

// Collects what the engine reports while it lives, and keeps it off the console.
class Reports {
  public:
    Reports() {
        engine::SetReportSink([this](engine::Severity severity, const std::string& message) {
            std::lock_guard lock(m_lock);
            m_messages.emplace_back(severity, message);
        });
    }
    ~Reports() { engine::SetReportSink(nullptr); }
    // The sink holds `this`: a copy would receive nothing, yet its destructor would remove the
    // sink.
    Reports(const Reports&) = delete;

    int Count(engine::Severity severity) const {
        std::lock_guard lock(m_lock);
        int count = 0;
        // The comparison adds 1 for a match and 0 otherwise.
        for (const auto& message : m_messages) count += message.first == severity;
        return count;
    }
    bool Mention(std::string_view text) const {
        std::lock_guard lock(m_lock);
        for (const auto& message : m_messages)
            if (message.second.find(text) != std::string::npos) return true;
        return false;
    }

  private:
    mutable std::mutex m_lock;
    std::vector<std::pair<engine::Severity, std::string>> m_messages;
};

}  // namespace tests
