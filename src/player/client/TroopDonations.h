#pragma once

#include <cstdint>

#include "engine/Ref.h"

namespace game {

class EntityController;
class PlayerModel;
class TroopModel;
enum class TagEnum : uint16_t;

// What follows for a player who has given a troop to an ally, in whichever way.
namespace TroopDonations {

// The camp that has lost one, and is saved; missing if the army has none left. While the donor is away, the camps in
// sight are somebody else's, and the troop stays.
engine::Ref<EntityController> TakeFromCamp(TagEnum troop);
void Count(PlayerModel& donor, const TroopModel& troop);  // for quests and events
void Refund(PlayerModel& donor, TagEnum troop);           // a part of its price, if the alliance has that perk

}  // namespace TroopDonations
}  // namespace game
