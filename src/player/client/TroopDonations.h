#pragma once

#include <cstdint>

namespace game {

class PlayerModel;
class TroopModel;
enum class TagEnum : uint16_t;

// What follows for a player who has given a troop to an ally, in whichever way.
namespace TroopDonations {

void Count(PlayerModel& donor, const TroopModel& troop);  // for quests and events
void Refund(PlayerModel& donor, TagEnum troop);           // a part of its price, if the alliance has that perk

}  // namespace TroopDonations
}  // namespace game
