/*
 * Answers for treasure passes with fixed results: the count of unpurchased ones is 0, and a sync
 * leaves player and reply untouched.
 */
#pragma once

#include <cstdint>

#include "engine/Pending.h"

namespace game {

class JsonValue;
class PlayerModel;

namespace Util {

PENDING("passes of the crown dock");
inline int32_t GetNumUnpurchasedTreasurePasses() {
    return 0;
}

}  // namespace Util

namespace TreasurePasses {

PENDING("passes of the crown dock: their offers come and go with the sync");
inline void Sync(PlayerModel&, const JsonValue& /*reply*/) {}

}  // namespace TreasurePasses
}  // namespace game
