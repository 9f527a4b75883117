#pragma once

#include <cstdint>

#include "Database.h"

namespace gameserver {

// The server's time, in milliseconds since 1970. It never runs backwards: when the machine's clock is set back, the
// time goes on from where it was, also over a restart. Use it under the server's lock.
class ServerClock {
  public:
    explicit ServerClock(Database& database);

    int64_t Follow(int64_t machineTime);
    // For a driven clock, whose requests may arrive a little out of order.
    int64_t Raise(int64_t time);
    void Save();  // inside a transaction that will be committed

  private:
    Database& m_database;
    int64_t m_last = 0, m_offset = 0;
};

double SecondsOfWork();  // processor time of this thread

}  // namespace gameserver
