#pragma once

#include <cstdint>
#include <span>
#include <string_view>

namespace game {

struct DeltaConfig;

// Gives the home player the rewards of a quest or an achievement, with an earn event for each resource.
// `source` is "quest" or "achievement"; `name` and `level` say which.
void PayGoalRewards(std::span<const DeltaConfig> rewards, std::string_view source, std::string_view name,
                    int32_t level);

}  // namespace game
