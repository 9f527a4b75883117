#pragma once

#include <cstdint>
#include <vector>

namespace game {

class JsonValue;
class PlayerModel;
struct TreasurePassEventConfig;

// The treasure passes that the player hasn't bought yet.
namespace Util {

int32_t GetNumUnpurchasedTreasurePasses();
const TreasurePassEventConfig* GetHighestPriorityTreasurePassConfig();  // null without any
std::vector<const TreasurePassEventConfig*> GetPrioritizedListOfTreasurePassConfig();
bool RemoveTreasurePassHashes(const JsonValue& hashes);  // false: there was none of them

}  // namespace Util

namespace TreasurePasses {

// Takes in the offers of a sync or login reply, and drops those that it says are over.
void Sync(PlayerModel& player, const JsonValue& reply);

}  // namespace TreasurePasses
}  // namespace game
