#pragma once

#include "world/upgrades/StatsHelper.h"

namespace game {

class PlayerModel;

// What coalitions give in a war between alliances.
namespace Util {

// The player's embassy, if it is the one that is shown, gets these flags.
void SyncEmbassy(const PlayerModel& player, const TagCounts& coalitionsAndLevels);
// To the players of the battle, until the next world is loaded. A replay knows what they had.
void AddProcessAttackerCoalitionWarBattleStats();
void AddProcessDefenderCoalitionWarBattleStats();

}  // namespace Util
}  // namespace game
