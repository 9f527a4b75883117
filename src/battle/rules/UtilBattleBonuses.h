#pragma once

#include "engine/Pending.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

class PlayerModel;

// Battle bonuses from blessings and coalitions.
namespace Util {

PENDING("coalitions: the embassy's flags, the bonuses of a war");
inline void SyncEmbassy(const PlayerModel&, const TagCounts& /*coalitionsAndLevels*/) {}
inline void AddProcessAttackerCoalitionWarBattleStats() {}
inline void AddProcessDefenderCoalitionWarBattleStats() {}

}  // namespace Util
}  // namespace game
