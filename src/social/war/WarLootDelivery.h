#pragma once

namespace game {

class EntityController;
class JsonValue;

// The loot of wars that are over, on its way into the command post. The server repeats it in each sync until a save
// arrives that has it in the building. So it is added to what the player's own game has there, and neither a collection
// during a sync nor a crash doubles or loses it. A delivery is {"war", "loot": amounts by resource}.
namespace WarLootDelivery {

void TakeFromSync(const JsonValue& deliveries, bool isFirstSync);
void StoreIn(EntityController& post);  // what has come, once the city stands

}  // namespace WarLootDelivery
}  // namespace game
