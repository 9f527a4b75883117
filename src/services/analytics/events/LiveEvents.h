#pragma once

#include <cstdint>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

class Quest;

class ExpeditionEvent : public AnalyticsEventOf<"om_expedition"> {
  public:
    // The general is the expedition's own, or the one who joins or leaves it.
    void Begin(int32_t expedition, TagEnum general = {}) { Send("send", expedition, general); }
    void InstantFinish(int32_t expedition, TagEnum general = {}) { Send("instant_finish", expedition, general); }
    void ReceiveReward(int32_t expedition, TagEnum general = {}) { Send("receive_reward", expedition, general); }
    void Change(int32_t expedition, TagEnum general = {}) { Send("change", expedition, general); }
    void AddGeneral(int32_t expedition, TagEnum general) { Send("add_general", expedition, general); }
    void RemoveGeneral(int32_t expedition, TagEnum general) { Send("remove_general", expedition, general); }

  private:
    void Send(std::string_view action, int32_t expedition, TagEnum general);
};

class QuestEvent : public AnalyticsEventOf<"om_quest"> {
  public:
    void Started(const Quest& quest) { Send("started", quest); }
    void Failed(const Quest& quest) { Send("failed", quest); }
    void Completed(const Quest& quest) { Send("completed", quest); }

  private:
    void Send(std::string_view action, const Quest& quest);
};

// A blessing that a message of the server has placed, changed or removed.
class BlessingEvent : public AnalyticsEventOf<"blessing"> {
  public:
    // The action in lower case: "insert", "update", "delete".
    void Send(std::string_view action, TagEnum kind, std::string_view source, double x, double y);
};

// Details of live events. They are gathered, and never sent by themselves.
class EventEvent : public AnalyticsEventOf<"om_event"> {
  public:
    void BuildingExpired(std::string_view object);
    void RecommendedGearClick(std::string_view object, bool isFromEventWindow);
    void RewardEarned(int32_t tier);
    void RewardClaimed(int32_t tier, TagEnum object);
    void AddTimeRemaining(double seconds) { Call.Set("time_remaining", seconds); }
};

}  // namespace game
