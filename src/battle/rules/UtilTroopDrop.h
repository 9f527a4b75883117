#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

// Where the attacker may drop troops and cast tactics. Positions are game positions.
namespace game::Util {

enum class TroopDropResult : int32_t { CanPlace, NoTroopZone, InvalidLocation };

TroopDropResult CanCastSpell(engine::Vector3 origin);
TroopDropResult CanDropAt(engine::Vector3 origin);  // for drops from the air, which ignore no-troop zones
TroopDropResult CanSupplyHelicopterDeployTroopAt(engine::Vector3 origin);
TroopDropResult CanPlaceTroops(engine::Vector3 origin);
// Tries the squares around the origin, row by row.
bool CanPlaceTroopsNearby(engine::Vector3 origin, engine::Vector3& newPos, int32_t scanMagnitude);

bool IsValidSupportHelicopterDeployType(TagEnum tagID);
int32_t GetMinValidSupplyHelicopterDeployTroopValueOnTray();  // the smallest housing cost; 0 without such a troop

}  // namespace game::Util
