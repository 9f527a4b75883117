#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

// Finding opponents, and the chest that victories over them fill: docs/protocol/matchmaking.md.
namespace game {

class JsonValue;

struct AttackCandidate {
    int32_t id = -1;
    std::string name;
    int32_t rating = 0;
    std::vector<int32_t> ratingDeltas;  // for one to five stars
    int32_t lossDelta = 0;
};

struct VictoryReward {
    std::string key;  // a resource, or an inventory key
    int32_t amount = 0;

    // An amount that isn't a positive 32-bit number is left out.
    static std::vector<VictoryReward> ListFrom(const JsonValue& amounts);
};

namespace ServerHVMREST {

// The server holds the players that it offers. No list, as opposed to an empty one, means that the search has failed.
void FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                        std::function<void(const std::optional<std::vector<AttackCandidate>>&)> OnComplete);
void UnlockPeopleForAttack(const std::vector<int32_t>& players);
// Has the server hold one particular player, for a revenge.
void TryToStartAttack(int32_t targetId, std::function<void(bool isHeld)> OnComplete);

void GetVictoryBonusRewards(std::function<void(const std::vector<VictoryReward>&)> OnComplete);
// Answers "resetTime", in seconds, and the "mailbox" in which the reward now lies; null after a failure.
void ClaimVictoryBonusReward(const std::string& rewardType, std::function<void(const JsonValue& data)> OnComplete);

}  // namespace ServerHVMREST
}  // namespace game
