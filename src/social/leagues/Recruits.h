#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "social/leagues/RecruitFriendConfig.h"
#include "world/items/LootTable.h"

namespace game {

struct RecruitReward {
    bool claimed = false;
    int32_t age = 0;  // that the friend has to reach
    LootItem lootItem;
};

struct Recruit {
    int32_t userId = 0;
    std::string name;
    int32_t age = 0;
    std::vector<RecruitReward> rewards;  // by age

    const RecruitReward* FindReward(int32_t rewardAge) const;
    bool CanClaim(int32_t rewardAge) const;
    bool HasUnclaimedRewards() const;
    bool HasClaimedAllRewards() const;
    bool IsLatestClaimableAge(int32_t rewardAge) const;  // the newest reward that he has reached
};

// The friends whom the player has brought into the game, as the server knows them. The login says whether the feature
// is enabled.
namespace Recruits {

const RecruitFriendConfig& Config();
void GetByServer(const JsonValue& syncReply);

const std::vector<Recruit>& GetAll();
const Recruit* Find(int32_t userId);  // null: an empty place
const std::string& GetRecruitCode();
std::string GetShareRecruitCode();  // the text that is shared
bool CanShowRecruitButton();        // the code of a friend can still be entered
LootItem GetRewardPreview(const Recruit* recruit, int32_t rewardAge);

// A friend whose rewards are all claimed leaves the list.
void ClaimReward(int32_t userId, int32_t age, std::function<void(bool success)> OnComplete);
void AcceptCode(const std::string& code, std::function<void(bool success)> OnComplete);

void UpdateLastSeenRecruitTab();
bool CanShowRecruitNotifPip();  // a reward can be claimed, or the tab hasn't been opened for a while

}  // namespace Recruits
}  // namespace game
