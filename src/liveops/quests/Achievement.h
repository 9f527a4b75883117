#pragma once

#include <memory>
#include <string>
#include <vector>

#include "liveops/quests/AchievementConfig.h"

namespace game {

class Achievement;
class JsonValue;

// One step of an achievement. Only the claim is saved; the amount is read from the lifetime stats.
class AchievementTier {
  public:
    AchievementTier(const AchievementTierConfig& config, Achievement& owner) : m_config(config), m_achievement(owner) {}

    void Update(TagEnum counter);
    bool IsComplete() const;
    bool CanClaimReward() const { return IsComplete() && !m_rewardClaimed; }
    bool RewardClaimed() const { return m_rewardClaimed; }
    bool ClaimReward();  // false, and nothing happens, unless it can be claimed. The caller saves the player.
    void Reset();

    int32_t GetTotalAmount() const { return m_config.amount; }
    int32_t GetCurrentAmount() const { return m_currentAmount; }
    int64_t GetRemainingAmount() const { return int64_t{m_config.amount} - m_currentAmount; }
    int32_t GetNumber() const { return m_config.number; }
    std::string GetName() const;
    std::string GetDescription() const;
    const std::vector<DeltaConfig>& GetRewards() const { return m_config.persistentPlayerDeltas; }
    const AchievementTierConfig& GetConfig() const { return m_config; }

    JsonValue GetSaveData() const;
    void LoadData(const JsonValue& save);

  private:
    const AchievementTierConfig& m_config;
    Achievement& m_achievement;
    int32_t m_currentAmount = 0;
    bool m_rewardClaimed = false;
    bool m_alreadyUnlocked = false;  // reported to the game services in this run
};

class Achievement {
  public:
    explicit Achievement(std::shared_ptr<const AchievementConfig> config);
    Achievement(const Achievement&) = delete;  // the tiers point back at it

    std::vector<AchievementTier> tiers;

    void Update();
    void ResetTempCounter() const;
    void Reset();

    AchievementTier& GetCurrentTier();  // the first that isn't claimed, else the last
    int32_t GetNumTiersCompleted() const;
    TagEnum GetLifetimeStat() { return StatOf(GetCurrentTier()); }
    bool Counts(TagEnum stat) const;
    const std::string& GetTitle() const;  // its key in the save
    std::string GetDisplayTitle() const;
    const AchievementConfig& GetConfig() const { return *m_config; }
    bool GetIsStreak() const { return m_config->isStreak; }
    TagEnum GetTempCounter() const { return m_config->streakTempCounter; }
    TagEnum GetPermanentCounter() const { return m_config->streakPermanentCounter; }

    JsonValue GetSaveData() const;
    void LoadData(const JsonValue& save);

  private:
    TagEnum StatOf(const AchievementTier& tier) const;
    void UpdateStreak();

    std::shared_ptr<const AchievementConfig> m_config;
};

}  // namespace game
