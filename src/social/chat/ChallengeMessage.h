#pragma once

#include <cstdint>
#include <string>

#include "engine/Pending.h"

namespace game {

// A message in the alliance's chat that invites the others to a friendly battle.
struct ChallengeMessage {
    PENDING("alliances: the rest of a challenge in the chat");
    std::string messageId;
    int32_t senderId = -1, allianceId = -1;
    bool isUpdating = false;  // a battle for it is being set up
};

}  // namespace game
