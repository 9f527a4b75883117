#pragma once

#include <cstdint>

#include "battle/session/BattleMgr.h"

// The lists of units and tactics in the result windows. Each adds one copy of the slot template per kind below the
// parent, and adds the counts that it shows to the counter.
//
// A slot has the children "FrontSprite" and "LostAmount"; one for tactics also "TextBackingSprite" and
// "TroopFlagContainer" with a "TroopSprite".
namespace game::Util {

void DisplayTroopsOnResultWin(const BattleMgr::Counts& troops, const BattleMgr::Counts& mercenaries,
                              const BattleMgr::DonatedCounts& donatedTroops, engine::SceneObject& parent,
                              engine::SceneObject& slotTemplate, const PlayerModel& player, int32_t& counter);
void DisplaySpellsOnResultWin(const BattleMgr::Counts& tactics, engine::SceneObject& parent,
                              engine::SceneObject& slotTemplate, const PlayerModel& player, int32_t& counter);
void DisplaySpellsOnResultWin(const BattleMgr::Counts& tactics, engine::SceneObject& parent,
                              engine::SceneObject& slotTemplate, const PlayerModel& player);

}  // namespace game::Util
