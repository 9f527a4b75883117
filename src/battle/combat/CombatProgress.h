#pragma once

#include "config/tags/TagEnum.h"

// Counts combat for the local player's events and quests. This is the only part of combat that knows the local player,
// and it never affects the battle.
namespace game::CombatProgress {

void Count(TagEnum eventStat, int amount);  // in attacks on real players only
void CountTacticCast(int popValue);         // not in replays and friendly battles

}  // namespace game::CombatProgress
