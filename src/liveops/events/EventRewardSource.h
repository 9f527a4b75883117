#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// Where a reward of the live event comes from. Its id is that of the track's step or of the stage.
enum class EventRewardSource : int32_t {
    NONE = 0,
    REWARD_TRACK = 1,
    STAGE = 2,
    GLOBAL_LEADERBOARD = 3,
    GROUP_LEADERBOARD = 4
};

std::string_view ToText(EventRewardSource source);  // the server's name for it
bool FromText(std::string_view name, EventRewardSource& source);

}  // namespace game
