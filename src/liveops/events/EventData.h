#pragma once

#include <cstdint>
#include <memory>
#include <set>
#include <string>
#include <utility>

#include "config/tags/TagEnum.h"
#include "core/EventRequirement.h"
#include "core/io/JsonValue.h"
#include "engine/Pending.h"
#include "player/server/ServerAuthStat.h"

namespace game {

struct EventConfig;

// A player's progress in the live event.
class EventData {
  public:
    explicit EventData(std::shared_ptr<const EventConfig> event = {}) : m_event(std::move(event)) {}

    std::set<EventRequirement> RequirementTokens;  // what was bought for it
    ServerAuthStat EventXp, RewardPoints;
    std::string LeaderboardGroup;

    void LoadData(const JsonValue& record) {
        if (record["requirementTokens"].IsList()) RequirementTokens.clear();
        for (const JsonValue& token : record["requirementTokens"].Items())
            if (token.ToText() == "EVENT_PASS") RequirementTokens.insert(EventRequirement::EVENT_PASS);
        if (const auto amount = record["eventXP"].To<int32_t>()) EventXp.Set(*amount);
        if (const auto amount = record["rewardPoints"].To<int32_t>()) RewardPoints.Set(*amount);
        LeaderboardGroup = record["leaderboardGroup"].ToText(LeaderboardGroup);
    }

    PENDING("live events: stages, goals, rewards, and the player's ranks");
    void UpdateEventProgress(TagEnum, int32_t) {}
    int32_t GetGlobalRank() const { return -1; }
    int32_t GetGroupRank() const { return -1; }

  private:
    std::shared_ptr<const EventConfig> m_event;
};

}  // namespace game
