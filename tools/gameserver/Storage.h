#pragma once

#include "Service.h"

namespace gameserver {

// How much a player stores has a limit. The database keeps count by itself, whoever writes. Every request of a player
// that may store something goes through here: it is declined when there is too much afterwards. As with any refusal,
// the transaction must not be committed then. Who had too much before may still store less.
Reply HandleWithinStorage(Handler handler, Call& call);

}  // namespace gameserver
