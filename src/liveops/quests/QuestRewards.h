#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

namespace game {

struct DeltaConfig;

// Whether the storages can take the rewards of a quest or an achievement. If not, the player is told, and claims them
// later. A guided sequence can't go on without the claim.
bool HasRoomForGoalRewards(std::span<const DeltaConfig> rewards);
// Gives the home player the rewards, with an earn event for each resource. `source` is "quest" or "achievement"; `name`
// and `level` say which. Returns what has arrived.
std::vector<DeltaConfig> PayGoalRewards(std::span<const DeltaConfig> rewards, std::string_view source,
                                        std::string_view name, int32_t level);

}  // namespace game
