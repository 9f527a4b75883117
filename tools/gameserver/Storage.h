#pragma once

#include <cstdint>

#include "Database.h"

namespace gameserver {

// How much a player has stored. The database keeps count by itself, whoever writes.
class StorageLimit {
  public:
    StorageLimit(Database& database, int64_t player) : m_database(database), m_player(player), m_before(ReadBytes()) {}
    // Whether the player has too much since. Who had so before may still store less.
    bool IsExceeded() const;

  private:
    int64_t ReadBytes() const;

    Database& m_database;
    int64_t m_player, m_before;
};

}  // namespace gameserver
