#pragma once

#include <cstdint>
#include <string>

namespace game {

struct BXmlNode;

// The rules of recruiting friends: who brings one into the game gets a reward for each age that the friend reaches.
struct RecruitFriendConfig {
    int32_t RecruitLimit = 0;  // friends at once
    int32_t RewardStartAge = 0, RewardEndAge = 0;
    std::string RewardLootTableName;  // a row for each age of the recruiter, a column for each of the friend
    int32_t MinDays = 0;              // days in which a new player can enter a friend's code

    explicit RecruitFriendConfig(const BXmlNode& node);
    int32_t RewardLimit() const { return RewardEndAge - RewardStartAge + 1; }
};

}  // namespace game
