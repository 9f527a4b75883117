#pragma once

#include <cstdint>

#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
class TroopModel;
enum class TagEnum : uint16_t;

// The consequences of giving a troop to an ally, whatever the way.
namespace TroopDonations {

// Removes the troop from a camp, saves that camp and returns it. Returns null if no camp has such a troop, or while the
// donor is away from home, where the camps belong to somebody else.
engine::Ref<EntityController> TakeFromCamp(TagEnum troop);
void Count(PlayerModel& donor, const TroopModel& troop);  // for quests and events
void Refund(PlayerModel& donor, TagEnum troop);           // a part of its price, if the alliance has that perk

}  // namespace TroopDonations
}  // namespace game
