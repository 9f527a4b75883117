#pragma once

#include "world/upgrades/StatsHelper.h"

namespace game {

class PlayerModel;
struct CoalitionTroopConfig;

// What coalitions give in a war between alliances.
namespace Util {

// Updates the coalitions of the embassy in the shown city, if that city belongs to the player.
void SyncEmbassy(const PlayerModel& player, const TagCounts& coalitionsAndLevels);
// These add the coalitions' effects to the battle's players until the next world is loaded. In a replay, the coalitions
// come from the recording.
void AddProcessAttackerCoalitionWarBattleStats();
void AddProcessDefenderCoalitionWarBattleStats();
// The troops that the coalition sends to a battle; null: none.
const CoalitionTroopConfig* GetCoalitionArmyDescription(TagEnum coalition, int32_t level);

}  // namespace Util
}  // namespace game
