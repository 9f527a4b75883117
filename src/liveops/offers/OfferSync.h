#pragma once

namespace game {

class JsonValue;
class PlayerModel;

// Takes in the offers of a sync or login reply. The server sends what the client lacks, or what has changed for this
// player, and the hashes of what is over.
struct OfferSync {
    static inline bool isTakingPart = true;  // scenarios about other things meet no offers
    static void Apply(PlayerModel& pm, const JsonValue& data);
};

}  // namespace game
