#pragma once

#include <cstdint>
#include <memory>
#include <string>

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
    int32_t replayId = 0, replayVer = 0;
    std::string replayUrl;

    // None for a record that can't be read.
    static std::shared_ptr<AttackHistoryData> FromServer(const JsonValue& record);
};

namespace Util {
// The line by which the log collector finds an attack's replay.
std::string CreateReplayLog(const AttackHistoryData& attack);
}  // namespace Util

}  // namespace game
