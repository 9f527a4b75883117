#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"

namespace game {
class PlayerModel;
}

// Loot bonuses from research, nations and blessings.
namespace game::Util {

int32_t GetTollBonus(const PlayerModel& player);             // percent
double GetPeaceTreatyBonus(const PlayerModel& player);       // percent of a treaty's length
int32_t GetKoreanResourceRefund(const PlayerModel& player);  // percent of what an attacker takes
double GetQuickVictoryTimeBonus();                           // seconds, for the attacker of the running battle
int32_t GetLeagueBattleRewardWithBonus(TagEnum resource, int32_t amount, bool calculateOil = false);
int32_t GetExpeditionBlessingLevel(TagEnum blessing);  // 1 to 3, by the level of the league dock

}  // namespace game::Util
