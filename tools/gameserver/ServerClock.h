#pragma once

#include <cstdint>
#include <optional>

#include "Database.h"

namespace gameserver {

// The server's time, in milliseconds since 1970. It never runs backwards, and while the server runs, changes of the
// machine's clock don't move it: it counts the time since then. A restart goes on from the last time, or from the
// machine's clock if that is later. Use it under the server's lock.
class ServerClock {
  public:
    explicit ServerClock(Database& database);

    int64_t Follow(int64_t machineTime, int64_t sinceBoot);
    // For a driven clock, whose requests may arrive a little out of order.
    int64_t Raise(int64_t time);
    void Save();  // inside a transaction that will be committed

  private:
    Database& m_database;
    int64_t m_last = 0;
    int64_t m_offset = 0;             // to the machine's clock
    std::optional<int64_t> m_atBoot;  // the time at which the machine was started
};

double SecondsOfWork();  // processor time of this thread

}  // namespace gameserver
