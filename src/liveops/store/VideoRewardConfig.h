#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace game {

class JsonValue;

// The reward for one of the day's videos.
struct VideoRewardConfig {
    std::string key;
    int32_t level = 0, amount = 0;

    static std::vector<VideoRewardConfig> GetManyByServer(const JsonValue& rewards);
    static void Sync(const JsonValue& rewards);  // those of a sync reply take the place of the last ones
};

}  // namespace game
