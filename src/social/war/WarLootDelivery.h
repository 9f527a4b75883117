#pragma once

namespace game {

class EntityController;
class JsonValue;

// Moves the loot of finished wars into the command post. The server repeats a delivery in each sync until it gets a
// save that includes it. Each delivery is added to the building's local amounts exactly once, so neither collecting
// during a sync nor a crash duplicates or loses loot. A delivery is {"war", "loot": amounts by resource}.
namespace WarLootDelivery {

void TakeFromSync(const JsonValue& deliveries, bool isFirstSync);
void StoreIn(EntityController& post);  // what has come, once the city stands

}  // namespace WarLootDelivery
}  // namespace game
