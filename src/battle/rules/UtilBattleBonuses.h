#pragma once

#include "world/upgrades/StatsHelper.h"

namespace game {

class PlayerModel;
struct CoalitionTroopConfig;

// What coalitions give in a war between alliances.
namespace Util {

// The player's embassy, if it is the one that is shown, gets these flags.
void SyncEmbassy(const PlayerModel& player, const TagCounts& coalitionsAndLevels);
// To the players of the battle, until the next world is loaded. A replay knows what they had.
void AddProcessAttackerCoalitionWarBattleStats();
void AddProcessDefenderCoalitionWarBattleStats();
// The troops that the coalition sends to a battle; null: none.
const CoalitionTroopConfig* GetCoalitionArmyDescription(TagEnum coalition, int32_t level);

}  // namespace Util
}  // namespace game
