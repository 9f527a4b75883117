#include "ServerClock.h"

#include <algorithm>
#include <ctime>

namespace gameserver {

static const Schema CLOCK_SCHEMA = {
    "CREATE TABLE IF NOT EXISTS clock (id INTEGER PRIMARY KEY, last INTEGER NOT NULL, offset INTEGER NOT NULL)"};

ServerClock::ServerClock(Database& database) : m_database(database) {
    auto rows = database.Query("SELECT last, offset FROM clock");
    if (!rows.Next()) return;
    m_last = rows.Number(0);
    m_offset = rows.Number(1);
}

int64_t ServerClock::Follow(int64_t machineTime, int64_t sinceBoot) {
    if (!m_atBoot) {
        // A machine's clock that is behind the last time is still as wrong as it was then. Otherwise it was put right.
        const int64_t offset = machineTime < m_last ? m_offset : 0;
        m_atBoot = std::max(m_last, machineTime + offset) - sinceBoot;
    }
    m_last = *m_atBoot + sinceBoot;
    m_offset = std::max<int64_t>(0, m_last - machineTime);  // becomes smaller when a wrong clock is put right
    return m_last;
}

int64_t ServerClock::Raise(int64_t time) {
    return m_last = std::max(m_last, time);
}

void ServerClock::Save() {
    m_database.Run("INSERT OR REPLACE INTO clock VALUES (1, ?, ?)", m_last, m_offset);
}

// Limits are in processor time, because the clock says little on a busy machine.
double SecondsOfWork() {
    timespec used{};
    ::clock_gettime(CLOCK_THREAD_CPUTIME_ID, &used);
    return static_cast<double>(used.tv_sec) + static_cast<double>(used.tv_nsec) * 1e-9;
}

}  // namespace gameserver
