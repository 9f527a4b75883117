#pragma once

#include <memory>
#include <string>
#include <string_view>

#include "liveops/quests/QuestConfig.h"

namespace game {

class JsonValue;

// The player's progress on one quest. It is never counted up: Update reads it anew from the city, the army or the
// lifetime stats. The delta and zeroed types store raw stat values and show them relative to the starting amount.
class Quest {
  public:
    static constexpr std::string_view QUEST_TYPE_NUM_BUILT = "num_built", QUEST_TYPE_NUM_PLACED = "num_placed",
                                      QUEST_TYPE_UPGRADE_COUNT = "upgrade_count",
                                      QUEST_TYPE_UNIT_UNLOCKED = "unit_unlocked",
                                      QUEST_TYPE_UNIT_UPGRADE = "unit_upgrade", QUEST_TYPE_UNIT_COUNT = "unit_count",
                                      QUEST_TYPE_TOTAL_UNIT_COUNT = "total_unit_count",
                                      QUEST_TYPE_TROOP_AT_CAPACITY_CHECK = "troop_at_capacity_check",
                                      QUEST_TYPE_LIFETIME_STAT_ABSOLUTE = "lifetime_stat_absolute",
                                      QUEST_TYPE_LIFETIME_STAT_DELTA = "lifetime_stat_delta",
                                      QUEST_TYPE_LIFETIME_STAT_ZEROED = "lifetime_stat_zeroed",
                                      QUEST_TYPE_SPELL_LEVEL = "spell_level",
                                      QUEST_TYPE_GENERAL_LEVEL = "general_level";

    explicit Quest(std::shared_ptr<const QuestConfig> definition) : config(std::move(definition)) {}

    std::shared_ptr<const QuestConfig> config;

    void PopulateStartingAmounts();  // once, when the quest is offered
    int32_t GetAppropriateGoalAmount();
    void Update();  // away from the peaceful home it only notes that a timed quest is reached
    void UpdateProgress(int32_t amount) { m_currentAmount += amount; }
    void SetProgress(int32_t amount) { m_currentAmount = amount; }

    int64_t GetCurrentAmount() const { return m_currentAmount - ShownOffset(); }
    int64_t GetTotalAmount() const { return m_totalAmount - ShownOffset(); }
    int64_t GetRemainingAmount() const { return int64_t{m_totalAmount} - m_currentAmount; }
    bool IsComplete() const { return GetRemainingAmount() < 1; }
    bool CanClaimReward() const { return IsComplete() && !IsExpired(); }

    // --- timed quests; seconds of game time
    double SetStartTimeAndGetEndTime();  // returns when the quest may be handed out again
    void ResetMedalStartCount() const;
    double GetTimeRemaining() const;
    bool WasCompletedInTime() const { return m_completedInTime; }
    bool IsExpired() const { return IsTimedQuest() && GetTimeRemaining() <= 0 && !m_completedInTime; }

    std::string GetDescription() const { return Formatted(config->GetDescription()); }
    std::string GetSummary() const { return Formatted(config->GetSummary()); }
    std::string GetFailed() const { return Formatted(config->GetFailed()); }

    const std::string& GetQuestType() const { return config->quest_type; }
    TagEnum GetLifetimeStatId() const { return config->lifetimeStatId; }
    TagEnum GetCategory() const { return config->category; }
    TagEnum GetQuestDifficulty() const { return config->difficulty; }
    bool IsTimedQuest() const { return GetCategory() == TagEnum::timed_quest; }
    bool IsEventQuest() const { return GetCategory() == TagEnum::event_main || GetCategory() == TagEnum::event_quest; }
    bool IsLifetimeStatAbsoluteQuest() const { return GetQuestType() == QUEST_TYPE_LIFETIME_STAT_ABSOLUTE; }
    bool IsLifetimeStatDeltaQuest() const { return GetQuestType() == QUEST_TYPE_LIFETIME_STAT_DELTA; }
    bool IsLifetimeStatZeroedQuest() const { return GetQuestType() == QUEST_TYPE_LIFETIME_STAT_ZEROED; }

    JsonValue GetSaveData();
    void LoadData(const JsonValue& record);  // takes numbers of any type; a missing key changes nothing
    void FollowDefinition();                 // an update may have changed what a standard quest counts or asks for
    void TryToFixCastedDouble();             // keeps the start time off whole numbers, which older readers reject

  private:
    int64_t ShownOffset() const {
        return IsLifetimeStatDeltaQuest() || IsLifetimeStatZeroedQuest() ? m_startingAmount : 0;
    }
    std::string Formatted(const std::string& format) const;
    void NoteCompletion();

    int32_t m_startingAmount = 0, m_currentAmount = 0, m_totalAmount = 0, m_goalAmount = 0;
    bool m_completedInTime = false;
    double m_startTime = 0;
};

}  // namespace game
