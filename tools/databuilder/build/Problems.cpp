/*
 * Guards the messages with a mutex, so that parallel jobs can report at once; All returns a copy
 * that is read without the lock.
 */
#include "build/Problems.h"

namespace databuilder {

void Problems::Add(const std::string& file, const std::string& entry, const std::string& message) {
    std::lock_guard lock(m_mutex);
    m_messages.push_back(file + ": " + (entry.empty() ? "" : entry + ": ") + message);
}

bool Problems::Any() const {
    std::lock_guard lock(m_mutex);
    return !m_messages.empty();
}

std::vector<std::string> Problems::All() const {
    std::lock_guard lock(m_mutex);
    return m_messages;
}

}  // namespace databuilder
