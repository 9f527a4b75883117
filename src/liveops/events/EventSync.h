#pragma once

namespace game {

class JsonValue;
class PlayerModel;

// Takes in the live event of a sync or login reply, and the player's record in it. The server sends the event when it
// is new or has changed, and null when it is over.
struct EventSync {
    static inline bool isTakingPart = true;  // scenarios play without events, unless they ask for them

    static void Apply(PlayerModel& player, const JsonValue& reply);
};

}  // namespace game
