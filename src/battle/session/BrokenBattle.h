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

// Makes up at the next start for what the battle's end would have settled and shown.
void Settle(PlayerModel& player, const std::string& loot);

}  // namespace game::BrokenBattle
