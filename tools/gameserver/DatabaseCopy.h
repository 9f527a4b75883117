#pragma once

#include <string>

#include "Database.h"

// The server keeps a copy of the players' database from its last clean start or stop, and falls back on it when the
// database is missing, empty or damaged.
namespace gameserver {

// Returns the path of a sound database in the folder. A damaged one is kept aside. After a restore, each player's next
// login says so.
std::string RecoverDatabase(const std::string& folder);
// A failure is logged, and leaves the older copy.
void CopyDatabase(Database& database, const std::string& folder);
// Whether the player has still to hear of a restore. The answer is true only once.
bool TakeRestoreNotice(Database& database, int64_t player);

}  // namespace gameserver
