#include "liveops/store/VideoRewardConfig.h"

#include "core/io/JsonValue.h"

namespace game {

std::vector<VideoRewardConfig> VideoRewardConfig::GetManyByServer(const JsonValue& rewards) {
    std::vector<VideoRewardConfig> configs;
    for (const JsonValue& record : rewards.Items())
        configs.push_back({record["tag"].ToText(), record["level"].ToInt(), record["amount"].ToInt()});
    return configs;
}

}  // namespace game
