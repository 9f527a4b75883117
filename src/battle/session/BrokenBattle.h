#pragma once

#include <string>

#include "world/upgrades/StatsHelper.h"

namespace game {
class PlayerModel;
}

// A battle that the end of the game has cut short.
namespace game::BrokenBattle {

// The units that were missing in the camps when these were loaded, until ClientModel::ProcessBattleConsumptionHistory.
TagCounts& Lost();

// Called at the next start. It settles and shows what the end of the battle would have.
void Settle(PlayerModel& player, const std::string& loot);

}  // namespace game::BrokenBattle
