#pragma once

#include <string>

#include "Database.h"

// The server copies the players' database when it starts, once a day, and when it ends. It keeps the last two copies,
// and falls back on the newest sound one when the database, or a player's city in it, is missing, empty or damaged.
namespace gameserver {

std::string DatabasePath(const std::string& folder);
// Returns the path of a sound database in the folder. A damaged one is kept aside. After a restore, each player's next
// login says so.
std::string RecoverDatabase(const std::string& folder);
// Brings back the cities that hold saves which can't be read.
void RecoverCities(Database& database, const std::string& folder);
// Returns whether there is a new copy. A failure is logged, and leaves the older ones.
bool CopyDatabase(Database& database, const std::string& folder);
// Whether the player has still to hear of a restore. The answer is true only once.
bool TakeRestoreNotice(Database& database, int64_t player);

}  // namespace gameserver
