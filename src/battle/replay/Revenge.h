#pragma once

#include <cstdint>

#include "server/PlayerID.h"
#include "world/upgrades/DeltaConfig.h"

// The defender's options after an attack: revenge, and claiming the defence reward.
namespace game {

class AttackHistoryData;

namespace Revenge {

bool IsOffered(const AttackHistoryData& defense);
// Checks the opponent, has the server hold the city and attacks it. A refusal shows its reason in a banner.
void Start(const PlayerID& opponent);

}  // namespace Revenge

namespace DefenseReward {

// The crowns, and the refunded share of the loot. Empty once the record is redeemed.
std::vector<DeltaConfig> Get(const AttackHistoryData& defense);
// The goods and the mark on the record travel in one batch. False when there is nothing to claim, or
// no room for it, which the player is told.
bool Claim(AttackHistoryData& defense);

}  // namespace DefenseReward
}  // namespace game
