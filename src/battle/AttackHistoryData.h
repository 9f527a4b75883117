#pragma once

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
    bool isWorldWar = false;

    // None for a record that can't be read.
    static std::shared_ptr<AttackHistoryData> FromServer(const JsonValue& record);
};

}  // namespace game
