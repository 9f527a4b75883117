#pragma once

#include "Service.h"

namespace gameserver {

// Limits how much a player stores. Database triggers count the bytes, whoever writes them. Every request that may store
// something for a player goes through here, and is declined if there is too much afterwards. As with any refusal, the
// transaction must not be committed then. A player who already had too much may still store less.
Reply HandleWithinStorage(Handler handler, Call& call);
int64_t ReadStoredBytes(Database& database, int64_t player);

}  // namespace gameserver
