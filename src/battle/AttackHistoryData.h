#pragma once

#include <cstdint>
#include <memory>

#include "engine/Pending.h"
#include "server/PlayerID.h"

namespace game {

class JsonValue;

// One attack as the server remembers it.
class AttackHistoryData {
  public:
    PENDING("the attack history: the rest of a record");
    PlayerID attacker, attackee;
    double attackTime = 0;
    int32_t starsWon = -1;  // by the attacker
    bool isWorldWar = false;
    bool seen = false;  // the defender's game has shown it

    // None for a record that can't be read.
    static std::shared_ptr<AttackHistoryData> FromServer(const JsonValue& record);
};

}  // namespace game
